namespace project.game.component;

using Game.Managers;
using Game.Spaces;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.game.request;

/// <summary>
/// Drags between buildings, which become moves and standing orders, and holding the pointer on a building meanwhile.
/// </summary>
public sealed class MapGestures : HudPart
{
    /// <summary>An order is being dragged: the place to take it back stands where the order bar was.</summary>
    [StateKey]
    private const string ORDER_DRAG = "orderDrag",
        GATHER_NOTE = "gatherNote",
        SELECT_BUILD_HANDLE_TYPE = "selectBuildHandleType",
        SELECT_BUILD_HANDLE_TIME = "selectBuildHandleTime",
        SELECT_BUILD_HANDLE_CONFIRM = "selectBuildHandleConfirm";

    [EventKey]
    private const string SELECT_BUILD_HANDLE = "selectBuildHandle",
        TABLE_DRAG_HANDLE = "tableDragHandle";

    private const string NoHold = "none";
    private const string HoldToCancel = "cancel";
    private const string HoldToDeploy = "deploy";
    private const float HoldSeconds = 0.75f;
    private const string GatherGuide = "gather";
    private const float GatherNoteSeconds = 12;

    /// <summary>The next move alone is a standing order.</summary>
    public bool deploy;

    /// <summary>The building that the pointer is held on.</summary>
    private Json selectBuildInfo = Json.Missing;

    public MapGestures(HandleComponent hud)
        : base(hud)
    {
        State[SELECT_BUILD_HANDLE_TYPE] = NoHold;

        Page.Receive(CoreSystemMessage.DragStart, OnDragStart);
        Page.Receive(CoreSystemMessage.DragEnd, OnDragEnd);
        Page.Receive(CoreSystemMessage.GoTo, (object? order) => OnGoTo((MarchOrder)order!));
        Page.Receive(CoreSystemMessage.CancelAuto, (object? cell) => PlayerRequest.CancelAuto(Cell(cell), Ignore));
        Page.OnEvent(TABLE_DRAG_HANDLE, UIEvent.Enter, () => Page.Trigger(CoreSystemEvent.DragCancel, true));
        Page.OnEvent(TABLE_DRAG_HANDLE, UIEvent.Exit, () => Page.Trigger(CoreSystemEvent.DragCancel, false));

        Page.Receive(CoreSystemMessage.StartSelectBuild, (Json source) => OnOrderStart(source));
        Page.Receive(CoreSystemMessage.SelectSelectBuild, (Json target) => OnOrderTarget(target));
        Page.Receive(CoreSystemMessage.CancelSelectBuild, OnOrderOverGround);
        Page.Receive(CoreSystemMessage.EndSelectBuild, FinishHold);
        Page.OnEvent(SELECT_BUILD_HANDLE, UIEvent.End, () => Set(SELECT_BUILD_HANDLE_CONFIRM, true));
    }

    /// <summary>A drag on the map is under way.</summary>
    public bool IsDragging { get; private set; }

    private void OnDragStart()
    {
        IsDragging = true;
        Hud.Get<BuildMenu>().Close();
    }

    private void OnDragEnd()
    {
        IsDragging = false;
        Hud.Get<Aiming>().MarkTarget(false);
        Set(ORDER_DRAG, false);
        // The cancel area goes with the drag, so the pointer never leaves it.
        Page.Trigger(CoreSystemEvent.DragCancel, false);
    }

    private void OnGoTo(MarchOrder order)
    {
        var isRepeating = State[OrderBar.DEPLOY_SHOW].Flag;
        var isStanding = isRepeating || deploy;
        deploy = false;
        if (isStanding)
            PlayerRequest.AutoMarch(order, StandingOrder.ChosenIn(State), Ignore);
        else
            PlayerRequest.March(order, State[OrderBar.RATIO_VALUE].Float, Ignore);
        if (order.Path.Length > 0)
            Page.Trigger(HandleComponent.Event.PathSelect);
        // From one building to the next there is only one way.
        if (order.Path.Length > 2)
            Page.Trigger(HandleComponent.Event.PathSelect, (object)order.Path);
        if (order.From.Length > 1 && !Hud.Get<Overview>().IsOpen)
            ExplainGather();
        Play(SoundType.Cast);
        Page.Trigger(isRepeating ? HandleComponent.Event.Deploy : HandleComponent.Event.GoTo);
    }

    /// <summary>Once: nobody expects that a drag also empties the buildings that it passes.</summary>
    private void ExplainGather()
    {
        if (GameSingleManager.single.IsGuideDone(GatherGuide))
            return;
        GameSingleManager.single.SetGuideDone(GatherGuide);
        Set(GATHER_NOTE, true);
        var hide = WhileAlive<bool>(isShown => Set(GATHER_NOTE, isShown));
        GameCenter.single.WaitSeconds(GatherNoteSeconds, () => hide(false));
    }

    /// <summary>Holding on a building that has a standing order cancels it.</summary>
    private void OnOrderStart(Json source)
    {
        deploy = false;
        Set(SELECT_BUILD_HANDLE_CONFIRM, false);
        if (source["isAuto"].Flag)
            BeginHold(HoldToCancel, source);
    }

    /// <summary>Holding on the target makes the move a standing order, for players who have chosen that.</summary>
    private void OnOrderTarget(Json target)
    {
        OfferToCancel();
        if (Hud.Common.GetSetting("deployHandle").Text == "tap")
            BeginHold(HoldToDeploy, target);
        else
            AbandonHold();
    }

    private void OnOrderOverGround()
    {
        OfferToCancel();
        AbandonHold();
    }

    /// <summary>Not before the pointer has left its building: a mere click must not make the order bar blink.</summary>
    private void OfferToCancel()
    {
        if (!State[ORDER_DRAG].Flag)
            Set(ORDER_DRAG, true);
    }

    private void BeginHold(string type, Json building)
    {
        selectBuildInfo = building;
        State[SELECT_BUILD_HANDLE_TIME] = Stage.Clock.Time + HoldSeconds;
        State[SELECT_BUILD_HANDLE_CONFIRM] = false;
        Set(SELECT_BUILD_HANDLE_TYPE, type);
    }

    private void AbandonHold()
    {
        if (State[SELECT_BUILD_HANDLE_TYPE].Text == NoHold)
            return;
        State[SELECT_BUILD_HANDLE_CONFIRM] = false;
        Set(SELECT_BUILD_HANDLE_TYPE, NoHold);
    }

    /// <summary>Comes before the move of the same gesture.</summary>
    private void FinishHold()
    {
        var completed = State[SELECT_BUILD_HANDLE_CONFIRM].Flag ? State[SELECT_BUILD_HANDLE_TYPE].Text : NoHold;
        if (completed == HoldToCancel)
            PlayerRequest.CancelAuto(Cell(selectBuildInfo["id"]), Ignore);
        else if (completed == HoldToDeploy)
            deploy = true;
        Set(SELECT_BUILD_HANDLE_TYPE, NoHold);
    }
}

/*
 * Turns gestures on the map into requests to march. The order bar writes its choices into the
 * state, and OnGoTo reads them when a move arrives, sending a standing order if the panel is open
 * or deploy is set. A hold runs beside the drag: BeginHold starts it on a building, the End event
 * confirms it, and FinishHold acts on it. FinishHold sets deploy, which OnGoTo uses up, so it has
 * to run before the move of the same gesture. CheckChosenOrder keeps the warning about too small
 * buildings up to date.
 */
namespace project.game.component;

using Game.Managers;
using Game.Spaces;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.game.define;
using project.game.request;
using static StandingOrder;

// A drag on the map becomes a move or a standing order, shaped by what the order bar has chosen.
public sealed partial class HandleComponent
{
    private const string NoHold = "none";
    private const string HoldToCancel = "cancel";
    private const string HoldToDeploy = "deploy";
    private const float HoldSeconds = 0.75f;
    private const string GatherGuide = "gather";
    private const float GatherNoteSeconds = 12;

    /// <summary>The four choices of a row of the order bar, and what they stand for in each kind of standing order.</summary>
    private static readonly string[] Options = ["25", "50", "75", "100"];
    /// <summary>
    /// Loaded once for the class and keyed by mode. Positions match Options, so each mode needs a
    /// value for each of the four options.
    /// </summary>
    private static readonly Dictionary<string, int[]> OrderValues = ValuesOf(
        SettingsAsset.Load<StandingOrderSettings>()
    );

    /// <summary>The next move alone is a standing order.</summary>
    private bool deploy;

    /// <summary>The building that the pointer is held on.</summary>
    private Json selectBuildInfo = Json.Missing;

    /// <summary>No building of the player is large enough for the chosen standing order.</summary>
    public bool IsOrderIdle => state[Keys.OrderIdle].Flag;

    private void InitMoves()
    {
        Page.Receive(CoreSystemMessage.GoTo, (object? order) => OnGoTo((MarchOrder)order!));
        Page.Receive(CoreSystemMessage.CancelAuto, (object? cell) => PlayerRequest.CancelAuto(Cell(cell), Ignore));

        Page.OnClick(Keys.SelectRatio, (string option) => ChooseRatio(option));
        Page.OnEvent(Keys.Deploy, UIEvent.Click, () => ShowDeployPanel(true));
        Page.OnEvent(Keys.Deploy, UIEvent.Close, () => ShowDeployPanel(false));
        Page.OnClick(Keys.SelectDeployHandle, (string mode) => ChooseDeployMode(mode));
        BindOrderValue(Keys.SelectDeployTimer, Timer, Keys.DeployTimerValue, StoredDeployTimer, Event.DeployTimer);
        BindOrderValue(Keys.SelectDeployNumber, Number, Keys.DeployNumberValue, StoredDeployNumber, Event.DeployNumber);
        BindOrderValue(Keys.SelectDeployRetain, Retain, Keys.DeployRetainValue, StoredDeployRetain, Event.DeployRetain);

        Page.Receive(CoreSystemMessage.StartSelectBuild, (Json source) => OnOrderStart(source));
        Page.Receive(CoreSystemMessage.SelectSelectBuild, (Json target) => OnOrderTarget(target));
        Page.Receive(CoreSystemMessage.CancelSelectBuild, OnOrderOverGround);
        Page.Receive(CoreSystemMessage.EndSelectBuild, FinishHold);
        // This event is what completes a hold; FinishHold looks at the flag and not at the clock.
        Page.OnEvent(Keys.SelectBuildHandle, UIEvent.End, () => Set(Keys.SelectBuildHandleConfirm, true));

        Page.OnEvent(Keys.CommandDrag, UIEvent.Down, (string command) => BeginAreaCommand(command));
        Page.OnEvent(Keys.CommandDrag, UIEvent.Drag, (string _) => Page.Trigger(CoreSystemEvent.SelectArea));
        Page.OnEvent(Keys.CommandDrag, UIEvent.Up, (string _) => Page.Trigger(CoreSystemEvent.CancelArea));
    }

    private static Dictionary<string, int[]> ValuesOf(StandingOrderSettings settings) =>
        new()
        {
            [Timer] = settings.timer,
            [Number] = settings.number,
            [Retain] = settings.retain,
        };

    /// <summary>A stored choice; one that is no longer offered becomes what now stands in its place.</summary>
    private static int StoredOrderValue(string key, string mode, int choice)
    {
        // The saved amount is kept if it is still offered. Otherwise its position among the
        // settings class's own defaults decides: with defaults 10, 20, 30, 40 and 15, 25, 35, 45
        // on offer, a stored 20 sits at index 1 and becomes 25. An amount found in neither list
        // falls back to the given choice.
        var offered = OrderValues[mode];
        var stored = CacheTools.GetVal(key, offered[choice], player: false);
        if (offered.Contains(stored))
            return stored;
        var before = Array.IndexOf(ValuesOf(new())[mode], stored);
        return offered[before < 0 ? choice : before];
    }

    private static Json DescribeOrderChoices()
    {
        var choices = Json.Object();
        foreach (var (mode, values) in OrderValues)
        {
            // Index counts from 0 and the names from 1, so a mode's first value is stored under
            // its name followed by 1.
            foreach (var (i, value) in values.Index())
                choices[$"{mode}{i + 1}"] = value;
        }
        return choices;
    }

    private void OnGoTo(MarchOrder order)
    {
        // Read before deploy is cleared, so that the flag serves this one move and the next is an
        // ordinary march again.
        var isStanding = state[Keys.DeployShow].Flag || deploy;
        deploy = false;
        if (isStanding)
            PlayerRequest.AutoMarch(order, ChosenIn(state), Ignore);
        else
            PlayerRequest.March(order, state[Keys.RatioValue].Float, Ignore);
        if (order.Path.Length > 0)
            Page.Trigger(Event.PathSelect);
        // More than one source means that the drag gathered troops from several buildings, which
        // is what the note explains.
        if (order.From.Length > 1 && !IsTableView)
            ExplainGather();
        Play(SoundType.Cast);
        Page.Trigger(state[Keys.DeployShow].Flag ? Event.Deploy : Event.GoTo);
    }

    /// <summary>Once: nobody expects that a drag also empties the buildings that it passes.</summary>
    private void ExplainGather()
    {
        if (GameSingleManager.single.IsGuideDone(GatherGuide))
            return;
        // Marked as done before the note appears, so another gathering move within the twelve
        // seconds does not start it again.
        GameSingleManager.single.SetGuideDone(GatherGuide);
        Set(Keys.GatherNote, true);
        var hide = WhileAlive<bool>(isShown => Set(Keys.GatherNote, isShown));
        GameCenter.single.WaitSeconds(GatherNoteSeconds, () => hide(false));
    }

    private void ChooseRatio(string option)
    {
        // "25" becomes 0.25. An unknown option leaves the ratio alone, and the current one is
        // saved again.
        if (Options.Contains(option))
            Set(Keys.RatioValue, int.Parse(option) / 100f);
        CacheTools.SetVal(StoredRatio, state[Keys.RatioValue].Float, player: false);
    }

    private void ShowDeployPanel(bool show)
    {
        Set(Keys.DeployShow, show);
        // Has to follow the change of DeployShow, because the check returns at once while the
        // panel is closed.
        CheckChosenOrder();
        Page.Trigger(Event.Deploy, show);
    }

    private void ChooseDeployMode(string mode)
    {
        // The mode enters the state first, since the check takes the chosen order from there.
        SetDeployMode(mode);
        CheckChosenOrder();
        CacheTools.SetVal(StoredDeployMode, mode, player: false);
        Page.RefreshUI();
    }

    /// <summary>
    /// Fills the state without saving or redrawing. A mode other than the three leaves all the Show
    /// flags false.
    /// </summary>
    private void SetDeployMode(string mode)
    {
        state[Keys.DeployHandleModel] = mode;
        state[Keys.DeployTimerShow] = mode == Timer;
        state[Keys.DeployNumberShow] = mode == Number;
        state[Keys.DeployRetainShow] = mode == Retain;
    }

    /// <summary>The order bar warns of a choice for which every building of the player is too small.</summary>
    private void CheckChosenOrder()
    {
        if (!state[Keys.DeployShow].Flag)
            return;
        var buildings = state[Keys.BuildList].Where(row => row[BuildInfoSimple.Show].Flag);
        // The largest AllHealth among the shown buildings: 40 and 90 give 90. DefaultIfEmpty makes
        // it 0 when there are none, where Max alone would throw.
        var room = buildings.Select(row => row[BuildInfoSimple.AllHealth].Int).DefaultIfEmpty().Max();
        var isIdle = !ChosenIn(state).SendsFrom(room);
        // Both must be unchanged to skip the update, as the room can grow while the verdict stays
        // the same.
        if (isIdle == state[Keys.OrderIdle].Flag && room == state[Keys.LargestRoom].Int)
            return;
        state[Keys.LargestRoom] = room;
        Set(Keys.OrderIdle, isIdle);
    }

    private void BindOrderValue(string eventKey, string mode, string stateKey, string storeKey, SystemValue chosen) =>
        Page.OnClick(
            eventKey,
            (string option) =>
            {
                // The option names a position, not an amount: "75" has index 2 and picks the third
                // value of the mode. An unknown option gives -1 and keeps the present value.
                if (Array.IndexOf(Options, option) is >= 0 and var index)
                    Set(stateKey, OrderValues[mode][index]);
                CheckChosenOrder();
                CacheTools.SetVal(storeKey, state[stateKey].Int, player: false);
                Page.Trigger(chosen);
            }
        );

    /// <summary>Holding on a building that has a standing order cancels it.</summary>
    private void OnOrderStart(Json source)
    {
        // Clears a flag left over from a gesture that ended without a move, which would otherwise
        // turn this one into a standing order.
        deploy = false;
        Set(Keys.SelectBuildHandleConfirm, false);
        if (source["isAuto"].Flag)
            BeginHold(HoldToCancel, source);
    }

    /// <summary>Holding on the target makes the move a standing order, for players who have chosen that.</summary>
    private void OnOrderTarget(Json target)
    {
        OfferToCancel();
        // Reaching another building starts the hold afresh with that target. Without the setting,
        // moving onto a target drops the hold that began on the source.
        if (Common.GetSetting("deployHandle").Text == "tap")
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
        if (!state[Keys.OrderDrag].Flag)
            Set(Keys.OrderDrag, true);
    }

    private void BeginHold(string type, Json building)
    {
        selectBuildInfo = building;
        // The moment at which the hold is due: started at 10, it ends at 10.75. Time and
        // confirmation are in place before the type is set, so the new hold does not show with old
        // values.
        state[Keys.SelectBuildHandleTime] = Stage.Clock.Time + HoldSeconds;
        state[Keys.SelectBuildHandleConfirm] = false;
        Set(Keys.SelectBuildHandleType, type);
    }

    private void AbandonHold()
    {
        // Without a running hold there is nothing to change, which spares an update while the
        // pointer crosses open ground.
        if (state[Keys.SelectBuildHandleType].Text == NoHold)
            return;
        state[Keys.SelectBuildHandleConfirm] = false;
        Set(Keys.SelectBuildHandleType, NoHold);
    }

    /// <summary>Comes before the move of the same gesture.</summary>
    private void FinishHold()
    {
        // A release before the confirmation counts as no hold. The type is read here because it is
        // reset below.
        var completed = state[Keys.SelectBuildHandleConfirm].Flag ? state[Keys.SelectBuildHandleType].Text : NoHold;
        if (completed == HoldToCancel)
            PlayerRequest.CancelAuto(Cell(selectBuildInfo["id"]), Ignore);
        else if (completed == HoldToDeploy)
            deploy = true;
        Set(Keys.SelectBuildHandleType, NoHold);
    }

    private void BeginAreaCommand(string command)
    {
        // If the requirement is not met, no area selection begins and deploy keeps its value.
        if (!RequireFormations())
            return;
        Page.Trigger(CoreSystemEvent.SelectArea, command);
        // Any other command clears the flag, so its move is a standing order only if the panel is
        // open.
        deploy = command == "deploy";
    }
}

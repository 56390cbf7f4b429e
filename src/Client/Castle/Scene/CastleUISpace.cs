namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.game.page;
using Message = CastleSystemMessage;
using Request = CastleSystemEvent;

/// <summary>
/// The interface side of the castle's scene. It connects the <see cref="CastleGameSpace"/> with the page, and gives it
/// the cells under the pointer.
/// </summary>
public class CastleUISpace : BoardUISpace
{
    /// <summary>Between two soldiers of a held press.</summary>
    private const float SecondsPerSoldier = 0.12f;

    public CastleGameSpace? gameSpace;
    private float _untilNextSoldier;

    private bool IsPointerOverUi => Overlays.PointerOverUi(PointerPosition);

    public override void Init() => LogTools.Action("CastleUISpace Init");

    public override void InitAfter()
    {
        if (gameSpace is not { } castle)
        {
            LogTools.Error("[Castle] gameSpace 未赋值");
            return;
        }
        castle.Init();
        castle.OnPhase = phase => Page.Send(Message.Phase, phase);
        castle.OnArmy = troops => Page.Send(Message.Army, troops);
        castle.OnTime = seconds => Page.Send(Message.Time, seconds);
        castle.OnDestruction = percent => Page.Send(Message.Destruction, percent);
        castle.OnResult = (stars, pct) =>
            Page.Send(Message.Result, Json.Object().With("stars", stars).With("pct", pct));
        castle.OnEditTip = (tip, warn) => Page.Send(Message.EditTip, Json.Object().With("tip", tip).With("warn", warn));
        castle.OnPalette = ids => Page.Send(Message.Palette, Json.List(ids.Select(id => (Json)id)));
        var draft = castle.Layout.Draft;
        draft.StatusChanged += () => Page.Send(Message.Unsaved, draft.HasChanges);

        Page.On(Request.Edit, castle.EnterEdit);
        Page.On(Request.Search, castle.EnterScout);
        Page.On(Request.Attack, castle.EnterAttack);
        Page.On(Request.Back, castle.EnterHome);
        Page.On(Request.Save, castle.TrySaveEdit);
        Page.On(Request.PickBuilding, (int elementId) => castle.PickBuilding(elementId));
        Page.On(Request.PlaceDrop, Drop);
        Page.On(Request.TakeBack, castle.TakeBack);
        Page.On(Request.EditMode, (int mode) => castle.SetEditMode(mode));
        Page.On(Request.Quit, () => Page.Trigger(SystemEvent.JumpScene, Trial.Exit));
        castle.Begin();
    }

    /// <summary>A drag out of the palette belongs to the view, so the map's drag hooks are not called.</summary>
    public override void OnUpdate()
    {
        if (gameSpace is { IsPlacingNew: true })
            gameSpace.MoveHeld(IsPointerOverUi ? null : GetPoint(PointerPosition));
        DeployWhileHeld();
    }

    public override bool ScreenCheckDrag(float x, float y) => gameSpace?.TakesPress(CellAt(x, y)) == true;

    public override void ScreenDragEnter() => gameSpace?.Press(GetPoint(startInfo));

    public override void ScreenDrag(float x, float y) => gameSpace?.Drag(CellAt(x, y));

    public override void ScreenDragExit()
    {
        var isOverUi = IsPointerOverUi;
        if (isOverUi)
            Page.Send(Message.Dropped, PointerPosition);
        gameSpace?.Release(isOverUi);
    }

    public override void ScreenClick(float x, float y) => gameSpace?.TryDeploy(CellAt(x, y));

    public override void ScreenSize(float size)
    {
        if (!IsPointerOverUi)
            base.ScreenSize(size);
    }

    /// <summary>A click sends one soldier, a press that lasts longer sends one after the other.</summary>
    private void DeployWhileHeld()
    {
        if (!IsHeldInPlace() || IsPointerOverUi)
        {
            _untilNextSoldier = 0;
            return;
        }
        _untilNextSoldier -= Stage.Clock.RealDelta;
        if (_untilNextSoldier > 0)
            return;
        _untilNextSoldier += SecondsPerSoldier;
        gameSpace?.TryDeploy(GetPoint(PointerPosition));
    }

    private Vector2Int CellAt(float x, float y) => GetPoint(new Vector2(x, y));

    /// <summary>Updates the preview first: a fast drag can move and release within one frame.</summary>
    private void Drop()
    {
        OnUpdate();
        gameSpace?.EndPlace();
    }
}

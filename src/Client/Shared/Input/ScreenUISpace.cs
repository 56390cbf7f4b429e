namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// The root of a scene with a map: it turns mouse, keys and fingers into calls of the screen hooks, to which the
/// scenes give their meaning. A press that begins on the interface never reaches the map.
/// </summary>
public abstract partial class ScreenUISpace : BaseUISpace
{
    /// <summary>The gestures that the scene takes.</summary>
    public bool screenMove,
        screenSize,
        screenClick,
        screenDrag;
    public ScreenHandle ScreenHandle = null!;

    /// <summary>A drag began in this frame, is held, ended in this frame.</summary>
    protected bool touchDown,
        touch,
        touchUp;

    /// <summary>A drag that began on a control is under way.</summary>
    protected bool otherTouch;

    /// <summary>Where the press began.</summary>
    protected Vector2 startInfo;

    private bool screenDragTouch,
        screenMoveTouch;
    private Vector2 _moveInfo;
    private double _touchStartTime;
    private bool _wasPanned;

    public bool disabled { get; private set; } = true;

    private static bool MayClick => SystemInput.rUI is RUITypte.All or RUITypte.Click;
    private static bool MayDrag => SystemInput.rUI is RUITypte.All or RUITypte.Drag;

    /// <summary>Real time: the map also takes clicks while the match is paused or fast.</summary>
    private double PressDuration => Stage.Clock.RealTime - _touchStartTime;

    public override void StartPlay() => disabled = false;

    public override void EndPlay() => disabled = true;

    public virtual void OnUpdate() { }

    public virtual void ScreenMoveEnter() { }

    /// <summary>This frame's pan in pixels.</summary>
    public virtual void ScreenMove(float x, float y) { }

    /// <summary>The push of a pointer that drags at the screen's edge.</summary>
    public virtual void ScreenBoundary(float x, float y) { }

    public virtual void ScreenMoveExit() { }

    /// <summary>Whether a press here begins a drag; otherwise it pans the map.</summary>
    public virtual bool ScreenCheckDrag(float x, float y) => true;

    public virtual void ScreenDragEnter() { }

    public virtual void ScreenDrag(float x, float y) { }

    public virtual void ScreenDragExit() { }

    /// <summary>Negative zooms in.</summary>
    public virtual void ScreenSize(float size) { }

    /// <summary>In the frame in which a short press ends, before its drag is exited.</summary>
    public virtual void ScreenClick(float x, float y) { }

    public virtual void ScreenRightClick(float x, float y) { }

    /// <summary>The Escape key, when it had no dialog or panel to close.</summary>
    public virtual void ScreenBack() { }

    /// <summary>
    /// Takes over a drag that began on a control. Its owner drives it; the map only scrolls at the edge, and no click
    /// follows.
    /// </summary>
    public void OtherDragStart()
    {
        otherTouch = true;
        SystemInput.rUI = RUITypte.Drag;
        ScreenHandle.drag = false;
        if (_usesFingers)
            OtherTouchStart();
    }

    public void OtherDragEnd() => otherTouch = false;

    protected bool IsMove() => Vector2.Distance(SystemInput.cp, startInfo) > SystemInput.moveDistance;

    /// <summary>A press on the map that lasts too long for a click, and has neither dragged nor panned.</summary>
    protected bool IsHeldInPlace() =>
        Controls.Held(MouseButton.Left)
        && MayClick
        && !IsMove()
        && !_wasPanned
        && PressDuration > SystemInput.clickTime;

    protected bool IsClick() => !IsMove() && PressDuration <= SystemInput.clickTime;

    protected bool IsDrag() => IsMove() && PressDuration > SystemInput.clickTime;

    protected override void WhenStarted() =>
        ScreenHandle.scale = ScreenHandle.boundary = ScreenHandle.drag = ScreenHandle.move = false;

    protected override void EachFrame()
    {
        if (Page is null)
            return;
        ReadPointer();
        if (Controls.Pressed(Key.Escape) && !Overlays.TookEscape)
            ScreenBack();
        if (screenDrag && MayDrag)
            DispatchDrag();
        if (screenMove)
            DispatchMove();
        if (screenSize && SystemInput.si != 0 && (_usesFingers ? MayDrag : WheelReachesMap()))
            ScreenSize(-SystemInput.si);
        DispatchRound();
        OnUpdate();
    }

    protected override void WhenDestroyed()
    {
        SystemInput.sm = SystemInput.sb = false;
        SystemInput.rUI = RUITypte.None;
        base.WhenDestroyed();
    }

    /// <summary>Keys and the right button need no place on the map: only a dialog stops them.</summary>
    private protected bool MayMoveCamera => _usesFingers ? MayDrag : !SystemInput.dialogOpen;

    private protected virtual bool MayEnterDrag => true;

    private protected virtual void DispatchRound() { }

    private static RUITypte CheckRUI(Vector2 point) =>
        SystemInput.dialogOpen || SystemInput.viewDragging || Overlays.PointerOverUi(point)
            ? RUITypte.None
            : RUITypte.All;

    /// <summary>The left button also counts as a finger, so fingers are read only while it is up.</summary>
    private void ReadPointer()
    {
        if (_touchIndex == NoTouch && !touch && !touchDown)
            _usesFingers = Controls.Touches.Count > 0 && !IsButtonBusy(MouseButton.Left);
        touchUp = false;
        if (_usesFingers)
        {
            SaveTouch();
            ScreenHandle.Handle();
        }
        else
        {
            PCModel();
            ScreenHandle.HandlePc();
        }
    }

    private void BeginPress(Vector2 point)
    {
        SystemInput.cp = startInfo = point;
        SystemInput.rUI = otherTouch ? RUITypte.Drag : CheckRUI(point);
        _touchStartTime = Stage.Clock.RealTime;
        _wasPanned = false;
    }

    private bool EndsAsClick() => screenClick && MayClick && IsClick() && !_wasPanned;

    private void HoldDrag()
    {
        touch |= touchDown;
        touchDown = false;
    }

    private void EndDrag()
    {
        touchUp = touch || touchDown;
        touch = touchDown = false;
    }

    private void DispatchDrag()
    {
        if (touchDown && !screenDragTouch && MayEnterDrag)
        {
            screenDragTouch = true;
            ScreenDragEnter();
        }
        if (!screenDragTouch)
            return;
        // A fast drag can move and release within one frame; it must end at the current pointer position.
        if (touch || touchUp && IsMove())
            ScreenDrag(SystemInput.cp.X, SystemInput.cp.Y);
        if (!touchUp)
            return;
        screenDragTouch = false;
        ScreenDragExit();
    }

    private void DispatchMove()
    {
        var isMoving = SystemInput.sm && MayMoveCamera;
        if (isMoving != screenMoveTouch)
        {
            screenMoveTouch = isMoving;
            _moveInfo = Vector2.Zero;
            if (isMoving)
                ScreenMoveEnter();
            else
                ScreenMoveExit();
        }
        if (isMoving)
        {
            _moveInfo += new Vector2(SystemInput.sx, SystemInput.sy);
            _wasPanned |= _moveInfo.Length() > SystemInput.moveDistance;
            if (_moveInfo != Vector2.Zero)
                ScreenMove(SystemInput.sx, SystemInput.sy);
        }
        if (SystemInput.sb && MayDrag)
            ScreenBoundary(SystemInput.bx, SystemInput.by);
    }
}

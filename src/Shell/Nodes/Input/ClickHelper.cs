namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// Tells presses apart: it raises Down, Drag in every frame while held, and Up, and then Click, DoubleClick or LongPress.
/// It counts real time, so that it also works while the game is paused.
/// </summary>
public class ClickHelper : NodeHelper, IPointerDown, IPointerUp
{
    private bool _isHeld;
    private bool _isSecondPress;

    /// <summary>When the press began that has not been judged yet.</summary>
    private double? _pressedAt;

    /// <summary>When a click ended that may still become a double click.</summary>
    private double? _releasedAt;

    public SoundClip? clip;
    public SoundType soundType;

    /// <summary>Told the bound flag.</summary>
    public List<NodeHelper> list = [];
    public bool invert;

    /// <summary>A click is raised at once; there are no double clicks.</summary>
    public bool click;

    public override BindDataType bindDataType => BindDataType.Bool;

    public override IEnumerable<NodeAction> Actions
    {
        get
        {
            NodeAction[] always = [UIEvent.Down, UIEvent.Drag, UIEvent.Up, UIEvent.Click, UIEvent.LongPress];
            return click ? always : [.. always, UIEvent.DoubleClick];
        }
    }

    private static double Now => Stage.Clock.RealTime;

    public override void BindData(bool value) => PassFlag(list, value != invert);

    public void OnPointerDown(PointerInfo pointer)
    {
        RaiseWaitingClick();
        _isSecondPress = _releasedAt is not null;
        _releasedAt = null;
        _pressedAt = Now;
        _isHeld = true;
        SystemInput.cp = pointer.Position;
        Emit(UIEvent.Down);
    }

    public void OnPointerUp(PointerInfo pointer)
    {
        if (!_isHeld)
            return;
        _isHeld = false;
        var isShort = Now - _pressedAt <= SystemInput.clickTime;
        _pressedAt = null;
        // The scene moves this point later in the frame, and a fast drag may take no more than one frame.
        SystemInput.cp = pointer.Position;
        Emit(UIEvent.Up);
        if (!isShort)
            return;
        if (click)
            Raise(UIEvent.Click);
        else if (_isSecondPress)
            Raise(UIEvent.DoubleClick);
        else
            _releasedAt = Now;
    }

    protected override void EachFrame()
    {
        if (_isHeld)
            Emit(UIEvent.Drag);
        RaiseWaitingClick();
        if (!_isSecondPress && Now - _pressedAt > SystemInput.loopTime)
        {
            _pressedAt = null;
            Emit(UIEvent.LongPress);
        }
    }

    protected override void WhenHidden() => _releasedAt = null;

    private void RaiseWaitingClick()
    {
        if (_releasedAt is not { } releasedAt || Now - releasedAt <= SystemInput.waitTime)
            return;
        _releasedAt = null;
        Raise(UIEvent.Click);
    }

    private void Raise(UIEvent gesture)
    {
        Emit(gesture);
        PlaySound(soundType, clip);
    }
}

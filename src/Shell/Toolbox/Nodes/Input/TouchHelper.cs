namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Shows an item while the node is held.</summary>
public class TouchHelper : NodeHelper, IPointerDown, IPointerUp, IDrag
{
    /// <summary>When the press began that is still a click.</summary>
    private double? _pressedAt;

    public SoundClip? clip;
    public SoundType soundType;
    public TouchItemHelper? touchItemHelper;

    /// <summary>A short press is a click; the item appears only after that time.</summary>
    public bool click;

    /// <summary>Dragging moves the item.</summary>
    public bool drag;

    public override IEnumerable<NodeAction> Actions => click ? [UIEvent.Click] : [];

    public void OnPointerDown(PointerInfo pointer)
    {
        if (click)
            _pressedAt = Stage.Clock.RealTime;
        else
            touchItemHelper?.ShowFor(this);
    }

    public void OnDrag(PointerInfo pointer)
    {
        if (drag)
            touchItemHelper?.Drag();
    }

    public void OnPointerUp(PointerInfo pointer)
    {
        if (_pressedAt is not null)
        {
            Emit(UIEvent.Click);
            PlaySound(soundType, clip);
        }
        _pressedAt = null;
        touchItemHelper?.Hide();
    }

    protected override void EachFrame()
    {
        if (_pressedAt is not { } pressedAt || Stage.Clock.RealTime - pressedAt <= SystemInput.clickTime)
            return;
        _pressedAt = null;
        touchItemHelper?.ShowFor(this);
    }
}

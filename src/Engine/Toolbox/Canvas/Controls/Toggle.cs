/*
 * Keeps an on/off state, set by a click or from code, and passes each change to the mark first,
 * then to listeners.
 */
namespace Hexmarch.Engine.Canvases;

/// <summary>On or off; a mark shows while it is on.</summary>
public sealed class Toggle : Control, IPointerClick
{
    private bool _isOn;

    public SceneObject? mark;
    public event Action<bool>? Changed;

    [Saved]
    public bool IsOn
    {
        get => _isOn;
        set
        {
            if (_isOn == value)
                return;
            _isOn = value;
            mark?.Active = value;
            Changed?.Invoke(value);
        }
    }

    protected override void WhenShown()
    {
        base.WhenShown();
        // The setter returns early for an unchanged value, such as false on a new toggle, so the
        // mark is matched here.
        mark?.Active = _isOn;
    }

    public void OnPointerClick(PointerInfo pointer)
    {
        if (IsInteractable)
            IsOn = !IsOn;
    }
}

namespace Hexmarch.Canvases;

/// <summary>
/// Something to work with the pointer. It shows by its target's colour whether it is pressed, pointed at or out of use.
/// </summary>
public abstract class Control : Component, IPointerDown, IPointerUp, IPointerEnter, IPointerExit
{
    private const float HoveredLight = 1.06f, PressedLight = 0.82f, DisabledAlpha = 0.45f;

    private bool _isInteractable = true, _isPressed, _isHovered;
    private Colour? _atRest;

    /// <summary>The graphic that shows the state; without one that of the object itself.</summary>
    public Graphic? target;

    [Saved]
    public bool IsInteractable
    {
        get => _isInteractable;
        set
        {
            if (_isInteractable == value) return;
            _isInteractable = value;
            ShowState();
        }
    }

    public virtual void OnPointerDown(PointerInfo pointer) { _isPressed = true; ShowState(); }
    public virtual void OnPointerUp(PointerInfo pointer) { _isPressed = false; ShowState(); }
    public void OnPointerEnter(PointerInfo pointer) { _isHovered = true; ShowState(); }
    public void OnPointerExit(PointerInfo pointer) { _isHovered = false; ShowState(); }

    protected override void WhenShown() => ShowState();
    protected override void WhenHidden() => (_isPressed, _isHovered) = (false, false);

    private void ShowState()
    {
        if ((target ?? SceneObject.Get<Graphic>()) is not { } graphic) return;
        var rest = _atRest ??= graphic.Colour;
        var light = !_isInteractable ? 1 : _isPressed ? PressedLight : _isHovered ? HoveredLight : 1;
        graphic.Colour = new(rest.R * light, rest.G * light, rest.B * light, _isInteractable ? rest.A : rest.A * DisabledAlpha);
    }
}

public sealed class Button : Control, IPointerClick
{
    public Signal clicked = new();

    public void OnPointerClick(PointerInfo pointer)
    {
        if (IsInteractable) clicked.Raise();
    }
}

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
            if (_isOn == value) return;
            _isOn = value;
            mark?.Active = value;
            Changed?.Invoke(value);
        }
    }

    protected override void WhenShown()
    {
        base.WhenShown();
        mark?.Active = _isOn;
    }

    public void OnPointerClick(PointerInfo pointer)
    {
        if (IsInteractable) IsOn = !IsOn;
    }
}

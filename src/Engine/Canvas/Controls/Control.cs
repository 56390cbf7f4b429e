namespace Hexmarch.Engine.Canvases;

/// <summary>
/// The base of interactive controls. Its target graphic is tinted to show the hovered, pressed and disabled states.
/// </summary>
public abstract class Control : CanvasPart, IPointerDown, IPointerUp, IPointerEnter, IPointerLeave
{
    private const float Hovered = 1.06f,
        Pressed = 0.82f,
        DisabledAlpha = 0.45f,
        GlidePerSecond = 20;

    private bool _isPressed,
        _isHovered;

    /// <summary>The graphic that shows the state; without one that of the object itself.</summary>
    public Graphic? target;

    /// <summary>Also false inside a styled box that is not usable.</summary>
    [Saved]
    public bool IsInteractable
    {
        get => field && (!IsShown || Rect.Box?.IsUsable != false);
        set
        {
            if (field == value)
                return;
            field = value;
            SceneObject.Get<StyledBox>()?.IsUsable = value;
        }
    } = true;

    /// <summary>Off for a control that only blocks clicks: a pressed panel must not darken.</summary>
    [Saved]
    public bool ShowsState { get; set; } = true;

    public virtual void OnPointerDown(PointerInfo pointer) => SetPressed(true);

    public virtual void OnPointerUp(PointerInfo pointer) => SetPressed(false);

    public void OnPointerEnter(PointerInfo pointer) => _isHovered = true;

    public void OnPointerLeave(PointerInfo pointer) => _isHovered = false;

    protected override void WhenShown() => ShowState(1);

    protected override void WhenHidden()
    {
        SetPressed(false);
        _isHovered = false;
    }

    protected override void EachFrame() => ShowState(1 - MathF.Exp(-GlidePerSecond * Stage.Clock.RealDelta));

    private void SetPressed(bool isPressed)
    {
        _isPressed = isPressed;
        if (ShowsState)
            SceneObject.Get<StyledBox>()?.Element.SetState(Documents.ElementState.Active, isPressed);
    }

    private void ShowState(float part)
    {
        // A styled control looks as its style sheet says.
        if (!ShowsState || Rect.Box is not null || (target ?? SceneObject.Get<Graphic>()) is not { } graphic)
            return;
        var light = 1f;
        if (IsInteractable && _isPressed)
            light = Pressed;
        else if (IsInteractable && _isHovered)
            light = Hovered;
        var now = graphic.Shade;
        var wanted = new Colour(light, light, light, IsInteractable ? 1 : DisabledAlpha);
        if (now == wanted)
            return;
        var arrived = part >= 1 || MathF.Abs(now.R - light) + MathF.Abs(now.A - wanted.A) < 0.004f;
        graphic.Shade = arrived ? wanted : Colour.Lerp(now, wanted, part);
    }
}

namespace Hexmarch.Engine.Canvases;

/// <summary>Makes everything on and below its object more or less transparent.</summary>
public sealed class Fade : CanvasPart
{
    private float _alpha = 1;

    [Saved]
    public float Alpha
    {
        get => _alpha;
        set
        {
            _alpha = value;
            if (IsShown)
                Rect.Alpha = value;
        }
    }

    protected override void WhenShown() => Rect.Alpha = _alpha;

    protected override void WhenHidden() => Rect.Alpha = 1;
}

namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// Watches the window for its canvas: sets the canvas's scale, publishes the screen's measures in <see cref="SystemInput"/>
/// and applies the layout rules. As it comes, a narrow window fits the reference's width and a wide one its height.
/// </summary>
public class CanvasSize : Component
{
    private Vector2 _seen;
    private Vector4 _margins;

    /// <summary>The object's own when it is not set.</summary>
    public CanvasScaler? scaler;

    /// <summary>The range of differences from the reference's aspect over which the match moves from max to min.</summary>
    public float minValue;
    public float maxValue;
    public float min = 1;
    public float max;
    public List<NodeSize> sizeList = [];

    /// <summary>Sets the margins of the inner screen in canvas units: left, bottom, right, top.</summary>
    public void Set(Vector4 margins)
    {
        _margins = margins;
        Refresh();
    }

    public void Refresh() => Refresh(new(Display.Size.X, Display.Size.Y));

    public void Refresh(Vector2 screen)
    {
        _seen = screen;
        // A minimised window has no size.
        if (screen is not { X: > 0, Y: > 0 })
            return;
        scaler ??= SceneObject.GetOrAdd<CanvasScaler>();
        var difference = screen.X / screen.Y - scaler.Reference.X / scaler.Reference.Y;
        var wideness = difference >= maxValue ? 1 : MathTools.Normalized(minValue, maxValue, difference);
        scaler.Match = float.Lerp(max, min, wideness);

        var measures = new ScreenMeasures(scaler.Reference, screen, scaler.ScaleIn(screen));
        Publish(measures);
        SceneObject.Get<Canvas>()?.Fit();
        foreach (var rule in sizeList)
            rule.Refresh(measures);
    }

    protected override void WhenCreated() => Refresh();

    protected override void WhenStarted() => Refresh();

    protected override void EachFrame()
    {
        SystemInput.cp = Controls.MousePosition;
        if (
            _seen != new Vector2(Display.Size.X, Display.Size.Y)
            || SystemInput.screenOrientation != Display.Orientation
        )
        {
            Refresh();
        }
    }

    /// <summary>A phone shows its status bar only when it is held upright.</summary>
    private static void Turn(ScreenOrientation orientation)
    {
        if (orientation == SystemInput.screenOrientation)
            return;
        SystemInput.screenOrientation = orientation;
        if (orientation == ScreenOrientation.Portrait)
            AndroidScreen.ShowStatusBar();
        else if (orientation is ScreenOrientation.LandscapeLeft or ScreenOrientation.LandscapeRight)
            AndroidScreen.HideStatusBar();
    }

    private void Publish(ScreenMeasures measures)
    {
        Turn(Display.Orientation);
        SystemInput.scale = measures.Scale;
        SystemInput.screenSize = measures.Screen;
        SystemInput.canvasSize = measures.Canvas;
        SystemInput.screenCenter = measures.Screen / 2;
        SystemInput.canvasCenter = measures.Canvas / 2;
        SystemInput.screenMin = new Vector2(_margins.X, _margins.Y) * measures.Scale;
        SystemInput.screenMax = measures.Screen - new Vector2(_margins.Z, _margins.W) * measures.Scale;
    }
}

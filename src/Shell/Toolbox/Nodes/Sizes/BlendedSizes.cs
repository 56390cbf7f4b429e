namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

// Rules that blend a value from min to max as the screen's shape turns from the reference's to its opposite.

public abstract class BlendedSize : NodeSize
{
    /// <summary>The blend of a screen with this width and height, for a canvas that was designed for the first two.</summary>
    public float GetRatio(float rw, float rh, float w, float h) => new ScreenMeasures(new(rw, rh), new(w, h), 1).Ratio;
}

public class LocationSize : BlendedSize
{
    public Vector3 min;
    public Vector3 max;

    public override void OnRefresh(ScreenMeasures measures) =>
        Target.SceneObject.LocalPosition = Vector3.Lerp(min, max, measures.Ratio);
}

public class RectSize : BlendedSize
{
    public Vector2 min;
    public Vector2 max;

    public void SetWidth(float width) => Target.Width = width;

    public void SetHeight(float height) => Target.Height = height;

    public override void OnRefresh(ScreenMeasures measures) => Target.Resize(Vector2.Lerp(min, max, measures.Ratio));
}

public class ScaleSize : BlendedSize
{
    public Vector3 min = Vector3.One;
    public Vector3 max = Vector3.One;

    public override void OnRefresh(ScreenMeasures measures) =>
        Target.SceneObject.LocalScale = Vector3.Lerp(min, max, measures.Ratio);
}

/// <summary>Publishes the view angle of the main camera.</summary>
public class FixViewSize : BlendedSize
{
    public Camera? camera;
    public bool main;

    public override void OnRefresh(ScreenMeasures measures)
    {
        if (main && camera is not null)
            SystemInput.view = camera.FieldOfView;
    }
}

/// <summary>Blends a camera's view angle.</summary>
public class ViewSize : FixViewSize
{
    public float min;
    public float max;

    /// <summary>Blends by the screen's height instead of its shape.</summary>
    public bool proportional;
    public float ratio = 1;
    public int width;
    public int height;

    public void UpdateScale() => Display.RenderScale = ratio;

    public void UpdateResolution() => Display.SetSize(width, height, fullScreen: true);

    /// <summary>Writes the screen's measures into the log.</summary>
    public void Console()
    {
        var (screen, display) = (Display.Size, Display.Resolution);
        PlatformLog.Error(
            $"width:{screen.X} height:{screen.Y} rWidth:{display.X} rHeight:{display.Y} rate:{Display.RefreshRate}"
        );
    }

    public override void OnRefresh(ScreenMeasures measures)
    {
        camera?.FieldOfView = MathTools.linear(
            min,
            max,
            proportional ? measures.Screen.Y / measures.Reference.Y : measures.Ratio
        );
        base.OnRefresh(measures);
    }
}

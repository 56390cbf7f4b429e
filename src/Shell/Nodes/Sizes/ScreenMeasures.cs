namespace Kiv;

using System.Numerics;

/// <summary>What the layout rules are told about the screen.</summary>
/// <param name="Reference">the size that the canvas was designed for</param>
/// <param name="Screen">the size in pixels</param>
/// <param name="Scale">pixels a canvas unit</param>
public readonly record struct ScreenMeasures(Vector2 Reference, Vector2 Screen, float Scale)
{
    /// <summary>The screen in canvas units.</summary>
    public Vector2 Canvas => Screen / Scale;
    public float Aspect => Screen.X / Screen.Y;

    /// <summary>How far the screen's shape is from the reference's (0) towards the reference turned on its side (1).</summary>
    public float Ratio
    {
        get
        {
            var designed = Reference.X / Reference.Y;
            var turned = 1 / designed;
            if (Aspect < designed)
                return 0;
            return Aspect >= turned ? 1 : (Aspect - designed) / (turned - designed);
        }
    }

    /// <summary>The screen in canvas units, cut to the limits that are not 0.</summary>
    public Vector2 Within(float width, float height) => new(Cut(Canvas.X, width), Cut(Canvas.Y, height));

    private static float Cut(float length, float limit) => limit > 0 ? Math.Min(length, limit) : length;
}

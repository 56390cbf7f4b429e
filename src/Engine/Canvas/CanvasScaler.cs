namespace Hexmarch.Engine.Canvases;

using System.Numerics;

/// <summary>
/// Scales a canvas from a reference resolution to the window: by width, by height, or by a blend of both
/// (<see cref="Match"/>).
/// </summary>
public sealed class CanvasScaler : Component
{
    [Saved]
    public Vector2 Reference { get; set; } = new(1920, 1080);

    /// <summary>0 follows the width, 1 the height.</summary>
    [Saved]
    public float Match { get; set; } = 0.5f;

    /// <summary>Pixels per canvas unit in a window of this size.</summary>
    public float ScaleIn(Vector2 window)
    {
        var (across, down) = (MathF.Log2(window.X / Reference.X), MathF.Log2(window.Y / Reference.Y));
        return MathF.Pow(2, across + Math.Clamp(Match, 0, 1) * (down - across));
    }
}

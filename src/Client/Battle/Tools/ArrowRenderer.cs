namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>An arched arrow between two points, drawn above everything else.</summary>
public class ArrowRenderer : Component
{
    public Ribbon shaft = null!,
        head = null!;

    /// <summary>In world units, when the camera is <see cref="usualHeight"/> high; from farther away it grows.</summary>
    public float width = 0.2f,
        headWidth = 0.62f,
        headLength = 0.55f,
        usualHeight = 16;

    /// <summary>The rise of the arch for each unit of its length.</summary>
    public float arch = 0.22f;

    public bool IsShow() => shaft.IsShown;

    public void Show() => shaft.IsEnabled = head.IsEnabled = true;

    public void Hide() => shaft.IsEnabled = head.IsEnabled = false;

    public void SetColor(Colour colour)
    {
        shaft.SetColour(colour);
        head.SetColour(colour);
    }

    public void SetPositions(Vector3 start, Vector3 end)
    {
        var size = Math.Max(1, SystemInput.y / usualHeight);
        var length = Vector3.Distance(start, end);
        var control = (start + end) / 2 + Vector3.UnitY * length * arch;
        var neckAt = Math.Max(0.5f, 1 - headLength * size / Math.Max(length, 0.001f));
        var neck = MathTools.SBLP(start, control, end, neckAt);

        shaft.Width = width * size * 0.6f;
        shaft.EndWidth = width * size;
        shaft.SetPoints(MathTools.GetBezierList(start, Vector3.Lerp(start, control, neckAt), neck, 20).AsSpan());
        head.Width = headWidth * size;
        head.EndWidth = 0;
        head.SetPoints(
            neck,
            Vector3.Lerp(neck, end, 0.25f),
            Vector3.Lerp(neck, end, 0.5f),
            Vector3.Lerp(neck, end, 0.75f),
            end
        );
    }
}

namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>An arrow along a road, or arched between two points. It is drawn above everything else.</summary>
public class ArrowRenderer : Component
{
    public Ribbon shaft = null!,
        head = null!;

    /// <summary>Lays the shaft along a road.</summary>
    public RoadShow road = null!;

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
        shaft.SceneObject.Active = true;
        SetPoints(Lines.Arch(start, end, Vector3.Distance(start, end) * arch));
    }

    /// <param name="cells">at least two</param>
    public void SetRoad(Vector2Int[] cells)
    {
        road.SetPath(cells);
        SetPoints([.. shaft.Points]);
    }

    /// <summary>The head takes the last stretch, however the way bends there.</summary>
    private void SetPoints(Vector3[] points)
    {
        var size = Math.Max(1, SystemInput.y / usualHeight);
        var left = headLength * size;
        var last = points.Length - 1;
        while (last > 1 && Vector3.Distance(points[last - 1], points[last]) is var step && step < left)
        {
            left -= step;
            last--;
        }
        var stretch = Math.Max(0.001f, Vector3.Distance(points[last - 1], points[last]));
        var neck = Vector3.Lerp(points[last], points[last - 1], Math.Min(1, left / stretch));

        shaft.Width = width * size * 0.6f;
        shaft.EndWidth = width * size;
        shaft.SetPoints([.. points[..last], neck]);
        head.Width = headWidth * size;
        head.EndWidth = 0;
        head.SetPoints(neck, points[^1]);
    }
}

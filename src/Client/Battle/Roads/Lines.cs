namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>What the lines of the battle view share.</summary>
internal static class Lines
{
    /// <summary>A material that the settings lack leaves the line as it is.</summary>
    public static void SetMaterial(this Ribbon line, Material? material)
    {
        if (material is not null)
            line.SharedMaterial = material;
    }

    /// <summary>From afar a line grows with the zoom, but less. Zoom 0 gives it its usual width.</summary>
    public static void FitZoom(this Ribbon line, float usualWidth, float farWidth, float zoom)
    {
        var width = Math.Max(usualWidth, farWidth * MathF.Sqrt(zoom));
        if (width != line.Width)
            line.Width = width;
    }

    /// <summary>One colour from end to end, for this line alone.</summary>
    public static void SetColour(this Ribbon line, Colour colour)
    {
        line.Material.Colour = colour;
        line.Material.SecondColour = colour;
    }

    /// <summary>The three inner points of a quadratic curve, then its end.</summary>
    public static void AddCurve(this List<Vector3> points, Vector3 start, Vector3 control, Vector3 end)
    {
        points.Add(MathTools.SBLP(start, control, end, 0.25f));
        points.Add(MathTools.SBLP(start, control, end, 0.5f));
        points.Add(MathTools.SBLP(start, control, end, 0.75f));
        points.Add(end);
    }

    /// <summary>Rounds the corner at b, from the middle of a and b to the middle of b and c.</summary>
    public static void AddCorner(this List<Vector3> points, Vector3 a, Vector3 b, Vector3 c) =>
        points.AddCurve((a + b) / 2, b, (b + c) / 2);

    /// <summary>The way through a cell on flat ground, up to its edge with the next one.</summary>
    public static void AddFlatCell(this List<Vector3> points, Vector2Int previous, Vector2Int cell, Vector2Int next)
    {
        if (MathTools.IsTurn(previous, cell, next))
            points.AddCorner(Cells.Centre(previous), Cells.Centre(cell), Cells.Centre(next));
        else
            points.Add((Cells.Centre(cell) + Cells.Centre(next)) / 2);
    }

    /// <summary>21 points from one end to the other, whose control point is so much above their middle.</summary>
    public static Vector3[] Arch(Vector3 start, Vector3 end, float height) =>
        MathTools.GetBezierList(start, (start + end) / 2 + Vector3.UnitY * height, end, 20);
}

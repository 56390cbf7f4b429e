namespace Core.Utils;

using System.Numerics;
using Hexmarch;

/// <summary>Squares, arcs and lines of cells.</summary>
public static class HotGrid
{
    /// <summary>The cells of a square with half-width r.</summary>
    public static IEnumerable<Vector2Int> Fill(Vector2Int middle, int r)
    {
        for (var x = -r; x <= r; x++)
        {
            for (var y = -r; y <= r; y++)
                yield return middle + new Vector2Int(x, y);
        }
    }

    /// <summary>A quarter circle around (0, 0).</summary>
    public static List<Vector2> GetEdge(int r)
    {
        var arc = new List<Vector2>();
        for (float a = 0, b = r; a <= r; )
        {
            if (Math.Sqrt((double)b * b + (double)a * a) - r > 0.5)
            {
                b--;
                continue;
            }
            arc.Add(new(b, a));
            a++;
        }
        return arc;
    }

    /// <summary>The cells of a straight line, without its last one.</summary>
    public static List<Vector2Int> setLine(Vector2Int start, Vector2Int end)
    {
        var delta = end - start;
        var count = Math.Max(Math.Abs(delta.X), Math.Abs(delta.Y));
        var step = new Vector2(delta.X, delta.Y) / count;
        var at = new Vector2(start.X, start.Y);
        var cells = new List<Vector2Int>();
        for (var i = 0; i < count; i++, at += step)
            cells.Add(new((int)Math.Round(at.X), (int)Math.Round(at.Y)));
        return cells;
    }

    /// <summary>The cells of the lines from each point to the next.</summary>
    public static List<Vector2Int> GetPayloy(IReadOnlyList<Vector2Int> pp) =>
        [.. pp.Skip(1).Zip(pp, (end, start) => setLine(start, end)).SelectMany(line => line)];
}

namespace Kiv;

using System.Globalization;
using global::Core;
using Hexmarch;

/// <summary>The paths that a map gives to waves and wandering areas: the nodes on the way, as "x,y|x,y|...".</summary>
public static class MapPaths
{
    /// <summary>In cells. A foreign map may send its waves up and down a road without end.</summary>
    private const int LongestWay = 10_000;

    /// <summary>Null for a text that is not "x,y".</summary>
    public static Vector2Int? ParseCell(string text) =>
        text.Split(',') is [var column, var row]
        && int.TryParse(column, CultureInfo.InvariantCulture, out var x)
        && int.TryParse(row, CultureInfo.InvariantCulture, out var y)
            ? new Vector2Int(x, y)
            : null;

    /// <summary>Empty for the empty text, null for a text that is no path.</summary>
    public static Vector2Int[]? Parse(string text)
    {
        if (text.Length == 0)
            return [];
        var cells = Array.ConvertAll(text.Split('|'), ParseCell);
        return cells.Contains(null) ? null : Array.ConvertAll(cells, cell => cell!.Value);
    }

    public static string ToText(IEnumerable<Vector2Int> nodes) => string.Join('|', nodes.Select(MathTools.ToString));

    /// <summary>Every cell along the nodes; null when no road leads from one of them to the next.</summary>
    public static Vector2Int[]? Follow(RoadModule roads, Vector2Int[] nodes)
    {
        var legs = roads.GetRoads(nodes);
        var isWhole = legs.Length > 0 && !legs.Contains(null) && legs.Sum(leg => (long)leg!.Length) <= LongestWay;
        return isWhole ? Cells.Join(legs) : null;
    }

    /// <summary>The nodes of the shortest way through the picked cells; null when there is none.</summary>
    /// <param name="isLoop">the first and last cell are where the element stands; its round joins those between</param>
    public static Vector2Int[]? GetPath(RoadModule roads, IReadOnlyList<Vector2Int> picked, bool isLoop)
    {
        var stops = picked.ToList();
        if (isLoop)
            stops = stops.Count > 2 ? [.. stops[1..^1], stops[1]] : [];
        if (stops.Distinct().Count() < 2)
            return null;

        List<Vector2Int> path = [stops[0]];
        foreach (var stop in stops.Skip(1))
        {
            var leg = roads.FindPath(path[^1], stop);
            if (leg.Length == 0)
                return null;
            path.AddRange(leg[1..]);
        }
        return [.. path];
    }
}

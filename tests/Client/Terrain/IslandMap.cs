namespace Hexmarch.Tests;

using Kiv;

/// <summary>
/// An island made as a player would make it: ground, a plateau, a river, roads with a bridge and a ramp between three
/// castles, two ports, and woods.
/// </summary>
public sealed class IslandMap
{
    private readonly BoardPainter _painter = new(24, 24);

    public BuildGridTerrain Terrain => _painter.Board;

    public IslandMap()
    {
        Vector2Int[] island =
        [
            .. HexCube.DistanceRange(new Vector2Int(0, 0), 8).Where(cell => HexCube.Distance(cell, new(9, -1)) > 4),
        ];
        _painter.Lay("Landforms-grass", island);
        Tint("sand", island.Where(cell => HexCube.BaseRange(cell).Any(beside => !island.Contains(beside))));
        Raise(1, HexCube.DistanceRange(new Vector2Int(-4, -3), 2));
        Raise(2, HexCube.DistanceRange(new Vector2Int(-5, -4), 1));
        Tint("rock", HexCube.DistanceRange(new Vector2Int(-5, -4), 1));

        _painter.Lay("Roads-river", Way(new(2, -7), (HexDirectionRow.S, 14)));
        // Down from the plateau over a ramp, across the river, and a branch to the south.
        _painter.Lay(
            "Roads-road",
            [.. Way(new(-4, -3), (HexDirectionRow.SE, 8)), .. Way(new(0, -1), (HexDirectionRow.S, 3))]
        );
        Put("Builds-castle", new(-4, -3), new(4, 1), new(0, 2));
        Put("Builds-shipyard", new(-8, 2), new(8, 4));
        Put("Decorations-forest", HexCube.DistanceRange(new Vector2Int(-3, 4), 1));
        Put("Decorations-mountain", new(-5, -4), new(-6, -4));
        Put("Decorations-tree", new(0, -4), new(5, 3), new(0, 5), new(-5, 2));
    }

    /// <summary>The cells from a start on, so many steps in each direction.</summary>
    private static Vector2Int[] Way(Vector2Int start, params (HexDirectionRow Direction, int Steps)[] legs)
    {
        var cells = new List<Vector2Int> { start };
        foreach (var (direction, steps) in legs)
        {
            for (var i = 0; i < steps; i++)
                cells.Add(HexCube.GetPoint(cells[^1], direction));
        }

        return [.. cells];
    }

    private void Raise(int level, Vector2Int[] cells)
    {
        foreach (var cell in cells)
            _painter.At(cell).SetHeight(level);
        _painter.Refresh(cells);
    }

    private void Tint(string category, IEnumerable<Vector2Int> cells)
    {
        foreach (var cell in cells)
            _painter.At(cell).SetCategory(category);
    }

    private void Put(string element, params Vector2Int[] cells)
    {
        foreach (var cell in cells)
            _painter.Put(element, cell);
    }
}

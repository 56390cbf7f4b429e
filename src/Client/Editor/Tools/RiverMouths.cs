namespace Kiv;

using Hexmarch;

/// <summary>
/// Where rivers run into the sea: over a cell that has the sea ahead and land on all other sides, so its banks are filled up.
/// </summary>
public sealed class RiverMouths(MapDraft draft)
{
    /// <summary>An end that lies on the shore or beyond it becomes a mouth, the shortest way from the inland cells.</summary>
    public List<Vector2Int> RunIntoSea(List<Vector2Int> path)
    {
        var river = WithMouth(path);
        river.Reverse();
        river = WithMouth(river);
        river.Reverse();
        return river;
    }

    /// <summary>The cells of sea beside the river that have to become land.</summary>
    public List<Vector2Int> Banks(List<Vector2Int> river) =>
        river.Count < 2 ? [] : draft.BanksOf(river, Ahead(river[1], river[0]), Ahead(river[^2], river[^1]));

    private List<Vector2Int> WithMouth(List<Vector2Int> path)
    {
        var inland = path.FindLastIndex(cell => draft.BlockAt(cell)?.IsInland() == true);
        if (inland < 0 || inland == path.Count - 1)
            return [.. path];
        var drawn = MapWalls.DirIndex(path[inland], path[inland + 1]);
        var flow = inland > 0 ? MapWalls.DirIndex(path[inland - 1], path[inland]) : drawn;
        // Ways of one length: as it was drawn.
        int[] sides = [drawn, flow, flow + 1, flow + 5];
        var mouth = sides.Select(side => ToSea(path[inland], MapWalls.WallDirs[side % 6])).MinBy(way => way.Count)!;
        return [.. path[..(inland + 1)], .. mouth];
    }

    private List<Vector2Int> ToSea(Vector2Int cell, HexDirectionRow side)
    {
        var way = new List<Vector2Int>();
        for (var next = HexCube.GetPoint(cell, side); !draft.IsSea(next); next = HexCube.GetPoint(next, side))
            way.Add(next);
        return way;
    }

    private static Vector2Int Ahead(Vector2Int before, Vector2Int cell) =>
        HexCube.GetPoint(cell, MapWalls.WallDirs[MapWalls.DirIndex(before, cell)]);
}

namespace Hexmarch.Tests;

using Kiv;

/// <summary>
/// An island made as a player would make it: ground, a plateau, a river, roads with a bridge and a ramp between three castles,
/// two ports, and woods.
/// </summary>
public sealed class IslandMap
{
    public readonly BuildGridTerrain Terrain = MakeTerrain();

    public IslandMap()
    {
        Vector2Int[] island = [.. HexCube.DistanceRange(new Vector2Int(0, 0), 8).Where(cell => HexCube.Distance(cell, new(9, -1)) > 4)];
        Lay("Landforms-grass", island);
        Tint("sand", [.. island.Where(cell => HexCube.BaseRange(cell).Any(beside => !island.Contains(beside)))]);
        Vector2Int[] plateau = [.. HexCube.DistanceRange(new Vector2Int(-4, -3), 2)];
        Raise(1, plateau);
        Raise(2, HexCube.DistanceRange(new Vector2Int(-5, -4), 1));
        Tint("rock", HexCube.DistanceRange(new Vector2Int(-5, -4), 1));

        Lay("Roads-river", Way(new(2, -7), (HexDirectionRow.S, 14)));
        // Down from the plateau over a ramp, across the river, and a branch to the south.
        Lay("Roads-road", [.. Way(new(-4, -3), (HexDirectionRow.SE, 8)), .. Way(new(0, -1), (HexDirectionRow.S, 3))]);
        Put("Builds-castle", new(-4, -3), new(4, 1), new(0, 2));
        Put("Builds-shipyard", new(-8, 2), new(8, 4));
        Put("Decorations-forest", HexCube.DistanceRange(new Vector2Int(-3, 4), 1));
        Put("Decorations-mountain", new(-5, -4), new(-6, -4));
        Put("Decorations-tree", new(0, -4), new(5, 3), new(0, 5), new(-5, 2));
    }

    public static BuildGridTerrain MakeTerrain(int size = 24)
    {
        var terrain = new SceneObject("terrain").Add<BuildGridTerrain>();
        (terrain.hex, terrain.data) = (true, Palette.Catalogue);
        terrain.SetSize(new(size, size));
        terrain.SetEmpty(Element("Landforms-grass"));
        terrain.Init();
        return terrain;
    }

    private static SceneObject Element(string key) => EditorElements.Present!.GetElement(key, "") ?? throw new ArgumentException($"there is no element {key}");

    /// <summary>The cells from a start on, so many steps in each direction.</summary>
    private static Vector2Int[] Way(Vector2Int start, params (HexDirectionRow Direction, int Steps)[] legs)
    {
        var cells = new List<Vector2Int> { start };
        foreach (var (direction, steps) in legs)
            for (var i = 0; i < steps; i++) cells.Add(HexCube.GetPoint(cells[^1], direction));
        return [.. cells];
    }

    /// <summary>A stroke: every cell keeps its height and kind of ground.</summary>
    private void Lay(string element, params Vector2Int[] cells)
    {
        var before = Array.ConvertAll(cells, cell => (At(cell)?.height ?? 0, At(cell)?.category ?? ""));
        Terrain.SetAddAssets(Element(element));
        foreach (var (cell, (height, category)) in cells.Zip(before))
        {
            // Where a road meets a river, the river stays: it gets a bridge.
            if (At(cell) is { key: "river" }) continue;
            Terrain.AddSimpleBlock(MathTools.ToVector3(cell));
            At(cell)!.SetHeight(height);
            if (category.Length > 0) At(cell)!.SetCategory(category);
        }
        Terrain.SetAddAssets(null);
        Refresh(cells);
    }

    private void Raise(int level, params Vector2Int[] cells)
    {
        foreach (var cell in cells) At(cell)!.SetHeight(level);
        Refresh(cells);
    }

    private void Tint(string category, params Vector2Int[] cells)
    {
        foreach (var cell in cells) At(cell)?.SetCategory(category);
    }

    private void Put(string element, params Vector2Int[] cells)
    {
        Terrain.SetAddAssets(Element(element));
        foreach (var cell in cells) Terrain.AddItem(MathTools.ToVector3(cell));
        Terrain.SetAddAssets(null);
    }

    private BuildBlock? At(Vector2Int cell) => Terrain.GetBlock(cell.X, cell.Y);
    private void Refresh(Vector2Int[] cells) => Terrain.RefreshBlock(Array.ConvertAll(cells, MathTools.ToVector3), check: true);
}

namespace Game.Spaces;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;

// Putting things on the terrain at random: decorations, and nodes that keep their distance from each other.
public partial class EmptySpace
{
    private const int ScatterTries = 100;
    private const int Seeds = 10_000;

    /// <summary>The palette in <see cref="map"/> that the keys T and G scatter.</summary>
    public int coverIndex;

    /// <summary>What <see cref="MakeBuild"/> places.</summary>
    public SceneObject buildTmp = null!;

    /// <summary>See <see cref="MapTools.AutoFindNode"/>; <see cref="random"/> is its seed.</summary>
    public int maxNode,
        findDistance,
        prohibitDistance,
        random;

    /// <summary>The columns and rows that <see cref="MakeBuild"/> leaves free.</summary>
    public int margin;

    /// <summary>Items of the present palette on free land.</summary>
    public void RandomCover()
    {
        if (item.type == "item")
            Scatter(item, RandomCells(ScatterTries, size).Where(IsFreeLand));
    }

    /// <summary>Items of the present palette anywhere; the terrain puts ground below them.</summary>
    public void RandomPoint()
    {
        if (item.type == "item")
            Scatter(item, RandomCells(ScatterTries, size));
    }

    /// <summary>The present item on node cells. The same seed gives the same cells.</summary>
    public void AutoPoint()
    {
        if (item.type == "item")
            Place(() => Template, NodeCells(size, default, random));
    }

    /// <summary>A new terrain of buildings on node cells.</summary>
    public void MakeBuild()
    {
        ClearTerrain();
        var inner = size - new Vector2Int(margin, margin);
        var start = MathTools.ToVector2(RandomCells(1, inner).First());
        Place(() => buildTmp, NodeCells(inner, start, Random.Shared.Next(Seeds)));
    }

    private void MakeCover(Vector3Int cell)
    {
        Terrain.RemoveItem(cell);
        Scatter(map[coverIndex], [cell]);
    }

    private void AddCover() =>
        Scatter(map[coverIndex], RandomCells(Random.Shared.Next(ScatterTries), size).Where(IsFreeLand));

    private void Scatter(ItemList palette, IEnumerable<Vector3Int> cells) =>
        Place(() => palette.list[Random.Shared.Next(palette.list.Count)], cells);

    private void Place(Func<SceneObject> nextTemplate, IEnumerable<Vector3Int> cells)
    {
        foreach (var cell in cells)
        {
            Terrain.SetAddAssets(nextTemplate());
            Terrain.AddItem(cell);
        }
        Terrain.SetAddAssets(Template);
    }

    private bool IsFreeLand(Vector3Int cell) => Terrain.GetBlock(cell) is { type: BuildBlock.Type.Center, item: null };

    private IEnumerable<Vector3Int> NodeCells(Vector2Int area, Vector2Int start, int seed) =>
        MapTools
            .AutoFindNode(area.X, area.Y, start, maxNode, findDistance, prohibitDistance, seed)
            .Select(MathTools.ToVector3);

    private static IEnumerable<Vector3Int> RandomCells(int count, Vector2Int area)
    {
        return Enumerable.Range(0, count).Select(_ => new Vector3Int(Draw(area.X), 0, Draw(area.Y)));

        static int Draw(int cells) => Random.Shared.Next(-cells / 2, cells / 2);
    }
}

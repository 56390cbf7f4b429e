namespace Kiv;

using global::Core.Utils;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The board of the map editors and the castle: a terrain that can be saved as entries of a map and built again from
/// them.
/// </summary>
public partial class BuildGridTerrain : BuildTerrain
{
    /// <summary>The models that maps may name.</summary>
    public BuildData? data;

    /// <summary>Set by whoever loads a map that lies on this device.</summary>
    [NonSerialized]
    public bool local;

    /// <summary>Marks the cells where a territory's edge has no order, and where the marks stand.</summary>
    public SceneObject? errObj,
        errBody;

    /// <summary>What stands where, as the roads and territories see it.</summary>
    private sealed class DrawList(int x, int y)
    {
        public readonly XYMap<BuildBlock?> Blocks = new(x, y);

        /// <summary>Items at their centre cells.</summary>
        public readonly XYMap<BuildItem?> Items = new(x, y);

        /// <summary>Where roads end and territories begin.</summary>
        public readonly List<Vector2Int> Nodes = [];

        /// <summary>Answers the item that is centred on the block.</summary>
        public BuildItem? Enter(BuildBlock block)
        {
            var cell = MathTools.ToVector2(block.offset);
            Blocks.Set(cell, block, center: true);
            if (block.item is not { } item || item.centerOffset != block.offset)
                return null;
            Items.Set(cell, item, center: true);
            if (item.node)
                Nodes.Add(cell);
            return item;
        }

        public bool IsNode(Vector2Int cell) => Items.Get(cell, center: true) is { node: true };
    }

    /// <summary>
    /// The terrain as the entries "b" blocks, "i" items, "r" roads, "a" and "a1" to "a3" territories, "v" version.
    /// Throws an <see cref="InvalidOperationException"/> when a block shows a model that the catalogue lacks: the map
    /// could not be drawn.
    /// </summary>
    public SavedMap GetData()
    {
        Init();
        ClearErr();
        var models = Places(data!.bList);
        var items = Places(data.iList);
        var survey = new DrawList(x, y);
        List<int[]> blockRecords = [];
        List<int[]> itemRecords = [];
        foreach (var block in blockList)
        {
            if (block.elementId == 0)
                block.elementId = EditorElements.Present?.GetElementId(block.GetElementKey()) ?? 0;
            if (!block.Check())
                continue;
            if (!models.TryGetValue(block.GetName(), out var model))
            {
                throw new InvalidOperationException(
                    $"the catalogue has no model \"{block.GetName()}\", which the block at {block.offset} shows"
                );
            }

            var cell = block.offset;
            blockRecords.Add([
                cell.X,
                cell.Z,
                model,
                (int)block.GetAngle(),
                block.elementId,
                Category(block),
                (int)block.type,
                block.GetIndex(),
                block.height,
            ]);
            if (survey.Enter(block) is not { } item)
                continue;
            var name = item is BuildWall { CurrentVariantName.Length: > 0 } shown
                ? shown.CurrentVariantName
                : item.GetName();
            itemRecords.Add([
                cell.X,
                cell.Z,
                items.GetValueOrDefault(name, -1),
                item is BuildWall wall ? wall.angle : (int)item.GetAngle(),
                item.elementId,
                Category(item),
            ]);
        }

        var (areas, neighbours, edges) = FindTerritories(survey);
        return new()
        {
            ["b"] = TerrainEntry.Write(blockRecords),
            ["i"] = TerrainEntry.Write(itemRecords),
            ["r"] = TerrainEntry.Write(FindRoads(survey)),
            ["a"] = TerrainEntry.Write([
                .. areas.Select(area =>
                    Cells(area.Where((cell, i) => i == 0 || survey.Blocks.Get(cell, center: true) is { road: true }))
                ),
            ]),
            ["a1"] = TerrainEntry.Write([.. areas.Select(Cells)]),
            ["a2"] = TerrainEntry.Write([.. neighbours.Select(Cells)]),
            ["a3"] = TerrainEntry.Write([.. edges.Select(Cells)]),
            ["v"] = TerrainEntry.Write(TerrainCategoryTools.MapFormatVersion),
        };
    }

    private static Dictionary<string, int> Places(List<SceneObject> list) =>
        list.Select((template, i) => (template.Name, i)).ToDictionary();

    private static int Category(TerrainMesh piece) => TerrainCategoryTools.Encode(piece.materialSet, piece.category);

    private static int[] Cells(IEnumerable<Vector2Int> cells) =>
        [.. cells.SelectMany(cell => new[] { cell.X, cell.Y })];

    /// <summary>
    /// Every node's territory (its own cell first), the nodes next to it, and its edge, in the order of the nodes.
    /// Where an edge has no order, the map maker sees marks.
    /// </summary>
    private (List<Vector2Int[]> Areas, List<Vector2Int[]> Neighbours, List<Vector2Int[]> Edges) FindTerritories(
        DrawList survey
    )
    {
        var map = new Hotmap(default, new(x, y)) { makeCb = MarkError };
        map.BindCan(cell => survey.Blocks.Has(cell, center: true));
        foreach (var node in survey.Nodes)
            map.Append(node);
        map.Run();
        map.DownloadData(out var areas, out var neighbours, out var edges);
        return (areas, neighbours, edges);
    }

    private void MarkError(Vector2Int cell) =>
        errObj?.Clone(HexCube.FromOffset(cell).ToPosition(), System.Numerics.Quaternion.Identity, errBody);

    /// <summary>Gives these materials to every mesh renderer below the object; its own renderer is left alone.</summary>
    public static void replaceMaterial(SceneObject obj, Material[] materials)
    {
        foreach (var child in obj.Children)
        {
            if (child.Get<MeshRenderer>() is { } renderer)
                renderer.Materials = [.. materials];
            replaceMaterial(child, materials);
        }
    }

    public void ClearErr()
    {
        if (errBody is null)
            return;
        foreach (var mark in errBody.Children)
            mark.Destroy();
    }
}

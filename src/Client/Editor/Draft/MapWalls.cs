namespace Kiv;

using Game.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The walls of a draft. Every wall cell carries a <see cref="BuildWall"/>. Where a road crosses one, it is a gate: a
/// node with an element record, which becomes a building of the match.
/// </summary>
public sealed partial class MapWalls(MapDraft draft)
{
    public const string WallKey = "wall",
        StraightGateKey = "straightGate",
        CornerGateKey = "cornerGate";
    public const string InWater = "城墙不能建在河/海上",
        AlongRoad = "城墙只能与路相交,不能沿路铺设";

    private const int FlipBit = 1,
        GateBit = 2;

    /// <summary>The order in which every search looks at a cell's neighbours.</summary>
    public static readonly HexDirectionRow[] WallDirs =
    [
        HexDirectionRow.NE,
        HexDirectionRow.SE,
        HexDirectionRow.S,
        HexDirectionRow.SW,
        HexDirectionRow.NW,
        HexDirectionRow.N,
    ];

    /// <summary>With each cell's flip, which swaps the inner and outer form of a corner. Only loaded maps have it set.</summary>
    private readonly OrderedDictionary<Vector2Int, bool> _walls = [];
    private readonly HashSet<Vector2Int> _gates = [];

    private static SceneObject? Template => EditorElements.Present?.GetElement(WallKey, "");

    public static bool IsGateElementId(int id) =>
        GameCoreManager.single.GetElement(id)?.Key is StraightGateKey or CornerGateKey;

    public static bool CanPlaceWall(BuildBlock? block) =>
        block is { key: not TerrainKeys.River } and ({ road: true } or { type: BuildBlock.Type.Center });

    public static IEnumerable<Vector2Int> Around(Vector2Int cell) =>
        WallDirs.Select(side => HexCube.GetPoint(cell, side));

    /// <summary>The place in <see cref="WallDirs"/> of the step from a cell to its neighbour; -1 for any other cell.</summary>
    public static int DirIndex(Vector2Int from, Vector2Int to) =>
        Array.FindIndex(WallDirs, side => HexCube.GetPoint(from, side) == to);

    public bool IsWall(Vector2Int cell) => _walls.ContainsKey(cell);

    public bool IsGate(Vector2Int cell) => _gates.Contains(cell);

    public bool WallAdjacentWater(Vector2Int cell) => Around(cell).Any(near => draft.BlockAt(near).IsWaterBlock());

    /// <summary>Why no wall can run along these cells; empty when it can.</summary>
    public string WallStrokeError(IReadOnlyList<Vector2Int> cells)
    {
        BuildBlock? before = null;
        foreach (var cell in cells)
        {
            var block = draft.BlockAt(cell);
            if (block.IsWaterBlock())
                return InWater;
            if (!CanPlaceWall(block))
                return "城墙不能建在边角地块上";
            if (WallAdjacentWater(cell))
                return "城墙不能建在岸边";
            if (block.IsNormalRoad() && before.IsNormalRoad())
                return AlongRoad;
            before = block;
        }
        return "";
    }

    /// <summary>Builds along a stroke without an error. Decorations make way; the wall leaves a gap for anything else.</summary>
    public void Build(IEnumerable<Vector2Int> cells)
    {
        foreach (var cell in cells)
        {
            ClearDecorationForWall(cell);
            if (Template is not { } template || draft.AddItem(template, cell) is null)
                continue;
            _walls[cell] = false;
            if (draft.BlockAt(cell).IsNormalRoad())
                MakeGate(cell);
        }
        RebuildWalls();
        draft.MarkChanged();
    }

    public void ClearDecorationForWall(Vector2Int cell)
    {
        if (draft.ItemAt(cell) is { elementType: "Decorations", clearable: true } decoration and not BuildWall)
            decoration.Clear();
    }

    public void ClearWallAt(Vector2Int cell)
    {
        if (!IsWall(cell))
            return;
        if (IsGate(cell))
            RemoveGate(cell);
        (draft.ItemAt(cell) as BuildWall)?.Clear();
        _walls.Remove(cell);
        RebuildWalls();
        draft.MarkChanged();
    }

    /// <summary>Call <see cref="RebuildWalls"/> afterwards: it gives the gate its shape and its record.</summary>
    public void MakeGate(Vector2Int cell)
    {
        _gates.Add(cell);
        SetGateNode(cell, true);
    }

    /// <summary>After roads have gone: a gate that no road leads through is wall again.</summary>
    public void ValidateGatesCreate()
    {
        var lost = _gates.Where(gate => !HasRoad(gate) || !Around(gate).Any(HasRoad)).ToList();
        foreach (var gate in lost)
        {
            draft.ClearRoadBlock(gate);
            RemoveGate(gate);
        }
        if (lost.Count > 0)
            RebuildWalls();

        bool HasRoad(Vector2Int cell) => draft.BlockAt(cell) is { road: true };
    }

    public void Clear()
    {
        _walls.Clear();
        _gates.Clear();
    }

    /// <summary>The entry "cwall": nothing, or one row of x, y and flags for every wall cell.</summary>
    public byte[] SerializeWalls()
    {
        int[] triples =
        [
            .. _walls.SelectMany(wall =>
                new[] { wall.Key.X, wall.Key.Y, (wall.Value ? FlipBit : 0) | (IsGate(wall.Key) ? GateBit : 0) }
            ),
        ];
        return TerrainEntry.Write(triples.Length == 0 ? [] : [triples]);
    }

    /// <summary>For a map whose board and elements are loaded.</summary>
    internal void RestoreWalls(int[] triples)
    {
        for (var i = 0; i + 2 < triples.Length; i += 3)
        {
            var cell = new Vector2Int(triples[i], triples[i + 1]);
            if (draft.BlockAt(cell) is null)
                continue;
            if (Template is { } template)
                draft.AddItem(template, cell);
            if (draft.ItemAt(cell) is not BuildWall)
                continue;
            _walls[cell] = (triples[i + 2] & FlipBit) != 0;
            if ((triples[i + 2] & GateBit) != 0)
                MakeGate(cell);
        }

        // A wall that the entry does not list would have no shape, and nobody could see or remove it.
        foreach (var block in draft.Terrain.blockList.Where(block => block.item is BuildWall))
            _walls.TryAdd(MathTools.ToVector2(block.offset), false);
        RebuildWalls();
    }

    private void RemoveGate(Vector2Int cell)
    {
        _gates.Remove(cell);
        SetGateNode(cell, false);
        draft.Elements.RemoveElement(cell);
    }

    private void SetGateNode(Vector2Int cell, bool isNode) => draft.ItemAt(cell)?.node = isNode;

    /// <summary>A gate that changes its shape keeps its settings.</summary>
    private void UpdateGateElement(Vector2Int cell, BuildWall.Kind kind)
    {
        var key = kind is BuildWall.Kind.LargeInner or BuildWall.Kind.LargeOuter ? CornerGateKey : StraightGateKey;
        if (GameCoreManager.single.GetElement($"Builds-{key}") is not { } gate)
            return;
        var record = draft.Elements.GetElementInfo(cell) ?? MapElements.CreateElementInfo(gate);
        draft.Elements.AddElement(cell, record.With("id", gate.Id));
    }
}

namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Vector3 = System.Numerics.Vector3;

/// <summary>Building the pieces of a saved map.</summary>
public partial class GridTerrain
{
    private const int ShortestEntry = 4;

    /// <summary>The models that maps name by their place.</summary>
    public BuildData? data;

    /// <summary>Added to the map's size.</summary>
    public Vector2Int offset;

    /// <summary>Scale of every piece.</summary>
    public Vector3 size = Vector3.One;

    /// <summary>The template of a square of ground; without one all pieces lie on the terrain itself.</summary>
    public GridTerrainSub? sub;

    /// <summary>Where the squares lie, and the pictures of roads.</summary>
    public SceneObject? SubBody,
        RoadBody;

    private readonly Dictionary<Vector2Int, GridTerrainSub> _subMap = [];
    private int _skipped;

    /// <summary>A block or an item as the map holds it.</summary>
    private readonly record struct Piece(
        Vector2Int Cell,
        int Model,
        int Angle,
        (string Set, string Key) Category,
        int Height
    );

    public override void Create()
    {
        _subMap.Clear();
        _heightMap.Clear();
        _skipped = 0;
        var blocks = Read(_br, 0, data!.bList.Count);
        var items = Read(_ir, int.MinValue, data.iList.Count);
        (x, y) = (0, 0);
        foreach (var block in blocks)
            (x, y) = (Math.Max(x, Math.Abs(block.Cell.X)), Math.Max(y, Math.Abs(block.Cell.Y)));
        (x, y) = (x * 2, y * 2);
        LogTools.Info("Render Create: x->{0} y->{1}", [x, y]);
        notice?.TerrainInit(x + offset.X, y + offset.Y);

        // The last column and row lie one beyond the doubled distance from the middle.
        xyMap = new(x + Math.Max(offset.X, 2), y + Math.Max(offset.Y, 2));
        blockMap = new(x + 2, y + 2);
        itemMap = new(x + 2, y + 2);
        foreach (var block in blocks)
            _heightMap[block.Cell] = block.Height;
        foreach (var block in blocks)
            PlaceBlock(block);
        foreach (var item in items)
            PlaceItem(item);
        SceneObject.Find<OpenSea>()?.Surround([.. blocks.Select(block => block.Cell)]);
        if (_skipped > 0)
            PlatformLog.Warning($"[GridTerrain] {_skipped} damaged entries of the map are left out");

        TerrainHeight.Provider = GetHeightY;
        LogTools.Process("Create Terrain");
        HandOver();
        Listen();
        _status = TerrainStatus.Generate;
    }

    private List<Piece> Read(byte[] entry, int first, int models)
    {
        var pieces = new List<Piece>();
        foreach (var record in TerrainEntry.Read(entry))
        {
            if (
                record.Length < ShortestEntry
                || record[2] < first
                || record[2] >= models
                || !TerrainEntry.IsCell(record[0], record[1])
            )
            {
                _skipped++;
                continue;
            }
            pieces.Add(
                new(
                    new(record[0], record[1]),
                    record[2],
                    record[3],
                    _version >= 2 && record.Length > 5 ? TerrainCategoryTools.Decode(record[5]) : ("", ""),
                    record.Length > 8 ? Math.Clamp(record[8], 0, BuildBlock.Highest) : 0
                )
            );
        }
        return pieces;
    }

    private void PlaceBlock(in Piece block)
    {
        var template = data!.bList[block.Model];
        var lowest = LowestBeside(block.Cell);
        var top = Place(block, template, block.Height);
        if (lowest >= block.Height)
            HiddenFaceRemoval.Hide(top);
        CheckRoad(top);
        blockMap!.Set(block.Cell, template.Name, center: true);

        // The column below the block, as far down as it is visible between its neighbours.
        for (var below = block.Height - 1; below > lowest; below--)
            Place(block, template, below);
    }

    /// <summary>-1 beside the sea.</summary>
    private int LowestBeside(Vector2Int cell) =>
        HexCube.BaseRange(cell).Min(beside => _heightMap.GetValueOrDefault(beside, -1));

    /// <summary>Decoration stands there; where the match will build, the view gets a record of the cell.</summary>
    private void PlaceItem(in Piece item)
    {
        if (!itemMap!.In(item.Cell, center: true))
        {
            _skipped++;
            return;
        }
        var height = _heightMap.GetValueOrDefault(item.Cell);
        var template = item.Model >= 0 ? data!.iList[item.Model] : null;
        var gate = template?.Get<WallGate>();
        if (template is not null && gate is null)
        {
            var made = Place(item, template, height);
            _decorations.Add(made);
            CheckRoad(made);
            itemMap.Set(item.Cell, template.Name, center: true);
            return;
        }
        var info = new GridInfo(item.Cell) { angle = item.Angle + (gate?.angle ?? 0), height = height };
        info.position.Y += heightStep * height;
        xyMap!.Set(item.Cell, info, center: true);
    }

    private SceneObject Place(in Piece piece, SceneObject template, int height)
    {
        var made = template.Clone(GetSub(piece.Cell));
        made.Position = HexCube.FromOffset(piece.Cell).ToPosition() + new Vector3(0, heightStep * height, 0);
        made.LocalAngles = new(0, piece.Angle, 0);
        made.LocalScale = size;
        TerrainCategory.Apply(piece.Category.Set, piece.Category.Key, made);
        return made;
    }

    /// <summary>
    /// The number of the square that a cell lies in. The squares around the middle are twice as wide.
    /// </summary>
    public Vector2Int GetSubPoint(Vector2Int o) => new(o.X / xg, o.Y / zg);

    private SceneObject GetSub(Vector2Int o)
    {
        if (sub is null)
            return SceneObject;
        var point = GetSubPoint(o);
        if (!_subMap.TryGetValue(point, out var square))
            _subMap.Add(point, square = MakeSub(point));
        return square.SceneObject;
    }

    private GridTerrainSub MakeSub(Vector2Int point)
    {
        var made = sub!.SceneObject.Clone(SubBody ?? SceneObject);
        made.Position = HexCube.FromOffset(point).ToPosition();
        made.Active = true;
        return made.Get<GridTerrainSub>()!;
    }

    /// <summary>Combines the meshes of each square.</summary>
    private void HandleSub()
    {
        foreach (var square in _subMap.Values)
            square.Combiner();
    }

    /// <summary>Road graphics have their own parent, so that they are not combined with the ground.</summary>
    private void CheckRoad(SceneObject piece)
    {
        if (RoadBody is null)
            return;
        foreach (var child in piece.Children)
        {
            if (child.Get<SpriteRenderer>() is not null)
                child.SetParent(RoadBody, keepWorld: true);
        }
    }

    private void HandOver()
    {
        MapCells.Present?.Init(xyMap!);
        MapCells.Present?.SetRoads(_ar);
        MapCells.Present?.SetAreas(_a1r);
        MapRoads.Present?.SetRoad(_rr);
        MapRoads.Present?.SetLand(_ar);
        MapAreas.Present?.SetMap(blockMap!);
        MapAreas.Present?.SetAreas(_a1r, _a2r, _a3r);
        MapRoads.Present?.ShowRoadByType("road,sea");
    }
}

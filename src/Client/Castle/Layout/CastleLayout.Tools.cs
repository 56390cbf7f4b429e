namespace Game.Spaces;

using Game.Defines;
using Hexmarch;
using Kiv;

// What the castle's tools do to the board. They are the map editor's, with freer rules: buildings may stand side by
// side, and a road gives way to a wall.
public sealed partial class CastleLayout
{
    private readonly Strokes _strokes = new(draft);

    private static DefineElement Road => GameCoreManager.single.GetElement($"Roads-{TerrainKeys.Road}")!;

    /// <summary>The building whose centre is the cell; null for anything else.</summary>
    public BuildItem? BuildingAt(Vector2Int cell) =>
        draft.ItemAt(cell) is { elementType: "Builds" } item && item.centerOffset == MathTools.ToVector3(cell)
            ? item
            : null;

    /// <summary>Why no building can stand on the cell; empty when one can, also in place of a decoration.</summary>
    public string PlacementError(Vector2Int cell)
    {
        if (draft.BlockAt(cell) is null)
            return Sites.NeedsLand;
        return IsBuiltOn(cell) || draft.Walls.IsWall(cell) ? Sites.Taken : "";
    }

    /// <summary>Adds a building from the palette on a free cell.</summary>
    public void AddBuilding(DefineElement building, Vector2Int cell)
    {
        Place(building, cell);
        var record = Json.Object().With("id", building.Id).With("offset", "").With("detail", Json.Object());
        draft.Elements.AddElement(cell, record);
        draft.MarkChanged();
    }

    /// <summary>
    /// Puts down a building that was taken up. Its record moves too, and so does the core's cell if it is the core.
    /// </summary>
    public void MoveBuilding(DefineElement building, Vector2Int from, Vector2Int to)
    {
        Place(building, to);
        if (from == to)
            return;
        draft.MarkChanged();
        draft.Elements.ChangeElement(from, to);
        if (IsKeep(from))
            Data[MapFile.Keep] = MathTools.ToString(to);
    }

    /// <summary>Drops the record of a building that was taken up.</summary>
    public void RemoveBuilding(Vector2Int from)
    {
        draft.Elements.RemoveElement(from);
        draft.Terrain.RefreshBlock(MathTools.ToVector3(from));
        draft.MarkChanged();
    }

    public bool IsKeep(Vector2Int cell) => MapPaths.ParseCell(Data[MapFile.Keep].Text) == cell;

    /// <summary>The cells of a road and why it cannot be built; the error is empty when it can.</summary>
    public (List<Vector2Int> Path, string Error) PlanRoad(Vector2Int from, Vector2Int to) =>
        _strokes.Plan(TerrainKeys.Road, from, to);

    public (List<Vector2Int> Path, string Error) PlanWall(Vector2Int from, Vector2Int to)
    {
        var (path, error) = _strokes.Plan(MapWalls.WallKey, from, to);
        if (path.Count == 0)
            return (path, error);
        // Asked cell by cell, a road along the stroke is no obstacle.
        var errors = path.Select(cell => IsBuiltOn(cell) ? Sites.Taken : draft.Walls.WallStrokeError([cell]));
        return (path, errors.FirstOrDefault(text => text.Length > 0, ""));
    }

    /// <summary>The cells after one up to another, for an eraser that moves faster than a cell a frame.</summary>
    public List<Vector2Int> Between(Vector2Int from, Vector2Int to) => _strokes.Between(from, to);

    public void BuildRoad(List<Vector2Int> path) => _strokes.Build(Road, path);

    /// <summary>A road that crosses the wall makes a gate. One that runs along it goes.</summary>
    public void PlaceWallCells(IEnumerable<Vector2Int> cells)
    {
        List<Vector2Int> sites =
        [
            .. cells.Where(cell => MapWalls.CanPlaceWall(draft.BlockAt(cell)) && !IsBuiltOn(cell)),
        ];
        var roads = sites.FindAll(cell => draft.BlockAt(cell)!.road);
        roads.FindAll(cell => MapWalls.Around(cell).Any(roads.Contains)).ForEach(draft.ClearRoadBlock);
        draft.Walls.Build(sites);
        draft.Walls.ValidateGatesCreate();
    }

    /// <summary>Builds a wall on the outermost cells of an area. False for an empty one.</summary>
    public bool AddWallArea(IEnumerable<Vector2Int> cells)
    {
        var area = cells.ToHashSet();
        if (area.Count == 0)
            return false;
        PlaceWallCells(area.Where(cell => !MapWalls.Around(cell).All(area.Contains)));
        return true;
    }

    public bool WallMapBorder() =>
        AddWallArea(
            draft.Terrain.blockList.Where(MapWalls.CanPlaceWall).Select(block => MathTools.ToVector2(block.offset))
        );

    /// <summary>False when there is no road. A gate that no road leads through any more is wall again.</summary>
    public bool ClearRoadAt(Vector2Int cell)
    {
        var isRoad = draft.BlockAt(cell) is { road: true };
        draft.Erase("Roads", cell);
        return isRoad;
    }

    public bool ClearWallAt(Vector2Int cell)
    {
        var isWall = draft.Walls.IsWall(cell);
        draft.Walls.ClearWallAt(cell);
        return isWall;
    }

    private bool IsBuiltOn(Vector2Int cell) =>
        draft.ItemAt(cell) is not (null or BuildWall or { elementType: "Decorations", clearable: true });

    private void Place(DefineElement building, Vector2Int cell)
    {
        draft.Walls.ClearDecorationForWall(cell);
        draft.AddItem(Brushes.TemplateOf(building)!, cell);
        draft.Terrain.RefreshBlock(MathTools.ToVector3(cell));
    }
}

namespace Kiv;

using System.Numerics;
using Game.Defines;
using Hexmarch;

/// <summary>Roads, rivers and walls, which are drawn from one cell to another: where they may run, and building them.</summary>
public sealed class Strokes(MapDraft draft)
{
    private const string SlopeRunsStraight = "EDITOR_SLOPE_STRAIGHT";

    /// <summary>So many cells from a building its roads may lie side by side.</summary>
    private const int MeetingRoom = 3;

    /// <summary>A road with more cells beside another one shares it.</summary>
    private const int MostRungs = 2;

    private readonly StrokeGrid _grid = new(new(draft.Terrain.x, draft.Terrain.y));
    private readonly RiverMouths _mouths = new(draft);
    private readonly SharedRoads _shared = new(draft);

    /// <summary>Why no stroke of this key begins on the cell; empty when one does.</summary>
    public string StartError(string key, Vector2Int cell)
    {
        if (key == MapWalls.WallKey)
            return draft.Walls.WallStrokeError([cell]);
        if (draft.BlockAt(cell) is not { } block)
        {
            // A river may be drawn from the sea.
            var isBesideLand = MapWalls.Around(cell).Any(near => draft.BlockAt(near) is not null);
            return key == TerrainKeys.River && isBesideLand ? "" : Sites.NeedsLand;
        }
        var mayStart = key switch
        {
            TerrainKeys.Road => block.IsInland() || block.IsCove(),
            TerrainKeys.River => !block.IsPier(),
            _ => false,
        };
        return mayStart ? "" : Sites.NeedsInland;
    }

    public bool IsOnBoard(Vector2Int cell) =>
        Math.Abs(2 * cell.X) < draft.Terrain.x && Math.Abs(2 * cell.Y) < draft.Terrain.y;

    /// <summary>The cells of a stroke, and why it cannot be built; the error is empty when it can.</summary>
    public (List<Vector2Int> Path, string Error) Plan(string key, Vector2Int from, Vector2Int to)
    {
        var (path, error) = PlanApart(key, from, to);
        var rungs = key == TerrainKeys.Road ? _shared.Rungs(path) : 0;
        if (rungs <= MostRungs)
            return (path, error);
        var shared = FindWay(key, from, to, _shared.Find);
        var isBetter = shared.Count > 0 && _shared.Rungs(shared) < rungs && ErrorOf(key, shared).Length == 0;
        return isBetter ? (shared, "") : (path, error);
    }

    /// <summary>The same without regard to the roads that are there.</summary>
    private (List<Vector2Int> Path, string Error) PlanApart(string key, Vector2Int from, Vector2Int to)
    {
        var path = IsOnBoard(to) ? FindWay(key, from, to, FindBent) : [];
        if (path.Count == 0)
            return (path, Brushes.OffTheBoard);
        if (key == TerrainKeys.River)
        {
            path = _mouths.RunIntoSea(path);
            return (path, ErrorOf(key, path));
        }
        // A way that is found from its other end turns elsewhere.
        var straightBack = FindWay(key, to, from, FindStraight);
        straightBack.Reverse();
        var bentBack = FindWay(key, to, from, FindBent);
        bentBack.Reverse();
        List<Vector2Int>[] ways = [FindWay(key, from, to, FindStraight), straightBack, path, bentBack];
        return ways.Select(way => (Path: way, Error: ErrorOf(key, way)))
            .MinBy(plan => (plan.Error.Length > 0, Cuts(plan.Path), key == TerrainKeys.Road ? Joints(plan.Path) : 0));
    }

    /// <summary>A road reaches a harbour only from its landing, and touches no other cell beside it.</summary>
    /// <param name="find">gets the ends of the way and the cells that are closed to it</param>
    private List<Vector2Int> FindWay(
        string key,
        Vector2Int from,
        Vector2Int to,
        Func<Vector2Int, Vector2Int, IReadOnlyCollection<Vector2Int>, List<Vector2Int>> find
    )
    {
        var start = key == TerrainKeys.Road ? draft.LandingOf(from) : null;
        var end = key == TerrainKeys.Road ? draft.LandingOf(to) : null;
        List<Vector2Int> closed = [];
        if (start is not null)
            closed.AddRange([from, .. MapWalls.Around(from)]);
        if (end is not null)
            closed.AddRange([to, .. MapWalls.Around(to)]);
        closed.RemoveAll(cell => cell == start || cell == end);

        var way = find(start ?? from, end ?? to, closed);
        if (way.Count == 0)
            return find(from, to, []);
        if (way[0] != from)
            way.Insert(0, from);
        if (way[^1] != to)
            way.Add(to);
        return way;
    }

    private List<Vector2Int> FindBent(Vector2Int from, Vector2Int to, IReadOnlyCollection<Vector2Int> closed)
    {
        _grid.FillPositionMask(closed, StrokeGrid.Closed);
        var way = _grid.FindRoadPath(from, to);
        _grid.ResetPositionMask(closed);
        return way;
    }

    /// <summary>
    /// The bent way's steps in the order that keeps nearest to the drawn line. It avoids turning on a river and at the foot of
    /// a slope: a bridge and a ramp are straight.
    /// </summary>
    private List<Vector2Int> FindStraight(Vector2Int from, Vector2Int to, IReadOnlyCollection<Vector2Int> closed)
    {
        var bent = FindBent(from, to, closed);
        var steps = bent.Zip(bent.Skip(1), MapWalls.DirIndex).ToList();
        var start = Cells.Centre(from);
        var line = Cells.Centre(to) - start;
        List<Vector2Int> way = [.. bent.Take(1)];
        var step = -1;
        while (steps.Count > 0)
        {
            step = steps.Distinct().MinBy(next => (IsBadTurn(next), DistanceToLine(Ahead(next))));
            steps.Remove(step);
            way.Add(Ahead(step));
        }
        return way;

        Vector2Int Ahead(int direction) => HexCube.GetPoint(way[^1], MapWalls.WallDirs[direction]);

        float DistanceToLine(Vector2Int cell) => Vector3.Cross(line, Cells.Centre(cell) - start).Length();

        bool IsBadTurn(int next) =>
            way.Count > 1
            && next != step
            && (IsRiver(way[^1]) || Math.Max(draft.CellY(way[^2]), draft.CellY(Ahead(next))) > draft.CellY(way[^1]));
    }

    private bool IsRiver(Vector2Int cell) => draft.BlockAt(cell)?.key == TerrainKeys.River;

    /// <summary>How often a new road would turn on a river, and get no bridge.</summary>
    private int Cuts(List<Vector2Int> path) =>
        path.Zip(path.Skip(1), path.Skip(2))
            .Count(cells =>
                IsRiver(cells.Second)
                && MapWalls.DirIndex(cells.First, cells.Second) != MapWalls.DirIndex(cells.Second, cells.Third)
            );

    /// <summary>
    /// How often a new road would join others on its way: pieces of road join wherever two lie side by side.
    /// </summary>
    private int Joints(List<Vector2Int> path) =>
        path.Skip(MeetingRoom)
            .SkipLast(MeetingRoom)
            .Count(cell => HexCube.DistanceRing(cell, 1).Append(cell).Any(near => draft.BlockAt(near).IsNormalRoad()));

    /// <summary>
    /// The cells after one up to another along a straight line, for a pointer that moves more than a cell a frame.
    /// </summary>
    public List<Vector2Int> Between(Vector2Int from, Vector2Int to)
    {
        if (!IsOnBoard(from) || !IsOnBoard(to) || from == to)
            return [to];
        // A line along the border of two cells keeps to one side.
        var nudge = new Vector3(0.001f, 0, 0.002f);
        var start = Cells.Centre(from) + nudge;
        var end = Cells.Centre(to) + nudge;
        var steps = (int)HexCube.Distance(from, to);
        var points = Enumerable.Range(1, steps).Select(step => Vector3.Lerp(start, end, (float)step / steps));
        return [.. points.Select(point => HexCube.FromPosition(point).ToOffset())];
    }

    public Dictionary<Vector2Int, float> PathHeights(IEnumerable<Vector2Int> cells) =>
        cells.Distinct().ToDictionary(cell => cell, draft.CellY);

    /// <summary>The cells of a stroke, before it is built, where a road and a river will meet.</summary>
    public List<Vector2Int> Crossings(string key, List<Vector2Int> path) =>
        key switch
        {
            TerrainKeys.Road => path.FindAll(IsRiver),
            TerrainKeys.River => path.FindAll(cell => draft.BlockAt(cell).IsNormalRoad()),
            _ => [],
        };

    /// <summary>Only a road that runs straight across gets one.</summary>
    public bool HasBridge(Vector2Int cell) => draft.BlockAt(cell) is { key: TerrainKeys.River, isLink: true };

    /// <summary>Builds a stroke without an error. Its cells keep their heights and kinds of ground.</summary>
    public void Build(DefineElement element, List<Vector2Int> path)
    {
        if (path.Count == 0 || Brushes.TemplateOf(element) is not { } template)
            return;
        if (element.Key == MapWalls.WallKey)
        {
            draft.Walls.Build(path);
            return;
        }

        var banks = element.Key == TerrainKeys.River ? _mouths.Banks(path) : [];
        draft.With(template, () => path.ForEach(Lay));
        draft.FillUp(banks, path[0]);
        draft.Terrain.RefreshBlock(path.ConvertAll(MathTools.ToVector3), check: true);
        var gates = path.FindAll(draft.Walls.IsWall);
        gates.ForEach(draft.Walls.MakeGate);
        if (gates.Count > 0)
            draft.Walls.RebuildWalls();
        draft.MarkChanged();
    }

    private void Lay(Vector2Int cell)
    {
        draft.Walls.ClearDecorationForWall(cell);
        // A river stays; the refresh puts a bridge on it where a road comes from both sides.
        if (draft.BlockAt(cell) is not { key: not TerrainKeys.River } before)
            return;
        draft.Terrain.AddSimpleBlock(MathTools.ToVector3(cell));
        draft.BlockAt(cell)?.SetHeight(before.height);
        draft.BlockAt(cell)?.FollowCategory(before.category);
    }

    private string ErrorOf(string key, List<Vector2Int> path)
    {
        if (key == MapWalls.WallKey)
            return draft.Walls.WallStrokeError(path);
        var blocks = path.Select(draft.BlockAt).OfType<BuildBlock>().ToList();
        if (blocks.Count < path.Count)
            return key == TerrainKeys.River && blocks.Count > 0 ? Sites.NeedsInland : Sites.NeedsLand;
        return key == TerrainKeys.River ? RiverError(path, blocks) : RoadError(path, blocks);
    }

    private string RiverError(List<Vector2Int> path, List<BuildBlock> blocks)
    {
        if (!blocks.Exists(block => block.IsInland()) || blocks.Exists(block => block.isSpecial))
            return Sites.NeedsInland;
        if (!draft.CanFillUp(_mouths.Banks(path), path))
            return Sites.NeedsInland;
        if (blocks.Exists(block => block.item is BuildWall))
            return MapWalls.InWater;
        return blocks.Exists(block => block.item is { node: true }) ? Sites.Taken : "";
    }

    private string RoadError(List<Vector2Int> path, List<BuildBlock> blocks)
    {
        // A road ends at the sea only where a harbour stands.
        var endsOnCoast = ((BuildBlock[])[blocks[0], blocks[^1]]).Any(end => end.IsCove() && end.item is null);
        if (endsOnCoast || blocks.Exists(block => !block.IsInland() && !block.IsCove()))
            return Sites.NeedsInland;

        if (path.Exists(SpoilsHarbour))
            return "EDITOR_HARBOUR_ROAD";

        for (var i = 1; i < path.Count; i++)
        {
            var before = blocks[i - 1];
            var block = blocks[i];
            var step = MapWalls.WallDirs[MapWalls.DirIndex(path[i - 1], path[i])];
            if (before.item is BuildWall && block.item is BuildWall)
                return MapWalls.AlongRoad;
            if (Math.Abs(block.height - before.height) > 1)
                return "EDITOR_TOO_STEEP";
            if (LeavesSlope(before, step) || LeavesSlope(block, step))
                return SlopeRunsStraight;
            if (i + 1 == path.Count)
                break;

            // The cell at the foot of a step becomes the slope, which rises straight ahead to one side.
            var risesBehind = before.height == block.height + 1;
            var risesAhead = blocks[i + 1].height == block.height + 1;
            var isStraight = HexCube.GetPoint(path[i], step) == path[i + 1];
            if ((risesBehind && risesAhead) || ((risesBehind || risesAhead) && !isStraight))
                return SlopeRunsStraight;
        }
        return "";

        // Pieces of road join wherever they lie side by side, and a harbour has one road.
        bool SpoilsHarbour(Vector2Int cell) =>
            MapWalls.Around(cell).Any(near => draft.LandingOf(near) is { } landing && landing != cell);

        static bool LeavesSlope(BuildBlock block, HexDirectionRow step) =>
            block is BuildRoad { isSlope: true } slope && !slope.OnSlopeAxis(step);
    }
}

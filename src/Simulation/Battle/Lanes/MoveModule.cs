namespace Core;

using global::Core.Basics;
using Hexmarch;

public enum UnitMoveStatus
{
    Moving,
    Completed,
    Failed,
    InvalidPath,
    NotMoving,
}

/// <summary>
/// Walks troops step by step over a small grid, <see cref="GridScale"/> times as fine as the map's. One troop stands on
/// a small cell; who finds his way taken waits and is woken when it is free. A small cell is named by its axial
/// coordinates, a map cell as everywhere.
/// </summary>
public sealed partial class MoveModule : ModuleBase
{
    public readonly record struct SmallGridPositionInfo(Unit Occupant, int Faction);

    private readonly Dictionary<Vector2Int, SmallGridPositionInfo> _smallGridOccupancy = [];
    private readonly Dictionary<Vector2Int, List<Unit>> _waitingUnits = [];
    private bool _strictOccupancy = true;

    public override string Key => "Move";

    /// <summary>
    /// The module started last, for the view of the match on screen. Rules ask their core: in a room host this is any
    /// match's.
    /// </summary>
    public static MoveModule? Instance { get; private set; }

    public int GridScale { get; private set; } = 3;

    /// <summary>How many small steps from the next map cell's middle count as being there.</summary>
    public int AllowedDistance { get; private set; } = 1;

    public void SetGridScale(int scale) => GridScale = Math.Max(scale, 1);

    public void SetAllowedDistance(int distance) => AllowedDistance = Math.Max(distance, 0);

    /// <summary>When it is off, troops of one side pass through each other.</summary>
    public void SetStrictOccupancy(bool strict) => _strictOccupancy = strict;

    public override void OnInit()
    {
        Forget();
        Instance = this;
    }

    public override void OnDestroy()
    {
        Forget();
        if (Instance == this)
            Instance = null;
    }

    private void Forget()
    {
        _smallGridOccupancy.Clear();
        _waitingUnits.Clear();
    }

    public bool StartUnitMove(Unit? unit, Vector2Int[]? gridPath)
    {
        if (unit is not IMoveUnit { MoveProp: var move } || gridPath is not { Length: > 1 })
            return false;
        CancelUnitMove(unit);
        move.GridPath = gridPath;
        move.GridPathIndex = 0;
        move.Moving = true;
        move.moveStartTime = Core.RunTime;
        move.SmallGridCube = BigGridToSmallGrid(unit.MapProp.Position);
        OccupySmallGrid(move.SmallGridCube, unit, unit.GetGroup());
        return AdvanceToNextSegment(unit, move);
    }

    /// <summary>Once a frame for every troop that moves.</summary>
    public UnitMoveStatus UpdateUnitMove(Unit? unit)
    {
        if (unit is not IMoveUnit { MoveProp: { Moving: true } move })
            return UnitMoveStatus.NotMoving;
        if (Core.RunTime - move.moveStartTime < move.moveTime)
            return UnitMoveStatus.Moving;

        move.SmallGridCube = move.CurrentMoveTargetSmallCube;
        if (
            NextCell(move) is { } next
            && SmallGridDistance(move.SmallGridCube, BigGridToSmallGrid(next)) <= AllowedDistance
        )
        {
            unit.MapProp.Position = next;
            move.GridPathIndex++;
            if (NextCell(move) is not null)
                return AdvanceToNextSegment(unit, move) ? UnitMoveStatus.Moving : UnitMoveStatus.Failed;
            Finish(move);
            return UnitMoveStatus.Completed;
        }
        if (
            move.SmallPathIndex + 1 < move.SmallPath?.Length
            && MoveToSmallGrid(unit, move, move.SmallPath[move.SmallPathIndex + 1])
        )
        {
            move.SmallPathIndex++;
            return UnitMoveStatus.Moving;
        }
        if (AdvanceToNextSegment(unit, move))
            return UnitMoveStatus.Moving;
        if (move.GridPath is null)
            return UnitMoveStatus.Completed;
        return UnitMoveStatus.Failed;
    }

    public void CancelUnitMove(Unit? unit)
    {
        if (unit is not IMoveUnit { MoveProp: var move })
            return;
        StopWaiting(unit, move);
        var held = move.Moving ? move.CurrentMoveTargetSmallCube : move.SmallGridCube;
        Finish(move);
        Leave(unit, held);
    }

    private static void Finish(MoveProp move)
    {
        move.Moving = false;
        move.GridPath = move.SmallPath = null;
        move.GridPathIndex = move.SmallPathIndex = 0;
    }

    private static Vector2Int? NextCell(MoveProp move) =>
        move.GridPathIndex + 1 < move.GridPath?.Length ? move.GridPath[move.GridPathIndex + 1] : null;

    /// <summary>
    /// Finds the path to the next map cell and takes the first step; else the troop waits for the taken cells around
    /// it.
    /// </summary>
    private bool AdvanceToNextSegment(Unit unit, MoveProp move)
    {
        if (NextCell(move) is not { } next)
        {
            Finish(move);
            return false;
        }
        var goal = BigGridToSmallGrid(next);
        if (
            FindSmallGridPath(move.SmallGridCube, goal, unit.GetGroup()) is { Length: > 1 } path
            && MoveToSmallGrid(unit, move, path[1])
        )
        {
            move.SmallPath = path;
            move.SmallPathIndex = 1;
            return true;
        }
        move.Moving = false;
        foreach (var side in Around)
        {
            if (!IsSmallGridMovable(move.SmallGridCube + side, unit.GetGroup()))
                WaitFor(move.SmallGridCube + side, unit);
        }

        return false;
    }

    private void WaitFor(Vector2Int smallGrid, Unit unit)
    {
        if (!_waitingUnits.TryGetValue(smallGrid, out var waiting))
            _waitingUnits.Add(smallGrid, waiting = []);
        waiting.Add(unit);
    }

    private void StopWaiting(Unit unit, MoveProp move)
    {
        foreach (var side in Around)
        {
            if (
                _waitingUnits.TryGetValue(move.SmallGridCube + side, out var waiting)
                && waiting.Remove(unit)
                && waiting.Count == 0
            )
            {
                _waitingUnits.Remove(move.SmallGridCube + side);
            }
        }
    }

    private bool MoveToSmallGrid(Unit unit, MoveProp move, Vector2Int target)
    {
        if (!IsSmallGridMovable(target, unit.GetGroup()))
            return false;
        var from = move.SmallGridCube;
        // The new cell is taken before the old one is freed, so that a woken troop cannot get in between.
        OccupySmallGrid(target, unit, unit.GetGroup());
        move.CurrentMoveTargetSmallCube = target;
        move.moveTime = FixedMath.Divide(WorldDistance(from, target) * 1000, move.Speed > 0 ? move.Speed / 100f : 1);
        move.moveStartTime = Core.RunTime;
        Leave(unit, from);
        return true;
    }

    /// <summary>Troops that begin on one spot overwrite each other there: only the last one frees it.</summary>
    private void Leave(Unit unit, Vector2Int smallGrid)
    {
        if (_smallGridOccupancy.TryGetValue(smallGrid, out var info) && info.Occupant == unit)
            ReleaseSmallGrid(smallGrid);
    }

    public void OccupySmallGrid(Vector2Int smallGrid, Unit unit, int faction) =>
        _smallGridOccupancy[smallGrid] = new(unit, faction);

    public bool IsSmallGridMovable(Vector2Int smallGrid, int faction) =>
        !_smallGridOccupancy.TryGetValue(smallGrid, out var info) || !_strictOccupancy && info.Faction == faction;

    public List<Vector2Int> GetOccupiedSmallGrids() => [.. _smallGridOccupancy.Keys];

    /// <summary>Frees a cell and wakes who waits for it, the last one first, until one of them can go.</summary>
    public void ReleaseSmallGrid(Vector2Int smallGrid)
    {
        if (!_smallGridOccupancy.Remove(smallGrid) || !_waitingUnits.TryGetValue(smallGrid, out var waiting))
            return;
        for (var i = waiting.Count - 1; i >= 0 && i < waiting.Count; i--)
        {
            var unit = waiting[i];
            var move = ((IMoveUnit)unit).MoveProp;
            StopWaiting(unit, move);
            move.Moving = true;
            if (AdvanceToNextSegment(unit, move))
                return;
        }
    }
}

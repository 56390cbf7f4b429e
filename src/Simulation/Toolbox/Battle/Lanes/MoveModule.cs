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
/// Moves troops step by step over a grid that is <see cref="GridScale"/> times as fine as the map's. A small cell holds
/// one troop; a blocked troop waits and is woken when a neighbouring cell is released. Small cells use axial
/// coordinates, map cells offset coordinates.
/// </summary>
public sealed partial class MoveModule : ModuleBase
{
    public readonly record struct SmallGridPositionInfo(Unit Occupant, int Faction);

    private readonly Dictionary<Vector2Int, SmallGridPositionInfo> _smallGridOccupancy = [];
    private readonly Dictionary<Vector2Int, List<Unit>> _waitingUnits = [];
    private bool _strictOccupancy = true;

    public override string Key => "Move";

    /// <summary>
    /// The module started last, for the view. Rules must get it from their core: a room host runs several.
    /// </summary>
    public static MoveModule? Instance { get; private set; }

    public int GridScale { get; private set; } = 3;

    /// <summary>The distance in small cells at which the next map cell counts as reached.</summary>
    public int AllowedDistance { get; private set; } = 1;

    public void SetGridScale(int scale) => GridScale = Math.Max(scale, 1);

    public void SetAllowedDistance(int distance) => AllowedDistance = Math.Max(distance, 0);

    /// <summary>When false, troops of the same side pass through each other.</summary>
    public void SetStrictOccupancy(bool strict) => _strictOccupancy = strict;

    public override void OnInit()
    {
        ClearOccupancy();
        Instance = this;
    }

    public override void OnDestroy()
    {
        ClearOccupancy();
        if (Instance == this)
            Instance = null;
    }

    private void ClearOccupancy()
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

    /// <summary>Call every frame for every moving troop.</summary>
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
        var heldCell = move.Moving ? move.CurrentMoveTargetSmallCube : move.SmallGridCube;
        Finish(move);
        Leave(unit, heldCell);
    }

    private static void Finish(MoveProp move)
    {
        move.Moving = false;
        move.GridPath = null;
        move.SmallPath = null;
        move.GridPathIndex = 0;
        move.SmallPathIndex = 0;
    }

    private static Vector2Int? NextCell(MoveProp move) =>
        move.GridPathIndex + 1 < move.GridPath?.Length ? move.GridPath[move.GridPathIndex + 1] : null;

    /// <summary>
    /// Finds the path to the next map cell and takes its first step. If blocked, the troop waits for the occupied cells
    /// around it.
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
        foreach (var offset in NeighborOffsets)
        {
            if (!IsSmallGridMovable(move.SmallGridCube + offset, unit.GetGroup()))
                WaitFor(move.SmallGridCube + offset, unit);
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
        foreach (var offset in NeighborOffsets)
        {
            if (
                _waitingUnits.TryGetValue(move.SmallGridCube + offset, out var waiting)
                && waiting.Remove(unit)
                && waiting.Count == 0
            )
            {
                _waitingUnits.Remove(move.SmallGridCube + offset);
            }
        }
    }

    private bool MoveToSmallGrid(Unit unit, MoveProp move, Vector2Int target)
    {
        if (!IsSmallGridMovable(target, unit.GetGroup()))
            return false;
        var from = move.SmallGridCube;
        // Occupy the new cell before releasing the old one, so that a woken troop cannot take it.
        OccupySmallGrid(target, unit, unit.GetGroup());
        move.CurrentMoveTargetSmallCube = target;
        var speed = move.Speed > 0 ? move.Speed / 100f : 1;
        move.moveTime = FixedMath.Divide(WorldDistance(from, target) * 1000, speed);
        move.moveStartTime = Core.RunTime;
        Leave(unit, from);
        return true;
    }

    /// <summary>Troops that start on one cell overwrite each other's entry; only the last one releases it.</summary>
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

    /// <summary>Frees a cell and wakes its waiting troops, last first, until one of them can move.</summary>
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

namespace Core.Basics;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// The cell-to-cell movement state of a troop or a moving area. Path arrays are replaced, never modified, because the
/// view may be reading them.
/// </summary>
public class MoveProp
{
    public enum Type
    {
        Road,
        Line,
    }

    /// <summary>
    /// The whole path and the index of the current leg. The row form stores indexes as bytes; the fields are wider
    /// because long sea routes need it.
    /// </summary>
    public Vector2Int[] Plan = [];
    public int PlanIndex;

    /// <summary>The cells of the current leg and the index of the current cell.</summary>
    public Vector2Int[] Positions = [];
    public int index;

    public Vector2Int Direction;
    public Vector2Int Target;
    public Type type;

    /// <summary>Milliseconds per cell.</summary>
    public int Speed;
    public string RoadType = "";
    public HexDirectionRow Dir;

    /// <summary>
    /// The current step in milliseconds of game time: its start, its duration, the time added by stops, and the start
    /// of the current stop.
    /// </summary>
    public long moveStartTime,
        moveTime,
        waitTime,
        stopTime;
    public int progress;
    public bool Moving;

    /// <summary>Paths on the large and the small grid.</summary>
    public Vector2Int[]? GridPath,
        SmallPath;
    public int GridPathIndex;
    public int SmallPathIndex;
    public Vector2Int BigGridCube;
    public Vector2Int SmallGridCube;
    public Vector2Int CurrentMoveTargetBigCube;
    public Vector2Int CurrentMoveTargetSmallCube;

    private Vector3 _cachedWorldPosition;
    private long _cachedGameTime = -1;

    public MoveProp() { }

    public MoveProp(object?[]? data)
    {
        var row = new TableRow(data ?? []);
        Direction = row.Optional(0, PropValue.Cell);
        Plan = row.Optional(1, PropValue.Cells);
        PlanIndex = row.Optional(2, TableValue.Byte);
        Target = row.Optional(3, PropValue.Cell);
        Speed = row.Optional(4, TableValue.Int);
        Positions = row.Optional(6, PropValue.Cells);
        index = row.Optional(7, TableValue.Byte);
    }

    public long moveEndTime => moveStartTime + moveTime + waitTime;

    /// <summary>Applies one field change. Returns whether the field changed, and its old value.</summary>
    public bool UpdateField(string key, object? value, out object? old)
    {
        old = null;
        switch (key)
        {
            case DefineType.Direction:
                return UpdateDirection(value, out old);
            case DefineType.Plan:
                return PropValue.Replace(ref Plan, value is null or object?[] ? PropValue.Cells(value) : Plan, out old);
            case DefineType.Positions:
                return PropValue.Replace(
                    ref Positions,
                    value is null or object?[] ? PropValue.Cells(value) : Positions,
                    out old
                );
            case DefineType.Speed:
                return PropValue.Set(ref Speed, TableValue.Int(value), out old);
            case DefineType.PlanIndex:
                var next = TableValue.Byte(value);
                if (PlanIndex == next)
                    return false;
                old = (byte)PlanIndex;
                PlanIndex = next;
                return true;
            default:
                return false;
        }
    }

    private bool UpdateDirection(object? value, out object? old)
    {
        old = Direction;
        if (value is null or byte[] { Length: 0 })
        {
            Direction = default;
        }
        else if (value is byte[] { Length: >= 2 })
        {
            var next = PropValue.Cell(value);
            if (next == Direction)
            {
                old = null;
                return false;
            }
            Direction = next;
        }
        return true;
    }

    /// <summary>The world position at a game time. Cached, because the view asks every frame.</summary>
    public Vector3 GetPrecisePositionAtTime(long gameTime)
    {
        if (gameTime != _cachedGameTime)
        {
            _cachedWorldPosition = PositionAt(gameTime);
            _cachedGameTime = gameTime;
        }
        return _cachedWorldPosition;
    }

    public void ClearPositionCache() => _cachedGameTime = -1;

    private Vector3 PositionAt(long gameTime)
    {
        var plan = Plan;
        if (plan.Length == 0)
            return Centre(Target);
        if (!Moving)
            return Centre(plan[Math.Min(index, plan.Length - 1)]);

        var elapsed = gameTime - moveStartTime;
        if (elapsed <= 0)
            return Centre(plan[0]);
        if (elapsed >= moveTime)
            return Centre(plan[^1]);

        var along = (float)elapsed / moveTime * (plan.Length - 1);
        var cell = Math.Min((int)along, plan.Length - 1);
        var from = Centre(plan[cell]);
        var to = Centre(plan[Math.Min(cell + 1, plan.Length - 1)]);
        return from + Math.Clamp(along - cell, 0, 1) * (to - from);
    }

    private static Vector3 Centre(Vector2Int cell) => HexCube.FromOffset(cell).ToPosition();
}

/// <summary>An object that moves from cell to cell.</summary>
public interface IMoveUnit
{
    MapProp MapProp { get; }
    MoveProp MoveProp { get; set; }
    int GetGroup();
    object? GetId();
}

/// <summary>An object that moves along a lane.</summary>
public interface ILaneUnit
{
    MapProp MapProp { get; }
    LaneMoveProp? LaneMoveProp { get; set; }
    int GetGroup();
    object? GetId();
}

namespace Kiv;

using System.Numerics;
using Game;
using Hexmarch;

/// <summary>
/// What the parts that walk over hex cells share. They write one leg at a time onto the element's entity, and
/// <see cref="MoveSystem"/> carries it along. Times are milliseconds of game time.
/// </summary>
public abstract class GridPart : BasePart
{
    /// <summary>Heights that differ by less are level.</summary>
    private const float LevelTolerance = 0.001f;

    private MoveStatus _lastMoveStatus;
    private float _stopTime;
    private Action? _endCb;

    protected Move Self { get; private set; } = null!;
    protected MoveStatus CurrentStatus { get; private set; }

    /// <summary>When the rules reported what comes next. The frame thread may be some frames further when it gets here.</summary>
    public int? ReportTime { get; set; }

    protected int Now => ReportTime ?? Global.gameTime;

    public void Init(Move target)
    {
        Self = target;
        None();
        World.Set(target.GetEntity(), new LookStatusData(LookStatus.None));
    }

    public bool IsMoving() => CurrentStatus is not (MoveStatus.None or MoveStatus.Stop);

    /// <summary>How much of the current leg is done, from 0 to 1.</summary>
    public float GetProgress() => Leg.progress;

    /// <summary>Matters only to a leg without a time.</summary>
    public void UpdateSpeed(float speed)
    {
        if (TryGetLeg(out var leg))
            World.Set(Self.GetEntity(), leg with { speed = speed });
    }

    /// <summary>
    /// Calls at once when the element stands, else when it next does. Only the last callback is kept.
    /// </summary>
    public void WaitStopDoing(Action callback)
    {
        if (IsMoving())
            _endCb = callback;
        else
            callback();
    }

    /// <summary>Freezes the current leg.</summary>
    public virtual void Stop()
    {
        if (CurrentStatus == MoveStatus.Stop)
            return;
        if (IsMoving())
            Self.OnMoveStop();
        _lastMoveStatus = CurrentStatus;
        _stopTime = Now;
        SetStatus(MoveStatus.Stop);
    }

    /// <summary>Goes on where <see cref="Stop"/> froze the leg.</summary>
    public void Resume()
    {
        if (CurrentStatus != MoveStatus.Stop)
            return;
        Self.OnMoveStart();
        if (TryGetLeg(out var leg))
        {
            leg.waitTime += Now - _stopTime;
            World.Set(Self.GetEntity(), leg);
        }
        SetStatus(_lastMoveStatus);
    }

    public virtual void End()
    {
        None();
        Self.OnMoveStop();
        var callback = _endCb;
        _endCb = null;
        callback?.Invoke();
    }

    /// <summary>Ends the movement without notifications.</summary>
    public void None() => SetStatus(MoveStatus.None);

    public void LookPosition(Vector3 point) => Look(LookStatus.Position, new() { position = point });

    public void LookTarget(EngineObject? target)
    {
        if (target is not null)
            Look(LookStatus.Target, new() { target = target.GetEntity() });
    }

    /// <summary>The current leg; all zero before the first.</summary>
    protected MoveData Leg => TryGetLeg(out var leg) ? leg : default;

    protected bool TryGetLeg(out MoveData leg) => World.TryGet(Self.GetEntity(), out leg);

    protected void Look(LookStatus status, LookData look) =>
        WriteLook(Self.GetEntity(), status, look with { speed = Self.GetRotateSpeed() });

    /// <summary>
    /// Writes a straight leg, or a curve if it has a middle. A leg without a time is walked at the speed.
    /// </summary>
    protected void WriteLeg(Vector3 start, Vector3? middle, Vector3 end, float startTime, float time, float speed)
    {
        var leg = new MoveData
        {
            start = start,
            middle = middle ?? default,
            end = end,
        };
        if (time > 0)
        {
            leg.startTime = startTime;
            leg.time = time;
        }
        else
        {
            var corner = middle ?? start;
            leg.speed = speed;
            leg.distance = Vector3.Distance(start, corner) + Vector3.Distance(corner, end);
        }
        SetStatus(middle is null ? MoveStatus.Line : MoveStatus.Turn);
        World.Set(Self.GetEntity(), leg);
    }

    /// <summary>The centre of a cell, on the ground.</summary>
    protected static Vector3 Cell(Vector2Int cell) =>
        HexCube.FromOffset(cell).ToPosition() + Vector3.UnitY * TerrainHeight.Y(cell);

    /// <summary>The middle of the edge between two cells, as high as the higher of them.</summary>
    protected static Vector3 Mid(Vector2Int a, Vector2Int b) =>
        MathTools.GetMiddle(a, b) + Vector3.UnitY * Math.Max(TerrainHeight.Y(a), TerrainHeight.Y(b));

    protected static bool IsSlope(float fromHeight, float toHeight) => Math.Abs(fromHeight - toHeight) > LevelTolerance;

    /// <summary>The height of a leg's middle where it arches from one level to another.</summary>
    protected static float ArchHeight(Vector3 start, Vector3 end) => (start.Y + end.Y) / 2 + TerrainHeight.SlopeArc;

    protected void SetStatus(MoveStatus status)
    {
        CurrentStatus = status;
        // An element may clear its part before it has ever walked.
        if (Self is not null)
            World.Set(Self.GetEntity(), new MoveStatusData(status));
    }
}

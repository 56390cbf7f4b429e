/*
 * Advances one troop by one frame and applies pushes from outside the walk. Tick plays any running
 * impulse, picks a target, steers, steps and then corrects for collisions, all on the troop's
 * LaneMoveProp. ApplyImpulse only stores a velocity and duration for later ticks to consume, while
 * ApplyDisplacement, Knockback and PullTowards move the troop at once. Code that changes the
 * position must be followed by UpdateBucket, which keeps the spatial index in step with it.
 */
namespace Core;

using global::Core.Basics;
using Kiv;

/// <summary>The per-frame movement step, and external pushes.</summary>
public partial class LaneMoveModule
{
    /// <summary>
    /// Arrived and Invalid are each reported once: both clear Moving, so the next tick returns Idle
    /// until a lane is started again.
    /// </summary>
    public LaneMoveStatus Tick(Unit? unit, int dtMs)
    {
        if (unit is null || ((ILaneUnit)unit).LaneMoveProp is not { } lane)
            return LaneMoveStatus.Idle;
        ApplyImpulseStep(lane, dtMs);
        if (!lane.Moving)
        {
            // A standing troop may just have been shifted by an impulse, so its bucket is
            // refreshed here too.
            UpdateBucket(unit, lane);
            return LaneMoveStatus.Idle;
        }
        var status = ResolveAndAdvanceTarget(unit, lane, out var target);
        if (status != LaneMoveStatus.Moving)
            return status;

        // Neighbours are collected once into the shared buffer; steering, step and collision
        // handling all read this same span.
        ReadOnlySpan<NearbyUnit> nearby = _nearby.AsSpan(0, CollectNearby(unit, lane, _nearby));
        var direction = SteerAroundOthers(unit, lane, target, dtMs, nearby);
        // Taken before the step, because ResolveCollision needs the position the troop came from.
        var before = lane.Position;
        ApplyStepWithCollision(lane, direction, dtMs, nearby);
        if (_resolveMode != ResolveMode.None)
            ResolveCollision(unit, lane, before, nearby);
        UpdateBucket(unit, lane);
        return LaneMoveStatus.Moving;
    }

    /// <summary>The pursued target, else the next cell of the lane.</summary>
    private LaneMoveStatus ResolveAndAdvanceTarget(Unit unit, LaneMoveProp lane, out Fix2 target)
    {
        // A pursued target wins over the lane and leaves PathIdx alone, so the walk later
        // continues from the same cell.
        if (TryGetTargetPos(lane, out target))
            return LaneMoveStatus.Moving;
        if (lane.Path is not { } path || lane.PathIdx >= path.Length)
        {
            lane.Moving = false;
            return LaneMoveStatus.Invalid;
        }

        var index = lane.PathIdx;
        target = GridToWorldFix(path[index]);
        // One tick can pass several cells. With five cells and PathIdx 3, reaching cells 3 and 4
        // raises it to 5, which means arrival.
        while (IsReached(lane, target))
        {
            if (++lane.PathIdx >= path.Length)
            {
                // Snaps to the last cell's position, as the troop may still be up to the threshold
                // away.
                lane.Position = target;
                lane.Velocity = Fix2.Zero;
                lane.Moving = false;
                UpdateBucket(unit, lane);
                return LaneMoveStatus.Arrived;
            }
            target = GridToWorldFix(path[lane.PathIdx]);
        }
        if (lane.PathIdx != index && LogsAction)
        {
            LogTools.Action(
                "[PathStep] u={0} pathIdx {1}->{2}/{3} pos={4} nextHex={5}",
                [unit.GetId(), index, lane.PathIdx, path.Length, lane.Position, path[lane.PathIdx]]
            );
        }

        return LaneMoveStatus.Moving;
    }

    /// <summary>
    /// Compares squares to avoid a root. The default threshold of 200 becomes 200 * 200 / 1000 =
    /// 40.
    /// </summary>
    private bool IsReached(LaneMoveProp lane, Fix2 target) =>
        (target - lane.Position).SqrMagnitude() <= Squared(_waypointThresholdFix);

    public static bool TryGetTargetPos(LaneMoveProp? selfLane, out Fix2 targetPos)
    {
        var pursues = selfLane?.HasPursueTarget ?? false;
        targetPos = pursues ? selfLane!.PursueTargetPos : Fix2.Zero;
        return pursues;
    }

    /// <summary>An impulse applies whether or not the troop is walking.</summary>
    private static void ApplyImpulseStep(LaneMoveProp lane, int dtMs)
    {
        if (lane.ImpulseRemainMs < 1)
            return;
        // Capping the step makes a push last exactly its duration: 50 ms at 33 ms per frame plays
        // as 33, then 17.
        var step = Math.Min(dtMs, lane.ImpulseRemainMs);
        lane.Position += Displacement(lane.ImpulseVelocity, step);
        lane.ImpulseRemainMs -= step;
        if (lane.ImpulseRemainMs < 1)
        {
            lane.ImpulseRemainMs = 0;
            lane.ImpulseVelocity = Fix2.Zero;
        }
    }

    /// <summary>Starts a timed push, replacing any current one.</summary>
    public static void ApplyImpulse(Unit? unit, Fix2 velocity, int durationMs)
    {
        // A duration of zero or less is ignored and leaves a running push in place.
        if (LaneOf(unit) is { } lane && durationMs > 0)
        {
            lane.ImpulseVelocity = velocity;
            lane.ImpulseRemainMs = durationMs;
        }
    }

    public void ApplyDisplacement(Unit? unit, Fix2 delta)
    {
        if (LaneOf(unit) is not { } lane)
            return;
        lane.Position += delta;
        UpdateBucket(unit!, lane);
    }

    /// <summary>Pushes a troop away from a point immediately. A troop exactly on the point stays.</summary>
    public void Knockback(Unit? unit, Fix2 sourcePos, int distanceFix)
    {
        if (LaneOf(unit) is { } lane)
            ApplyDisplacement(unit, Fix2.Mul((lane.Position - sourcePos).Normalize(), distanceFix));
    }

    /// <summary>
    /// The distance is not capped at the gap, so a longer pull carries the troop past the point.
    /// </summary>
    public void PullTowards(Unit? unit, Fix2 sourcePos, int distanceFix)
    {
        if (LaneOf(unit) is { } lane)
            ApplyDisplacement(unit, Fix2.Mul((sourcePos - lane.Position).Normalize(), distanceFix));
    }

    /// <summary>The displacement at a velocity over a number of milliseconds.</summary>
    private static Fix2 Displacement(Fix2 velocity, int milliseconds) => Fix2.Mul(velocity, milliseconds);

    /// <summary>Squares a distance in the scale of <see cref="Fix2.SqrMagnitude"/>.</summary>
    private static long Squared(long distance) => distance * distance / 1000;
}

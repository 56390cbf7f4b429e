namespace Core;

using global::Core.Basics;
using Kiv;

/// <summary>
/// Steering. It walks straight while the way is free. Else it turns to one side, by as little as it takes; when it gets
/// no nearer it begins with wider turns, and when nothing helps or its goal goes out of sight it tries the other side,
/// once.
/// </summary>
public partial class LaneMoveModule
{
    private const int OrbitMaxStep = 4;
    private const int OrbitImproveDeltaSqThreshold = 5;
    private const int OrbitEscalateFrames = 4;

    /// <summary>The turns that are tried, with cosine and sine in thousandths.</summary>
    private static readonly (short Degrees, int Cos, int Sin)[] Turns =
    [
        (35, 819, 574),
        (70, 342, 940),
        (105, -259, 966),
        (140, -766, 643),
        (175, -996, 87),
    ];

    private Fix2 SteerAroundOthers(Unit self, LaneMoveProp lane, Fix2 target, int dtMs, ReadOnlySpan<NearbyUnit> nearby)
    {
        var slotOffset = Fix2.Zero;
        if (TryPickAttackPosition(self, lane, nearby, out var slot))
        {
            slotOffset = slot - target;
            target = slot;
        }
        var direct = (target - lane.Position).Normalize();
        if (nearby.IsEmpty || direct == Fix2.Zero)
            return direct;
        var direction = SteerTargetSideFollow(self, lane, target, direct, slotOffset, dtMs, nearby);
        return direction == Fix2.Zero ? direct : direction;
    }

    /// <summary>Nothing when no turn helps.</summary>
    private static Fix2 SteerTargetSideFollow(
        Unit self,
        LaneMoveProp lane,
        Fix2 target,
        Fix2 direct,
        Fix2 slotOffset,
        int dtMs,
        ReadOnlySpan<NearbyUnit> nearby
    )
    {
        if (GivesUpLostTarget(lane, target - slotOffset))
            return Fix2.Zero;
        var distance = (target - lane.Position).SqrMagnitude();
        if (!WouldHit(lane, direct, dtMs, nearby))
        {
            lane.OrbitAngleDeg = 0;
            lane.OrbitNoProgressFrames = lane.OrbitMinIdx = lane.HasReversed = 0;
            lane.LastFramePassed = 1;
            lane.LastBestDistSq = distance;
            return direct;
        }
        WatchProgress(lane, distance);
        var heading = lane.Velocity.Normalize();
        if (heading == Fix2.Zero)
            heading = direct;
        if (lane.OrbitSide == 0)
            lane.OrbitSide = SelectOrbitSide(target - lane.Position, direct, slotOffset);
        if (TryTurn(lane, heading, dtMs, nearby, out var direction))
            return direction;
        Widen(self, lane);
        return Fix2.Zero;
    }

    private static bool Sees(LaneMoveProp lane, Fix2 place) =>
        (place - lane.Position).SqrMagnitude() <= Squared(lane.SightRange);

    /// <summary>
    /// A goal that goes out of sight on the way round was on the other side. When that was tried, too, all begins anew.
    /// </summary>
    private static bool GivesUpLostTarget(LaneMoveProp lane, Fix2 goal)
    {
        var isInSight = Sees(lane, goal);
        var isLost = lane.TargetWasInSight != 0 && !isInSight && lane.OrbitSide != 0;
        var givesUp = isLost && lane.HasReversed != 0;
        if (givesUp)
            ForgetSteering(lane);
        else if (isLost)
            Reverse(lane);
        lane.TargetWasInSight = (byte)(isInSight ? 1 : 0);
        return givesUp;
    }

    private static void Reverse(LaneMoveProp lane)
    {
        lane.OrbitMinIdx = 0;
        lane.OrbitSide = (sbyte)-lane.OrbitSide;
        lane.HasReversed = 1;
    }

    /// <summary>Several frames without coming nearer: begin with the next wider turn.</summary>
    private static void WatchProgress(LaneMoveProp lane, long distance)
    {
        if (lane.LastFramePassed != 0 && lane.LastBestDistSq != 0)
        {
            if (distance - lane.LastBestDistSq < -OrbitImproveDeltaSqThreshold)
            {
                lane.OrbitNoProgressFrames = 0;
            }
            else if (++lane.OrbitNoProgressFrames >= OrbitEscalateFrames)
            {
                lane.OrbitNoProgressFrames = 0;
                if (lane.OrbitMinIdx < OrbitMaxStep)
                    lane.OrbitMinIdx++;
            }
        }
        lane.LastBestDistSq = distance;
    }

    private static sbyte SelectOrbitSide(Fix2 toTarget, Fix2 direct, Fix2 slotOffset)
    {
        var towards = slotOffset == Fix2.Zero ? toTarget : slotOffset;
        return (sbyte)((long)direct.x * towards.y - (long)direct.y * towards.x < 0 ? 1 : -1);
    }

    private static bool TryTurn(
        LaneMoveProp lane,
        Fix2 heading,
        int dtMs,
        ReadOnlySpan<NearbyUnit> nearby,
        out Fix2 direction
    )
    {
        for (int i = lane.OrbitMinIdx; i < Turns.Length; i++)
        {
            var (degrees, cos, sin) = Turns[i];
            direction = RotateGeneric(heading, cos, -lane.OrbitSide * sin);
            if (WouldHit(lane, direction, dtMs, nearby))
                continue;
            lane.OrbitAngleDeg = (short)(lane.OrbitSide * degrees);
            lane.OrbitTestDir = direction;
            lane.OrbitTestEndPos = StepEnd(lane, direction, dtMs);
            lane.LastFramePassed = 1;
            return true;
        }
        lane.OrbitAngleDeg = 0;
        direction = lane.OrbitTestDir = lane.OrbitTestEndPos = Fix2.Zero;
        return false;
    }

    /// <summary>No turn was free: a wider one next time, then the other side, then all anew.</summary>
    private static void Widen(Unit self, LaneMoveProp lane)
    {
        lane.LastFramePassed = lane.OrbitNoProgressFrames = 0;
        if (lane.OrbitMinIdx < OrbitMaxStep)
        {
            lane.OrbitMinIdx++;
        }
        else if (lane.HasReversed == 0)
        {
            Reverse(lane);
        }
        else
        {
            if (LogsAction)
            {
                LogTools.Action(
                    "[SteerWAIT] u={0} pos={1} orbit ramp exhausted (max idx + already reversed) → halt this frame",
                    [self.GetId(), lane.Position]
                );
            }

            ForgetSteering(lane);
        }
    }

    private static void ForgetSteering(LaneMoveProp lane)
    {
        lane.OrbitSide = 0;
        lane.OrbitAngleDeg = 0;
        lane.LastBestDistSq = 0;
        lane.OrbitNoProgressFrames =
            lane.OrbitMinIdx =
            lane.TargetWasInSight =
            lane.LastFramePassed =
            lane.HasReversed =
                0;
        lane.OrbitTestDir = lane.OrbitTestEndPos = lane.Velocity = Fix2.Zero;
    }

    /// <summary>Turns a direction and keeps its length at 1000.</summary>
    public static Fix2 RotateGeneric(Fix2 dir, int cosFix, int sinFix)
    {
        var turned = new Fix2(
            (int)(((long)cosFix * dir.x - (long)sinFix * dir.y) / 1000),
            (int)(((long)sinFix * dir.x + (long)cosFix * dir.y) / 1000)
        );
        return turned.SqrMagnitude() < 1 ? dir : turned.Normalize();
    }

    private static Fix2 StepEnd(LaneMoveProp lane, Fix2 direction, int dtMs) =>
        lane.Position + Way(Fix2.Mul(direction, lane.Speed), dtMs);

    /// <summary>
    /// Whether a step would run into somebody. Moving away from one whom the troop touches already is no hit.
    /// </summary>
    private static bool WouldHit(LaneMoveProp lane, Fix2 direction, int dtMs, ReadOnlySpan<NearbyUnit> nearby)
    {
        var end = StepEnd(lane, direction, dtMs);
        foreach (ref readonly var other in nearby)
        {
            if (other.IsEnemy ? !lane.AvoidEnemies : lane.IgnoreFriend && !other.IsObstacle)
                continue;
            if (other.HitSqNonEnemy < 1)
                continue;
            var distance = (other.Pos - end).SqrMagnitude();
            if (distance < other.HitSqNonEnemy && distance < (other.Pos - lane.Position).SqrMagnitude())
                return true;
        }
        return false;
    }
}

/*
 * Turns a target into a direction for one step, without moving the troop. SteerAroundOthers
 * replaces the target with an attack slot if it gets one; SteerTargetSideFollow then tests the
 * straight step and, if that is blocked, lets ApplyOrbitAngleRamp try the wider turns. The side,
 * the starting angle and the progress counters live in the lane and carry over between calls,
 * until a free straight step clears most of them or ResetSteering clears them all. Directions are
 * in thousandths.
 */
namespace Core;

using global::Core.Basics;
using Kiv;

/// <summary>
/// Steering. A troop walks straight while its path is free, and otherwise turns to one side by the smallest angle that
/// is free. Without progress it starts at wider angles. If all angles fail or the goal leaves its sight, it reverses
/// the side once.
/// </summary>
public partial class LaneMoveModule
{
    /// <summary>
    /// The last index of Turns; the two must change together.
    /// </summary>
    private const int OrbitMaxStep = 4;
    /// <summary>
    /// In squared distance units, as it is compared with a difference of squares.
    /// </summary>
    private const int OrbitImproveDeltaSqThreshold = 5;
    private const int OrbitEscalateFrames = 4;

    /// <summary>The angles to try, with cosine and sine in thousandths.</summary>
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
        // With no neighbours, or at the target itself, the steering state stays as it was.
        if (nearby.IsEmpty || direct == Fix2.Zero)
            return direct;
        var direction = SteerTargetSideFollow(self, lane, target, direct, slotOffset, dtMs, nearby);
        // If no angle is free, the straight direction is returned after all.
        return direction == Fix2.Zero ? direct : direction;
    }

    /// <summary>Returns zero if no direction is free.</summary>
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
        // Subtracting the offset gives back the real target, so sight is measured to it and not to
        // the slot.
        if (HandleSightLossReverse(lane, target - slotOffset))
            return Fix2.Zero;
        var distance = (target - lane.Position).SqrMagnitude();
        // A free straight step ends the detour. OrbitSide is kept, so the next detour starts on
        // the same side.
        if (!PredictedHitNonEnemy(lane, direct, dtMs, nearby))
        {
            lane.OrbitAngleDeg = 0;
            lane.OrbitNoProgressFrames = 0;
            lane.OrbitMinIdx = 0;
            lane.HasReversed = 0;
            lane.LastFramePassed = 1;
            lane.LastBestDistSq = distance;
            return direct;
        }
        UpdateTrendEscalation(lane, distance);
        // Turns are measured from the current movement, not from the line to the target, so they
        // add up over several frames. A troop at rest starts from the direct line.
        var heading = lane.Velocity.Normalize();
        if (heading == Fix2.Zero)
            heading = direct;
        // Chosen once and kept until Reverse or ResetSteering, so the troop does not switch sides
        // from frame to frame.
        if (lane.OrbitSide == 0)
            lane.OrbitSide = SelectOrbitSide(target - lane.Position, direct, slotOffset);
        if (ApplyOrbitAngleRamp(lane, heading, dtMs, nearby, out var direction))
            return direction;
        HandleRampHalt(self, lane);
        return Fix2.Zero;
    }

    private static bool IsInSight(LaneMoveProp lane, Fix2 point) =>
        (point - lane.Position).SqrMagnitude() <= Squared(lane.SightRange);

    /// <summary>
    /// Reverses the side when the goal leaves sight. If it was already reversed, resets the steering and returns true.
    /// </summary>
    private static bool HandleSightLossReverse(LaneMoveProp lane, Fix2 goal)
    {
        var isInSight = IsInSight(lane, goal);
        // True only in the frame in which sight ends, since TargetWasInSight is updated below.
        var isLost = lane.TargetWasInSight != 0 && !isInSight && lane.OrbitSide != 0;
        var givesUp = isLost && lane.HasReversed != 0;
        if (givesUp)
            ResetSteering(lane);
        else if (isLost)
            Reverse(lane);
        lane.TargetWasInSight = (byte)(isInSight ? 1 : 0);
        return givesUp;
    }

    /// <summary>
    /// Starts again at the narrowest angle. HasReversed blocks a second reversal until a free
    /// straight step or a reset clears it.
    /// </summary>
    private static void Reverse(LaneMoveProp lane)
    {
        lane.OrbitMinIdx = 0;
        lane.OrbitSide = (sbyte)-lane.OrbitSide;
        lane.HasReversed = 1;
    }

    /// <summary>After several frames without progress, starts at the next wider angle.</summary>
    private static void UpdateTrendEscalation(LaneMoveProp lane, long distance)
    {
        if (lane.LastFramePassed != 0 && lane.LastBestDistSq != 0)
        {
            // The squared distance must shrink by more than 5: from 10000, 9994 is progress but
            // 9996 is not. The fourth frame in a row without progress widens the starting angle.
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
        // Despite the field's name, this is the latest distance, stored even if it grew. Zero
        // means that there is nothing to compare with yet.
        lane.LastBestDistSq = distance;
    }

    private static sbyte SelectOrbitSide(Fix2 toTarget, Fix2 direct, Fix2 slotOffset)
    {
        var towards = slotOffset == Fix2.Zero ? toTarget : slotOffset;
        // The sign of the cross product tells on which side the slot lies. For direct (1000, 0)
        // and offset (0, -500) it is negative, so the side is 1, and the turns then lead towards
        // negative y. Without an offset both vectors are nearly parallel, and rounding or the
        // default of -1 decides.
        return (sbyte)((long)direct.x * towards.y - (long)direct.y * towards.x < 0 ? 1 : -1);
    }

    private static bool ApplyOrbitAngleRamp(
        LaneMoveProp lane,
        Fix2 heading,
        int dtMs,
        ReadOnlySpan<NearbyUnit> nearby,
        out Fix2 direction
    )
    {
        // Angles below OrbitMinIdx are skipped, so a troop without progress has to take a wider
        // turn.
        for (int i = lane.OrbitMinIdx; i < Turns.Length; i++)
        {
            var (degrees, cos, sin) = Turns[i];
            direction = RotateGeneric(heading, cos, -lane.OrbitSide * sin);
            if (PredictedHitNonEnemy(lane, direction, dtMs, nearby))
                continue;
            lane.OrbitAngleDeg = (short)(lane.OrbitSide * degrees);
            lane.OrbitTestDir = direction;
            lane.OrbitTestEndPos = StepEnd(lane, direction, dtMs);
            lane.LastFramePassed = 1;
            return true;
        }
        lane.OrbitAngleDeg = 0;
        lane.OrbitTestDir = Fix2.Zero;
        lane.OrbitTestEndPos = Fix2.Zero;
        direction = Fix2.Zero;
        return false;
    }

    /// <summary>No angle was free: try a wider one next time, then the other side, then reset.</summary>
    private static void HandleRampHalt(Unit self, LaneMoveProp lane)
    {
        // Keeps UpdateTrendEscalation from counting the next frame as well, since the angle is
        // already widened here. If everything stays blocked from index 0, halts 1 to 4 widen the
        // angle, the fifth reverses the side and the tenth resets.
        lane.LastFramePassed = 0;
        lane.OrbitNoProgressFrames = 0;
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

            ResetSteering(lane);
        }
    }

    private static void ResetSteering(LaneMoveProp lane)
    {
        lane.OrbitSide = 0;
        lane.OrbitAngleDeg = 0;
        lane.LastBestDistSq = 0;
        lane.OrbitNoProgressFrames = 0;
        lane.OrbitMinIdx = 0;
        lane.TargetWasInSight = 0;
        lane.LastFramePassed = 0;
        lane.HasReversed = 0;
        lane.OrbitTestDir = Fix2.Zero;
        lane.OrbitTestEndPos = Fix2.Zero;
        // Without a velocity the next detour turns from the direct line.
        lane.Velocity = Fix2.Zero;
    }

    /// <summary>Rotates a direction and normalises it.</summary>
    public static Fix2 RotateGeneric(Fix2 dir, int cosFix, int sinFix)
    {
        var turned = new Fix2(
            (int)(((long)cosFix * dir.x - (long)sinFix * dir.y) / 1000),
            (int)(((long)sinFix * dir.x + (long)cosFix * dir.y) / 1000)
        );
        // If the division cuts both parts to zero, the direction comes back without a turn.
        return turned.SqrMagnitude() < 1 ? dir : turned.Normalize();
    }

    /// <summary>
    /// Must match the step in ApplyStepWithCollision, or the prediction would test another position
    /// than the one the troop moves to.
    /// </summary>
    private static Fix2 StepEnd(LaneMoveProp lane, Fix2 direction, int dtMs) =>
        lane.Position + Displacement(Fix2.Mul(direction, lane.Speed), dtMs);

    /// <summary>Whether a step would collide. Moving away from a neighbour in contact is not a collision.</summary>
    private static bool PredictedHitNonEnemy(
        LaneMoveProp lane,
        Fix2 direction,
        int dtMs,
        ReadOnlySpan<NearbyUnit> nearby
    )
    {
        var end = StepEnd(lane, direction, dtMs);
        foreach (ref readonly var other in nearby)
        {
            // Despite the method's name, enemies count too if the lane avoids them. IgnoreFriend
            // skips friends but not obstacles.
            if (other.IsEnemy ? !lane.AvoidEnemies : lane.IgnoreFriend && !other.IsObstacle)
                continue;
            if (other.HitSqNonEnemy < 1)
                continue;
            var distance = (other.Pos - end).SqrMagnitude();
            // Example with a hit distance of 600: a step from 500 to 550 away still overlaps but
            // is allowed, while one from 500 to 450 is a hit. This lets a troop leave an overlap.
            if (distance < other.HitSqNonEnemy && distance < (other.Pos - lane.Position).SqrMagnitude())
                return true;
        }
        return false;
    }
}

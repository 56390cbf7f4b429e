namespace Core;

using global::Core.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// Somebody or something near a walking troop. <see cref="SumR"/> is the distance at which the two touch,
/// <see cref="HitSqNonEnemy"/> the square of how near they may come with the overlap that is allowed.
/// </summary>
public readonly record struct NearbyUnit(
    Fix2 Pos,
    int SumR,
    long SumRSq,
    long HitSqNonEnemy,
    bool IsEnemy,
    bool IsObstacle
);

/// <summary>What is near a troop, and how a crowd keeps apart.</summary>
public partial class LaneMoveModule
{
    /// <summary>In a thicker crowd the others are left out.</summary>
    public const int NearbyBufferCap = 64;

    private readonly NearbyUnit[] _nearby = new NearbyUnit[NearbyBufferCap];

    /// <summary>Looks into the troop's cell and the six around it: first for troops, then for obstacles.</summary>
    private int CollectNearby(Unit self, LaneMoveProp lane, Span<NearbyUnit> buffer)
    {
        var center = HexCube.FromOffset(self.MapProp.Position);
        var count = 0;
        AddCell(self, lane, self.MapProp.Position, buffer, ref count);
        for (var direction = 0; direction < 6; direction++)
            AddCell(self, lane, HexCube.Neighbor(center, direction).ToOffset(), buffer, ref count);
        return count;
    }

    private void AddCell(Unit self, LaneMoveProp lane, Vector2Int cell, Span<NearbyUnit> buffer, ref int count)
    {
        if (_bucket.TryGetValue(cell, out var troops))
        {
            foreach (var other in troops)
            {
                if (count == buffer.Length)
                    return;
                if (other != self && LaneOf(other) is { } its)
                    buffer[count++] = Near(its.Position, its.Radius + lane.Radius, self.IsEnemy(other), false);
            }
        }
        if (!_obstacleBucket.TryGetValue(cell, out var obstacles))
            return;
        foreach (var obstacle in obstacles)
        {
            if (count == buffer.Length)
                return;
            var near = Near(obstacle.Pos, obstacle.Radius + lane.Radius, false, true);
            if (!LetsThrough(obstacle, self, lane) && !Knows(buffer[..count], near))
                buffer[count++] = near;
        }
    }

    private NearbyUnit Near(Fix2 position, int touch, bool isEnemy, bool isObstacle)
    {
        var allowed = _collisionMode == CollisionMode.Soft ? _softOverlapMaxPct : 0;
        return new(
            position,
            touch,
            Squared(touch),
            Squared(unchecked(touch * (100 - allowed)) / 100),
            isEnemy,
            isObstacle
        );
    }

    /// <summary>A side's own obstacles, the one that is being attacked and those that the lane leads into.</summary>
    private static bool LetsThrough(ObstacleRecord obstacle, Unit self, LaneMoveProp lane)
    {
        var identity = (byte)self.GetIdentity();
        if (identity != 0 && identity == obstacle.Tag)
            return true;
        if (lane.HasPursueTarget && (obstacle.Pos - lane.PursueTargetPos).SqrMagnitude() < Squared(obstacle.Radius))
            return true;
        return lane.Path.AsSpan().Contains(obstacle.Hexes[0]);
    }

    /// <summary>An obstacle stands in several cells.</summary>
    private static bool Knows(ReadOnlySpan<NearbyUnit> nearby, in NearbyUnit obstacle)
    {
        foreach (ref readonly var known in nearby)
        {
            if (known.IsObstacle && known.Pos == obstacle.Pos && known.SumR == obstacle.SumR)
                return true;
        }

        return false;
    }

    private void ApplyStepWithCollision(LaneMoveProp lane, Fix2 direction, int dtMs, ReadOnlySpan<NearbyUnit> nearby)
    {
        lane.Velocity = Fix2.Mul(direction, lane.Speed);
        var next = lane.Position + Way(lane.Velocity, dtMs);
        if (MayStep(lane, next, nearby))
            lane.Position = next;
        else
            lane.Velocity = Fix2.Zero;
    }

    /// <summary>Softly, only an enemy stops a troop, and only if the step would press harder against him.</summary>
    private bool MayStep(LaneMoveProp lane, Fix2 next, ReadOnlySpan<NearbyUnit> nearby)
    {
        if (_collisionMode == CollisionMode.Hard)
            return WorstOverlap(next, nearby, isEnemy: true) == 0 && WorstOverlap(next, nearby, isEnemy: false) == 0;
        if (lane.AvoidEnemies)
            return true;
        var pressure = WorstOverlap(next, nearby, isEnemy: true);
        return pressure == 0 || pressure <= WorstOverlap(lane.Position, nearby, isEnemy: true);
    }

    /// <summary>
    /// The largest overlap with enemies or with all others, in percent of the distance at which they touch.
    /// </summary>
    private static long WorstOverlap(Fix2 position, ReadOnlySpan<NearbyUnit> nearby, bool isEnemy)
    {
        var worst = 0L;
        foreach (ref readonly var other in nearby)
        {
            if (other.IsEnemy == isEnemy && Overlap(position, other) is > 0 and var overlap)
                worst = Math.Max(worst, overlap * 100L / other.SumR);
        }

        return worst;
    }

    private static int Overlap(Fix2 position, in NearbyUnit other)
    {
        if (other.SumR <= 0)
            return 0;
        var apart = position - other.Pos;
        return apart.SqrMagnitude() < other.SumRSq ? other.SumR - apart.Magnitude() : 0;
    }

    /// <summary>
    /// After the step: takes back what led into friends and obstacles, so that the troop slides along them, and moves
    /// it out of what overlap is left. Each one is met where the earlier ones have put it. The others do not move.
    /// </summary>
    private void ResolveCollision(Unit self, LaneMoveProp lane, Fix2 before, ReadOnlySpan<NearbyUnit> nearby)
    {
        if (_collisionMode == CollisionMode.Hard)
            return;
        var from = lane.Position;
        var met = 0;
        var deepest = 0;
        var moved = 0L;
        foreach (ref readonly var other in nearby)
        {
            if (other.IsEnemy || lane.IgnoreFriend && !other.IsObstacle)
                continue;
            var overlap = Overlap(lane.Position, other);
            var apart = lane.Position - other.Pos;
            if (overlap <= 0 || apart.SqrMagnitude() == 0)
                continue;

            var away = apart.Normalize();
            var step = lane.Position - before;
            var inward = -((long)step.x * away.x + (long)step.y * away.y) / 1000;
            if (inward > 0)
                lane.Position += Fix2.Mul(away, (int)inward);
            else
                inward = 0;

            apart = lane.Position - other.Pos;
            var push = Math.Max(0, other.SumR - apart.Magnitude());
            lane.Position += Fix2.Mul(apart.Normalize(), push);

            met++;
            deepest = Math.Max(deepest, overlap);
            moved += inward + push;
        }
        if (met > 0 && LogsAction)
        {
            LogTools.Action(
                "[Resolve] u={0} pushed n={1} maxOverlap={2} totalSep={3} pos {4}->{5} disp={6} ignoreFriend={7}",
                [self.GetId(), met, deepest, moved, from, lane.Position, lane.Dispersion, lane.IgnoreFriend]
            );
        }
    }
}

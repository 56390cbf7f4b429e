namespace Core;

using global::Core.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// A troop or obstacle near a moving troop. <see cref="SumR"/> is the contact distance; <see cref="HitSqNonEnemy"/> is
/// the squared contact distance with the allowed overlap.
/// </summary>
public readonly record struct NearbyUnit(
    Fix2 Pos,
    int SumR,
    long SumRSq,
    long HitSqNonEnemy,
    bool IsEnemy,
    bool IsObstacle
);

/// <summary>Neighbour queries and collision.</summary>
public partial class LaneMoveModule
{
    /// <summary>Neighbours beyond this number are ignored.</summary>
    public const int NearbyBufferCap = 64;

    private readonly NearbyUnit[] _nearby = new NearbyUnit[NearbyBufferCap];

    /// <summary>Collects the troops and obstacles of the troop's cell and its six neighbours.</summary>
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
                if (other != self && LaneOf(other) is { } otherLane)
                {
                    buffer[count++] = MakeNearby(
                        otherLane.Position,
                        otherLane.Radius + lane.Radius,
                        self.IsEnemy(other),
                        false
                    );
                }
            }
        }
        if (!_obstacleBucket.TryGetValue(cell, out var obstacles))
            return;
        foreach (var obstacle in obstacles)
        {
            if (count == buffer.Length)
                return;
            var near = MakeNearby(obstacle.Pos, obstacle.Radius + lane.Radius, false, true);
            if (!IsIgnored(obstacle, self, lane) && !ContainsObstacle(buffer[..count], near))
                buffer[count++] = near;
        }
    }

    private NearbyUnit MakeNearby(Fix2 position, int contactDistance, bool isEnemy, bool isObstacle)
    {
        var allowed = _collisionMode == CollisionMode.Soft ? _softOverlapMaxPct : 0;
        return new(
            position,
            contactDistance,
            Squared(contactDistance),
            Squared(unchecked(contactDistance * (100 - allowed)) / 100),
            isEnemy,
            isObstacle
        );
    }

    /// <summary>A troop ignores its side's obstacles, the one it attacks and those on its lane.</summary>
    private static bool IsIgnored(ObstacleRecord obstacle, Unit self, LaneMoveProp lane)
    {
        var identity = (byte)self.GetIdentity();
        if (identity != 0 && identity == obstacle.Tag)
            return true;
        if (lane.HasPursueTarget && (obstacle.Pos - lane.PursueTargetPos).SqrMagnitude() < Squared(obstacle.Radius))
            return true;
        return lane.Path.AsSpan().Contains(obstacle.Hexes[0]);
    }

    /// <summary>An obstacle is listed in every cell that it covers.</summary>
    private static bool ContainsObstacle(ReadOnlySpan<NearbyUnit> nearby, in NearbyUnit obstacle)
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
        var next = lane.Position + Displacement(lane.Velocity, dtMs);
        if (MayStep(lane, next, nearby))
            lane.Position = next;
        else
            lane.Velocity = Fix2.Zero;
    }

    /// <summary>In soft mode only an enemy stops a troop, and only if the step would increase the overlap.</summary>
    private bool MayStep(LaneMoveProp lane, Fix2 next, ReadOnlySpan<NearbyUnit> nearby)
    {
        if (_collisionMode == CollisionMode.Hard)
            return WorstOverlap(next, nearby, isEnemy: true) == 0 && WorstOverlap(next, nearby, isEnemy: false) == 0;
        if (lane.AvoidEnemies)
            return true;
        var pressure = WorstOverlap(next, nearby, isEnemy: true);
        return pressure == 0 || pressure <= WorstOverlap(lane.Position, nearby, isEnemy: true);
    }

    /// <summary>The largest overlap with enemies, or with non-enemies, in percent of the contact distance.</summary>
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
    /// Wall slide, run after the step: removes the movement into friends and obstacles, then pushes the troop out of
    /// any remaining overlap. Neighbours are handled in order and do not move.
    /// </summary>
    private void ResolveCollision(Unit self, LaneMoveProp lane, Fix2 before, ReadOnlySpan<NearbyUnit> nearby)
    {
        if (_collisionMode == CollisionMode.Hard)
            return;
        var from = lane.Position;
        var contacts = 0;
        var maxOverlap = 0;
        var separation = 0L;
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

            contacts++;
            maxOverlap = Math.Max(maxOverlap, overlap);
            separation += inward + push;
        }
        if (contacts > 0 && LogsAction)
        {
            LogTools.Action(
                "[Resolve] u={0} pushed n={1} maxOverlap={2} totalSep={3} pos {4}->{5} disp={6} ignoreFriend={7}",
                [
                    self.GetId(),
                    contacts,
                    maxOverlap,
                    separation,
                    from,
                    lane.Position,
                    lane.Dispersion,
                    lane.IgnoreFriend,
                ]
            );
        }
    }
}

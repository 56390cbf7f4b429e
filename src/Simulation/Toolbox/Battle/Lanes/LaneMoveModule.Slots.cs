/*
 * Gives an attacker its place in the ring around the target and remembers who holds which slots.
 * TryPickAttackPosition keeps a claim that the troop has reached and that is still clear;
 * otherwise FindSlot builds the ring, marks the slots in use, picks the nearest free span and
 * claims it. A claim is stored twice, in _slotOwners and in the Claimed fields of the lane, and
 * ClaimSlot and ReleaseSlot change both together. _slotCenters and _occupied are scratch space,
 * filled anew for each search.
 */
namespace Core;

using global::Core.Basics;
using Hexmarch;

/// <summary>
/// Attackers stand in a ring of slots around their target, each slot as wide as the smallest troop. A troop takes as
/// many adjacent slots as it is wide, the nearest free ones, and walks to their middle. Its slots never wrap around the
/// ring's ends.
/// </summary>
public partial class LaneMoveModule
{
    /// <summary>
    /// Must not exceed 32, because TriedSlotsMask uses one bit for each slot, set by shifting an
    /// int.
    /// </summary>
    public const int MaxSlotCount = 32;

    /// <summary>Half the width of a slot.</summary>
    public const int BaseSlotRadius = 163;

    private readonly record struct Slot(Vector2Int Target, int Code);

    private readonly Dictionary<Slot, Unit> _slotOwners = [];
    private readonly Fix2[] _slotCenters = new Fix2[MaxSlotCount];
    private readonly bool[] _occupied = new bool[MaxSlotCount];

    /// <summary>
    /// Picks the position to attack from. False if the target is out of sight or all slots are taken.
    /// </summary>
    private bool TryPickAttackPosition(Unit self, LaneMoveProp lane, ReadOnlySpan<NearbyUnit> nearby, out Fix2 position)
    {
        position = Fix2.Zero;
        if (!TryGetTargetPos(lane, out var target))
            return false;
        if (!IsInSight(lane, target))
        {
            ReleaseSlot(self);
            return false;
        }
        var cell = WorldToGrid(target);
        // A claim is tied to the target's cell, so it ends when the target enters another one. The
        // mask of tried slots below follows the same rule.
        if (lane.ClaimedTargetHex != cell)
            ReleaseSlot(self);
        if (lane.TriedTargetHex != cell)
        {
            lane.TriedTargetHex = cell;
            lane.TriedSlotsMask = 0;
        }

        // A troop still on its way skips this check and searches again, so its claim can change
        // while it walks.
        if (lane.ClaimedSlotCode >= 0 && IsAtSlot(lane))
        {
            if (!IsSlotBlocked(lane, nearby))
            {
                position = lane.ClaimedSlotPos;
                return true;
            }
            // Marks only the start of the span, so a span that starts one slot further can still
            // be tried.
            if (lane.ClaimedSlotCode < MaxSlotCount)
                lane.TriedSlotsMask |= 1 << lane.ClaimedSlotCode;
            ReleaseSlot(self);
        }
        return FindSlot(self, lane, target, cell, out position);
    }

    private static bool IsAtSlot(LaneMoveProp lane) =>
        (lane.ClaimedSlotPos - lane.Position).SqrMagnitude() < Squared(lane.Radius);

    /// <summary>
    /// A friend blocks the slot if the troop would overlap it when standing there. Enemies and
    /// obstacles are not considered.
    /// </summary>
    private static bool IsSlotBlocked(LaneMoveProp lane, ReadOnlySpan<NearbyUnit> nearby)
    {
        foreach (ref readonly var other in nearby)
        {
            if (!other.IsEnemy && !other.IsObstacle && (lane.ClaimedSlotPos - other.Pos).SqrMagnitude() < other.SumRSq)
                return true;
        }

        return false;
    }

    /// <summary>
    /// The slot centres must be built before ScanOccupancy and NearestFreeSpan, which measure
    /// distances to them. Example: a target of radius 500 has 12 slots; a troop of radius 327 takes
    /// 3 of them and walks to the second.
    /// </summary>
    private bool FindSlot(Unit self, LaneMoveProp lane, Fix2 target, Vector2Int cell, out Fix2 position)
    {
        var targetRadius = GetRadiusForSize(lane.PursueTargetSize);
        if (targetRadius == 0)
            targetRadius = lane.Radius;
        var count = ComputeSlotCount(targetRadius);
        var span = Math.Min(ComputeSpan(lane.Radius), count);
        BuildSlotRing(target, targetRadius + lane.Radius, count, _slotCenters);
        ScanOccupancy(self, cell, count);

        var start = NearestFreeSpan(self, lane, cell, count, span);
        if (start < 0 && lane.TriedSlotsMask != 0)
        {
            // Every slot has been tried; one may have become free since.
            lane.TriedSlotsMask = 0;
            start = NearestFreeSpan(self, lane, cell, count, span);
        }
        // Must come before ClaimSlot, which overwrites the lane fields that ReleaseSlot needs to
        // find the old slots. If no span was free, the troop ends up without a claim.
        ReleaseSlot(self);
        position = start < 0 ? Fix2.Zero : _slotCenters[start + span / 2];
        if (start >= 0)
            ClaimSlot(self, lane, cell, start, span, position);
        return start >= 0;
    }

    private int NearestFreeSpan(Unit self, LaneMoveProp lane, Vector2Int cell, int count, int span)
    {
        var best = -1;
        var shortest = long.MaxValue;
        // The last start is count - span, which is 9 for 12 slots and a span of 3. On a tie the
        // lowest start wins.
        for (var start = 0; start <= count - span; start++)
        {
            if ((lane.TriedSlotsMask & 1 << start) != 0 || !IsSpanFree(self, cell, start, span))
                continue;
            var distance = (_slotCenters[start + span / 2] - lane.Position).SqrMagnitude();
            if (distance < shortest)
            {
                best = start;
                shortest = distance;
            }
        }
        return best;
    }

    /// <summary>The number of slots around a target.</summary>
    public static int ComputeSlotCount(int targetRadius)
    {
        // The circumference of a ring at targetRadius + 163, divided by the slot width of 326,
        // with 3142 / 1000 as pi. Radius 500 gives 663 * 3142 / 163000 = 12.
        var slots = (targetRadius + (long)BaseSlotRadius) * 3142 / (1000 * BaseSlotRadius);
        return (int)Math.Clamp(slots, 6, MaxSlotCount);
    }

    /// <summary>The number of slots that a troop needs.</summary>
    public static int ComputeSpan(int attackerRadius) =>
        attackerRadius < 1 ? 1 : (attackerRadius + BaseSlotRadius - 1) / BaseSlotRadius;

    public static void BuildSlotRing(Fix2 center, int ringR, int count, Span<Fix2> slots)
    {
        for (var i = 0; i < count; i++)
        {
            // Whole degrees, rounded down: with 7 slots the second lies at 51. The span must have
            // room for count entries.
            var angle = i * 360 / count;
            slots[i] = center + Fix2.Mul(new(FixedMath.CosDeg(angle), FixedMath.SinDeg(angle)), ringR);
        }
    }

    /// <summary>Marks the slots where friends stand, claimed or not. Only the target's own cell is scanned.</summary>
    private void ScanOccupancy(Unit self, Vector2Int cell, int count)
    {
        Array.Clear(_occupied);
        if (!_bucket.TryGetValue(cell, out var troops))
            return;
        foreach (var other in troops)
        {
            if (other == self || self.IsEnemy(other) || LaneOf(other) is not { } otherLane)
                continue;
            var width = Math.Min(ComputeSpan(otherLane.Radius), count);
            // Centres the troop's width on its nearest slot, then shifts it to fit the ring: with
            // 12 slots and a width of 3, a troop at slot 11 marks 9 to 11.
            var first = Math.Clamp(NearestSlot(otherLane.Position, count) - width / 2, 0, count - width);
            _occupied.AsSpan(first, width).Fill(true);
        }
    }

    private int NearestSlot(Fix2 position, int count)
    {
        var best = 0;
        var shortest = long.MaxValue;
        for (var i = 0; i < count; i++)
        {
            var distance = (_slotCenters[i] - position).SqrMagnitude();
            if (distance < shortest)
            {
                best = i;
                shortest = distance;
            }
        }
        return best;
    }

    private bool IsSpanFree(Unit self, Vector2Int cell, int start, int span)
    {
        for (var code = start; code < start + span; code++)
        {
            // Slots that the troop itself owns count as free, so it can keep them or move to an
            // overlapping span.
            if (_occupied[code] || _slotOwners.TryGetValue(new(cell, code), out var owner) && owner != self)
                return false;
        }

        return true;
    }

    private void ClaimSlot(Unit self, LaneMoveProp lane, Vector2Int cell, int start, int span, Fix2 position)
    {
        for (var code = start; code < start + span; code++)
            _slotOwners[new(cell, code)] = self;
        lane.ClaimedTargetHex = cell;
        lane.ClaimedSlotCode = start;
        lane.ClaimedSlotSpan = span;
        lane.ClaimedSlotPos = position;
    }

    private void ReleaseSlot(Unit unit)
    {
        // A troop without a lane or a claim is left alone, so callers need not check first.
        if (LaneOf(unit) is not { ClaimedSlotCode: >= 0 } lane)
            return;
        for (var i = 0; i < Math.Max(lane.ClaimedSlotSpan, 1); i++)
        {
            var slot = new Slot(lane.ClaimedTargetHex, lane.ClaimedSlotCode + i);
            // The keys are rebuilt from the lane's claim; an entry is removed only if it names
            // this troop.
            if (_slotOwners.GetValueOrDefault(slot) == unit)
                _slotOwners.Remove(slot);
        }
        lane.ClaimedSlotCode = -1;
        lane.ClaimedSlotSpan = 0;
    }
}

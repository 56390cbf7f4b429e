/*
 * Maps fixed-point positions, in thousandths, to a grid of hexagonal cells and keeps two indexes
 * by cell, one of troops and one of obstacles. UpdateBucket moves a troop between buckets and
 * keeps its MapProp.Position in step with them. An obstacle is entered in each cell that it covers
 * and is found again by its id for removal. The neighbour queries and the slot search read these
 * indexes.
 */
namespace Core;

using System.Runtime.InteropServices;
using global::Core.Basics;
using Hexmarch;
using Kiv;

/// <summary>An obstacle that troops walk around. Troops whose identity equals <see cref="Tag"/> ignore it.</summary>
public sealed record ObstacleRecord(int Id, Fix2 Pos, int Radius, byte Tag, Vector2Int[] Hexes);

/// <summary>
/// Conversions between cells and fixed-point positions, and the spatial index of troops and obstacles.
/// </summary>
public partial class LaneMoveModule
{
    /// <summary>The distance between the centres of adjacent cells.</summary>
    public const int HexSpacingRaw = 866;

    /// <summary>
    /// Indexed by size. The ascending order lets a tie in GetSizeForRadius fall to the smaller
    /// size.
    /// </summary>
    private static readonly int[] SizeRadii = [0, 163, 327, 500, 866, 1000];
    /// <summary>
    /// The centre, then six points about 327 away from it, at steps of 60 degrees.
    /// </summary>
    private static readonly Fix2[] SubCellOffsets =
    [
        new(0, 0),
        new(327, 0),
        new(163, 283),
        new(-163, 283),
        new(-327, 0),
        new(-163, -283),
        new(163, -283),
    ];

    /// <summary>
    /// Holds no empty lists: LeaveCell removes a list along with its last troop.
    /// </summary>
    private readonly Dictionary<Vector2Int, List<Unit>> _bucket = [];
    private readonly Stack<List<Unit>> _emptyBuckets = [];
    private readonly Dictionary<int, ObstacleRecord> _obstacleIndex = [];
    private readonly Dictionary<Vector2Int, List<ObstacleRecord>> _obstacleBucket = [];

    /// <summary>
    /// Sizes beyond the table get its last radius, 1000.
    /// </summary>
    public static int GetRadiusForSize(Size size) => SizeRadii[Math.Min((int)size, SizeRadii.Length - 1)];

    /// <summary>The size with the nearest radius; on a tie the smaller one.</summary>
    public static Size GetSizeForRadius(int radiusFix)
    {
        var best = 0;
        for (var i = 1; i < SizeRadii.Length; i++)
        {
            // The strict comparison keeps the earlier index: 245 is 82 away from both 163 and 327,
            // so index 1 stays.
            if (Math.Abs((long)SizeRadii[i] - radiusFix) < Math.Abs((long)SizeRadii[best] - radiusFix))
                best = i;
        }

        return (Size)best;
    }

    public static Size GetSizeForAttrRange(int attrRange) =>
        attrRange switch
        {
            >= 3000 => Size.L5,
            >= 2000 => Size.L4,
            >= 1000 => Size.L3,
            >= 700 => Size.L2,
            >= 350 => Size.L1,
            _ => Size.L0,
        };

    /// <summary>The number of cell rings that a distance covers.</summary>
    public static int RangeToHexRings(int rangeFix) =>
        Math.Max(0, unchecked(rangeFix + HexSpacingRaw - 1) / HexSpacingRaw);

    /// <summary>
    /// The range is in thousandths of a cell spacing, and a started ring counts in full: 1500
    /// becomes 1500 * 866 / 1000 = 1299, which gives 2 rings.
    /// </summary>
    public static int AttrRangeToHexRings(int attrRange) =>
        attrRange < 1 ? 0 : RangeToHexRings(unchecked(attrRange * HexSpacingRaw) / 1000);

    /// <summary>The centre of a cell.</summary>
    public static Fix2 GridToWorldFix(Vector2Int cell) =>
        unchecked(
            new(750 * cell.X, HexSpacingRaw * cell.Y + 433 * cell.X - HexSpacingRaw * ((cell.X + (cell.X & 1)) / 2))
        );

    /// <summary>The cell that contains a position.</summary>
    public static Vector2Int WorldToGrid(Fix2 pos)
    {
        // Cube coordinates in thousandths of a cell, with s chosen so that q + r + s = 0. Position
        // (750, -433) gives 1000, -999 and -1, which round to 1, -1 and 0 and end as cell (1, 0).
        // The long factors keep the products from overflowing an int.
        var q = 4L * pos.x / 3;
        var r = 3464L * pos.y / 3000 + -2L * pos.x / 3;
        var s = -(q + r);
        var nearQ = RoundFix(q);
        var nearR = RoundFix(r);
        var nearS = RoundFix(s);
        var dq = Math.Abs(nearQ * 1000 - q);
        var dr = Math.Abs(nearR * 1000 - r);
        var ds = Math.Abs(nearS * 1000 - s);
        // Rounding each coordinate by itself can break the zero sum, so the one with the largest
        // error is rebuilt from the other two. If that is s, nothing is done, because s is not
        // used afterwards.
        if (dq > dr && dq > ds)
            nearQ = -(nearS + nearR);
        else if (dr > ds)
            nearR = -(nearS + nearQ);
        return new((int)nearQ, (int)(nearR + (nearQ + (nearQ & 1)) / 2));
    }

    /// <summary>Rounds thousandths to the nearest integer, halves away from zero.</summary>
    public static long RoundFix(long v) => v >= 0 ? (v + 500) / 1000 : -((500 - v) / 1000);

    public static int DeterministicHash(string? s) => string.IsNullOrEmpty(s) ? 0 : StableHash.Of(s);

    /// <summary>The centre cell, then each ring outwards.</summary>
    public static IEnumerable<Vector2Int> EnumerateHexInRange(Vector2Int center, int rings)
    {
        // The centre must come first: IsIgnored reads Hexes[0] as the obstacle's own cell.
        yield return center;
        for (var ring = 1; ring <= rings; ring++)
        {
            foreach (var cell in HexCube.DistanceRing(center, ring))
                yield return cell;
        }
    }

    /// <summary>The troops in a cell in order of entry; null for an empty cell.</summary>
    public IReadOnlyList<Unit>? GetOccupants(Vector2Int cell) => _bucket.GetValueOrDefault(cell);

    /// <summary>Where a troop is drawn.</summary>
    public Fix2 GetWorldFix(Unit unit)
    {
        var cell = unit.MapProp.Position;
        if (LaneOf(unit) is not { } lane)
            return GridToWorldFix(cell);
        if (!UseSevenCell)
            return lane.Position;
        // A troop that is missing from the bucket counts as index 0. The eighth troop shares the
        // centre with the first, since 7 % 7 = 0.
        var index = Math.Max(0, _bucket.GetValueOrDefault(cell)?.IndexOf(unit) ?? 0);
        return GridToWorldFix(cell) + SubCellOffsets[index % SubCellOffsets.Length];
    }

    private void UpdateBucket(Unit unit, LaneMoveProp lane)
    {
        var cell = WorldToGrid(lane.Position);
        if (cell == unit.MapProp.Position)
            return;
        // Must run before Position changes, since the old position is the key of the bucket that
        // holds the troop.
        LeaveCell(unit, unit.MapProp.Position);
        unit.MapProp.Position = cell;
        EnterCell(unit, cell);
    }

    private void EnterCell(Unit unit, Vector2Int cell)
    {
        // The ref points into the dictionary, so _bucket must not change until the list is stored.
        ref var troops = ref CollectionsMarshal.GetValueRefOrAddDefault(_bucket, cell, out _);
        troops ??= _emptyBuckets.TryPop(out var spare) ? spare : new(8);
        troops.Add(unit);
    }

    private void LeaveCell(Unit unit, Vector2Int cell)
    {
        if (!_bucket.TryGetValue(cell, out var troops) || !troops.Remove(unit) || troops.Count > 0)
            return;
        _bucket.Remove(cell);
        // The list will serve another cell later, so a caller must not hold on to a result of
        // GetOccupants while troops move.
        _emptyBuckets.Push(troops);
    }

    /// <summary>Replaces an obstacle with the same id.</summary>
    public void RegisterObstacle(int id, Fix2 worldPos, int radius, byte tag)
    {
        // Without this the old record would stay in its cells, with no id left to find it by.
        UnregisterObstacle(id);
        var obstacle = new ObstacleRecord(
            id,
            worldPos,
            radius,
            tag,
            [.. EnumerateHexInRange(WorldToGrid(worldPos), RangeToHexRings(radius))]
        );
        _obstacleIndex[id] = obstacle;
        foreach (var cell in obstacle.Hexes)
        {
            ref var obstacles = ref CollectionsMarshal.GetValueRefOrAddDefault(_obstacleBucket, cell, out _);
            (obstacles ??= []).Add(obstacle);
        }
    }

    public void UnregisterObstacle(int id)
    {
        if (!_obstacleIndex.Remove(id, out var obstacle))
            return;
        foreach (var cell in obstacle.Hexes)
        {
            // The key exists, because RegisterObstacle put the record into the list of each of its
            // cells.
            var obstacles = _obstacleBucket[cell];
            obstacles.Remove(obstacle);
            if (obstacles.Count == 0)
                _obstacleBucket.Remove(cell);
        }
    }

    public void UpdateObstacle(int id, Fix2 newPos, int newRadius, byte newTag) =>
        RegisterObstacle(id, newPos, newRadius, newTag);
}

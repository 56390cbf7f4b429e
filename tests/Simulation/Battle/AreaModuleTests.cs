/*
 * Tests how territories are loaded, exported, looked up, owned and outlined. Both tests use one
 * small map, in which row i of each table describes the same territory: West and East touch, Far
 * lies alone. The first test loads it as stored data with bad rows added; the second loads it
 * directly and follows owners through Join, Leave and OnUpdate. xUnit makes a new instance for
 * each test, so the module starts empty.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Core;
using MessagePack;

public class AreaModuleTests
{
    /// <summary>
    /// Flat x, y pairs with the centre first: row 0 is centre (3, 4) with the cells (3, 5) and (4,
    /// 4).
    /// </summary>
    private static readonly int[][] Blocks =
    [
        [3, 4, 3, 5, 4, 4],
        [5, 4, 5, 5],
        [9, 9],
    ];
    private static readonly int[][] Neighbours =
    [
        [5, 4],
        [3, 4],
        [],
    ];
    private static readonly int[][] Edges =
    [
        [3, 4, 3, 5, 4, 4],
        [5, 4, 5, 5],
        [9, 9],
    ];
    private static readonly Vector2Int West = new(3, 4);
    private static readonly Vector2Int East = new(5, 4);
    private static readonly Vector2Int Far = new(9, 9);

    private readonly AreaModule _areas = new();

    [Fact]
    public void TerritoriesRoundTripAndCorruptOnesAreSkipped()
    {
        using var log = new LogCapture();
        // The bad rows follow the good ones, so the good rows keep their places beside Neighbours
        // and Edges. One of them repeats West's centre.
        _areas.SetAreas(
            Stored([.. Blocks, null, new[] { 1 }, new[] { 3, 4 }, new object[] { "x", 1 }, new[] { 1 << 30, 0 }]),
            Stored([.. Neighbours]),
            Stored([.. Edges])
        );

        var (a1, a2, a3) = _areas.ExportAreas();
        Assert.Equal(Blocks, a1);
        Assert.Equal(Neighbours, a2);
        Assert.Equal(Edges, a3);
        Assert.Equal(3, log.Texts.Count(text => text.StartsWith("[AreaModule]", StringComparison.Ordinal)));
        Assert.Equal(West, _areas.GetBelong(new(4, 4)));
        // A cell without a territory gives this marker, since (0, 0) could be a real cell.
        Assert.Equal(new(int.MinValue, int.MinValue), _areas.GetBelong(new(0, 0)));
        Assert.Equal([East], _areas.GetNeighborAreas(West).Select(area => area.Center));
        Errors.Expect("[AreaModule] territory");
    }

    [Fact]
    public void TerritoriesChangeOwnersAndOneOwnerIsReportedPerUpdate()
    {
        var seen = new List<string>();
        _areas.OnOwnerAreaChanged = (owner, centers) => seen.Add($"{owner} {string.Join(" ", centers)}");
        _areas.SetAreas(Blocks, Neighbours, Edges);
        _areas.Join("red", West);
        _areas.Join("red", East);
        _areas.Join("red", Far);
        // No territory lies here, so this call must leave no trace in the report below.
        _areas.Join("red", new(0, 0));
        // Three joins give one report, which lists all the territories of the owner.
        _areas.OnUpdate(0);
        Assert.Equal(["red (3, 4) (5, 4) (9, 9)"], seen);

        // The two adjacent territories share one border; the third has its own.
        var groups = _areas.MergeOwnerGroups("red");
        Assert.Equal([2, 1], groups.Select(group => group.Length));
        var border = Assert.Single(_areas.MergeEdges(groups[0]));
        var points = _areas.EdgeToOutline(border, true, Vector3.Zero);
        // Pairs the last point with the first to close the outline. The range rules out doubled
        // points and jumps.
        Assert.All(
            points.Zip(points.Skip(1).Append(points[0])),
            side => Assert.InRange(Vector3.Distance(side.First, side.Second), 0.01f, 0.6f)
        );

        // Joining takes East from red without a Leave, so red needs only two below to lose
        // everything.
        _areas.Join("blue", East);
        Assert.Equal("blue", _areas.GetAreaOwner(East));
        _areas.Leave("red", West);
        _areas.Leave("red", Far);
        Assert.Equal(1, _areas.OwnerCount);
        _areas.OnUpdate(0);
        _areas.FlushChanges();
        _areas.OnUpdate(0);
        // Red has nothing left, hence the empty list after its name. Three calls give only two
        // reports, so no change is reported twice.
        Assert.Equal(["red ", "blue (5, 4)"], seen.Skip(1));
    }

    /// <summary>Round-trips the rows through MessagePack, as a map file does.</summary>
    private static object?[] Stored(object?[] rows) =>
        MessagePackSerializer.Deserialize<object?[]>(MessagePackSerializer.Serialize(rows));
}

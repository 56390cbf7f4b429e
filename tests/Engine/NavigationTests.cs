/*
 * Builds ground from boxes, ramps and cells through Floors.Show, asks Ground for ways, edges and
 * heights, and sends CrowdAgents over it. What Show returns must be kept and disposed, since that
 * takes the ground away again. Walkable ground ends one walker radius, 0.25 for Walker, before the
 * edge of a floor or a wall, and many expected numbers come from that. Agents move only in Step, a
 * tenth of a second at a time.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Walkers 0.5 wide and 1.8 high on floors, ramps and steps.</summary>
public sealed class NavigationTests : StageTest
{
    private static readonly NavigationSettings Walker = new()
    {
        Radius = 0.25f,
        Height = 1.8f,
        Climb = 0.3f,
    };
    private static readonly NavigationSource Floor = Floors.Box(new(-5, 0, -5), new(5, 0, 5));
    /// <summary>
    /// FindPath fills it with the corners of a way, start first and goal last. xUnit makes a new
    /// instance for each case, so cases do not share it.
    /// </summary>
    private readonly List<Vector3> _way = [];

    /// <summary>
    /// The number is the count of straight legs: 1 for a straight line, 3 for going round two
    /// corners, 0 for no way. The cases lie on both sides of Walker's limits. The door is 0.8 wide
    /// and leaves 0.3 after a radius on either side, the narrow gap of 0.4 leaves nothing; beams
    /// hang at 2 and 1.5 for a height of 1.8; steps are 0.2 and 0.5 for a climb of 0.3. The river
    /// is level with the floor, so only its Blocked area closes it.
    /// </summary>
    public static TheoryData<string, NavigationSource[], int> Ways =>
        new()
        {
            { "nothing in between", [Floor], 1 },
            { "a wall with an end", [Floor, Floors.Box(new(-0.1f, 0, -5), new(0.1f, 2, 3))], 3 },
            { "a wall from side to side", [Floor, Floors.Box(new(-0.1f, 0, -5), new(0.1f, 2, 5))], 0 },
            {
                "a gap as wide as a door",
                [
                    Floor,
                    Floors.Box(new(-0.1f, 0, -5), new(0.1f, 2, 1)),
                    Floors.Box(new(-0.1f, 0, 1.8f), new(0.1f, 2, 5)),
                ],
                3
            },
            {
                "a gap too narrow for anybody",
                [
                    Floor,
                    Floors.Box(new(-0.1f, 0, -5), new(0.1f, 2, 1)),
                    Floors.Box(new(-0.1f, 0, 1.4f), new(0.1f, 2, 5)),
                ],
                0
            },
            { "a beam above every head", [Floor, Floors.Box(new(-1, 2, -5), new(1, 2.5f, 5))], 1 },
            { "a beam to knock one's head on", [Floor, Floors.Box(new(-1, 1.5f, -5), new(1, 2, 5))], 0 },
            { "a doorstep", [Floor, Floors.Box(new(-1, 0, -5), new(1, 0.2f, 5))], 1 },
            { "a step too high", [Floor, Floors.Box(new(-1, 0, -5), new(1, 0.5f, 5))], 0 },
            { "a river", [Floor, Floors.Box(new(-1, 0, -5), new(1, 0, 4), NavigationSource.Blocked)], 3 },
            { "a house without a floor", [Floor, Floors.Box(new(-1, -1, -1), new(1, 3, 1))], 3 },
            {
                "a crack between two floors",
                [Floors.Box(new(-5, 0, -5), new(0, 0, 5)), Floors.Box(new(0.008f, 0, -5), new(5, 0, 5))],
                1
            },
            {
                "a gap between two floors",
                [Floors.Box(new(-5, 0, -5), new(0, 0, 5)), Floors.Box(new(0.5f, 0, -5), new(5, 0, 5))],
                0
            },
        };

    [Theory]
    [MemberData(nameof(Ways))]
    public void AWayLeadsRoundWhatIsInBetween(string between, NavigationSource[] sources, int legs)
    {
        using var ground = Floors.Show(Walker, sources);
        var isFound = Ground.FindPath(new(-4, 0, 0), new(4, 0, 0), _way);
        Assert.True((legs > 0) == isFound, between);
        Assert.Equal(legs, Math.Max(0, _way.Count - 1));
        for (var i = 1; i < _way.Count; i++)
            Assert.False(Ground.Cast(_way[i - 1], _way[i], out _), $"{between}: leg {i} is blocked");
        if (legs > 0)
            Assert.Equal((new(-4, 0, 0), new(4, 0, 0)), (_way[0], _way[^1]));
    }

    [Fact]
    public void SlopesLeadToOtherStoreysUnlessTheyAreTooSteep()
    {
        NavigationSource[] landing =
        [
            Floors.Box(new(-5, 0, -2), new(0, 0, 2)),
            Floors.Box(new(4, 2, -2), new(9, 2, 2)),
        ];
        using (Floors.Show(Walker, [.. landing, Floors.Ramp(new(0, 0, -1), new(4, 2, 1))]))
        {
            Assert.True(Ground.FindPath(new(-4, 0, 0), new(8, 2, 0), _way));
            Assert.Equal(new(8, 2, 0), _way[^1]);
            // The height asked with need only be near the ground: the ramp has 1 at X = 2,
            // whatever 0.5 says.
            Assert.Equal(1, Ground.HeightAt(new(2, 0.5f, 0)), 0.01f);
            Assert.Equal(2, Ground.HeightAt(new(5, 1.7f, 0)), 0.01f);
        }
        // Now 2 up over 1 along, about 63 degrees instead of 27. The flat piece reaches the foot
        // of the ramp, so nothing but the slope can break the way.
        using (
            Floors.Show(
                Walker,
                [.. landing, Floors.Ramp(new(3, 0, -1), new(4, 2, 1)), Floors.Box(new(0, 0, -1), new(3, 0, 1))]
            )
        )
        {
            Assert.False(Ground.FindPath(new(-4, 0, 0), new(8, 2, 0), _way));
        }
    }

    /// <summary>A board full of holes has hundreds of corners that a way may only just touch.</summary>
    [Fact]
    public void WaysOverABoardOfCellsNeverCrossAnEdge()
    {
        var cell = new Mesh();
        for (var i = 0; i < 6; i++)
            cell.Positions.Add(new(MathF.Cos(i * MathF.PI / 3) / 2, 0, MathF.Sin(i * MathF.PI / 3) / 2));
        for (var i = 2; i < 6; i++)
            cell.Triangles.AddRange([0, i, i - 1]);
        // The seed gives the same board and places in each run. The query draws from it only when
        // it is spread into Show, so it must be spread once and before Place is called.
        var random = new Random(3);
        // Seven of ten numbers keep a cell; odd columns are shifted by half a row.
        var cells =
            from column in Enumerable.Range(0, 26)
            from row in Enumerable.Range(0, 20)
            where random.Next(10) > 2
            let z = (row + column % 2 / 2f) * MathF.Sqrt(0.75f)
            select new NavigationSource(cell, Matrix4x4.CreateTranslation(column * 0.75f, 0, z), 0);
        using var ground = Floors.Show(new() { Radius = 0.1f }, [.. cells]);

        var found = 0;
        for (var i = 0; i < 200; i++)
        {
            if (!Ground.FindPath(Place(), Place(), _way))
                continue;
            found++;
            for (var leg = 2; leg < _way.Count; leg++)
                Assert.False(Ground.Cast(_way[leg - 1], _way[leg], out _), $"{_way[leg - 1]} to {_way[leg]}");
        }
        // Without a lower bound the loop would also pass if no way were found at all.
        Assert.InRange(found, 70, 170);

        Vector3 Place() => new(random.NextSingle() * 19, 0, random.NextSingle() * 17);
    }

    [Fact]
    public void EdgesSayWhereTheyAreAndHowFar()
    {
        using var ground = Floors.Show(Walker, Floor);
        // The ground ends at 5 - 0.25 = 4.75: 0.45 from the first place, but 1.25 from the one at
        // 6, beyond the reach of 1.
        Assert.True(Ground.FindNearest(new(5.2f, 0, 1), 1, out var nearest));
        AssertNear(new(4.75f, 0, 1), nearest);
        Assert.False(Ground.FindNearest(new(6, 0, 1), 1, out _));
        // The second start lies on the edge itself, where the distance is about 0 and the normal
        // must still point inwards.
        foreach (var from in new[] { new Vector3(4, 0, 1), nearest })
        {
            Assert.True(Ground.FindClosestEdge(from, out var edge));
            AssertNear(new(4.75f, 0, 1), edge.Point);
            AssertNear(-Vector3.UnitX, edge.Normal);
            Assert.Equal(4.75f - from.X, edge.Distance, 0.01f);
        }

        Assert.False(Ground.Cast(default, new(4, 0, 4), out _));
        Assert.True(Ground.Cast(default, new(10, 0, 0), out var wall));
        AssertNear(new(4.75f, 0, 0), wall.Point);
        Assert.Equal(4.75f, wall.Distance, 0.01f);
        Assert.True(Ground.Cast(default, new(10, 0, 10), out var corner));
        AssertNear(new(4.75f, 0, 4.75f), corner.Point);
    }

    [Fact]
    public void EveryMeshGoesAloneAndKeepsItsOwnPlace()
    {
        var first = Floors.Show(Walker, Floor);
        // Turns first and moves then; the other way round the floor would swing about the origin.
        var turned = Matrix4x4.CreateRotationY(1) * Matrix4x4.CreateTranslation(20, 3, 0);
        var second = Floors.Show(Walker, turned, Floor with { Place = turned, Area = 4 });
        Assert.True(Ground.FindPath(default, new(2, 0, 2), _way));
        Assert.True(Ground.FindPath(new(20, 3, 0), new(22, 3, 2), _way));
        Assert.False(Ground.FindPath(default, new(20, 3, 0), _way));
        Assert.Equal(4, Ground.AreaAt(new(20, 3, 0)));
        first.Dispose();
        // A second Dispose must do nothing, above all not take away the other mesh.
        first.Dispose();
        Assert.False(Ground.FindPath(default, new(2, 0, 2), _way));
        Assert.True(Ground.FindPath(new(20, 3, 0), new(22, 3, 2), _way));
        second.Dispose();
        Assert.False(Ground.FindNearest(new(20, 3, 0), 9, out _));
    }

    [Fact]
    public void AWalkerTurnsBackWhenTheDoorCloses()
    {
        NavigationSource[] house =
        [
            Floor,
            Floors.Box(new(-0.1f, 0, -5), new(0.1f, 2, -1)),
            Floors.Box(new(-0.1f, 0, 1), new(0.1f, 2, 4)),
        ];
        var open = Floors.Show(Walker, house);
        var walker = MakeWalker(new(-4, 0, 0));
        walker.Destination = new(4, 0, 0);
        // Two seconds at 1.4 bring it to X = -1.2, short of the door at 0.
        Step(20);
        Assert.Equal(0, walker.SceneObject.Position.Z, 0.01f);

        open.Dispose();
        using var closed = Floors.Show(Walker, [.. house, Floors.Box(new(-0.1f, 0, -1), new(0.1f, 2, 1))]);
        var farthest = 0f;
        for (var i = 0; i < 200 && !walker.IsStopped; i++)
        {
            Step();
            farthest = MathF.Max(farthest, walker.SceneObject.Position.Z);
        }
        // The wall ends at 4, so the way round passes at 4.25 or beyond; 4.2 leaves a little
        // slack.
        Assert.InRange(farthest, 4.2f, 5);
        AssertNear(new(4, 0, 0), walker.SceneObject.Position);
    }

    [Fact]
    public void WalkersMakeRoomForOneAnother()
    {
        using var ground = Floors.Show(Walker, Floor);
        CrowdAgent[] walkers = [.. Enumerable.Range(0, 8).Select(i => MakeWalker(Round(i)))];
        // Four eighths of the circle on is the opposite side, so all eight ways cross in the
        // middle.
        for (var i = 0; i < walkers.Length; i++)
            walkers[i].Destination = Round(i + 4);
        var steps = 0;
        for (; steps < 300 && walkers.Any(walker => !walker.IsStopped); steps++)
        {
            Step();
            foreach (var one in walkers)
            {
                Assert.All(
                    walkers.Where(other => other != one),
                    other =>
                        Assert.True(
                            Vector3.Distance(one.SceneObject.Position, other.SceneObject.Position) > 0.3f,
                            $"{steps}: {Vector3.Distance(one.SceneObject.Position, other.SceneObject.Position)}"
                        )
                );
            }
        }
        // 8 units at 1.4 take 5.7 s without a detour, so 10 s leaves room for giving way.
        Assert.True(steps < 100, $"they took {steps / 10f} s for 8 units of length");
        for (var i = 0; i < walkers.Length; i++)
            AssertNear(Round(i + 4), walkers[i].SceneObject.Position, within: 0.1f);

        static Vector3 Round(int i) => new(4 * MathF.Cos(i * MathF.PI / 4), 0, 4 * MathF.Sin(i * MathF.PI / 4));
    }

    /// <summary>
    /// A walker that cannot be put on the ground fails here, not in a later check of its position,
    /// so the ground has to be shown first.
    /// </summary>
    private static CrowdAgent MakeWalker(Vector3 at)
    {
        var walker = new SceneObject("walker").Add<CrowdAgent>();
        walker.radius = Walker.Radius;
        walker.speed = 1.4f;
        Assert.True(walker.Warp(at));
        return walker;
    }

    private static void AssertNear(Vector3 expected, Vector3 actual, float within = 0.02f) =>
        Assert.True(Vector3.Distance(expected, actual) <= within, $"{actual} instead of {expected}");
}

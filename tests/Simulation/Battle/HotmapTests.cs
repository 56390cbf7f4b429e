/*
 * Grows territories from seed cells on a hex map with Hotmap and checks the areas, neighbours,
 * edges and outlines that come out. A map is given its size, then the rule for usable cells and
 * its seeds, and only then Run divides it and DownloadData hands out the result. Divide does this
 * for a larger island whose seeds are the same on each run. One test feeds the downloaded lists
 * into a second map that is never run, and merges and outlines territories there. The last tests
 * call static helpers for rings, ranges and lines, which need no map.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Core.Utils;
using Kiv;

public class HotmapTests
{
    [Fact]
    public void TwoSeedsDivideASmallMapInTheStoredOrder()
    {
        // Cells count from the centre. The nine cells handed out below are those with both
        // coordinates from -1 to 1, although the rule allows every cell.
        var map = new Hotmap(default, new(4, 4));
        map.BindCan(_ => true);
        map.Append(new(-1, -1));
        map.Append(new(1, 1));
        map.Run();
        map.DownloadData(out var areas, out var neighbours, out var edges);
        Assert.Equal(
            [
                [new(-1, -1), new(0, -1), new(-1, 0), new(1, -1), new(-1, 1)],
                [new(1, 1), new(0, 1), new(0, 0), new(1, 0)],
            ],
            areas
        );
        Assert.Equal(
            [
                [new(1, 1)],
                [new(-1, -1)],
            ],
            neighbours
        );
        // In territories this small each cell lies on the border, so the edges hold the same cells
        // as the areas, but in an order of their own.
        Assert.Equal(
            [
                [new(-1, -1), new(0, -1), new(-1, 0), new(-1, 1), new(1, -1)],
                [new(1, 1), new(1, 0), new(0, 0), new(0, 1)],
            ],
            edges
        );

        // The first two numbers are the cell counted from the map's corner, here shifted by 2:
        // seed (-1, -1) appears as (1, 1). The territory is a thin bent strip, so the loop passes
        // (1, 2) and (2, 1) twice, out and back.
        Assert.Equal(
            [
                [new(1, 3, 2), new(1, 2, 5), new(2, 1, 0), new(3, 1, 0), new(2, 1, 3), new(1, 1, 4), new(1, 2, 2)],
            ],
            map.GetEdge(new(-1, -1))!
        );
        var loop = Assert.Single(map.GetEdge(new(1, 1))!);
        Assert.Equal([new(3, 3, 0), new(3, 2, 5), new(2, 2, 3), new(2, 3, 2)], loop);
        // Four cells have 24 sides. Five pairs of them touch, which hides ten, and 14 points
        // remain, one for each open side.
        Assert.Equal(14, map.EdgeToOutline(loop, isOutline: true, default).Count);
        // Edges are looked up by seed: (0, 0) belongs to the second territory but did not start
        // it.
        Assert.Null(map.GetEdge(new(0, 0)));
        Assert.ThrowsAny<ArgumentException>(() => map.EdgeToOutline([], isOutline: true, default));
        Assert.ThrowsAny<ArgumentException>(() => map.GenerateEdge([new(1, 1), new(1, 1)]));
    }

    [Fact]
    public void ASeedThatCannotGrowKeepsItsCellAndIsMarked()
    {
        var marked = new List<Vector2Int>();
        var map = new Hotmap(default, new(10, 10)) { makeCb = marked.Add };
        // Only the seed's own cell may be used, so there is nowhere to grow.
        map.BindCan(cell => cell == new Vector2Int(2, 2));
        map.Append(new(2, 2));
        using var log = PlatformLog.Capture();
        map.Run();
        map.DownloadData(out var areas, out var neighbours, out var edges);
        Assert.Equal([new(2, 2)], Assert.Single(areas));
        Assert.Empty(Assert.Single(neighbours));
        Assert.Equal(Assert.Single(edges), marked);
    }

    /// <summary>
    /// Random sets of territories on an island with a lake. Their outlines must be closed and follow exactly the sides
    /// between inside and outside cells.
    /// </summary>
    [Fact]
    public void TheOutlineOfAnySetOfTerritoriesIsClosed()
    {
        var map = Divide(40, 30, seeds: 25, out var cells);
        map.DownloadData(out var areas, out var neighbours, out var edges);

        // Read back as a match does it.
        var stored = new Hotmap(default, new(40, 30));
        // The second map gets the same rule and the same seeds in the same order before the
        // finished data is added under each seed, which is the first cell of its area.
        stored.BindCan(cells.Contains);
        foreach (var area in areas)
            stored.Append(area[0]);
        for (var i = 0; i < areas.Count; i++)
            stored.AddAndData(areas[i][0], areas[i], neighbours[i], edges[i]);
        Assert.Equal(areas, areas.Select(area => stored.GetArea(area[0])!));

        // From a few territories to nearly all, so that some sets enclose the lake or other territories.
        var random = new SeededRandom(2);
        for (var round = 0; round < 80; round++)
        {
            // With round % 8 at 0 about seven in eight territories are kept. Each step keeps
            // fewer, down to none at 7, so the empty set is covered too.
            var owned = areas.Where(_ => random.Next(8) > round % 8).ToList();
            var groups = stored.MergeGroup(owned.Select(area => area[0]));
            Assert.Equal(owned.Count, groups.Sum(group => group.Length));
            foreach (var group in groups)
            {
                // Groups name a territory by its seed counted from the map's corner, while areas
                // count from the centre, hence the subtraction.
                var own = owned
                    .Where(area => group.Contains(area[0] - stored.SG.start))
                    .SelectMany(area => area)
                    .ToHashSet();
                // Neighbour steps differ between even and odd columns. The & 1 also picks the
                // right row for a negative X, where % 2 would give -1.
                var sides = own.Sum(cell =>
                    HexDirectionExtensions.EVENQ[cell.X & 1].Take(6).Count(step => !own.Contains(cell + step))
                );
                var lines = stored
                    .MergeEdge(group)
                    .Select((loop, i) => stored.EdgeToOutline(loop, isOutline: i == 0, new Vector3(0, 1, 0)))
                    .ToList();
                // Each open side gives one point, so a lone cell would give six. A lost hole would
                // make the sum too small.
                Assert.Equal(sides, lines.Sum(line => line.Count));
                foreach (var line in lines)
                {
                    // The modulo compares the last point with the first, so a line that does not
                    // close fails here.
                    for (var i = 0; i < line.Count; i++)
                        Assert.InRange(Vector3.Distance(line[i], line[(i + 1) % line.Count]), 0.49f, 0.51f);
                }
            }
        }
    }

    [Fact]
    public void EveryReachableCellGoesToItsNearestSeed()
    {
        Divide(60, 60, seeds: 30, out var cells).DownloadData(out var areas, out _, out _);
        Assert.Equal(cells.Count, areas.SelectMany(area => area).Distinct().Count());
        // Away from the lake, every cell belongs to a nearest seed. Seed cells are excluded: an earlier neighbour may
        // claim them.
        var seeds = areas.ConvertAll(area => area[0]);
        foreach (var area in areas)
        {
            // Distances are compared and not the seeds themselves, because a cell equally far from
            // two seeds may go to either.
            foreach (var cell in area.Except(seeds).Where(cell => cell.X < -5))
                Assert.Equal(seeds.Min(seed => HexCube.Distance(seed, cell)), HexCube.Distance(area[0], cell));
        }
    }

    /// <summary>
    /// Makes an island that stays two cells away from the map's rim, cuts out a lake of radius 3
    /// around (4, 3), and runs the division. The random numbers start from a fixed value, so the
    /// expectations hold on every run.
    /// </summary>
    private static Hotmap Divide(int width, int height, int seeds, out HashSet<Vector2Int> cells)
    {
        var island = new HashSet<Vector2Int>();
        for (var x = 2 - width / 2; x < width / 2 - 2; x++)
        {
            for (var y = 2 - height / 2; y < height / 2 - 2; y++)
            {
                if (HexCube.Distance(new Vector2Int(x, y), new Vector2Int(4, 3)) > 3)
                    island.Add(new(x, y));
            }
        }

        var map = new Hotmap(default, new(width, height));
        map.BindCan(island.Contains);
        var random = new SeededRandom(6);
        var all = island.ToList();
        for (var i = 0; i < seeds; i++)
            map.Append(all[random.Next(all.Count)]);
        map.Run();
        cells = island;
        return map;
    }

    [Theory]
    [InlineData(0, 4)]
    [InlineData(2, 12)]
    [InlineData(5, 24)]
    public void ARingGoesRoundItsMiddle(int radius, int count)
    {
        var middle = new Vector2(3, -1);
        var ring = Hotmap.AddRange(middle, radius);
        Assert.Equal(count, ring.Count);
        Assert.All(ring, point => Assert.Equal(radius, Vector2.Distance(middle, point), 0.5f));
        Assert.All(
            ring.Zip([.. ring.Skip(1), ring[0]]),
            step => Assert.True(Vector2.Distance(step.First, step.Second) <= 4)
        );
    }

    /// <summary>
    /// A range is a middle and a reach. In the second case 0 2 ends at 2 where 3 1 begins, and that
    /// ends at 4 where 5 1 begins, so touching is enough; 9 2 begins at 7 and stays alone. A
    /// negative reach joins nothing.
    /// </summary>
    [Theory]
    [InlineData("0 1, 3 1, 9 2", "0 1 | 3 1 | 9 2")]
    [InlineData("0 2, 3 1, 9 2, 5 1", "0 2, 3 1, 5 1 | 9 2")]
    [InlineData("0 -1, 0 5", "0 -1 | 0 5")]
    public void RangesThatOverlapFormOneCluster(string ranges, string clusters)
    {
        var parsed = ranges.Split(", ").Select(range => range.Split(' ').Select(int.Parse).ToArray());
        var merged = Hotmap.MergeRange(parsed.Select(range => new Vector3Int(range[0], range[1], 0)));
        var shown = merged.Select(cluster => string.Join(", ", cluster.Select(range => $"{range.X} {range.Y}")));
        Assert.Equal(clusters, string.Join(" | ", shown));
    }

    [Fact]
    public void ALineOfCellsLeavesOutItsLastOneSoThatLinesJoin()
    {
        Assert.Empty(HotGrid.setLine(new(2, 2), new(2, 2)));
        Vector2Int[] corners = [new(0, 0), new(3, 0), new(3, -2)];
        // The first line gives x from 0 to 2 and the second starts at (3, 0), so the shared corner
        // appears once and the final corner (3, -2) is left out.
        Assert.Equal([new(0, 0), new(1, 0), new(2, 0), new(3, 0), new(3, -1)], HotGrid.GetPayloy(corners));
    }
}

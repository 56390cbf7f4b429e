namespace Hexmarch.Tests;

using global::Core;

public class RoadModuleTests
{
    private static RoadModule Roads(params object?[] rows)
    {
        var roads = new RoadModule();
        roads.SetRoad(rows);
        return roads;
    }

    private static string PathText(IEnumerable<Vector2Int>? cells) =>
        string.Join(' ', (cells ?? []).Select(SerializeByte.Vector2String));

    [Fact]
    public void ARoadTableRoundTrips()
    {
        object?[][] rows =
        [
            [0, 0, 0, 1, 0, 2],
            [0, 2, 1, 2, 0, 2, 2],
            [0, 0, 5, 5, 0, 2, 1],
            [0, 0, 0, 9, 0, 2],
            [0, 2, 7],
        ];
        var roads = Roads([.. rows, null]);
        // The duplicate road and the row of three numbers are ignored.
        int[][] expected =
        [
            [0, 0, 0, 1, 0, 2, 0],
            [0, 2, 1, 2, 0, 2, 2],
            [0, 0, 5, 5, 0, 2, 1],
        ];
        Assert.Equal(expected, roads.ExportRoads());
        Assert.Equal((2, 3, 2), (roads.NodeCount, roads.RoadCount, roads.GetRoadsByType(0).Count));
        var again = new RoadModule();
        again.Refresh(roads.ExportRoads());
        Assert.Equal(expected, again.ExportRoads());
        Assert.Equal(
            (true, false, false),
            (roads.HasRoad(new(0, 2)), roads.HasRoad(new(0, 1)), roads.HasRoad(new(0, 2), new(0, 0)))
        );
    }

    [Fact]
    public void TheShorterRoadWinsAndOnATieTheFirstType()
    {
        var roads = Roads(
            new[] { 0, 0, 0, 1, 0, 2 },
            new[] { 0, 0, 1, 1, 0, 2, 1 },
            new[] { 0, 0, 0, 2, 2 },
            new[] { 0, 2, 0, 3, 5, 3 }
        );
        Vector2Int a = new(0, 0);
        Vector2Int b = new(0, 2);
        Vector2Int c = new(5, 3);
        Assert.Equal(
            (1, 0, 2, -1, -1),
            (
                roads.GetRoadType(a, b, [1, 0]),
                roads.GetRoadType(a, b, [0, 1]),
                roads.GetRoadType(a, b),
                roads.GetRoadType(a, b, []),
                roads.GetRoadType(b, a)
            )
        );
        Assert.Equal("0,0 1,1 0,2", PathText(roads.GetRoad(a, b, 1)));
        Assert.Equal("0,0 0,2 0,3 5,3", PathText(roads.GetRoad([a, b, c])));
        Assert.Equal("0,0 0,1 0,2", PathText(roads.GetRoad([a, b, a], 0)));
        Assert.Equal(["0,0 0,2", "0,2 0,3 5,3", ""], roads.GetRoads([a, b, c, a]).Select(PathText));
    }

    [Fact]
    public void TheShortestPathRespectsRoadTypesAndDirections()
    {
        Vector2Int a = new(0, 0);
        Vector2Int b = new(3, 0);
        Vector2Int c = new(6, 0);
        Vector2Int d = new(9, 9);
        var roads = Roads(
            new[] { 0, 0, 1, 0, 3, 0 },
            new[] { 3, 0, 4, 0, 6, 0 },
            new[] { 0, 0, 1, 1, 2, 1, 3, 1, 4, 1, 6, 0 },
            new[] { 0, 0, 6, 0, 2 }
        );
        Assert.Equal(
            ["0,0 6,0", "0,0 3,0 6,0", "0,0 6,0", "", "", "0,0", ""],
            new[]
            {
                roads.FindPath(a, c),
                roads.FindPath(a, c, 0),
                roads.FindPath(a, c, 2),
                roads.FindPath(c, a),
                roads.FindPath(a, d),
                roads.FindPath(a, a, []),
                roads.FindPath(a, b, []),
            }.Select(PathText)
        );
        Assert.Equal(["0,0 1,0 3,0", "3,0 4,0 6,0"], roads.FindRoads(a, c, 0).Select(PathText));
    }

    /// <summary>The result is pinned: a peer that chose another of the equally long paths would desync.</summary>
    [Fact]
    public void TiesBetweenEqualPathsAreBrokenDeterministically()
    {
        // Columns of eight nodes, each linked to every node of the next column by a road of one to three steps.
        var roads = new RoadModule();
        var random = new SeededRandom(3);
        for (var x = 0; x < 8; x++)
        {
            for (var pair = 0; pair < 64; pair++)
            {
                var road = new Vector2Int[2 + random.Next(3)];
                road[0] = new(x, pair / 8);
                road[^1] = new(x + 1, pair % 8);
                roads.AddRoad(road, 0);
            }
        }

        var paths = Enumerable
            .Range(0, 64)
            .Select(pair => PathText(roads.FindPath(new(0, pair / 8), new(8, pair % 8))))
            .ToList();
        Assert.Equal("0,0 1,0 2,1 3,7 4,7 5,0 6,6 7,5 8,0", paths[0]);
        Assert.Equal("0,7 1,0 2,0 3,0 4,2 5,6 6,0 7,4 8,7", paths[63]);
        Assert.Equal(-670250556, StableHash.Of(string.Join('|', paths)));
    }
}

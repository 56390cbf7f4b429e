namespace Hexmarch.Tests;

using Kiv;
using Kiv.Pathfinding;

public class SeaRouteTests
{
    /// <summary>
    /// The cells of a map lie around (0, 0); a search counts them from (0, 0). The lowest column of a 400 wide map is
    /// odd, that of a 402 wide one even.
    /// </summary>
    [Theory]
    [InlineData(400)]
    [InlineData(402)]
    public void ShipsSailFromCellToCellOfTheMapAndNeverOverLand(int width)
    {
        const int height = 400;
        var lowest = new Vector2Int(1 - width / 2, 1 - height / 2);
        var map = Islands(width, height);
        var sea = new SeaPathfinding(width, height, HexMetrics.OfGrid(lowest.X));
        sea.SetCoastWeight(1.5f);
        using (PlatformLog.Capture())
            sea.InitializeMap(map);

        var harbours = Harbours(map);
        var routes = sea.FindAllPaths(harbours);
        Assert.Equal(8 * 7, routes.Count);
        foreach (var ((from, to), route) in routes)
        {
            Assert.Equal((from, to), (route[0], route[^1]));
            Assert.All(route, cell => Assert.Equal(1, map[cell.X, cell.Y]));
            PathfindingTests.AssertConnected(route.ConvertAll(cell => cell + lowest), HexMetrics.Default);
            Assert.Equal(Enumerable.Reverse(routes[(to, from)]), route);
        }
    }

    [Fact]
    public void ShipsKeepOffTheShoreWhereThatIsCheaper()
    {
        // A bay with land along row 0: the straight way runs through coast, one row further out is open sea.
        var map = PathfindingTests.Ground(11, 6);
        for (var x = 2; x <= 8; x++)
            map[x, 0] = 0;
        var sea = new SeaPathfinding(11, 6);
        using (PlatformLog.Capture())
            sea.InitializeMap(map);
        Vector2Int west = new(0, 1);
        Vector2Int east = new(10, 1);
        Assert.Equal(10, sea.EstimateDistance(west, east));

        sea.SetCoastWeight(0.5f); // counts as 1: the shortest way
        Assert.True(sea.FindPath(west, east, out var straight));
        Assert.Equal(11, straight.Count);
        sea.SetCoastWeight(3);
        Assert.True(sea.FindPath(west, east, out var outside));
        Assert.True(outside.Count(sea.IsCoast) < straight.Count(sea.IsCoast));
    }

    [Fact]
    public void AnEnclosedHarbourGetsAnEmptyRoute()
    {
        var map = PathfindingTests.Ground(9, 4);
        for (var y = 0; y < 4; y++)
            map[4, y] = 0;
        var sea = new SeaPathfinding(9, 4);
        using var log = PlatformLog.Capture();
        sea.InitializeMap(map);
        var routes = sea.FindAllPaths([new(0, 0), new(8, 3), new(4, 1), new(99, 0)]);
        Assert.Equal(6, routes.Count);
        Assert.All(routes.Values, Assert.Empty);
        Assert.Contains("陆地: 4 (11.1%)\n", sea.GetMapDebugInfo());

        sea.InitializeMap(new bool[3, 3]);
        Assert.Contains("地图数据尺寸不匹配: 期望9x4，实际3x3", log.Texts);
        Assert.True(sea.IsWalkable(new(0, 0)));
        Errors.Expect("地图数据尺寸不匹配");
    }

    internal static int[,] Islands(int width, int height)
    {
        var map = PathfindingTests.Ground(width, height);
        var random = new SeededRandom(11);
        for (var island = 0; island < 60; island++)
        {
            var x = random.Next(20, width - 20);
            var y = random.Next(20, height - 20);
            var radius = random.Next(4, 19);
            for (var i = x - radius; i <= x + radius; i++)
            {
                for (var j = y - radius; j <= y + radius; j++)
                {
                    if ((i - x) * (i - x) + (j - y) * (j - y) <= radius * radius)
                        map[i, j] = 0;
                }
            }
        }
        return map;
    }

    /// <summary>Eight sea cells, spread over the map.</summary>
    internal static List<Vector2Int> Harbours(int[,] map)
    {
        var harbours = new List<Vector2Int>();
        for (var i = 0; i < 8; i++)
        {
            Vector2Int cell = new((i % 4 * 2 + 1) * map.GetLength(0) / 8, (i / 4 * 2 + 1) * map.GetLength(1) / 4);
            while (map[cell.X, cell.Y] == 0)
                cell += new Vector2Int(1, 0);
            harbours.Add(cell);
        }
        return harbours;
    }
}

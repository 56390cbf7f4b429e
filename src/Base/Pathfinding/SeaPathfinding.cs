/*
 * Turns a walkability map into a grid of land, open sea and coast, and runs A* searches over it.
 * InitializeMap has to come before a search, because a new grid is all land and yields no route.
 * FindPath wraps both ends in a SeaNode; the search then asks nodes for their edges, which read
 * the grid and the coast weight at that moment. FindAllPaths calls FindPath for pairs of harbours
 * and keys the results by their two ends.
 */
namespace Kiv.Pathfinding;

using System.Globalization;
using Hexmarch;

/// <summary>
/// Ship routes between the harbours of a map. Sea next to land costs more, so ships keep off the shore where they can.
/// Cells are counted from (0, 0); the layout says which columns are shifted, see <see cref="HexMetrics.OfGrid"/>.
/// </summary>
public sealed class SeaPathfinding(int width, int height, HexMetrics? metrics = null)
{
    /// <summary>
    /// The values matter: 0 is what a new array holds, each one indexes the counts in
    /// GetMapDebugInfo, and Sea and Coast are separate bits, as an edge's status needs.
    /// </summary>
    private const byte Land = 0;
    private const byte Sea = 1;
    private const byte Coast = 2;

    private readonly HexMetrics _metrics = metrics ?? HexMetrics.Default;
    private readonly Dijkstra _dijkstra = new();
    private readonly byte[,] _navigable = new byte[width, height];
    /// <summary>
    /// Read whenever edges are built, so a new weight counts from the next search on, without
    /// loading the map again.
    /// </summary>
    private float _coastWeight = 2.5f;

    /// <summary>Sets the cost of entering a cell next to land. Open sea costs 1, which is also the minimum.</summary>
    public void SetCoastWeight(float weight) => _coastWeight = Math.Max(weight, 1);

    /// <summary>Loads a map whose sea cells are 1 or more.</summary>
    public void InitializeMap(int[,] mapData)
    {
        var walkable = new bool[mapData.GetLength(0), mapData.GetLength(1)];
        var sea = 0;
        for (var x = 0; x < walkable.GetLength(0); x++)
        {
            for (var y = 0; y < walkable.GetLength(1); y++)
            {
                walkable[x, y] = mapData[x, y] >= 1;
                if (walkable[x, y])
                    sea++;
            }
        }

        PlatformLog.Info(
            $"[SeaPathfinding] InitializeMap: 地图尺寸={walkable.GetLength(0)}x{walkable.GetLength(1)}, 陆地={mapData.Length - sea}, 海域={sea}"
        );
        InitializeMap(walkable);
    }

    public void InitializeMap(bool[,] walkableData)
    {
        // A map of the wrong size is logged and dropped without an exception; the previous grid
        // stays in force.
        if (walkableData.GetLength(0) != width || walkableData.GetLength(1) != height)
        {
            PlatformLog.Error(
                $"地图数据尺寸不匹配: 期望{width}x{height}，实际{walkableData.GetLength(0)}x{walkableData.GetLength(1)}"
            );
            return;
        }
        for (var x = 0; x < width; x++)
        {
            for (var y = 0; y < height; y++)
            {
                if (walkableData[x, y])
                    _navigable[x, y] = IsNextToLand(x, y) ? Coast : Sea;
                else
                    _navigable[x, y] = Land;
            }
        }

        // Looks at the input and not at _navigable, whose later cells are not filled yet. Cells
        // beyond the map are not neighbours, so the map's edge alone makes no coast.
        bool IsNextToLand(int x, int y) => Neighbours(new(x, y)).Exists(cell => !walkableData[cell.X, cell.Y]);
    }

    public bool IsWalkable(Vector2Int cell) => InRange(cell) && _navigable[cell.X, cell.Y] != Land;

    public bool IsCoast(Vector2Int cell) => InRange(cell) && _navigable[cell.X, cell.Y] == Coast;

    /// <summary>Steps between two cells, ignoring land.</summary>
    public float EstimateDistance(Vector2Int a, Vector2Int b) =>
        HexCube.Distance(_metrics.OffsetToCube(a), _metrics.OffsetToCube(b));

    /// <summary>The cheapest route, both ends included.</summary>
    public bool FindPath(Vector2Int start, Vector2Int end, out List<Vector2Int> path)
    {
        path = [];
        if (!IsWalkable(start) || !IsWalkable(end))
            return false;
        var nodes = new List<Node>();
        // Mask 0 passes sea and coast alike. Land needs no mask, since SeaNode gives no edges to
        // it.
        _dijkstra.ToDijkstra(new SeaNode(start, this), new SeaNode(end, this), 0, nodes, _dijkstra.AStarCost);
        path = nodes.ConvertAll(node => node.Point());
        return path.Count > 0;
    }

    /// <summary>
    /// The routes between all harbours, each in both directions. A pair without one gets an empty route, one way only.
    /// </summary>
    public Dictionary<(Vector2Int From, Vector2Int To), List<Vector2Int>> FindAllPaths(List<Vector2Int> harbors)
    {
        for (var i = 0; i < harbors.Count; i++)
            LogHarbour(i, harbors[i]);

        var routes = new Dictionary<(Vector2Int, Vector2Int), List<Vector2Int>>();
        int found = 0;
        int missing = 0;
        for (var i = 0; i < harbors.Count; i++)
        {
            // Starting at i + 1 searches each pair once: four harbours take 6 searches, not 12.
            for (var j = i + 1; j < harbors.Count; j++)
            {
                var isFound = FindPath(harbors[i], harbors[j], out var path);
                routes[(harbors[i], harbors[j])] = path;
                if (!isFound)
                {
                    missing++;
                    continue;
                }
                // The reversed route is as good as a new search: only entered cells cost, so
                // turning round changes the cost of all routes of a pair by the same amount. The
                // copy gives each direction its own list.
                routes[(harbors[j], harbors[i])] = [.. Enumerable.Reverse(path)];
                found++;
            }
        }
        // The total includes empty routes: three distinct harbours with one unconnected pair give
        // 2 found, 1 missing and 5 routes.
        LogTools.Info(
            "[SeaPathfinding] FindAllPaths完成: 成功={0}, 失败={1}, 总路径数={2}",
            [found, missing, routes.Count]
        );
        return routes;
    }

    /// <summary>How much of the map is land, open sea and coast.</summary>
    public string GetMapDebugInfo()
    {
        var counts = new int[3];
        foreach (var kind in _navigable)
            counts[kind]++;
        return string.Create(
            CultureInfo.InvariantCulture,
            $"地图尺寸: {width}x{height}\n{Share("陆地", Land)}{Share("海域", Sea)}{Share("岸边", Coast)}岸边权重: {_coastWeight}x"
        );

        string Share(string name, byte kind) =>
            string.Create(
                CultureInfo.InvariantCulture,
                $"{name}: {counts[kind]} ({100f * counts[kind] / (width * height):F1}%)\n"
            );
    }

    /// <summary>
    /// A navValue of -1 marks a harbour off the map, as opposed to 0 for one on land.
    /// </summary>
    private void LogHarbour(int index, Vector2Int cell)
    {
        var around = Neighbours(cell);
        LogTools.Info(
            "[SeaPathfinding] 港口[{0}]: pos={1}, walkable={2}, isCoast={3}, navValue={4}, 可走邻居={5}/{6}",
            [
                index,
                cell,
                IsWalkable(cell),
                IsCoast(cell),
                InRange(cell) ? _navigable[cell.X, cell.Y] : -1,
                around.Count(IsWalkable),
                around.Count,
            ]
        );
    }

    private bool InRange(Vector2Int cell) => cell.X >= 0 && cell.X < width && cell.Y >= 0 && cell.Y < height;

    /// <summary>
    /// Cells at the border get fewer than six. The offset is asked for per cell because it depends
    /// on whether the column is shifted.
    /// </summary>
    private List<Vector2Int> Neighbours(Vector2Int cell)
    {
        var cells = new List<Vector2Int>(6);
        for (var d = 0; d < 6; d++)
        {
            var next = cell + _metrics.ToNeighbour(cell, d);
            if (InRange(next))
                cells.Add(next);
        }
        return cells;
    }

    /// <summary>A sea cell for <see cref="Dijkstra"/>.</summary>
    public sealed class SeaNode(Vector2Int point, SeaPathfinding sea) : Node
    {
        public List<Edge> Connections()
        {
            var edges = new List<Edge>(6);
            foreach (var next in sea.Neighbours(point))
            {
                var kind = sea._navigable[next.X, next.Y];
                // The cost is that of the cell entered. At weight 2.5, three coast cells cost 7.5,
                // so a detour over seven open cells, at 7, wins.
                if (kind != Land)
                    edges.Add(new(new SeaNode(next, sea), kind == Coast ? sea._coastWeight : 1, kind));
            }
            return edges;
        }

        public Vector2Int Point() => point;

        public int Status() => sea._navigable[point.X, point.Y];

        /// <summary>
        /// A step costs at least 1, which SetCoastWeight ensures, so this count of steps never
        /// exceeds the real cost. A lower minimum would let A* miss the cheapest route.
        /// </summary>
        public double Distance(Node end) => sea.EstimateDistance(point, end.Point());
    }
}

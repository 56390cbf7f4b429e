namespace Kiv;

using Hexmarch;
using Kiv.Pathfinding;

/// <summary>The roads and ship routes between the nodes of a map: where troops can walk and sail.</summary>
public partial class BuildGridTerrain
{
    private const string SeaRoute = "sea";
    private const string Port = "port";
    private const float CoastWeight = 1.5f;

    /// <summary>
    /// The entry "r" alone, for the editors' view of the roads. Blocks that show nothing count here too.
    /// </summary>
    public byte[] GetRoadData()
    {
        var survey = new DrawList(x, y);
        foreach (var block in blockList)
            survey.Enter(block);
        return TerrainEntry.Write(FindRoads(survey));
    }

    /// <summary>
    /// A record a road: its cells from node to node, then its type. Every road is there from both ends.
    /// </summary>
    private List<int[]> FindRoads(DrawList survey)
    {
        var roads = new List<int[]>();
        foreach (var node in survey.Nodes)
        {
            foreach (var (cells, key) in FindPath(node, survey))
                roads.Add([.. Cells(cells), TerrainRoadTypeTools.Get(key)]);
        }

        foreach (var route in FindAllPaths())
            roads.Add([.. Cells(route), TerrainRoadTypeTools.Get(SeaRoute)]);
        return roads;
    }

    public static bool RoadLink(BuildBlock? a, BuildBlock? b, HexDirectionRow r) =>
        a is not null && b is not null && a.CanConnect(b, r) && b.CanConnect(a, r.GetOpposite());

    /// <summary>
    /// Follows the roads from a node to all others that they reach, one road a node. A fork makes a path for each
    /// branch; a branch ends where another road of its kind was before.
    /// </summary>
    private static List<(List<Vector2Int> Cells, string Key)> FindPath(Vector2Int p, DrawList survey)
    {
        var paths = new List<(List<Vector2Int> Cells, string Key)>();
        var visited = new HashSet<(string, Vector2Int)>();
        if (survey.Blocks.Get(p, center: true) is not { } start)
            return paths;
        foreach (var d in HexDirectionExtensions.HexDirectionRows)
        {
            var key = start switch
            {
                { isLink: true } => start.link!.GetKey(d),
                { isSpecial: true } => start.special!.GetKey(d),
                _ => start.key,
            };
            var n = HexCube.GetPoint(p, d);
            if (key.Length == 0 || !GoesOn(start, n, d, key))
                continue;
            paths.Add(([p, n], key));
            visited.Add((key, n));
        }

        for (var grows = true; grows; )
        {
            grows = false;
            for (var i = 0; i < paths.Count; i++)
            {
                var (cells, key) = paths[i];
                var c = cells[^1];
                var length = cells.Count;
                if (survey.IsNode(c))
                    continue;
                var block = survey.Blocks.Get(c, center: true)!;
                foreach (var d in HexDirectionExtensions.HexDirectionRows)
                {
                    var n = HexCube.GetPoint(c, d);
                    if (n == cells[length - 2] || visited.Contains((key, n)) || !GoesOn(block, n, d, key))
                        continue;
                    if (block.isLink && block.link!.GetKey(d).Length == 0)
                        continue;
                    // The first branch continues this path, each further one forks from where it stood before.
                    if (cells.Count == length)
                        cells.Add(n);
                    else
                        paths.Add(([.. cells.Take(length), n], key));
                    visited.Add((key, n));
                    grows = true;
                }
            }
        }

        var reached = new HashSet<Vector2Int>();
        return
        [
            .. paths.Where(path => path.Cells[^1] != p && survey.IsNode(path.Cells[^1]) && reached.Add(path.Cells[^1])),
        ];

        bool GoesOn(BuildBlock from, Vector2Int n, HexDirectionRow d, string key) =>
            survey.Blocks.Get(n, center: true) is { road: true } next
            && IsSameBlock(next, d, key)
            && RoadLink(from, next, d);
    }

    /// <summary>The ship routes between all ports, each in both directions. Cells without a block are sea.</summary>
    public List<Vector2Int[]> FindAllPaths()
    {
        var lowest = new Vector2Int(Lowest(x), Lowest(y));
        var nav = new int[x, y];
        for (var i = 0; i < x; i++)
        {
            for (var j = 0; j < y; j++)
                nav[i, j] = 1;
        }

        var ports = new List<Vector2Int>();
        var land = 0;
        foreach (var block in blockList)
        {
            var cell = MathTools.ToVector2(block.offset) - lowest;
            if (cell.X < 0 || cell.X >= x || cell.Y < 0 || cell.Y >= y)
                continue;
            if (block.item is { key: Port } port)
            {
                ports.Add(cell);
                LogTools.Info(
                    "[BuildGridTerrain] 找到港口: rawOffset={0}, navPos={1}, bi.key={2}, bi.type={3}",
                    [block.offset, cell, port.key, port.type]
                );
                continue;
            }
            nav[cell.X, cell.Y] = 0;
            land++;
        }
        LogTools.Info(
            "[BuildGridTerrain] 地图构建完成: 陆地数={0}, 海域数={1}, 港口数={2}",
            [land, x * y - land, ports.Count]
        );

        return
        [
            .. FindAllPaths(ports, nav, HexMetrics.OfGrid(lowest.X))
                .Where(route => route.Count > 0)
                .Select(route => route.Select(cell => cell + lowest).ToArray()),
        ];

        // An even board has one column more on the right of the middle than on the left.
        static int Lowest(int size) => MathTools.IsOdd(size) ? -(size - 1) / 2 : 1 - size / 2;
    }

    private static IEnumerable<List<Vector2Int>> FindAllPaths(List<Vector2Int> harbors, int[,] nav, HexMetrics layout)
    {
        if (harbors.Count < 2)
            return [];
        var sea = new SeaPathfinding(nav.GetLength(0), nav.GetLength(1), layout);
        sea.InitializeMap(nav);
        sea.SetCoastWeight(CoastWeight);
        return sea.FindAllPaths(harbors).Values;
    }
}

namespace Hexmarch.Tests;

using Kiv;
using Kiv.Pathfinding;

public class PathfindingTests
{
    [Fact]
    public void TheCheapestPathWinsAndEdgeOrderBreaksTies()
    {
        // Two paths of equal cost lead from a to d: the one over the neighbour that was linked first is taken.
        LinkNode a = At(0, 0);
        LinkNode b = At(5, 0);
        LinkNode c = At(0, 5);
        LinkNode d = At(5, 5);
        LinkNode far = At(50, 0);
        Link(a, (c, 2), (b, 2), (far, 1));
        Link(b, (d, 3));
        Link(c, (d, 3));
        Link(far, (d, 9));
        foreach (var again in new[] { 1, 2 })
        {
            var (path, cost) = Search(a, d, 0);
            Assert.Equal([a, c, d], path);
            Assert.Equal(5, cost);
        }

        c._Status = 0b10;
        Assert.Equal([a, b, d], Search(a, d, mask: 0b01).Path);
        c._Status = 0b11;
        Assert.Equal([a, c, d], Search(a, d, mask: 0b01).Path);
        d._Status = 0b10;
        Assert.Empty(Search(a, d, mask: 0b01).Path);
        Assert.Equal([a], Search(a, a, 0).Path);
    }

    [Fact]
    public void DuplexLinksAreAddedOnceAndCanBeRemoved()
    {
        LinkNode a = At(0, 0);
        LinkNode near = At(1, 0);
        LinkNode far = At(3, 1);
        a.ConnectDuplex([far, near, a], 0);
        a.ConnectDuplex([far, near], 0);
        Assert.Equal([(near, 1f), (far, 4f)], a.Connections().Select(way => ((LinkNode)way.ConnectedNode, way.Cost)));
        Assert.Equal(a, Assert.Single(far.Connections()).ConnectedNode);

        a.ConnectSimplex([far], 0);
        Assert.Equal(3, a.Connections().Count);
        a.DisconnectDuplex([far]);
        Assert.Equal(near, Assert.Single(a.Connections()).ConnectedNode);
        Assert.Empty(far.Connections());
    }

    [Fact]
    public void TheQueueOrdersByPriorityThenByInsertion()
    {
        var random = new SeededRandom(7);
        var queue = new NodePriorityQueue<Ticket>(2);
        var waiting = new List<Ticket>();
        for (var i = 0; i < 3000; i++)
        {
            if (random.Next(3) > 0)
            {
                waiting.Add(new(i) { Urgency = random.Next(20) });
                queue.Enqueue(waiting[^1], waiting[^1].Urgency);
            }
            else if (waiting.Count > 0)
            {
                var changed = waiting[random.Next(waiting.Count)];
                queue.UpdatePriority(changed, changed.Urgency = random.Next(20));
                var next = waiting.OrderBy(ticket => ticket.Urgency).ThenBy(ticket => ticket.Number).First();
                Assert.Same(next, queue.Dequeue());
                Assert.False(NodePriorityQueue<Ticket>.Contains(next));
                waiting.Remove(next);
            }
        }
        Assert.Equal(waiting.Count, queue.Count);
    }

    [Fact]
    public void ARoadIsRoutedAroundObstacles()
    {
        // A wall across the map with one gap; the road starts and ends on marked cells of kind 3, which mask 1 lets
        // pass.
        var cells = Ground(12, 9);
        for (var y = 0; y < 9; y++)
            cells[6, y] = y == 8 ? 1 : 2;
        cells[11, 0] = 3;
        var jps = new JPS(new HexJPSInstance(HexMetrics.Default), 256) { _grid = new(cells) };
        var dijkstra = new Dijkstra();
        var road = new List<Node>();
        dijkstra.ToDijkstra(Cell(1, 0), Cell(11, 0), 1, road, dijkstra.AStarCost);
        Assert.Contains(road, node => node.Point() == new Vector2Int(6, 8));
        AssertConnected([.. road.Select(node => node.Point())], HexMetrics.Default);

        road.Clear();
        cells[6, 8] = 2; // the search reads the caller's array: the gap is closed at once
        Assert.Equal(0, dijkstra.ToDijkstra(Cell(1, 0), Cell(11, 0), 1, road, dijkstra.AStarCost));
        Assert.Empty(road);

        GridNode Cell(int x, int y) => new() { _JPS = jps, _Point = new(x, y) };
    }

    /// <summary>
    /// A plain flood fill over the same neighbours is the reference: a path is found exactly where there is one.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void JumpPointSearchFindsAPathWheneverOneExists(bool hex)
    {
        JPSInterface directions = hex ? new HexJPSInstance(HexMetrics.Default) : new SquareJPSInstance();
        var jps = new JPS(directions, cap: 1);
        var random = new SeededRandom(3);
        var path = new List<Vector2Int>();
        var found = 0;
        for (var round = 0; round < 2000; round++)
        {
            var cells = Ground(random.Next(2, 14), random.Next(2, 14));
            for (var blocked = random.Next(cells.Length * 2 / 3); blocked > 0; blocked--)
                cells[random.Next(cells.GetLength(0)), random.Next(cells.GetLength(1))] = 3;
            var start = Anywhere(cells);
            var goal = Anywhere(cells);
            var isThere = Flood(cells, start, directions).Contains(goal);

            Assert.Equal(isThere, jps.FindPath(new(cells), start, goal, 1, path));
            if (!isThere || start == goal)
            {
                Assert.Empty(path);
                continue;
            }
            found++;
            Assert.Equal(goal, path[^1]);
            path.Insert(0, start);
            Assert.Equal(path.Count, path.Distinct().Count());
            for (var i = 1; i < path.Count; i++)
            {
                Assert.Equal(1, cells[path[i].X, path[i].Y]);
                Assert.Contains(
                    path[i] - path[i - 1],
                    Enumerable
                        .Range(0, directions.DirectionCount())
                        .Select(d => directions.GetDirection(path[i - 1], (byte)d))
                );
            }
        }
        Assert.True(found > 500);

        Vector2Int Anywhere(int[,] cells) => new(random.Next(cells.GetLength(0)), random.Next(cells.GetLength(1)));
    }

    private static HashSet<Vector2Int> Flood(int[,] cells, Vector2Int start, JPSInterface directions)
    {
        var grid = new JPSGrid(cells);
        var reached = new HashSet<Vector2Int>();
        if (!grid._N(start.X, start.Y, 1))
            return reached;
        var open = new Queue<Vector2Int>([start]);
        reached.Add(start);
        while (open.TryDequeue(out var cell))
        {
            for (byte d = 0; d < directions.DirectionCount(); d++)
            {
                var next = cell + directions.GetDirection(cell, d);
                if (grid._N(next.X, next.Y, 1) && reached.Add(next))
                    open.Enqueue(next);
            }
        }

        return reached;
    }

    internal static int[,] Ground(int width, int height)
    {
        var cells = new int[width, height];
        for (var x = 0; x < width; x++)
        {
            for (var y = 0; y < height; y++)
                cells[x, y] = 1;
        }

        return cells;
    }

    internal static void AssertConnected(List<Vector2Int> path, HexMetrics layout)
    {
        for (var i = 1; i < path.Count; i++)
            Assert.Equal(1, HexCube.Distance(layout.OffsetToCube(path[i - 1]), layout.OffsetToCube(path[i])));
    }

    private static LinkNode At(int x, int y) => new() { _Point = new(x, y) };

    private static void Link(LinkNode from, params (LinkNode To, int Cost)[] ways)
    {
        foreach (var (to, cost) in ways)
            from.ConnectedNode(to, cost, 0);
    }

    private static (List<Node> Path, float Cost) Search(Node from, Node to, int mask)
    {
        var dijkstra = new Dijkstra();
        var path = new List<Node>();
        var cost = dijkstra.ToDijkstra(from, to, mask, path, dijkstra.BaseCost);
        return (path, cost);
    }

    private sealed class Ticket(int number) : QueuedNode
    {
        public readonly int Number = number;
        public int Urgency;
    }
}

namespace Hexmarch.Tests;

using Kiv;
using Kiv.Pathfinding;

public class OtherPathfindingTests
{
    [Fact]
    public void BreadthFirstSearchFindsTheShortestPath()
    {
        var cells = PathfindingTests.Ground(7, 7);
        for (var y = 0; y < 6; y++)
            cells[3, y] = 0;
        var grid = new JPSGrid(cells);
        Assert.Equal([new(1, 1)], grid.FindPath(new(1, 1), new(1, 1), 1));
        var path = grid.FindPath(new(1, 1), new(5, 1), 1);
        Assert.Contains(new Vector2Int(3, 6), path);
        cells[3, 6] = 0;
        Assert.Empty(grid.FindPath(new(1, 1), new(5, 1), 1));
    }

    [Fact]
    public void ALargeMapIsSearchedPortalByPortal()
    {
        // Three areas in a row that overlap by the column of their portals.
        var cells = new Dictionary<int, Dictionary<int, int>>();
        for (var x = 0; x < 20; x++)
            cells[x] = Enumerable.Range(0, 8).ToDictionary(y => y, _ => 1);
        var map = new MultiJPS(new HexJPSInstance(HexMetrics.Default), cells);
        var rooms = new[]
        {
            Room(0, 7, new Vector2Int(6, 5)),
            Room(6, 13, new(6, 5), new(12, 1)),
            Room(12, 19, new Vector2Int(12, 1)),
        };

        Vector2Int start = new(1, 1);
        Vector2Int end = new(16, 6);
        Assert.True(map.FindPath(start, end, 1, out var path));
        Assert.Equal(
            [new(6, 5), new(12, 1), end],
            path.Where(cell => cell == new Vector2Int(6, 5) || cell == new Vector2Int(12, 1) || cell == end)
        );
        PathfindingTests.AssertConnected([start, .. path], HexMetrics.Default);
        Assert.True(map.FindPath(new(12, 1), end, 1, out path)); // a door is a place like any other
        Assert.Equal(end, path[^1]);
        Assert.False(map.FindPath(start, new(30, 1), 1, out _));

        for (var y = 0; y < 8; y++)
            map.UpdateNode(new(9, y), 2);
        Assert.False(map.FindPath(start, end, 1, out _)); // the doors are open, but the middle room is walled up
        Assert.Throws<InvalidOperationException>(() => map.AddArea(rooms[0].Polygon, [new(12, 1)]));
        Assert.Equal([new(6, 5), new(12, 1)], Doors());
        Assert.Equal(2, Doors().Count);

        MultiArea Room(int from, int to, params Vector2Int[] doors) =>
            map.AddArea([new(from, 0), new(to, 0), new(to, 8), new(from, 8)], doors);

        List<Vector2Int> Doors()
        {
            var doors = new List<Vector2Int>();
            while (map.MoveNext())
                doors.Add(map.Current().Point());
            map.Dispose();
            return doors;
        }
    }

    [Theory]
    [InlineData(1, 1, 9, 9)]
    [InlineData(11, 6, 14, 9)]
    public void AnAreaMayBeginOnAnyColumn(int x, int y, int goalX, int goalY)
    {
        var cells = Enumerable
            .Range(0, 16)
            .ToDictionary(x => x, _ => Enumerable.Range(0, 11).ToDictionary(y => y, _ => 1));
        var map = new MultiJPS(new HexJPSInstance(HexMetrics.Default), cells);
        Area(0, 0, 6, 6, new Vector2Int(2, 4));
        Area(0, 4, 6, 11, new(2, 4), new(4, 7));
        Area(4, 5, 11, 11, new(4, 7), new(9, 7));
        Area(9, 5, 16, 11, new(9, 7), new(12, 5));
        Area(10, 0, 16, 7, new Vector2Int(12, 5));

        Assert.True(map.FindPath(new(x, y), new(goalX, goalY), 1, out var path));
        Assert.Equal(new(goalX, goalY), path[^1]);
        PathfindingTests.AssertConnected([new(x, y), .. path], HexMetrics.Default);

        void Area(int left, int low, int right, int high, params Vector2Int[] portals) =>
            map.AddArea([new(left, low), new(right, low), new(right, high), new(left, high)], portals);
    }

    [Fact]
    public void RunsOfFreeCellsArePrecomputedForRowsAndColumns()
    {
        // Kind 0 is free: row 0 reads 0 0 1 1 0, the other rows are free.
        var cells = new int[5, 4];
        cells[2, 0] = cells[3, 0] = 1;
        var grid = new BLJPSGrid(cells);
        Assert.Equal([0, 2, 4], grid.xBoundaryPoints[0]);
        Assert.Equal(1, BLJPSGrid.binarySearch(grid.xBoundaryPoints[0], 3));
        Assert.Equal((1, 4), grid.getEastEndPoshortReOpen(0, 0));
        Assert.Equal((4, 4), grid.getEastEndPoshortReOpen(3, 0));
        Assert.Equal((1, 1), grid.getWestEndPoshortReOpen(3, 0));
        Assert.Equal((0, -1), grid.getWestEndPoshortReOpen(1, 0));
        Assert.Equal((4, 4), grid.getEastEndPoshortReOpen(0, 3)); // the last row is not looked at

        Assert.Equal(new Vector2Int(3, 1), grid.GetJumpPoint(new(0, 1), new(3, 1), BLJPSGrid.East, 0));
        Assert.Equal(new Vector2Int(1, 2), grid.GetJumpPoint(new(1, 3), new(1, 2), BLJPSGrid.North, 0));
        Assert.Null(grid.GetJumpPoint(new(1, 0), new(4, 0), BLJPSGrid.East, 0)); // a wall
        for (byte dir = 0; dir < 9; dir++)
        {
            for (var place = 0; place < 20; place++)
                grid.GetJumpPoint(new(place % 5, place / 5), new(9, 9), dir, 0); // no edge case fails
        }

        cells[2, 0] = cells[3, 0] = 0;
        grid.xBoundaryPoints[0].Clear();
        grid.flushReProcess();
        Assert.Equal([0, 4], grid.xBoundaryPoints[0]);
    }

    [Fact]
    public void JumpDistancesArePrecomputed()
    {
        var cells = PathfindingTests.Ground(7, 5);
        cells[3, 2] = 0;
        var grid = new JPSPlusGrid(cells);
        Assert.True(grid[2, 1].IsJumpPoint && grid[4, 3].IsJumpPoint);
        Assert.Equal([new(3, 2)], grid.GetJumpPoints());
        var right = Array.IndexOf(JPSPlusGrid.Directions, new(1, 0));
        Assert.Equal([2, 1, 2], new[] { 0, 1, 2 }.Select(x => grid[x, 1].Dist[right])); // to the corners at 2 and 4
        Assert.Equal([-2, -1, 0], new[] { 0, 1, 2 }.Select(x => grid[x, 2].Dist[right])); // free cells before the obstacle
    }

    [Fact]
    public void FloydWarshallFindsShorterIndirectPaths()
    {
        var far = Enumerable
            .Range(0, 6)
            .Select(i => Enumerable.Range(0, 6).Select(j => i == j ? 0 : 100).ToArray())
            .ToArray();
        far[0][1] = 1;
        far[1][2] = 1;
        far[0][2] = 5;
        new Floyd(far).Update();
        Assert.Equal(2, far[0][2]);
    }
}

/*
 * Runs the pathfinders on small maps built in code and prints what they return. Each example
 * builds its own map, hands it to a search and then writes the outcome, so the examples share no
 * state and can run in any order. One of them asks only for the portals between areas, not for
 * cells.
 */
namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>Usage examples for pathfinding; the results go to the console.</summary>
public static class Demo
{
    public static void Jps()
    {
        var cells = new int[50, 50];
        for (var x = 0; x < 50; x++)
        {
            for (var y = 0; y < 50; y++)
                cells[x, y] = 1;
        }

        var path = new List<Vector2Int>();
        var search = new JPS(new HexJPSInstance(HexMetrics.Default), 256) { Trace = Console.WriteLine };
        // Mask 1 matches the kind that fills the grid, so nothing blocks the way; the cells arrive
        // in path.
        Write(search.FindPath(new(cells), new(1, 1), new(7, 8), 1, path));
        foreach (var cell in path)
            Write(cell);

        static void Write(object line)
        {
            Console.WriteLine(line);
            PlatformLog.Error($"{line}");
        }
    }

    /// <summary>Five areas in a row and the portals between them.</summary>
    public static void Dijkstra()
    {
        // With no cells recorded, every point reads as kind 0, the mask given to NodePath below.
        var map = new MultiJPS(new HexJPSInstance(HexMetrics.Default), []);
        var first = Area(0, 0, new(5, 2), new(2, 5));
        Area(0, 5, new(2, 5), new(5, 7));
        Area(5, 5, new(5, 7), new(10, 7), new(7, 5));
        Area(10, 5, new(10, 7), new(12, 5));
        // A lone target-typed new would bind to the params array itself, so the type is named.
        var last = Area(10, 0, new Vector2Int(12, 5));

        var portals = new List<(MultiNode Node, MultiArea Area)>();
        // Areas join where they name the same point. (5, 2) and (7, 5) occur once, so the route is
        // (2, 5), (5, 7), (10, 7), (12, 5), then the end.
        Console.WriteLine(map.NodePath(first, last, new(1, 1), new(12, 3), 0, portals));
        foreach (var (portal, _) in portals)
            Console.WriteLine(portal.Point());

        MultiArea Area(int x, int y, params Vector2Int[] portals) =>
            map.AddArea([new(x, y), new(x + 5, y), new(x + 5, y + 5), new(x, y + 5)], portals);
    }
}

/// <summary>Usage examples for ship routes; the results go to the log.</summary>
public static class SeaPathfindingExample
{
    /// <summary>Around a round island in the middle of the map.</summary>
    public static void Example1_BasicUsage()
    {
        var map = new int[400, 400];
        for (var x = 0; x < 400; x++)
        {
            // Land is 0 and ends just short of 50 cells from the centre: (249, 200) gives 2401,
            // (250, 200) gives 2500 and is sea.
            for (var y = 0; y < 400; y++)
                map[x, y] = (x - 200) * (x - 200) + (y - 200) * (y - 200) > 2499 ? 1 : 0;
        }

        var sea = new SeaPathfinding(400, 400);
        sea.InitializeMap(map);
        sea.SetCoastWeight(3);
        if (sea.FindPath(new(50, 50), new(350, 350), out var path))
        {
            PlatformLog.Info($"找到路径，长度: {path.Count}");
            foreach (var cell in path)
                PlatformLog.Info($"  -> {cell}");
        }
        PlatformLog.Info(sea.GetMapDebugInfo());
    }

    public static void Example2_MultipleHarbors()
    {
        var sea = new SeaPathfinding(400, 400);
        sea.InitializeMap(GenerateRandomMap(400, 400));
        List<Vector2Int> harbors = [new(50, 50), new(350, 50), new(50, 350), new(350, 350), new(200, 200)];
        var routes = sea.FindAllPaths(harbors);
        PlatformLog.Info($"计算完成，共生成 {routes.Count} 条路径");
        // Unordered pairs: 5 harbours give 5 * 4 / 2 = 10.
        PlatformLog.Info($"预计算耗时估算: C({harbors.Count},2) = {harbors.Count * (harbors.Count - 1) / 2} 次寻路");
    }

    /// <summary>Nine cells of ten are sea.</summary>
    public static int[,] GenerateRandomMap(int width, int height)
    {
        var map = new int[width, height];
        for (var x = 0; x < width; x++)
        {
            for (var y = 0; y < height; y++)
                map[x, y] = Random.Shared.NextDouble() < 0.9 ? 1 : 0;
        }

        return map;
    }
}

/*
 * Runs the HexCube helpers on fixed cells and prints what they return, without checking it. The
 * steps are independent except that the north cell is reused for the rotation. The BaseRange
 * results go to PlatformLog.Error, not directly to the console.
 */
namespace Kiv.HexMap;

using Hexmarch;

/// <summary>Usage examples for hex cells; the results go to the console.</summary>
public static class Demo
{
    public static void Run()
    {
        Vector2Int center = new(0, 2);
        var north = HexCube.GetPoint(center, HexDirectionRow.N);
        Console.WriteLine(north);
        foreach (var turned in HexCube.Rotate(center, [north, HexCube.GetPoint(center, HexDirectionRow.NE)], 60))
            Console.WriteLine(turned);
        foreach (var neighbour in HexCube.BaseRange(default))
            PlatformLog.Error($"{neighbour}");
        foreach (var cell in HexCube.DistanceRing(default, 2))
            Console.WriteLine(HexCube.FromOffset(cell));

        Vector2Int[] path = [new(3, 1), new(3, 0), new(2, 0)];
        foreach (var cell in path)
            Console.WriteLine($"{cell} : {HexCube.FromOffset(cell)}");
        // Both calls share the middle cell (3, 0): one takes the step into it, the other the step
        // out, so the path needs three cells.
        var enter = HexCube.GetInDirection(path[0], path[1]);
        var export = HexCube.GetOutDirection(path[1], path[2]);
        Console.WriteLine($"direction:{enter},{export}");
        Console.WriteLine(enter.Offset(export));
    }
}

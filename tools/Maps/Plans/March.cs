namespace Hexmarch.Maps;

/// <summary>The first lesson: a handful of buildings along one road, and somebody weak at its end.</summary>
public sealed class March : MapPlan
{
    public override string File => "single/1";

    public override Chart Draw()
    {
        var map = new Chart(Symmetry.None, seed: 1);
        map.Island(20, 14);
        var seat = map.Seat(-6, -1);
        var village = map.Free(-2, 2, "house", 5);
        var tower = map.Free(-1, -4, "house", 8);
        var enemy = map.Enemy(2, 6, 1, "camp", 10);
        map.Road(seat, village, enemy);
        map.Road(seat, tower, enemy);
        map.Dress(Climate.Mild);
        return map;
    }
}

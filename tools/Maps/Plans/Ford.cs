/*
 * Draws half of a two-sided map on a new chart, lets the symmetry supply the rest, and dresses it
 * for the climate once buildings and roads are in place.
 */
namespace Hexmarch.Maps;

/// <summary>Two sides on land: a river between them, and three ways across it.</summary>
public sealed class Ford : MapPlan
{
    public override string File => "match/101";

    public override Chart Draw()
    {
        var map = new Chart(Symmetry.TwoSides, seed: 101);
        map.Island(34, 26);
        map.River(new(0, 0), new(-2, 5), new(1, 12));
        var seat = map.Seat(-12, 0);
        var north = map.Free(-9, 6, "house", 10);
        var south = map.Free(-9, -6, "house", 10);
        var watch = map.Free(-5, 0, "tower", 12);
        var mill = map.Free(-4, 7, "flat", 20);
        var bridge = map.Free(-4, -7, "house", 14);
        map.Road(seat, watch, Chart.Opposite(watch));
        // Gives two of the three crossings: this one and its mirrored copy, which arrives at
        // bridge. The third runs between the towers.
        map.Road(seat, north, mill, Chart.Opposite(bridge));
        map.Road(seat, south, bridge);
        map.Dress(Climate.Mild);
        return map;
    }
}

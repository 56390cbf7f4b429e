/*
 * Draws a chart of six sides from the buildings of one, links that side to its neighbours through
 * the symmetry, and dresses the land last.
 */
namespace Hexmarch.Maps;

/// <summary>The large one: six sides around a continent.</summary>
public sealed class Overlord : MapPlan
{
    public override string File => "official/$12";

    public override Chart Draw()
    {
        var map = new Chart(Symmetry.SixSides, seed: 12);
        map.Island(100, 86, corners: 2.4f);
        var seat = map.Seat(0, 34);
        var left = map.Free(-6, 32, "house", 10);
        var right = map.Free(6, 32, "house", 10);
        var inner = map.Free(0, 24, "flat", 20);
        var heart = map.Free(0, 12, "tower", 20);
        map.Road(seat, inner, heart);
        map.Road(seat, left);
        map.Road(seat, right);
        // With sides counted from 0, side 5 is the neighbour one way round and side 1 the other.
        map.Road(right, map.Symmetry.For(5, left));
        map.Road(heart, map.Symmetry.For(1, heart));
        map.Dress(Climate.Mild);
        return map;
    }
}

/*
 * Draws one corner's buildings for a symmetry of four, joins them to a shared centre, and gives
 * each side a team of its own.
 */
namespace Hexmarch.Maps;

/// <summary>Four teams in the corners, a ring of villages, and a fortress of nobody in the middle.</summary>
public sealed class Ring : MapPlan
{
    public override string File => "official/$202";

    /// <summary>
    /// Side and team number are the same, so no two sides are partners.
    /// </summary>
    protected override int TeamOf(int side) => side;

    public override Chart Draw()
    {
        var map = new Chart(Symmetry.FourSides, seed: 202);
        map.Island(52, 44);
        var seat = map.Seat(-18, 13);
        var house = map.Free(-12, 14, "house", 10);
        var tower = map.Free(-18, 7, "house", 10);
        var middle = map.Free(-8, 7, "flat", 18);
        var north = map.Free(0, 13, "tower", 16);
        var west = map.Free(-18, 0, "tower", 16);
        var heart = map.Free(0, 0, "machine", 30);
        map.Road(seat, middle);
        map.Road(seat, house, north);
        map.Road(seat, tower, west);
        // The bare cell is only a waypoint; no building is placed there.
        map.Road(middle, new(0, 5), heart);
        map.Dress(Climate.Mild);
        return map;
    }
}

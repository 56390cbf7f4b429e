namespace Hexmarch.Maps;

/// <summary>Two sides and their machines: siege works near home, airship works on the hill in the middle.</summary>
public sealed class Foundry : MapPlan
{
    public override string File => "match/103";

    public override Chart Draw()
    {
        var map = new Chart(Symmetry.TwoSides, seed: 103);
        map.Island(34, 28);
        map.Hill(new(0, 0), 4);
        var seat = map.Seat(-12, 1);
        var works = map.Free(-8, 6, "machine", 12);
        var house = map.Free(-8, -6, "house", 10);
        var hangar = map.Free(-2, -1, "hangar", 20);
        var north = map.Free(-1, 9, "tower", 14);
        map.Road(seat, hangar, Chart.Opposite(hangar));
        map.Road(seat, works, north, Chart.Opposite(house));
        map.Road(seat, house);
        map.Dress(Climate.Dry, woods: 0.25f);
        return map;
    }
}

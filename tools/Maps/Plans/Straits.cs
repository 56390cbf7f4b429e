namespace Hexmarch.Maps;

/// <summary>Two sides and the sea: a narrow bridge of land between two bays, and four shipyards.</summary>
public sealed class Straits : MapPlan
{
    public override string File => "match/102";

    public override Chart Draw()
    {
        var map = new Chart(Symmetry.TwoSides, seed: 102);
        map.Island(38, 26);
        map.Water(new(0, 11), 6);
        map.Water(new(0, 6), 3);
        var seat = map.Seat(-14, 0);
        var north = map.Free(-11, 6, "house", 10);
        var south = map.Free(-11, -6, "house", 10);
        var gate = map.Free(-4, 0, "tower", 15);
        var bay = map.Port(-6, 5);
        var harbour = map.Port(-6, -6);
        map.Road(seat, gate, Chart.Opposite(gate));
        map.Road(seat, north, bay);
        map.Road(seat, south, harbour);
        map.Dress(Climate.Mild);
        return map;
    }
}

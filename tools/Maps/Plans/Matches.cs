namespace Hexmarch.Maps;

/// <summary>Where players meet players. Fair to everybody.</summary>
public static class Matches
{
    public static readonly MapPlan[] Plans =
    [
        // Two sides on land: a river between them, three bridges, and boats on the river itself.
        new(
            "match/101",
            Symmetry.TwoSides,
            Climate.Mild,
            map =>
            {
                map.Island(36, 28);
                map.River(new(0, 0), new(-3, 4), new(0, 12));
                var seat = map.Seat(-13, 0);
                var north = map.Free(-9, 5, "house", 10);
                var south = map.Free(-9, -6, "house", 10);
                var watch = map.Free(-6, 0, "tower", 12);
                var northWatch = map.Free(-5, 8, "tower", 20);
                var southWatch = map.Free(-4, -7, "tower", 12);
                map.Road(seat, watch, Chart.Opposite(watch));
                map.Road(seat, north, northWatch, Chart.Opposite(southWatch));
                map.Road(seat, south, southWatch);
                map.Road(watch, map.Wharf(-4, 4));
            }
        ),
        // Two sides and the sea: a narrow bridge of land between two bays, with an islet in each.
        new(
            "match/102",
            Symmetry.TwoSides,
            Climate.Mild,
            map =>
            {
                map.Island(40, 28);
                map.Water(new(0, 12), 6);
                map.Water(new(0, 6), 3);
                map.Land(new(0, 12), 2, rough: 0);
                var seat = map.Seat(-15, 0);
                var north = map.Free(-12, 6, "house", 10);
                var south = map.Free(-12, -6, "house", 10);
                var gate = map.Free(-5, 0, "tower", 15);
                map.Road(seat, gate, Chart.Opposite(gate));
                map.Road(seat, north, map.Port(-6, 5));
                map.Road(seat, south, map.Port(-6, -6));
                map.Road(map.Free(1, 12, "mansion", 25), map.Port(-1, 11, 5));
            }
        )
        {
            Woods = 0.45f,
        },
        // Two sides and their machines: siege works near home, airship works on the high plain behind the gates.
        new(
            "match/103",
            Symmetry.TwoSides,
            Climate.Dry,
            map =>
            {
                map.Island(36, 30);
                map.Hill(new(0, 0), 4);
                var seat = map.Seat(-13, 1);
                var works = map.Free(-9, 6, "machine", 15);
                var house = map.Free(-9, -5, "house", 10);
                var gate = map.Free(-7, 0, "gate", 10);
                var hangar = map.Free(-2, -1, "hangar", 35);
                var village = map.Free(-2, 9, "flat", 20);
                var farm = map.Free(-5, -9, "train", 6);
                map.Road(seat, gate, hangar, Chart.Opposite(hangar));
                map.Road(seat, works, village, Chart.Opposite(farm));
                map.Road(seat, house, farm);
            }
        )
        {
            Woods = 0.3f,
            Hills = 0.25f,
        },
        // A fair field, nothing more.
        new(
            "match/104",
            Symmetry.TwoSides,
            Climate.Mild,
            map =>
            {
                map.Island(34, 24);
                var seat = map.Seat(-12, 0);
                var north = map.Free(-8, 5, "house", 10);
                var south = map.Free(-8, -6, "house", 10);
                var field = map.Free(-6, 0, "guard", 15);
                var mill = map.Free(-1, 7, "flat", 20);
                map.Road(seat, field, map.Free(0, 0, "mansion", 35));
                map.Road(seat, north, mill, Chart.Opposite(south));
                map.Road(seat, south);
            }
        )
        {
            Seed = 201,
            Woods = 0.25f,
            Hills = 0.1f,
        },
        // Three sides around a lake, each with a way along both shores.
        new(
            "match/301",
            Symmetry.ThreeSides,
            Climate.Mild,
            map =>
            {
                map.Island(38, 34, corners: 2.2f);
                map.Water(new(0, 0), 3);
                var seat = map.Seat(0, 13);
                var left = map.Free(-5, 10, "house", 10);
                var right = map.Free(5, 10, "house", 10);
                var shore = map.Free(0, 7, "tower", 14);
                var pass = map.Free(11, 6, "flat", 20);
                map.Road(seat, shore);
                RoadsToNeighbours(map, seat, left, right, pass);
                map.Road(shore, map.For(1, shore));
            }
        ),
        // Three islands and a fourth in the middle, where the fortune lies.
        new(
            "match/302",
            Symmetry.ThreeSides,
            Climate.Wet,
            map =>
            {
                map.Land(new(0, 10), 6);
                map.Land(new(0, 0), 4);
                var seat = map.Seat(0, 13);
                var left = map.Free(-4, 10, "house", 8);
                var right = map.Free(4, 10, "house", 8);
                map.Road(seat, left, map.Port(-5, 7));
                map.Road(seat, right, map.Port(5, 7));
                var heart = map.Free(0, 0, "mansion", 40);
                map.Road(heart, map.Port(0, 4, 20));
            }
        )
        {
            Woods = 0.45f,
        },
        // Three valleys in the snow, and an altar on the hill where they meet.
        new(
            "match/303",
            Symmetry.ThreeSides,
            Climate.Cold,
            map =>
            {
                map.Island(40, 36, corners: 2.2f);
                map.Hill(new(0, 0), 3);
                var seat = map.Seat(0, 14);
                var left = map.Free(-6, 12, "house", 10);
                var right = map.Free(6, 12, "house", 10);
                var gate = map.Free(0, 8, "train", 8);
                var pass = map.Free(12, 6, "guard", 20);
                map.Road(seat, gate, map.Altar(0, 0, "jtMiddle", 50));
                RoadsToNeighbours(map, seat, left, right, pass);
            }
        )
        {
            Woods = 0.5f,
            Hills = 0.3f,
        },
        // Four corners, a village between any two of them, and a city in the middle for whoever can hold it.
        new(
            "match/401",
            Symmetry.FourSides,
            Climate.Mild,
            map =>
            {
                map.Island(50, 40, corners: 3);
                var seat = map.Seat(-16, 10);
                var tower = map.Free(-9, 7, "tower", 14);
                var house = map.Free(-10, 13, "house", 10);
                var mill = map.Free(-20, 6, "house", 10);
                map.Road(seat, tower, new(0, 5), map.Free(0, 0, "mansion", 45));
                map.Road(seat, house, map.Free(0, 13, "flat", 20));
                map.Road(seat, mill, map.Free(-20, 0, "flat", 20));
            }
        ),
        // Two teams of two: each holds one shore of a river, with a village between the partners and a keep at the ford.
        new(
            "match/402",
            Symmetry.TwoSides,
            Climate.Mild,
            map =>
            {
                map.Island(48, 40, corners: 3);
                map.River(new(0, 0), new(-2, 8), new(0, 18));
                var north = map.Seat(-15, 9);
                var south = map.SecondSeat(-15, -9);
                var village = map.Free(-20, 0, "flat", 16);
                var keep = map.Free(-7, 0, "tower", 14);
                var northMill = map.Free(-6, 12, "house", 10);
                var southMill = map.Free(-6, -12, "house", 10);
                map.Road(north, village, south);
                map.Road(north, keep, Chart.Opposite(keep));
                map.Road(south, keep);
                map.Road(north, northMill, Chart.Opposite(southMill));
                map.Road(south, southMill);
            }
        )
        {
            Teams = 2,
            Woods = 0.4f,
        },
        // Four teams in the corners, each with a great base behind its seat, rebels between them and an altar in the
        // middle.
        new(
            "match/403",
            Symmetry.FourSides,
            Climate.Mild,
            map =>
            {
                map.Island(54, 46, corners: 3);
                var seat = map.Seat(-17, 12);
                var great = map.OfTeam(-20, 8, "bigBase", 60);
                var house = map.Free(-11, 14, "house", 10);
                var flat = map.Free(-9, 7, "flat", 18);
                var north = map.Free(0, 14, "train", 12);
                var west = map.Free(-18, 0, "flat", 20);
                map.Road(seat, flat);
                map.Road(seat, house, north);
                map.Road(seat, great, map.OfTeam(-19, 4, "bigTower", 30), west);
                map.Road(flat, new(0, 5), map.Altar(0, 0, "jtMiddle", 50));
            }
        )
        {
            Seed = 202,
            Teams = 4,
            Woods = 0.45f,
        },
        // Six sides around a lake: two neighbours each, and a ring of towers on the shore.
        new(
            "match/601",
            Symmetry.SixSides,
            Climate.Wet,
            map =>
            {
                map.Island(56, 52, corners: 2.2f);
                map.Water(new(0, 0), 5);
                var seat = map.Seat(0, 18);
                var left = map.Free(-5, 17, "house", 10);
                var right = map.Free(5, 17, "house", 10);
                var shore = map.Free(0, 10, "tower", 14);
                var pass = map.Free(10, 15, "flat", 20);
                map.Road(seat, shore);
                RoadsToNeighbours(map, seat, left, right, pass);
                map.Road(shore, map.For(1, shore));
            }
        )
        {
            Woods = 0.35f,
        },
        // Eight sides, two in each corner of a large land.
        new(
            "match/801",
            Symmetry.FourSides,
            Climate.Dry,
            map =>
            {
                map.Island(68, 56, corners: 3);
                map.Water(new(0, 0), 5);
                var west = map.Seat(-26, 7);
                var north = map.SecondSeat(-9, 20);
                var corner = map.Free(-20, 15, "flat", 20);
                var westGate = map.Free(-16, 5, "tower", 14);
                var northGate = map.Free(-7, 12, "tower", 14);
                map.Road(westGate, map.Free(-16, 0, "guard", 18));
                map.Road(northGate, map.Free(0, 8, "guard", 18));
                map.Road(west, westGate, northGate, north);
                map.Road(west, corner, north);
                map.Road(west, map.Free(-28, 0, "house", 12));
                map.Road(north, map.Free(0, 20, "house", 12));
            }
        )
        {
            Woods = 0.35f,
        },
    ];

    /// <summary>The sides stand in a ring, and each shares a pass with either neighbour.</summary>
    private static void RoadsToNeighbours(
        Chart map,
        Vector2Int seat,
        Vector2Int left,
        Vector2Int right,
        Vector2Int pass
    )
    {
        map.Road(seat, left, map.For(1, pass));
        map.Road(seat, right, pass);
    }
}

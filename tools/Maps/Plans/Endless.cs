namespace Hexmarch.Maps;

/// <summary>Maps that are not won: how long, or how well, is what counts.</summary>
public static class Endless
{
    public static readonly MapPlan[] Plans =
    [
        // Holdout: a castle between two rebel camps that never rest.
        new(
            "official/$51",
            Symmetry.None,
            Climate.Mild,
            map =>
            {
                map.Island(32, 24);
                var seat = map.Seat(0, 0, "fort", 60);
                var west = map.Rebels(-11, 0, "fortress", 160);
                var east = map.Rebels(11, 0, "fortress", 160);
                map.Road(west, map.Own(-5, 4, "watch", 40), seat, map.Own(5, -4, "watch", 40), east);
                map.Road(
                    west,
                    map.Free(-5, -5, "house", 10),
                    map.Own(0, -7, "flat", 30),
                    map.Free(6, -8, "train", 6),
                    east
                );
            }
        ),
        // The hunt: villages of rebels all around.
        new(
            "official/$52",
            Symmetry.None,
            Climate.Wet,
            map =>
            {
                map.Island(36, 26);
                var seat = map.Seat(-12, 0, "fort", 50);
                var first = map.Own(-7, 3, "flat", 30);
                var heart = map.Rebels(0, 0, "outpost", 60);
                var north = map.Rebels(4, 6, "rebel", 60);
                var south = map.Rebels(4, -6, "outpost", 80);
                // Nobody can take it: without enemies there would be no more points, and no end.
                var last = map.Rebels(11, 1, "fortress", 5000);
                map.Refill(last);
                map.Road(seat, heart, last);
                map.Road(seat, first, map.Free(-2, 7, "house", 10), north, last);
                map.Road(seat, map.Own(-7, -4, "house", 20), map.Free(-2, -6, "house", 10), south, last);
                map.Horde(3, heart, north, south, last);
                map.Uprising(240, "medium", heart);
                map.Uprising(420, "large", north, south);
            }
        )
        {
            Woods = 0.5f,
        },
        // The storm: altars on every side of the keep, and rebels who wait for the end.
        new(
            "official/$53",
            Symmetry.None,
            Climate.Cold,
            map =>
            {
                map.Island(34, 28);
                var seat = map.Seat(0, 0, "fort", 60);
                var left = map.Own(-5, 2, "flat", 30);
                var right = map.Own(5, 2, "flat", 30);
                map.Road(seat, map.Own(0, -5, "guard", 25), map.Rebels(0, -11, "fortress", 230));
                map.Road(seat, left, map.Altar(-11, 5, "jt", 100));
                map.Road(seat, right, map.Altar(11, 5, "jtMiddle", 120));
            }
        )
        {
            Hills = 0.3f,
        },
        // Harvest: more villages than anybody can hold, and seats that have yet to be built up.
        new(
            "official/$54",
            Symmetry.TwoSides,
            Climate.Mild,
            map =>
            {
                map.Island(40, 28);
                var seat = map.Seat(-15, 0, "base");
                var north = map.Free(-11, 5, "house", 8);
                var south = map.Free(-11, -6, "house", 8);
                var field = map.Free(-8, 0, "house", 10);
                var mill = map.Free(-5, 7, "flat", 15);
                var wood = map.Free(-5, -8, "house", 10);
                // Nobody can take it, so it still attacks whoever has beaten the rival.
                var heart = map.Rebels(0, 0, "outpost", 5000);
                map.Refill(heart);
                map.Road(seat, field, map.Free(-4, 1, "house", 12), heart);
                map.Road(seat, north, mill, Chart.Opposite(wood));
                map.Road(seat, south, wood);
                map.Horde(4, heart, mill);
                map.Uprising(240, "large", mill);
            }
        )
        {
            Woods = 0.25f,
        },
    ];
}

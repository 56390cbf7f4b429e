/*
 * Holds the campaign's maps as a list of plans: each gives a file name, a symmetry, a climate and
 * a drawing function, with optional settings for growth and opponents. Nothing is drawn until that
 * function is called with a chart. It lays out land, then any water or hills, then buildings,
 * whose methods return the cells that the road calls join. Hazards and gifts come last, because
 * they refer to roads and buildings already placed. On symmetric charts the code draws the first
 * side, and the symmetry repeats it for the others.
 */
namespace Hexmarch.Maps;

/// <summary>
/// The campaign: one player against computers. The player has the first side; the others start with more.
/// </summary>
public static class Campaign
{
    /// <summary>
    /// Values for Brain and HardBrain. Do not read them as a scale of strength: HardBrain is above
    /// Brain in $3 (60 against 40) but below it in $8 (40 against 105).
    /// </summary>
    private const int GentleBrain = 40;
    private const int WithoutHero = 60;
    private const int StormsEarly = 105;

    /// <summary>
    /// Values for Commanders. A plan that sets the list has one entry per opponent: one on maps
    /// with two sides, but Merchant twice in $11, which has three.
    /// </summary>
    private const int Marksman = 2;
    private const int Druid = 4;
    private const int Pyromancer = 7;
    private const int Spymaster = 9;
    private const int Merchant = 10;

    /// <summary>
    /// The dollar sign in the file names is plain text, since these strings are not interpolated;
    /// "$1" reaches the plan exactly as written.
    /// </summary>
    public static readonly MapPlan[] Plans =
    [
        // Borders: the villages in between were ours.
        new(
            "official/$1",
            Symmetry.None,
            Climate.Mild,
            map =>
            {
                map.Island(34, 20);
                var seat = map.Seat(-13, 0);
                // Without symmetry nothing supplies an opponent, so its capital has to be placed
                // by hand. The symmetric plans call Seat once and never Enemy.
                var enemy = map.Enemy(13, 0, "camp", 15);
                var north = map.Enemy(7, 5, "house", 10);
                var south = map.Free(7, -4, "house", 15);
                // Buildings may be placed inside the call: C# evaluates the arguments from left to
                // right before Road runs, so each cell has its building by the time the road is
                // laid.
                map.Road(seat, map.Own(-7, 4, "house", 15), map.Free(0, 5, "tower", 12), north, enemy);
                map.Road(seat, map.Free(-7, -4, "house", 10), map.Free(0, -5, "guard", 20), south, enemy);
            }
        )
        {
            Brain = GentleBrain,
            Commanders = [Marksman],
        },
        // The ford: one bridge, and boats for whoever is clever.
        new(
            "official/$2",
            Symmetry.TwoSides,
            Climate.Mild,
            map =>
            {
                map.Island(32, 24);
                // Half a river is enough: it starts in the middle of the map and runs to one
                // shore, and the symmetry continues it to the other.
                map.River(new(0, 0), new(-3, 4), new(0, 10));
                var seat = map.Seat(-11, 0);
                var north = map.Free(-8, 5, "house", 10);
                var south = map.Free(-8, -5, "house", 10);
                var watch = map.Free(-5, 0, "tower", 12);
                // Ends at the mirror image of the tower, not at the other capital. The mirrored
                // copy of this road covers the rest, so the two together join both seats.
                map.Road(seat, watch, Chart.Opposite(watch));
                map.Road(seat, north);
                map.Road(seat, south);
                map.Road(north, map.Wharf(-4, 3));
                // Breaks the symmetry in favour of side 2, which starts with this village and 15
                // troops in it, while the player's counterpart is free and holds 10. It must
                // follow the placing of north, whose mirror image it changes.
                map.Give(2, Chart.Opposite(north), "house", 15);
            }
        )
        {
            Brain = GentleBrain,
            Commanders = [Marksman],
        },
        // Two bridges.
        new(
            "official/$3",
            Symmetry.TwoSides,
            Climate.Wet,
            map =>
            {
                map.Island(34, 26);
                map.River(new(0, 0), new(2, 5), new(0, 11));
                var seat = map.Seat(-12, 0);
                var north = map.Free(-8, 6, "house", 10);
                var south = map.Free(-8, -6, "flat", 15);
                var bridge = map.Free(-4, 7, "guard", 15);
                var ruin = map.Free(-4, -7, "train", 8);
                // One call yields both crossings: this road goes from the northern guard to the
                // image of the ruin, and its mirrored copy goes from the image of the guard to the
                // ruin. That is why the southern road can stop at the ruin.
                map.Road(seat, north, bridge, Chart.Opposite(ruin));
                map.Road(seat, south, ruin);
                map.Give(2, Chart.Opposite(north), "house", 10);
            }
        )
        {
            Brain = GentleBrain,
            HardBrain = WithoutHero,
            Commanders = [Marksman],
        },
        // Uprising: nobody else is there, but they multiply.
        new(
            "official/$4",
            Symmetry.None,
            Climate.Mild,
            map =>
            {
                map.Island(34, 24);
                var seat = map.Seat(-10, 0, "fort", 40);
                var north = map.Own(-6, 5, "house", 20);
                var south = map.Own(-6, -5, "house", 20);
                var heart = map.Free(-1, 0, "flat", 15);
                // Rebels take the place of an opponent, so this plan sets neither a brain nor
                // commanders. The three roads meet only here, and each passes an outpost first: 75
                // troops on the middle road, 85 on the outer ones.
                var east = map.Rebels(11, 0, "stronghold", 150);
                map.Road(seat, heart, map.Rebels(5, 1, "outpost", 75), east);
                map.Road(seat, north, map.Free(1, 6, "house", 10), map.Rebels(7, 6, "outpost", 85), east);
                map.Road(seat, south, map.Free(1, -6, "train", 8), map.Rebels(7, -5, "outpost", 85), east);
            }
        ),
        // Forest of towers.
        new(
            "official/$5",
            Symmetry.TwoSides,
            Climate.Mild,
            map =>
            {
                map.Island(34, 26);
                var seat = map.Seat(-12, 0);
                var north = map.Free(-8, 5, "house", 10);
                var south = map.Free(-8, -6, "house", 10);
                var wood = map.Free(-3, 6, "watch", 25);
                // The middle of the map is its own mirror image, so there is one such tower,
                // shared by both sides. The road that ends here is carried on by its mirrored
                // copy.
                var heart = map.Free(0, 0, "arrow", 45);
                var glade = map.Free(-3, -7, "guard", 20);
                map.Road(seat, map.Free(-6, 0, "guard", 15), heart);
                map.Road(seat, north, wood, Chart.Opposite(glade));
                map.Road(seat, south, glade);
                // A gift can change the kind of building as well as its owner: the player's side
                // has a free "watch" with 25 troops here, side 2 a "tower" with 12.
                map.Give(2, Chart.Opposite(wood), "tower", 12);
            }
        )
        {
            Woods = 0.65f,
            Brain = WithoutHero,
            HardBrain = WithoutHero,
            Commanders = [Marksman],
        },
        // The siege: everything leads through the gates.
        new(
            "official/$6",
            Symmetry.None,
            Climate.Dry,
            map =>
            {
                map.Island(36, 26);
                map.Hill(new(9, 0), 6);
                var seat = map.Seat(-13, 0, "fort", 40);
                var enemy = map.Enemy(11, 0, "castle", 70);
                var works = map.Own(-9, 5, "machine", 20);
                var house = map.Own(-9, -5, "flat", 25);
                // Both roads to the castle pass one of these two gates. A new road that reaches
                // the enemy without left or right in it would undo the siege.
                var left = map.Enemy(1, 4, "gate", 20);
                var right = map.Enemy(1, -4, "gate", 20);
                var farm = map.Enemy(7, -4, "mansion", 25);
                map.Road(seat, works, map.Free(-4, 5, "guard", 15), left, map.Free(7, 4, "bunker", 40), enemy);
                map.Road(seat, house, map.Free(-4, -5, "tower", 15), right, farm, enemy);
            }
        )
        {
            Brain = WithoutHero,
            Commanders = [Marksman],
        },
        // Wraiths: three altars, each worse than the one before.
        new(
            "official/$7",
            Symmetry.None,
            Climate.Wet,
            map =>
            {
                map.Island(36, 26);
                var seat = map.Seat(-12, 0);
                var enemy = map.Enemy(12, 0, "fort", 60);
                // The roads are not listed by danger: this northern altar has 30, the one on the
                // straight middle road 60 and the southern one 45.
                map.Road(
                    seat,
                    map.Free(-8, 5, "house", 10),
                    map.Altar(-1, 7, "jt", 30),
                    map.Free(7, 6, "house", 10),
                    enemy
                );
                map.Road(
                    seat,
                    map.Free(-5, 0, "tower", 12),
                    map.Altar(1, 0, "jtLarge", 60),
                    map.Free(6, 1, "tower", 12),
                    enemy
                );
                map.Road(
                    seat,
                    map.Free(-8, -5, "flat", 12),
                    map.Altar(-1, -7, "jtMiddle", 45),
                    map.Free(7, -5, "flat", 12),
                    enemy
                );
            }
        )
        {
            Woods = 0.5f,
            Commanders = [Spymaster],
        },
        // Islands: whoever has no ship stays at home.
        new(
            "official/$8",
            Symmetry.TwoSides,
            Climate.Mild,
            map =>
            {
                // Separate pieces of land instead of one island: with their mirror images there
                // are four. No road joins two of them; each piece has its own port or ports, where
                // its roads end.
                map.Land(new(-13, 0), 7);
                map.Land(new(0, 8), 3);
                var seat = map.Seat(-16, 0);
                var north = map.Free(-12, 3, "house", 10);
                var south = map.Free(-12, -4, "house", 10);
                map.Road(seat, north, map.Port(-7, 3));
                map.Road(seat, south, map.Port(-7, -4));
                map.Road(map.Free(1, 9, "flat", 25), map.Port(-2, 6, 10));
                map.Give(2, Chart.Opposite(south), "house", 10);
            }
        )
        {
            Brain = StormsEarly,
            HardBrain = GentleBrain,
            Commanders = [Spymaster],
        },
        // Valley of fire: the short way burns.
        new(
            "official/$9",
            Symmetry.TwoSides,
            Climate.Dry,
            map =>
            {
                map.Island(36, 26);
                map.Hill(new(0, 6), 2);
                var seat = map.Seat(-13, 0);
                var north = map.Free(-8, 6, "house", 10);
                var south = map.Free(-8, -6, "house", 10);
                var pass = map.Free(-6, 0, "guard", 15);
                var heart = map.Free(0, 0, "mansion", 40);
                map.Road(seat, pass, heart);
                map.Road(seat, north, map.Free(0, 7, "guard", 20), Chart.Opposite(south));
                map.Road(seat, south);
                // OnRoad names a stretch by its two ends, so the road between them is laid first.
                // Both stretches of the direct way get a hazard, while the detour through the
                // north gets none.
                map.OnRoad(pass, heart, "lava");
                map.OnRoad(seat, pass, "geyser");
            }
        )
        {
            Woods = 0.25f,
            Hills = 0.35f,
            Brain = StormsEarly,
            Commanders = [Pyromancer],
        },
        // Deep winter: ice on every road.
        new(
            "official/$10",
            Symmetry.TwoSides,
            Climate.Cold,
            map =>
            {
                map.Island(36, 28);
                map.Water(new(0, 0), 3);
                var seat = map.Seat(-13, 0);
                var north = map.Free(-8, 6, "house", 10);
                var south = map.Free(-8, -6, "house", 10);
                var shore = map.Free(-6, 0, "guard", 15);
                var lake = map.Free(-2, 8, "flat", 25);
                map.Road(seat, shore);
                map.Road(seat, north, lake, Chart.Opposite(south));
                map.Road(seat, south);
                // The water in the middle blocks the direct line, so this road bends around it
                // through the northern ruin. Its mirrored copy passes on the other side and closes
                // a ring around the lake.
                map.Road(shore, map.Free(0, 5, "train", 8), Chart.Opposite(shore));
                map.OnRoad(seat, north, "icyRoad");
                map.OnRoad(north, lake, "icyRoad");
                map.Give(2, Chart.Opposite(north), "house", 10);
            }
        )
        {
            Woods = 0.5f,
            Brain = StormsEarly,
            HardBrain = WithoutHero,
            Commanders = [Druid],
        },
        // Crossroads: three sides, one inn.
        new(
            "official/$11",
            Symmetry.ThreeSides,
            Climate.Mild,
            map =>
            {
                map.Island(38, 34, corners: 2.2f);
                var seat = map.Seat(0, 13);
                var left = map.Free(-6, 11, "house", 10);
                var right = map.Free(6, 11, "house", 10);
                var gate = map.Free(0, 7, "train", 8);
                var pass = map.Free(11, 6, "guard", 18);
                map.Road(seat, gate, map.Free(0, 0, "mansion", 50));
                // For turns a cell to the place it has for another side. The left village leads to
                // the next side's pass and the right one to the player's own, so each pass joins
                // two neighbours.
                map.Road(seat, left, map.For(1, pass));
                map.Road(seat, right, pass);
                map.OnRoad(seat, gate, "bigRock", 15);
                // Give counts sides from 1, but For counts turns away from the first side. Side 2
                // therefore owns what For(1, ...) returns, and side 6 in the next plan what For(5,
                // ...) returns.
                map.Give(2, map.For(1, left), "house", 10);
            }
        )
        {
            HardBrain = GentleBrain,
            Commanders = [Merchant, Merchant],
        },
        // The overlord: six sides around a continent, rebels in its heart. One capital is the target (content/tables/mapChallenge.md).
        new(
            "official/$12",
            Symmetry.SixSides,
            Climate.Mild,
            map =>
            {
                map.Island(94, 82, bays: 0.07f, corners: 2.4f);
                map.Water(new(0, 0), 5);
                map.River(new(8, 18), new(12, 27), new(17, 30));
                var seat = map.Seat(0, 25);
                var left = map.Free(-6, 24, "house", 10);
                var right = map.Free(6, 24, "house", 10);
                var inner = map.Free(0, 17, "flat", 20);
                var heart = map.Rebels(0, 10, "outpost", 30);
                var back = map.Free(0, 33, "flat", 12);
                // Joining each outpost to its neighbour's gives, after six turns, a closed inner
                // ring around the water. The road from right to the neighbour's left village does
                // the same farther out.
                map.Road(seat, inner, heart, map.For(1, heart));
                map.Road(seat, left, back);
                map.Road(seat, right, back);
                map.Road(right, map.For(5, left));
                map.Road(back, map.Port(0, 42));
                // Changes the first side's capital alone; the other five keep what Seat placed.
                // Side 6, a direct neighbour, then starts with both of its villages, one raised
                // from 10 troops to 15.
                map.Give(1, seat, "castle", 30);
                map.Give(6, map.For(5, left), "house", 15);
                map.Give(6, map.For(5, right), "train", 8);
            }
        )
        {
            Woods = 0.45f,
            Hills = 0.25f,
            Brain = StormsEarly,
            HardBrain = GentleBrain,
        },
    ];
}

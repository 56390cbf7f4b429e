namespace Hexmarch.Maps;

/// <summary>
/// The maps of the tutorial: small, with one weak opponent, and won by holding every building. Their numbers are those
/// of the guides that begin with them ("single-3" explains upgrades).
/// </summary>
public static class Lessons
{
    public static readonly MapPlan[] Plans =
    [
        // Where troops go: two villages on two ways.
        new(
            "single/1",
            Symmetry.None,
            Climate.Mild,
            map =>
            {
                map.Island(20, 14);
                var seat = map.Seat(-6, -1);
                // Too few troops to take a village, and they never grow, so a new player is under no time pressure.
                var enemy = map.Enemy(6, 1, "base", 5);
                map.StopGrowth(enemy);
                map.Road(seat, map.Free(-2, 2, "house", 5), enemy);
                map.Road(seat, map.Free(-1, -4, "house", 8), enemy);
            }
        ),
        // Skills: towers that cost many troops to storm.
        new(
            "single/2",
            Symmetry.None,
            Climate.Cold,
            map =>
            {
                map.Island(24, 18);
                // Room for many troops: the skill speeds up their training, and a full capital would not show it.
                var seat = map.Seat(-8, 0, "castle", 20);
                var enemy = map.Enemy(8, 1, "fort", 25);
                var left = map.Free(1, 4, "guard", 15);
                // Some commanders can aim only at an enemy building that is no capital.
                var right = map.Enemy(1, -4, "guard", 15);
                map.Road(seat, map.Own(-4, 3, "house", 20), left, enemy);
                map.Road(seat, map.Own(-4, -3, "flat", 25), right, enemy);
            }
        ),
        // What can be improved: villages of one's own, and a ruin to build upon.
        new(
            "single/3",
            Symmetry.None,
            Climate.Mild,
            map =>
            {
                map.Island(22, 16);
                map.River(new(2, 6), new(2, -1), new(1, -6));
                var seat = map.Seat(-7, 0);
                var enemy = map.Enemy(8, 0, "camp", 15);
                var north = map.Own(-4, 3, "house", 20);
                var south = map.Own(-4, -4, "house", 20);
                map.Road(seat, north, map.Free(5, 4, "tower", 10), enemy);
                map.Road(seat, south, map.Free(5, -3, "train", 5), enemy);
            }
        ),
        // Troops that march by themselves: a long row of villages.
        new(
            "single/4",
            Symmetry.None,
            Climate.Dry,
            map =>
            {
                map.Island(28, 14);
                var seat = map.Seat(-10, 0);
                var enemy = map.Enemy(10, 0, "camp", 20);
                map.Road(
                    seat,
                    map.Own(-6, 2, "house", 15),
                    map.Free(-2, -1, "house", 8),
                    map.Free(2, 2, "house", 10),
                    map.Free(6, -1, "train", 6),
                    enemy
                );
            }
        )
        {
            Hills = 0.3f,
        },
        // Badges: a rich castle behind a tower of its own.
        new(
            "single/5",
            Symmetry.None,
            Climate.Mild,
            map =>
            {
                map.Island(24, 14);
                var seat = map.Seat(-8, 0, "castle", 50);
                var enemy = map.Enemy(8, 0, "fort", 30);
                map.Road(seat, map.Own(-3, 1, "watch", 25), map.Free(3, -1, "house", 12), enemy);
            }
        )
        {
            // Nobody shall wait for the first badge.
            GoldSpeed = 4,
        },
        // Items: gold comes in quickly, and the other side has more troops.
        new(
            "single/6",
            Symmetry.None,
            Climate.Wet,
            map =>
            {
                map.Island(26, 18);
                var seat = map.Seat(-9, 0, "castle", 50);
                var enemy = map.Enemy(9, 0, "fort", 60);
                map.Road(seat, map.Own(-3, 4, "mansion", 30), map.Free(3, 4, "guard", 20), enemy);
                map.Road(seat, map.Free(-3, -4, "house", 10), map.Free(3, -4, "flat", 20), enemy);
            }
        )
        {
            // Those that are dropped on buildings: unrest, resonance, cheer and slander.
            Items = "31,32,33,34",
            GoldSpeed = 4,
        },
        // Keep some at home: rebels on the other road.
        new(
            "single/7",
            Symmetry.None,
            Climate.Dry,
            map =>
            {
                map.Island(24, 18);
                var seat = map.Seat(-7, 0, "castle", 130);
                var enemy = map.Enemy(8, 2, "camp", 20);
                var north = map.Own(-2, 4, "flat", 30);
                map.Road(seat, north, enemy);
                map.Road(seat, map.Free(-1, -4, "house", 10), map.Rebels(6, -5, "rebel", 15));
            }
        )
        {
            Hills = 0.3f,
        },
        // Gathering: a bunker that small groups cannot take.
        new(
            "single/8",
            Symmetry.None,
            Climate.Cold,
            map =>
            {
                map.Island(24, 14);
                var seat = map.Seat(-8, 0, "castle", 90);
                var enemy = map.Enemy(8, 0, "camp", 25);
                map.Road(seat, map.Own(-4, 2, "flat", 30), map.Free(2, 0, "bunker", 35), enemy);
            }
        ),
        // Repeated waves: two roads to keep supplied.
        new(
            "single/9",
            Symmetry.None,
            Climate.Mild,
            map =>
            {
                map.Island(26, 18);
                var seat = map.Seat(-9, 0);
                var enemy = map.Enemy(9, 0, "fort", 40);
                map.Road(seat, map.Own(-4, 4, "flat", 25), map.Free(3, 4, "house", 10), enemy);
                map.Road(seat, map.Own(-4, -4, "flat", 25), map.Free(3, -4, "tower", 10), enemy);
            }
        ),
        // Drawn routes: two of them, with a river between.
        new(
            "single/10",
            Symmetry.TwoSides,
            Climate.Mild,
            map =>
            {
                map.Island(30, 22);
                map.River(new(0, 0), new(-2, 4), new(0, 9));
                var seat = map.Seat(-10, 0);
                var north = map.Own(-7, 5, "house", 15);
                var south = map.Free(-7, -5, "house", 8);
                var watch = map.Free(-5, 0, "tower", 10);
                map.Road(seat, watch, Chart.Opposite(watch));
                map.Road(seat, north, Chart.Opposite(south));
                map.Road(seat, south);
            }
        ),
    ];
}

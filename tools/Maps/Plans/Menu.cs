/*
 * Builds a plan for a land with two camps placed by hand: the lambda shapes the ground, then sets
 * the buildings, and joins them last, because the roads need the positions that the placing calls
 * return.
 */
namespace Hexmarch.Maps;

/// <summary>The country behind the main menu. Nobody plays on it: it is seen from the south, from low above the sea.</summary>
public static class Menu
{
    public static readonly MapPlan Plan = new(
        "menu/1",
        Symmetry.None,
        Climate.Mild,
        map =>
        {
            map.Island(44, 22, bays: 0.08f);
            map.Hill(new(-9, 7), 3, level: 2);
            map.Hill(new(-9, 8), 2, level: 3);
            map.Hill(new(11, 7), 3, level: 2);
            map.Hill(new(2, 8), 2);
            map.River(new(0, 3), new(2, -3), new(1, -8));
            var seat = map.Seat(-6, -3, "castle");
            var village = map.Own(-12, -2, "mansion", 15);
            var farm = map.Own(-4, -7, "house", 15);
            var tower = map.Own(-3, 1, "watch", 15);
            var enemy = map.Enemy(7, -2, "castle", 25);
            var guard = map.Enemy(5, -6, "guard", 15);
            var town = map.Enemy(13, 0, "flat", 15);
            map.Road(seat, village);
            map.Road(seat, tower);
            // The one road drawn between the two camps: it leaves the seat by the farm and passes
            // the guard before the enemy.
            map.Road(seat, farm, guard, enemy, town);
        }
    )
    {
        Woods = 0.42f,
        Hills = 0,
    };
}

namespace Hexmarch.Maps;

/// <summary>The maps of the tutorial: small, with somebody weak at the other end. Whoever holds every building has done it.</summary>
public static class Lessons
{
    public static readonly MapPlan[] Plans =
    [
        // Where troops go: two villages on two ways.
        new("single/1", Symmetry.None, Climate.Mild, map =>
        {
            map.Island(20, 14);
            var (seat, enemy) = (map.Seat(-6, -1), map.Free(6, 1, "camp", 10));
            map.Give(2, enemy, "camp", 10);
            map.Road(seat, map.Free(-2, 2, "house", 5), enemy);
            map.Road(seat, map.Free(-1, -4, "house", 8), enemy);
        }),

        // What can be improved: villages of one's own, and a ruin to build upon.
        new("single/2", Symmetry.None, Climate.Mild, map =>
        {
            map.Island(22, 16);
            map.River(new(2, 6), new(2, -1), new(1, -6));
            var (seat, enemy) = (map.Seat(-7, 0), map.Free(8, 0, "camp", 15));
            var (north, south) = (map.Own(-4, 3, "house", 20), map.Own(-4, -4, "house", 20));
            map.Give(2, enemy, "camp", 15);
            map.Road(seat, north, map.Free(5, 4, "tower", 10), enemy);
            map.Road(seat, south, map.Free(5, -3, "train", 5), enemy);
        }),

        // Troops that march by themselves: a long row of villages.
        new("single/3", Symmetry.None, Climate.Dry, map =>
        {
            map.Island(28, 14);
            var (seat, enemy) = (map.Seat(-10, 0), map.Free(10, 0, "camp", 20));
            map.Give(2, enemy, "camp", 20);
            map.Road(seat, map.Own(-6, 2, "house", 15), map.Free(-2, -1, "house", 8), map.Free(2, 2, "house", 10), map.Free(6, -1, "train", 6), enemy);
        }) { Hills = 0.3f },

        // Skills and items: towers that are dear to storm.
        new("single/4", Symmetry.None, Climate.Cold, map =>
        {
            map.Island(24, 18);
            var (seat, enemy) = (map.Seat(-8, 0), map.Free(8, 1, "fort", 25));
            var (left, right) = (map.Free(1, 4, "guard", 15), map.Free(1, -4, "guard", 15));
            map.Give(2, enemy, "fort", 25);
            map.Road(seat, map.Own(-4, 3, "house", 20), left, enemy);
            map.Road(seat, map.Own(-4, -3, "flat", 25), right, enemy);
        }),

        // Everything together.
        new("single/5", Symmetry.TwoSides, Climate.Mild, map =>
        {
            map.Island(30, 22);
            map.River(new(0, 0), new(-2, 4), new(0, 9));
            var seat = map.Seat(-10, 0);
            var (north, south) = (map.Own(-7, 5, "house", 15), map.Free(-7, -5, "house", 8));
            var watch = map.Free(-5, 0, "tower", 10);
            map.Road(seat, watch, Chart.Opposite(watch));
            map.Road(seat, north, Chart.Opposite(south));
            map.Road(seat, south);
        }),
    ];
}

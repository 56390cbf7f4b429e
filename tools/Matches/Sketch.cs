namespace Hexmarch.Matches;

using Game.Defines;
using Kiv;

/// <summary>
/// A small battlefield made of words, for trying things out: places with what stands there, and roads between them. What is
/// written for one side is mirrored for the others.
/// </summary>
public sealed class Sketch
{
    private const int Wide = 28, High = 20;

    private readonly List<(Vector2Int Cell, string Kind, int Troops, int Seat)> _places = [];
    private readonly List<(Vector2Int From, Vector2Int To)> _roads = [];

    /// <summary>Two or four sides in the corners of one land, with a mansion in its middle.</summary>
    public static Battlefield Of(int sides)
    {
        var sketch = new Sketch();
        for (var seat = 1; seat <= 4; seat++)
        {
            // Two sides sit opposite each other; the other corners are empty land.
            var holder = sides == 4 ? seat : seat switch { 1 => 1, 4 => 2, _ => 0 };
            Vector2Int At(int x, int y) => new(seat % 2 == 1 ? x : Wide - x, seat <= 2 ? y : High - y);
            sketch.Place(At(2, 2), holder > 0 ? "camp" : "mansion", holder > 0 ? 40 : 30, holder);
            sketch.Place(At(6, 2), "house", 8).Place(At(2, 6), "house", 8).Place(At(6, 6), "guard", 10);
            sketch.Place(At(10, 3), "train", 6).Place(At(10, 7), "machine", 20);
            sketch.Road(At(2, 2), At(6, 2)).Road(At(2, 2), At(2, 6)).Road(At(2, 2), At(6, 6)).Road(At(6, 2), At(10, 3)).Road(At(6, 6), At(10, 7));
            sketch.Road(At(10, 3), At(10, 7)).Road(At(10, 7), new(14, 10)).Road(At(10, 3), new(14, seat <= 2 ? 3 : High - 3)).Road(At(2, 6), new(seat % 2 == 1 ? 2 : Wide - 2, 10));
        }
        return sketch.Place(new(14, 10), "mansion", 40).Place(new(14, 3), "flat", 20).Place(new(14, High - 3), "flat", 20).Place(new(2, 10), "tower", 10).Place(new(Wide - 2, 10), "tower", 10).Build($"sketch for {sides}");
    }

    public Battlefield Build(string name) => new(name, new(Wide + 4, High + 4), [.. _places.Select(Element)],
        [.. _roads.Select(road => Line(road.From, road.To)).SelectMany(road => new[] { (road, 0), ([.. road.Reverse()], 0) })]);

    /// <summary>As a map's file holds it.</summary>
    private static object? Element((Vector2Int Cell, string Kind, int Troops, int Seat) place) =>
        Json.Object().With("id", GameCoreManager.single.GetElement($"Builds-{place.Kind}")!.Id).With("offset", Core.SerializeByte.Vector2String(place.Cell))
            .With("detail", Json.Object().With("identity", place.Seat).With("health", place.Troops)).ToString();

    private Sketch Place(Vector2Int cell, string kind, int troops, int seat = 0)
    {
        _places.Add((cell, kind, troops, seat));
        return this;
    }

    private Sketch Road(Vector2Int from, Vector2Int to)
    {
        _roads.Add((from, to));
        return this;
    }

    private static Vector2Int[] Line(Vector2Int from, Vector2Int to)
    {
        List<Vector2Int> cells = [from];
        while (cells[^1] != to) cells.Add(HexCube.DistanceRing(cells[^1], 1).MinBy(next => HexCube.Distance(next, to) * 100 + MathTools.Distance(next, to)));
        return [.. cells];
    }
}

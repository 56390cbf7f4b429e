namespace Hexmarch.Maps;

using Kiv;

/// <summary>Land and sea, level ground and hills. They come first.</summary>
public sealed partial class Chart
{
    /// <summary>An island about so many columns and rows from end to end.</summary>
    /// <param name="bays">how deep the sea reaches in, as a share of the island</param>
    /// <param name="corners">2 for a round island, more for one that fills its rectangle</param>
    public void Island(int columns, int rows, float bays = 0.12f, float corners = 4)
    {
        for (var column = -columns; column <= columns; column++)
        {
            for (var row = -rows; row <= rows; row++)
            {
                var cell = new Vector2Int(column, row);
                if (
                    Enumerable.Range(0, Symmetry.Sides).Average(side => ToMiddle(For(side, cell)))
                    < 1 + bays * ChanceAt(cell, 3.2f)
                )
                {
                    Heights[cell] = 0;
                }
            }
        }
        SmoothCoast();

        // 1 on the middle line of the coast.
        float ToMiddle(Vector2Int cell)
        {
            var place = HexCube.FromOffset(cell).ToPosition();
            var (x, z) = (MathF.Abs(place.X) / (columns * 0.375f), MathF.Abs(place.Z) / (rows * 0.433f));
            return MathF.Pow(MathF.Pow(x, corners) + MathF.Pow(z, corners), 1 / corners);
        }
    }

    /// <summary>A lake or a bay.</summary>
    public void Water(Vector2Int cell, int radius, float rough = 0.3f)
    {
        foreach (var near in Spot(cell, radius, rough))
            Heights.Remove(near);
        SmoothCoast();
    }

    public void Land(Vector2Int cell, int radius, float rough = 0.3f)
    {
        foreach (var near in Spot(cell, radius, rough))
            Heights.TryAdd(near, 0);
        SmoothCoast();
    }

    /// <summary>High ground. Roads climb it one level at a time and straight ahead.</summary>
    public void Hill(Vector2Int cell, int radius, int level = 1, float rough = 0.25f)
    {
        foreach (var near in Spot(cell, radius, rough))
        {
            if (Heights.TryGetValue(near, out var height) && height < level && Around(near).All(Heights.ContainsKey))
                Heights[near] = level;
        }
    }

    /// <summary>A spot with a ragged edge, for each side.</summary>
    private List<Vector2Int> Spot(Vector2Int cell, int radius, float rough)
    {
        List<Vector2Int> spot =
        [
            .. HexCube
                .DistanceRange(cell, radius + 1)
                .Where(near => HexCube.Distance(cell, near) <= radius * (1 + rough * ChanceAt(near, 1.7f))),
        ];
        return [.. spot.SelectMany(Symmetry.All)];
    }

    /// <summary>Removes cells of land that the sea almost surrounds, and lakes of one cell.</summary>
    private void SmoothCoast()
    {
        while (Heights.Keys.Where(cell => Around(cell).Count(Heights.ContainsKey) < 3).ToList() is { Count: > 0 } spits)
            spits.ForEach(cell => Heights.Remove(cell));
        foreach (
            var puddle in Heights
                .Keys.SelectMany(Around)
                .Distinct()
                .Where(cell => !Heights.ContainsKey(cell) && Around(cell).Count(Heights.ContainsKey) > 4)
                .ToList()
        )
        {
            Heights[puddle] = 0;
        }
    }

    /// <summary>The directions in which a cell looks out on the sea.</summary>
    private int[] SeaSides(Vector2Int cell) =>
        [.. Enumerable.Range(0, 6).Where(side => !Heights.ContainsKey(Beside(cell, side)))];
}

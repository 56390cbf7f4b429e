namespace Hexmarch.Maps;

using Kiv;

/// <summary>A building of the map and what it begins with.</summary>
/// <param name="Side">Who holds it, from 1; 0 for nobody.</param>
/// <param name="Yaw">in degrees; buildings look down the map at 0</param>
public sealed record Site(Vector2Int Cell, string Kind, int Side, int Troops, int Yaw = 0);

/// <summary>
/// A map as it is drawn: what lies and stands on each cell. Cells are (column, row), counted from the middle. Every stroke is
/// made for all sides at once.
/// </summary>
public sealed partial class Chart
{
    private const string Shipyard = "shipyard";
    private readonly Noise _noise;

    public Chart(Symmetry symmetry, int seed)
    {
        (Symmetry, Seed) = (symmetry, seed);
        _noise = new(seed);
    }

    public Symmetry Symmetry { get; }
    public int Sides => Sites.Values.Max(site => site.Side);
    public int Seed { get; }

    /// <summary>How high the land is. Where there is no land, there is sea.</summary>
    public Dictionary<Vector2Int, int> Heights { get; } = [];
    /// <summary>Cells of the road and river network; their pieces join wherever two lie side by side.</summary>
    public HashSet<Vector2Int> Roads { get; } = [];
    public HashSet<Vector2Int> Rivers { get; } = [];
    /// <summary>From where to where roads lead.</summary>
    public HashSet<(Vector2Int From, Vector2Int To)> Links { get; } = [];
    public Dictionary<Vector2Int, Site> Sites { get; } = [];

    public static IEnumerable<Vector2Int> Around(Vector2Int cell) => HexDirectionExtensions.HexDirectionRows.Select(direction => HexCube.GetPoint(cell, direction));

    /// <summary>Chance that is the same for every side.</summary>
    private float ChanceAt(Vector2Int cell, float width)
    {
        var sum = 0f;
        for (var side = 0; side < Symmetry.Sides; side++) sum += _noise.At(HexCube.FromOffset(Symmetry.For(side, cell)).ToPosition(), width);
        return sum / MathF.Sqrt(Symmetry.Sides);
    }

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
                var place = HexCube.FromOffset(cell).ToPosition();
                var (x, z) = (MathF.Abs(place.X) / (columns * 0.375f), MathF.Abs(place.Z) / (rows * 0.433f));
                var toMiddle = MathF.Pow(MathF.Pow(x, corners) + MathF.Pow(z, corners), 1 / corners);
                if (toMiddle < 1 + bays * ChanceAt(cell, 3.2f)) Heights[cell] = 0;
            }
        }
        SmoothCoast();
    }

    /// <summary>A lake or a bay.</summary>
    public void Water(Vector2Int cell, int radius, float rough = 0.3f)
    {
        foreach (var near in Spot(cell, radius, rough)) Heights.Remove(near);
        SmoothCoast();
    }

    public void Land(Vector2Int cell, int radius, float rough = 0.3f)
    {
        foreach (var near in Spot(cell, radius, rough)) Heights.TryAdd(near, 0);
        SmoothCoast();
    }

    /// <summary>High ground. Roads climb it one level at a time and straight ahead.</summary>
    public void Hill(Vector2Int cell, int radius, int level = 1, float rough = 0.25f)
    {
        foreach (var near in Spot(cell, radius, rough))
            if (Heights.TryGetValue(near, out var height) && height < level && Around(near).All(Heights.ContainsKey)) Heights[near] = level;
    }

    /// <summary>A spot with a ragged edge, for each side.</summary>
    private List<Vector2Int> Spot(Vector2Int cell, int radius, float rough)
    {
        List<Vector2Int> spot = [.. HexCube.DistanceRange(cell, radius + 1)
            .Where(near => HexCube.Distance(cell, near) <= radius * (1 + rough * ChanceAt(near, 1.7f)))];
        return [.. spot.SelectMany(Symmetry.All)];
    }

    /// <summary>No cell of land that the sea all but surrounds, and no puddle of one cell.</summary>
    private void SmoothCoast()
    {
        while (Heights.Keys.Where(cell => Around(cell).Count(Heights.ContainsKey) < 3).ToList() is { Count: > 0 } spits)
            spits.ForEach(cell => Heights.Remove(cell));
        foreach (var puddle in Heights.Keys.SelectMany(Around).Distinct().Where(cell => !Heights.ContainsKey(cell) && Around(cell).Count(Heights.ContainsKey) > 4).ToList())
            Heights[puddle] = 0;
    }

    /// <summary>The seat of each side. Returns the first one's.</summary>
    public Vector2Int Seat(int column, int row, string kind = "camp", int troops = 30) => Build(new(column, row), kind, troops, isHeld: true);
    /// <summary>A building that each side holds from the start.</summary>
    public Vector2Int Own(int column, int row, string kind, int troops) => Build(new(column, row), kind, troops, isHeld: true);
    /// <summary>A building that belongs to nobody.</summary>
    public Vector2Int Free(int column, int row, string kind, int troops) => Build(new(column, row), kind, troops, isHeld: false);

    /// <summary>A building of a further side on a map that is not the same for all.</summary>
    public Vector2Int Enemy(int side, int column, int row, string kind, int troops)
    {
        var cell = new Vector2Int(column, row);
        Sites[cell] = new(cell, kind, side, troops);
        return cell;
    }

    /// <summary>A shipyard on the shore near a cell. Ships find their way from yard to yard.</summary>
    public Vector2Int Port(int column, int row, int troops = 12)
    {
        var wish = new Vector2Int(column, row);
        var shore = Heights.Where(land => land.Value == 0 && SeaSides(land.Key) is [_]).MinBy(land => HexCube.Distance(land.Key, wish)).Key;
        return Build(shore, Shipyard, troops, isHeld: false);
    }

    /// <summary>The directions in which a cell looks out on the sea.</summary>
    private int[] SeaSides(Vector2Int cell) => [.. Enumerable.Range(0, 6).Where(side => !Heights.ContainsKey(Beside(cell, side)))];

    /// <summary>Turns what looks down the map at 0 towards a side of its cell.</summary>
    private static int YawTo(int side) => (240 + side * 60) % 360;

    private Vector2Int Build(Vector2Int cell, string kind, int troops, bool isHeld)
    {
        for (var side = 0; side < Symmetry.Sides; side++)
        {
            var place = Symmetry.For(side, cell);
            if (!Heights.ContainsKey(place)) throw new InvalidOperationException($"the {kind} at {place} stands in the sea");
            Sites.TryAdd(place, new(place, kind, isHeld ? side + 1 : 0, troops, kind == Shipyard ? YawTo(SeaSides(place)[0]) : 0));
        }
        return cell;
    }

    /// <summary>From which building to which one can march without passing another.</summary>
    public IEnumerable<(Vector2Int From, Vector2Int To)> Journeys()
    {
        foreach (var start in Sites.Keys)
        {
            var seen = new HashSet<Vector2Int> { start };
            var open = new Queue<Vector2Int>(seen);
            while (open.TryDequeue(out var at))
                foreach (var (from, to) in Links)
                {
                    if (from != at && to != at) continue;
                    var next = from == at ? to : from;
                    if (!seen.Add(next)) continue;
                    if (Sites.ContainsKey(next)) yield return (start, next);
                    else open.Enqueue(next);
                }
        }
    }
}

namespace Hexmarch.Maps;

using Core.Defines;
using Kiv;

/// <summary>A building of the map and what it begins with.</summary>
/// <param name="Side">who holds it: a player from 1 on, one of the sides that nobody plays, or 0 for nobody</param>
/// <param name="Team">it belongs to a whole team</param>
/// <param name="Yaw">in degrees; buildings look down the map at 0</param>
public sealed record Site(Vector2Int Cell, string Kind, int Side, int Troops, int Team, int Yaw);

/// <summary>Something else of the match that lies in a cell: an item of the table, or an area by its template.</summary>
public sealed record Thing(Vector2Int Cell, string Kind, int Troops);

/// <summary>
/// A map as it is drawn: what lies and stands on each cell. Cells are (column, row), counted from the middle. Every stroke is
/// made for all sides at once.
/// </summary>
public sealed partial class Chart
{
    private const string Shipyard = "shipyard", Wharfs = "wharf";
    private readonly Noise _noise;

    /// <param name="teamOf">the team of each side, from 1; 0 for those who fight alone</param>
    public Chart(Symmetry symmetry, int seed, Func<int, int>? teamOf = null)
    {
        (Symmetry, Seed, TeamOf) = (symmetry, seed, teamOf ?? (static _ => 0));
        _noise = new(seed);
    }

    public Symmetry Symmetry { get; }
    public Func<int, int> TeamOf { get; }
    public bool IsSeat(Site site) => site is { Side: > 0 and < (int)Identity.Team1, Kind: "camp" or "fort" or "castle" };
    /// <summary>How many play.</summary>
    public int Sides => Sites.Values.Where(site => site.Side < (int)Identity.Team1).Max(site => site.Side);
    public int Seed { get; }

    /// <summary>How high the land is. Where there is no land, there is sea.</summary>
    public Dictionary<Vector2Int, int> Heights { get; } = [];
    /// <summary>Cells of the road and river network; their pieces join wherever two lie side by side.</summary>
    public HashSet<Vector2Int> Roads { get; } = [];
    public HashSet<Vector2Int> Rivers { get; } = [];
    /// <summary>From where to where roads lead.</summary>
    public HashSet<(Vector2Int From, Vector2Int To)> Links { get; } = [];
    public Dictionary<Vector2Int, Site> Sites { get; } = [];
    public List<Thing> Things { get; } = [];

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
                if (Enumerable.Range(0, Symmetry.Sides).Average(side => ToMiddle(For(side, cell))) < 1 + bays * ChanceAt(cell, 3.2f)) Heights[cell] = 0;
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

    /// <summary>The same place for another side, counted from 0.</summary>
    public Vector2Int For(int side, Vector2Int cell) => Symmetry.For(side, cell);

    /// <summary>The seat of each side. Returns the first one's place, as all these do.</summary>
    public Vector2Int Seat(int column, int row, string kind = "camp", int troops = 30) => Build(new(column, row), kind, troops, side => side + 1);
    /// <summary>A building that each side holds from the start.</summary>
    public Vector2Int Own(int column, int row, string kind, int troops) => Build(new(column, row), kind, troops, side => side + 1);
    /// <summary>A building that belongs to nobody.</summary>
    public Vector2Int Free(int column, int row, string kind, int troops) => Build(new(column, row), kind, troops, _ => 0);
    /// <summary>Rebels spread by themselves, wraiths march out of their altars along the roads to every seat.</summary>
    public Vector2Int Rebels(int column, int row, string kind, int troops) => Build(new(column, row), kind, troops, _ => (int)Identity.Rebel);
    public Vector2Int Altar(int column, int row, string kind, int troops) => Build(new(column, row), kind, troops, _ => (int)Identity.Call);
    /// <summary>What the first side's team holds together, and each other team its own.</summary>
    public Vector2Int OfTeam(int column, int row, string kind, int troops) => Build(new(column, row), kind, troops, _ => 0, side => TeamOf(side + 1));

    /// <summary>Half-way on a road something blocks it, as strong as so many troops, or lies in wait there (lava, ice, a portal).</summary>
    public void OnRoad(Vector2Int from, Vector2Int to, string kind, int troops = 0)
    {
        var way = _ways.First(way => way[0] == from && way[^1] == to || way[0] == to && way[^1] == from);
        foreach (var cell in Symmetry.All(way[way.Length / 2])) Things.Add(new(cell, kind, troops));
    }

    /// <summary>Gives one building of the map to a side, for maps that are not meant to be fair.</summary>
    public void Give(int side, Vector2Int cell, string kind, int troops) => Sites[cell] = Sites[cell] with { Side = side, Kind = kind, Troops = troops };

    /// <summary>A shipyard on the shore near a cell. Ships find their way from yard to yard.</summary>
    public Vector2Int Port(int column, int row, int troops = 12)
    {
        var wish = new Vector2Int(column, row);
        var (shore, water) = Heights.Keys.Where(cell => !IsTaken(cell) && Sites.Keys.All(site => HexCube.Distance(site, cell) > 2))
            .SelectMany(cell => SeaSides(cell).Where(side => Heights.ContainsKey(Beside(cell, side + 3))).Select(side => (cell, side)))
            .MinBy(place => HexCube.Distance(place.cell, wish));
        OpenTo(shore, water);
        return Build(shore, Shipyard, troops, _ => 0);
    }

    /// <summary>A cell of the coast looks out on the sea to one side only.</summary>
    private void OpenTo(Vector2Int cell, int water)
    {
        for (var side = 1; side < 6; side++)
            foreach (var bank in Symmetry.All(Beside(cell, water + side))) Heights.TryAdd(bank, 0);
    }

    /// <summary>A wharf in the river's bend that looks out on a cell. Boats row from wharf to wharf.</summary>
    public Vector2Int Wharf(int column, int row, int troops = 12)
    {
        var wish = new Vector2Int(column, row);
        var bends = Rivers.Where(river => Landing(river) is not null && !IsTaken(Beside(river, Landing(river)!.Value + 3)));
        return Build(bends.MinBy(river => HexCube.Distance(Beside(river, Landing(river)!.Value + 3), wish)), Wharfs, troops, _ => 0);
    }

    private Vector2Int Build(Vector2Int cell, string kind, int troops, Func<int, int> owner, Func<int, int>? team = null)
    {
        for (var side = 0; side < Symmetry.Sides; side++)
        {
            var place = Symmetry.For(side, cell);
            if (!Heights.ContainsKey(place)) throw new InvalidOperationException($"the {kind} at {place} stands in the sea");
            Sites.TryAdd(place, new(place, kind, owner(side), troops, team?.Invoke(side) ?? 0, kind == Shipyard ? YawTo(SeaSides(place)[0]) : 0));
        }
        return cell;
    }

    /// <summary>The directions in which a cell looks out on the sea.</summary>
    private int[] SeaSides(Vector2Int cell) => [.. Enumerable.Range(0, 6).Where(side => !Heights.ContainsKey(Beside(cell, side)))];

    /// <summary>Turns what looks down the map at 0 towards a side of its cell.</summary>
    private static int YawTo(int side) => (240 + side * 60) % 360;

    /// <summary>The buildings on the way from one to another, both among them.</summary>
    public List<Vector2Int> Way(Vector2Int from, Vector2Int to)
    {
        var before = new Dictionary<Vector2Int, Vector2Int> { [from] = from };
        var next = Journeys().ToLookup(journey => journey.From, journey => journey.To);
        var open = new Queue<Vector2Int>([from]);
        while (open.TryDequeue(out var at) && at != to)
            foreach (var place in next[at])
                if (before.TryAdd(place, at)) open.Enqueue(place);
        var way = new List<Vector2Int> { to };
        while (way[0] != from) way.Insert(0, before[way[0]]);
        return way;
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

namespace Hexmarch.Maps;

using Core.Defines;
using Kiv;

/// <summary>A building of the map and what it begins with.</summary>
/// <param name="Side">who holds it: a player from 1 on, one of the sides that nobody plays, or 0 for nobody</param>
/// <param name="Team">it belongs to a whole team</param>
/// <param name="Yaw">in degrees; buildings look down the map at 0</param>
public sealed record Site(Vector2Int Cell, string Kind, int Side, int Troops, int Team, int Yaw)
{
    /// <summary>No troops grow here.</summary>
    public bool IsBarren { get; init; }

    /// <summary>It sends its waves to every seat, each by so many troops larger than the one before.</summary>
    public int MoreEachWave { get; init; }

    /// <summary>Whenever half of its troops have fallen, as many arrive.</summary>
    public bool IsRefilled { get; init; }

    /// <summary>A player starts here.</summary>
    public bool IsSeat => Side is > 0 and < (int)Identity.Team1 && Kind is "base" or "camp" or "fort" or "castle";
}

/// <summary>
/// Something else of the match that lies in a cell: an item of the table, or an area by its template.
/// </summary>
public sealed record Thing(Vector2Int Cell, string Kind, int Troops);

/// <summary>Buildings that rebels take again and again.</summary>
public sealed record Uprising(int Seconds, string Scale, Vector2Int[] Cells);

/// <summary>
/// A map as it is drawn: what lies and stands on each cell. Cells are (column, row), counted from the middle. Every
/// stroke is made for all sides at once.
/// </summary>
/// <param name="teamOf">the team of each side, from 1; 0 for those who fight alone</param>
public sealed partial class Chart(Symmetry symmetry, int seed, Func<int, int> teamOf)
{
    private const string Shipyard = "shipyard";
    private const string Wharfs = "wharf";
    private readonly Noise _noise = new(seed);

    public Symmetry Symmetry { get; } = symmetry;
    public Func<int, int> TeamOf { get; } = teamOf;

    /// <summary>How many play.</summary>
    public int Sides => Sites.Values.Where(site => site.Side < (int)Identity.Team1).Max(site => site.Side);

    /// <summary>How high the land is. Where there is no land, there is sea.</summary>
    public Dictionary<Vector2Int, int> Heights { get; } = [];

    /// <summary>Cells of the road and river network; their pieces join wherever two lie side by side.</summary>
    public HashSet<Vector2Int> Roads { get; } = [];
    public HashSet<Vector2Int> Rivers { get; } = [];
    public Dictionary<Vector2Int, Site> Sites { get; } = [];
    public List<Thing> Things { get; } = [];
    public List<Uprising> Uprisings { get; } = [];

    /// <summary>The neighbours. Their order decides on which of them a village has its fields.</summary>
    public static IEnumerable<Vector2Int> Around(Vector2Int cell) =>
        HexDirectionExtensions.HexDirectionRows.Select(direction => HexCube.GetPoint(cell, direction));

    /// <summary>A random value that is the same for every side.</summary>
    private float ChanceAt(Vector2Int cell, float width)
    {
        var sum = 0f;
        for (var side = 0; side < Symmetry.Sides; side++)
            sum += _noise.At(HexCube.FromOffset(Symmetry.For(side, cell)).ToPosition(), width);
        return sum / MathF.Sqrt(Symmetry.Sides);
    }

    /// <summary>The same place for another side, counted from 0.</summary>
    public Vector2Int For(int side, Vector2Int cell) => Symmetry.For(side, cell);

    /// <summary>The buildings on the way from one to another, both among them.</summary>
    public List<Vector2Int> Way(Vector2Int from, Vector2Int to)
    {
        var before = new Dictionary<Vector2Int, Vector2Int> { [from] = from };
        var next = Journeys().ToLookup(journey => journey.From, journey => journey.To);
        var open = new Queue<Vector2Int>([from]);
        while (open.TryDequeue(out var at) && at != to)
        {
            foreach (var place in next[at])
            {
                if (before.TryAdd(place, at))
                    open.Enqueue(place);
            }
        }

        var way = new List<Vector2Int> { to };
        while (way[0] != from)
            way.Insert(0, before[way[0]]);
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
            {
                foreach (var way in _ways)
                {
                    if (way[0] != at && way[^1] != at)
                        continue;
                    var next = way[0] == at ? way[^1] : way[0];
                    if (!seen.Add(next))
                        continue;
                    if (Sites.ContainsKey(next))
                        yield return (start, next);
                    else
                        open.Enqueue(next);
                }
            }
        }
    }
}

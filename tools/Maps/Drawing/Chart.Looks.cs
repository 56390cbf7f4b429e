namespace Hexmarch.Maps;

using Kiv;

/// <summary>What a country looks like: kinds of ground, and what grows and lies there.</summary>
/// <param name="Plain">ground of the open land</param>
/// <param name="Wood">ground below the trees</param>
/// <param name="Wayside">ground beside the roads, which must stand out from it</param>
/// <param name="Field">ground of the farms</param>
/// <param name="Deep">in the depth of the woods</param>
/// <param name="Edge">where the woods begin</param>
/// <param name="Shore">on the beach, now and then</param>
public sealed record Climate(
    string Plain,
    string Wood,
    string Wayside,
    string Field,
    string Coast,
    string High,
    string[] Deep,
    string[] Edge,
    string[] Open,
    string[] Peaks,
    string[] Shore
)
{
    public static readonly Climate Mild = new(
        "grass",
        "moss",
        "grass",
        "dirt",
        "sand",
        "rock",
        ["grove", "grove", "forest"],
        ["tree", "bush", "grove", "tree"],
        ["flowers", "flowers", "bush", "tree", "stone"],
        ["mountain", "mountain", "stone", "pine"],
        ["stone", "bush"]
    );
    public static readonly Climate Dry = new(
        "sand",
        "dirt",
        "dirt",
        "dirt",
        "sand",
        "rock",
        ["cactus", "stone", "bush", "cactus"],
        ["cactus", "stone"],
        ["stone", "bush", "cactus", "ruins"],
        ["mountain", "stone", "stone"],
        ["palm", "palm", "stone"]
    );
    public static readonly Climate Cold = new(
        "snow",
        "snow",
        "snow",
        "snow",
        "rock",
        "rock",
        ["pines"],
        ["pine", "pine", "pines"],
        ["pine", "stone", "stone"],
        ["mountain", "mountain", "pine"],
        ["stone"]
    );
    public static readonly Climate Wet = new(
        "meadow",
        "marsh",
        "meadow",
        "dirt",
        "marsh",
        "rock",
        ["forest", "reeds", "forest"],
        ["reeds", "tree", "bush"],
        ["flowers", "reeds", "bush"],
        ["pines", "stone", "mountain"],
        ["reeds", "reeds", "stone"]
    );
}

/// <summary>Ground and growth. They change no rule, so they differ from side to side.</summary>
public sealed partial class Chart
{
    private const int Certain = 100;
    private static readonly string[] Farms = ["house", "flat", "mansion", "train"];

    /// <summary>The kind of ground of each cell.</summary>
    public Dictionary<Vector2Int, string> Grounds { get; } = [];
    public Dictionary<Vector2Int, (string Kind, int Yaw)> Growth { get; } = [];

    /// <summary>Comes last: it fills what roads, rivers and buildings leave free.</summary>
    /// <param name="woods">how much of the land is wooded, from 0 to 1</param>
    /// <param name="hills">how much of it rises into hills where nobody marches</param>
    public void Dress(Climate climate, float woods, float hills)
    {
        var random = new SeededRandom(seed);
        RaiseHills(hills);
        foreach (var (cell, height) in Heights)
        {
            var isCoast = SeaSides(cell).Length > 0;
            var depth = woods - WildnessOf(cell, 2.9f);
            Grounds[cell] = (isCoast, height, depth) switch
            {
                (true, _, _) => climate.Coast,
                (_, _, <= 0) when Roads.Contains(cell) => climate.Wayside,
                (_, > 1, _) => climate.High,
                (_, _, > 0) => climate.Wood,
                _ => climate.Plain,
            };
            if (IsTaken(cell))
                continue;

            var (chance, kinds) = (isCoast, height, depth) switch
            {
                (true, _, _) => (9, climate.Shore),
                (_, > 1, _) => (75, climate.Peaks),
                (_, _, > 0.09f) => (92, climate.Deep),
                (_, _, > 0) => (70, climate.Edge),
                _ => (15, climate.Open),
            };
            if (random.Next(Certain) < chance)
                Growth[cell] = (kinds[random.Next(kinds.Length)], random.Next(360));
        }
        foreach (var site in Sites.Values)
            ClearAround(site, climate, random);
    }

    private bool IsTaken(Vector2Int cell) => Roads.Contains(cell) || Rivers.Contains(cell) || Sites.ContainsKey(cell);

    /// <summary>From about 0 to 1.</summary>
    private float WildnessOf(Vector2Int cell, float width) =>
        0.5f + 0.75f * _noise.At(HexCube.FromOffset(cell).ToPosition(), width);

    /// <summary>
    /// Ridges between the roads. They keep a cell away from everything, so that no ramp and no bridge changes.
    /// </summary>
    private void RaiseHills(float share)
    {
        for (var level = 1; level <= 2; level++)
        {
            var risen = Heights
                .Keys.Where(cell =>
                    Heights[cell] == level - 1
                    && !IsTaken(cell)
                    && 1 - WildnessOf(cell, 3.7f) < share
                    && Around(cell)
                        .All(near => HeightOf(near) >= level - 1 && !IsTaken(near) && SeaSides(near).Length == 0)
                )
                .ToList();
            foreach (var cell in risen)
                Heights[cell] = level;
        }
    }

    /// <summary>Nothing tall hides a building, and villages have their fields.</summary>
    private void ClearAround(Site site, Climate climate, SeededRandom random)
    {
        List<Vector2Int> free = [.. Around(site.Cell).Where(cell => Heights.ContainsKey(cell) && !IsTaken(cell))];
        foreach (var cell in free)
            Growth.Remove(cell);
        if (!Farms.Contains(site.Kind) || climate.Field == climate.Plain)
            return;
        var yaw = random.Next(6) * 60;
        foreach (
            var cell in free.Where(cell => HeightOf(cell) == HeightOf(site.Cell) && SeaSides(cell).Length == 0).Take(3)
        )
        {
            Grounds[cell] = climate.Field;
            if (random.Next(Certain) < 75)
                Growth[cell] = ("field", yaw);
            else
                Growth[cell] = (random.Next(2) == 0 ? "haystack" : "well", yaw);
        }
    }
}

namespace Hexmarch.Maps;

using Kiv;

/// <summary>What a country looks like: the kinds of its ground, and what grows where it is wooded and where it is open.</summary>
/// <param name="Plain">on open ground</param>
/// <param name="Rich">where the woods are</param>
public sealed record Climate(string Plain, string Rich, string Coast, string High, string[] Woods, string[] Open, string[] Peaks)
{
    public static readonly Climate Mild = new("grass", "meadow", "sand", "rock",
        ["forest", "forest", "tree", "pines", "bush"], ["flowers", "bush", "tree", "haystack", "flowers", "stone"], ["mountain", "stone", "pine", "hill"]);
    public static readonly Climate Dry = new("sand", "dirt", "sand", "rock",
        ["bush", "stone", "hill", "tree"], ["stone", "bush", "stone", "flowers"], ["mountain", "hill", "stone"]);
    public static readonly Climate Cold = new("snow", "snow", "rock", "rock",
        ["pines", "pines", "pine", "stone"], ["pine", "stone", "pine"], ["mountain", "mountain", "stone", "pine"]);
    public static readonly Climate Wet = new("meadow", "marsh", "marsh", "rock",
        ["reeds", "forest", "reeds", "tree"], ["flowers", "reeds", "bush", "tree"], ["hill", "pines", "stone"]);
}

/// <summary>Ground and growth. They change no rule, so they may differ from side to side.</summary>
public sealed partial class Chart
{
    private const int MostLuck = 100;

    /// <summary>The kind of ground of each cell.</summary>
    public Dictionary<Vector2Int, string> Grounds { get; } = [];
    public Dictionary<Vector2Int, string> Growth { get; } = [];

    /// <summary>Comes last: it fills what is still free.</summary>
    /// <param name="woods">how much of the land is wooded, from 0 to 1</param>
    public void Dress(Climate climate, float woods = 0.35f)
    {
        var luck = new SeededRandom(Seed);
        foreach (var (cell, height) in Heights)
        {
            var depth = 0.5f + 0.7f * _noise.At(HexCube.FromOffset(cell).ToPosition(), 2.6f);
            var isWooded = depth < woods;
            var isCoast = Around(cell).Any(near => !Heights.ContainsKey(near));
            Grounds[cell] = isCoast && height == 0 ? climate.Coast : height > 1 ? climate.High : isWooded ? climate.Rich : climate.Plain;
            if (isCoast || Roads.Contains(cell) || Rivers.Contains(cell) || Sites.ContainsKey(cell)) continue;

            var chance = height > 1 ? 60 : isWooded ? 78 : 16;
            if (luck.Next(MostLuck) >= chance) continue;
            var kinds = height > 1 ? climate.Peaks : isWooded ? climate.Woods : climate.Open;
            var kind = kinds[luck.Next(kinds.Length)];
            // Nothing tall hides a building or a road behind it.
            if (kind is "forest" or "pines" or "mountain" && Around(cell).Any(near => Sites.ContainsKey(near))) kind = "bush";
            Growth[cell] = kind;
        }
    }
}

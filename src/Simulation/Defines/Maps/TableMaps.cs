/*
 * Reads the built-in maps from rows of the game's tables, with one class for each kind of map.
 * Each FromData picks its columns by fixed position, so a shifted column silently changes the
 * meaning of a field. The four BaseMap classes describe a playable map directly, whereas
 * MatchMapDefine is a plain table entry whose rules and time limit MatchMap.OfRoom lays over a
 * room's map.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

// Maps that come with the game. Their seats, cards and items stand in the map's file.

public sealed class SingleMap : BaseMap
{
    public object?[]? Result;
    public string? Desc;

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(4);
        Type = DefineType.SingleMap;
        // The id doubles as the seed, so a given map starts from the same seed each time.
        Seed = Id;
        EndType = "finish";
        OpenItem = true;
        Official = true;
    }
}

/// <summary>
/// A map with a time limit from its row and separate rewards for winning and losing.
/// </summary>
public sealed class ChallengeMap : BaseMap
{
    /// <summary>What the first win and a loss earn.</summary>
    public object?[]? WinResult,
        LoseResult;

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(4);
        MapId = row.Int(6);
        TimeOut = row.Int(11);
        WinResult = row.List(16);
        LoseResult = row.List(20);
        SetCard(row.List(19));
        SetItem(row.List(24));
        SetFeature(row.List(14));
        SetInitConfig(row.List(21));
        Type = DefineType.ChallengeMap;
        OpenItem = true;
        EndType = "time";
        // Stands after SetFeature because GetFeature searches FeatureList. Only the presence of
        // the feature counts, not its value.
        Official = GetFeature("Official") is not null;
    }
}

public sealed class EndlessMap : BaseMap
{
    public object?[]? Result;

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(4);
        MapId = row.Int(6);
        SetFeature(row.List(14));
        Result = row.List(17);
        SetCard(row.List(18));
        SetItem(row.List(21));
        SetInitConfig(row.List(19));
        // Unlike the other maps here, this kind takes its way of ending from the table.
        EndType = row.Text(20);
        Type = DefineType.EndlessMap;
        OpenItem = true;
        Official = GetFeature("Official") is not null;
    }
}

public sealed class PVPMap : BaseMap
{
    /// <summary>What each rank earns.</summary>
    public Dictionary<int, object?[]?> SortResults = [];

    /// <summary>
    /// An unknown rank and a rank without a list both give an empty array, so callers need no null
    /// check.
    /// </summary>
    public object?[] GetResult(int sort) => SortResults.GetValueOrDefault(sort) ?? [];

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(4);
        MapId = row.Int(6);
        SetCard(row.List(12));
        SetItem(row.List(12));
        SetFeature(row.List(14));
        SetInitConfig(row.List(15));
        // The map's keys become numeric ranks. Two keys that convert to the same number make
        // ToDictionary throw.
        SortResults = row.Read(13, TableValue.Map)
            .ToDictionary(rank => TableValue.Int(rank.Key), rank => TableValue.List(rank.Value));
        Type = DefineType.PvpMap;
    }
}

/// <summary>A map that matchmaking may choose.</summary>
public sealed class MatchMapDefine : DefineBase
{
    [Column(1)]
    public string Name = "";

    [Column(2, Optional = true)]
    public string Desc = "";

    [Column(3, Optional = true)]
    public string Mode = "match";

    [Column(4, Optional = true)]
    public int PlayerNumber = 3;

    /// <summary>The archives of which one is played.</summary>
    public string[] MapFiles = [];

    [Column(6, Optional = true)]
    public string Category = "battle";
    public MapConfig? MapConfig;

    /// <summary>In milliseconds; 0 or less for the map's own.</summary>
    [Column(8, Optional = true)]
    public int TimeOut;
    public string[] SupportedFeatures = [];

    public override void FromData(object?[] data)
    {
        // Runs first because the fallback for MapFiles needs Id, which this method does not set
        // itself.
        base.FromData(data);
        var row = new TableRow(data);
        // Rows with five columns or fewer name no archive, so the id serves as the only one: id 12
        // gives ["12"], while a cell "a,b" gives ["a", "b"].
        MapFiles = (row.Length > 5 ? row.Text(5) : $"{Id}").Split(',');
        // An absent or empty cell leaves MapConfig null, which means no overrides.
        if (row.Has(7) && row.Text(7) is { Length: > 0 } rules)
            MapConfig = MapConfig.Parse(Json.Parse(rules));
        // The length check matters: splitting an empty text would give one empty feature instead
        // of none.
        if (row.Has(9) && row.Text(9) is { Length: > 0 } features)
            SupportedFeatures = features.Split(',');
    }
}

namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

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

    /// <summary>The map archives; a match uses one of them.</summary>
    public string[] MapFiles = [];

    [Column(6, Optional = true)]
    public string Category = "battle";
    public MapConfig? MapConfig;

    /// <summary>In milliseconds; 0 or less for the map's own.</summary>
    [Column(8, Optional = true)]
    public int TimeOut;
    public string[] SupportedFeatures = [];

    /// <summary>How many players fight side by side. With teams there are two of them.</summary>
    public int SideSize => MapConfig is { TeamMode: true } ? PlayerNumber / 2 : 1;

    public override void FromData(object?[] data)
    {
        base.FromData(data);
        var row = new TableRow(data);
        MapFiles = (row.Length > 5 ? row.Text(5) : $"{Id}").Split(',');
        if (row.Has(7) && row.Text(7) is { Length: > 0 } rules)
            MapConfig = MapConfig.Parse(Json.Parse(rules));
        if (row.Has(9) && row.Text(9) is { Length: > 0 } features)
            SupportedFeatures = features.Split(',');
    }
}

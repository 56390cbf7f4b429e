namespace Game.Defines;

using global::Core;
using global::Core.Defines;
using Hexmarch;

/// <summary>
/// Which map is played and under which rules. One kind of description for each way in which a map reaches the game.
/// </summary>
public abstract partial class BaseMap : DefineBase
{
    public string Name = "";

    /// <summary>The map file.</summary>
    public string path = "";

    /// <summary>The id of the map's archive.</summary>
    public string ZipId = "";

    /// <summary>Width and height in cells, known once the terrain is read.</summary>
    public int x,
        y;

    /// <summary>The number of the map file that comes with the game.</summary>
    public int MapId;

    /// <summary>In milliseconds; 0 or less for no limit.</summary>
    public int TimeOut;

    /// <summary>A map kind of <see cref="DefineType"/>.</summary>
    public byte Type;

    /// <summary>"finish", "time", "score" or "countdown".</summary>
    public string EndType = "";

    /// <summary>The cell that must be taken, as text; none on most maps.</summary>
    public string? Target;
    public string? KeyBuild;
    public int Boss;
    public bool StatusShow = true;
    public bool ViewShow = true;
    public bool Infinite;
    public bool InfiniteForAi;
    public string Category = "";

    /// <summary>The cards, items to use, items to build in, and both kinds of items that the map allows.</summary>
    public int[] CardList = [],
        UseList = [],
        InstallList = [],
        ItemList = [];
    public MapInitConfig[] InitConfigList = [];
    public Feature[] FeatureList = [];

    /// <summary>The seats.</summary>
    public Json PlayerList = Json.List();

    /// <summary>The record that the description was read from.</summary>
    public Json Data = Json.Object();

    /// <summary>Keys of the machine commands that the map shows; filled when the match starts.</summary>
    public HashSet<string> CommandMap = [];
    public int Ai;
    public int Seed;
    public bool OpenItem;
    public bool OpenUse;
    public bool OpenInstall;
    public AiMode AiMode;
    public int Difficulty;
    public bool Official;
    public MapConfig? MapConfig;

    /// <summary>The value of the first feature with this key; none when there is none.</summary>
    public string? GetFeature(string key) => Feature.Find(FeatureList, key);

    /// <summary>
    /// A description for one match, which writes into it. The seats stay shared until <see cref="TakeData"/>: before
    /// the world is built, the local player is put into his.
    /// </summary>
    public BaseMap ForMatch()
    {
        var own = (BaseMap)MemberwiseClone();
        own.CommandMap = [.. CommandMap];
        return own;
    }

    /// <summary>
    /// From now on the seats and the record are the match's own, as they stand in the given description.
    /// </summary>
    public void TakeData(BaseMap given)
    {
        Data = given.Data.Copy();
        PlayerList = Data["playerList"] is { IsList: true } seats ? seats : given.PlayerList.Copy();
    }
}

/// <summary>Something that stands on the map from the start.</summary>
public sealed class MapInitConfig
{
    public MapInitConfig(object? data)
    {
        var row = TableRow.From(data);
        DataType = row.Int(0);
        Position = row.Read(1, cell => SerializeByte.String2Vector(TableValue.Text(cell)));
        Type = row.Int(2);
        Identity = row.Int(3);
        Template = row.Int(4);
        Params = row.Read(5, TableValue.Map);
        Group = row.Int(6);
    }

    public int DataType { get; }
    public Vector2Int Position { get; }
    public int Type { get; }
    public int Identity { get; }
    public int Group { get; }
    public int Template { get; }
    public Dictionary<string, object?> Params { get; }
}

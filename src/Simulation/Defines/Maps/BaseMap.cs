namespace Game.Defines;

using global::Core;
using global::Core.Defines;
using Hexmarch;

/// <summary>
/// Describes which map is played and under which rules. There is one subclass for each source of maps.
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

    /// <summary>The number of the built-in map file.</summary>
    public int MapId;

    /// <summary>In milliseconds; 0 or less for no limit.</summary>
    public int TimeOut;

    /// <summary>Before the match's first frame, in milliseconds.</summary>
    public virtual int FrameDelay => 3000;

    /// <summary>A map kind of <see cref="DefineType"/>.</summary>
    public byte Type;

    /// <summary>"finish", "time", "score" or "countdown".</summary>
    public string EndType = "";

    /// <summary>The cell to capture, as text; null on most maps.</summary>
    public string? Target;
    public string? KeyBuild;
    public int Boss;
    public bool StatusShow = true;
    public bool ViewShow = true;
    public bool Infinite;
    public bool InfiniteForAi;
    public string Category = "";

    /// <summary>The allowed ids: cards, consumables, badges, and both kinds of items together.</summary>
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

    /// <summary>The value of the first feature with this key, or null.</summary>
    public string? GetFeature(string key) => Feature.Find(FeatureList, key);

    /// <summary>
    /// A copy that one match may modify. The seats stay shared until <see cref="TakeData"/>, because the local player
    /// is seated before the world is built.
    /// </summary>
    public BaseMap ForMatch()
    {
        var copy = (BaseMap)MemberwiseClone();
        copy.CommandMap = [.. CommandMap];
        return copy;
    }

    /// <summary>Replaces the seats and the record with deep copies from the given description.</summary>
    public void TakeData(BaseMap given)
    {
        Data = given.Data.Copy();
        PlayerList = Data["playerList"] is { IsList: true } seats ? seats : given.PlayerList.Copy();
    }
}

/// <summary>An object placed on the map at the start.</summary>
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

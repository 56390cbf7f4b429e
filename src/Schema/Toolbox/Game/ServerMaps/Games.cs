/*
 * Describes which map a game plays and joins the matching row of reference data to the record.
 * CurrentMapInfo nests BaseMapInfo twice, for the world map and the sub-map. MapCreateInfo and
 * TeamRecruit each compute a map entry with their own FindMap, which picks a table by the mode and
 * a row by the id. The two differ in the modes they know and in what they return when nothing
 * fits.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>The map that a server-run game plays.</summary>
public static class BaseMapInfo
{
    public const string UI_KEY = "BaseMapInfo";
    public const string UI_LABEL = "地图信息";

    public static readonly FieldList fields = new();
    public static readonly Field MapNoId = fields.String("mapNoId", "地图id");
    public static readonly Field MapId = fields.Int("mapId", "地图信息id");
    public static readonly Field Mode = fields.Int("mode", "模式");
}

/// <summary>The world map and the sub-map that the player is on.</summary>
public static class CurrentMapInfo
{
    public const string UI_KEY = "CurrentMapInfo";
    public const string UI_LABEL = "当前地图信息";

    public static readonly FieldList fields = new();
    /// <summary>
    /// Both entries use the same list, so a change to BaseMapInfo alters the world map and the
    /// sub-map together.
    /// </summary>
    public static readonly Field Full = fields.Struct("full", "地图模式", BaseMapInfo.fields);
    public static readonly Field Sub = fields.Struct("sub", "id", BaseMapInfo.fields);
}

/// <summary>A game that the server has created.</summary>
public static class MapCreateInfo
{
    public const string UI_KEY = "MapCreateInfo";
    public const string UI_LABEL = "地图创建信息";

    public static readonly FieldList fields = new();
    public static readonly Field Mode = fields.Int("mode", "地图模式");
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field MapId = fields.Int("mapId", "地图id");
    public static readonly Field MapNoId = fields.String("mapNoId", "地图实例id");
    public static readonly Field Group = fields.Int("group", "分配分组");
    public static readonly Field IsEnd = fields.Boolean("isEnd", "是否结束");
    public static readonly Field StartTime = fields.Timestamp("startTime", "开始时间");
    /// <summary>
    /// Not taken from the reply but worked out from the mode and id of the same record.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "地图信息").Computed(FindMap);

    /// <summary>Null when the mode has no loaded table, and an empty record when the table lacks the map.</summary>
    private static Json FindMap(Json game)
    {
        // The cast accepts a number that MapMode does not name, so the default arm is needed: mode
        // 3 selects the PVE table, while mode 1 gives Json.Null.
        var table = (MapMode)game[Mode].Int switch
        {
            MapMode.Single => Define.GetRefererData(SingleMapData.type),
            MapMode.Pve => Define.GetRefererData(PVEMapData.type),
            MapMode.Pvp => Define.GetRefererData(PVPMapData.type),
            MapMode.Challenge => Define.GetRefererData(ChallengeMapData.type),
            MapMode.Endless => Define.GetRefererData(EndlessMapData.type),
            _ => Json.Null,
        };
        // Catches both an unknown mode and a table that is not loaded, before the table is
        // indexed.
        if (!table.Exists)
            return Json.Null;

        // Rows are keyed by text, so id 12 looks up "12". A missing row becomes an empty object,
        // which lets a caller tell it from the null of a missing table.
        return table[game[Id].Text] is { IsObject: true } row ? row : Json.Object();
    }
}

/// <summary>A team that looks for members.</summary>
public static class TeamRecruit
{
    /// <summary>
    /// The text bears no likeness to the class name, so search for both when changing either.
    /// </summary>
    public const string UI_KEY = "TTeamScene";
    public const string UI_LABEL = "招募队伍信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "显示Id");
    public static readonly Field Token = fields.String("token", "组队token");
    public static readonly Field Mode = fields.Int("mode", "地图模式");
    public static readonly Field MapId = fields.Int("mapId", "地图id");
    public static readonly Field People = fields.Int("people", "当前人数");
    public static readonly Field MapInfo = fields.Struct("mapInfo", "地图信息").Computed(FindMap);

    /// <summary>
    /// Knows only the modes Pve and Pvp; another one, such as 2, gives an empty object and not
    /// null. The row is fetched by table and key in a single call, so there is no separate check
    /// here for a table that is not loaded.
    /// </summary>
    private static Json FindMap(Json team) =>
        (MapMode)team[Mode].Int switch
        {
            MapMode.Pve => Define.GetRefererData(PVEMapData.type, team[Id].Text),
            MapMode.Pvp => Define.GetRefererData(PVPMapData.type, team[Id].Text),
            _ => Json.Object(),
        };
}

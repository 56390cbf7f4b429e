/*
 * Maps the keyed rows of the configuration table to schemas and derives the prices a screen shows
 * from them. CoreRequest.Config parses each row with the schema that GetFields picks for its key,
 * collects the rows in one object under those keys, and refreshes that object with
 * ConfigInfo.fields. The computed fields then build on each other: the strengthen_consume row
 * gives powerConsume, whose ok flag gives powerAllow, and map_consume gives mapConsume and
 * mapAllow in the same way.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>The configuration table, the keys of its rows and their schemas.</summary>
public static class ConfigData
{
    public const string type = core.define.ConfigData.type;
    public const string legionXPKey = "legion_xp";
    public const string accountXPKey = "account_xp";
    public const string characterConsumeKey = "character_consume";
    public const string heroConsumeKey = "hero_consume";
    public const string unitXPKey = "unit_xp";
    /// <summary>
    /// Names a computed field of ConfigInfo, not a row: GetFields has no case for it, so a row with
    /// this key would parse to an empty record.
    /// </summary>
    public const string powerConsumeKey = "powerConsume";
    public const string mapConsumeKey = "map_consume";

    public static FieldList fields => ConfigInfo.fields;
    public static FieldList XPFields => ConfigItemInfo.XPFields;
    public static FieldList LevelConsumeFields => ConfigItemInfo.LevelConsumeFields;
    public static FieldList ConsumeFields => ConfigItemInfo.ConsumeFields;
}

/// <summary>
/// The configuration table as one record. It has no positional form: <c>CoreRequest.Config</c> keys the rows and
/// refreshes them with this schema.
/// </summary>
public static class ConfigInfo
{
    public const string UI_KEY = "ConfigInfo";
    public const string UI_LABEL = "配置信息";
    /// <summary>
    /// This key and the next have no field in the list below. GetFields still gives their rows the
    /// plain cost schema.
    /// </summary>
    public const string LegionCreate = "legion_create";
    public const string ResetPowerConsume = "reset_power_consume";

    /// <summary>
    /// Must stay above the fields: static initialisers run in textual order, and each one below
    /// calls a method on this list.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field AccountXp = fields.Struct("account_xp", "账号经验", ConfigData.XPFields);
    public static readonly Field CharacterConsume = fields.Struct(
        "character_consume",
        "角色消耗",
        ConfigData.LevelConsumeFields
    );
    public static readonly Field GameXp = fields.Struct("game_xp", "游戏经验", ConfigData.XPFields);
    public static readonly Field HeroConsume = fields.Struct("hero_consume", "英雄消耗", ConfigData.LevelConsumeFields);
    public static readonly Field StrengthenConsume = fields.Struct(
        "strengthen_consume",
        "强化消耗",
        ConfigData.ConsumeFields
    );
    public static readonly Field MapConsumeRow = fields.Struct("map_consume", "地图消耗", ConfigData.ConsumeFields);
    /// <summary>
    /// Takes only the first cost of the row, as a single record that a button can show.
    /// </summary>
    public static readonly Field PowerConsume = fields
        .Struct("powerConsume", "强化消耗值", DataRelationReachInfo.fields)
        .Computed(record => FirstCost(record[StrengthenConsume]));
    public static readonly Field PowerAllow = fields
        .Boolean("powerAllow", "允许强化")
        .Computed(record => record[PowerConsume][DataRelationInfo.Ok].Flag);
    public static readonly Field MapConsume = fields
        .Struct("mapConsume", "地图消耗值", DataRelationReachInfo.fields)
        .Computed(record => FirstCost(record[MapConsumeRow]));
    public static readonly Field MapAllow = fields
        .Boolean("mapAllow", "允许购买地图")
        .Computed(record => record[MapConsume][DataRelationInfo.Ok].Flag);

    /// <summary>The schema of the row with that key. An unknown row parses to an empty record.</summary>
    public static FieldList GetFields(string key) =>
        key switch
        {
            ConfigData.accountXPKey or "game_xp" or ConfigData.legionXPKey or ConfigData.unitXPKey =>
                ConfigData.XPFields,
            ConfigData.characterConsumeKey or ConfigData.heroConsumeKey => ConfigData.LevelConsumeFields,
            "strengthen_consume" or ConfigData.mapConsumeKey or LegionCreate or ResetPowerConsume =>
                ConfigData.ConsumeFields,
            _ => new(),
        };

    /// <summary>
    /// A row whose value list holds costs A and B gives A; an empty list gives an empty record.
    /// </summary>
    private static Json FirstCost(Json row) => DataRelationReachInfo.FirstOf(row[ConfigItemInfo.Value]);
}

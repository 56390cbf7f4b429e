/*
 * Ties the name of each table to its key field and row schema, so that linked fields and loaders
 * need not repeat them. The names and keys are constants, while the schema is fetched from its
 * info class on each access. Linked fields such as those of ShowDataInfo pass the table name along
 * with an id, and find a row only once that table is loaded.
 */
namespace project.game.define;

using Kiv;

// Descriptors of tables that start-up does not load. A look-up in one finds nothing until somebody loads it.

public static class PVEMapData
{
    public const string type = "mapPve";
    public const string Id = "id";
    public static FieldList fields => MapPVEInfo.fields;
}

public static class PVPMapData
{
    public const string type = "mapPvp";
    public const string Id = "id";
    public static FieldList fields => MapPVPInfo.fields;
}

/// <summary>
/// Two schemas link to this table under different type texts: "item" in DataRelationReachInfo and
/// "prop" in ShowDataInfo.
/// </summary>
public static class PropData
{
    public const string type = "prop";
    public const string key = "id";
    public static FieldList fields => PropInfo.fields;
}

/// <summary>
/// ShowDataInfo links here for amounts of type "equip".
/// </summary>
public static class EquipData
{
    public const string type = "equip";
    public const string key = "id";
    public static FieldList fields => EquipInfo.fields;
}

public static class EquipFeatData
{
    public const string type = "equipFeat";
    public const string key = "id";
    public static FieldList fields => EquipFeatInfo.fields;
}

public static class PowerData
{
    /// <summary>
    /// Names a table here; RelationData.POWER has the same text but names a group of relation data.
    /// </summary>
    public const string type = "power";
    public const string key = "key";
    public const string unitId = "unitId";
    public static FieldList fields => PowerInfo.fields;
}

public static class DescriptionData
{
    public const string type = "description";
    public const string Id = "id";
    public static FieldList fields => DescriptionInfo.fields;
}

public static class ShopPropData
{
    public const string type = "shopProp";
    public const string key = "id";
    public static FieldList fields => ShopPropInfo.fields;
}

/// <summary>
/// Rows are found by "key" and not by "id", as in the two legion tables that follow.
/// </summary>
public static class ScienceData
{
    public const string type = "science";
    public const string key = "key";
    public static FieldList fields => ScienceInfo.fields;
}

public static class LegionScienceData
{
    public const string type = "legionScience";
    public const string key = "key";
    public static FieldList fields => LegionScienceInfo.fields;
}

public static class LegionManagerData
{
    public const string type = "legionManager";
    public const string key = "key";
    public static FieldList fields => LegionManagerInfo.fields;
}

public static class MapNoMapData
{
    public const string type = "mapNo";
    public const string Id = "id";
    public static FieldList fields => MapNoInfo.fields;
}

/// <summary>
/// A cost of type "item" does not lead here: DataRelationReachInfo looks it up in PropData.
/// </summary>
public static class ItemData
{
    public const string type = "item";
    public const string Id = "id";
    public static FieldList fields => ItemInfo.fields;
}

/// <summary>
/// Shares the TaskInfo schema with DailyTaskData, so a change there affects both tables. Only the
/// table name tells their rows apart, and an id has to be used together with it.
/// </summary>
public static class NewTaskData
{
    public const string type = "newTask";
    public const string key = "id";
    public static FieldList fields => TaskInfo.fields;
}

public static class DailyTaskData
{
    public const string type = "dailyTask";
    public const string key = "id";
    public static FieldList fields => TaskInfo.fields;
}

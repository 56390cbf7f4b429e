/*
 * Describes the groups of properties that map nodes are built from, and the units of a team. The
 * node records nest MapProp, NodeProp and IdProp under their own entries, so a change to one of
 * these lists reaches every node that uses it. UserTeamData nests PlayerUnitMap, which adds
 * reference data to each unit by its unitId. Entries passed directly to another entry must be
 * declared above it, since static initializers run in textual order.
 */
namespace project.game.define;

using Kiv;

/// <summary>The side, place, type and state of a point of the shared map.</summary>
public static class MapProp
{
    public const string UI_KEY = "MapProp";
    public const string UI_LABEL = "地图属性";

    public static readonly FieldList fields = new();
    public static readonly Field Identity = fields.Int("identity", "势力");
    public static readonly Field MapNoId = fields.String("mapNoId", "地图id");
    public static readonly Field Position = fields.Vector2("position", "坐标");
    public static readonly Field Type = fields.Int("type", "地图类型");
    /// <summary>
    /// BuildNode reads this key to find the building's row, so renaming or retyping it affects that
    /// lookup.
    /// </summary>
    public static readonly Field Key = fields.String("key", "类型key");
    /// <summary>
    /// Nested state whose time BuildNode takes as its end time.
    /// </summary>
    public static readonly Field DoSustain = fields.Struct("doSustain", "当前状态", SustainSingle.fields);
}

/// <summary>The name and owner of a node.</summary>
public static class NodeProp
{
    public const string UI_KEY = "NodeProp";
    public const string UI_LABEL = "节点属性";

    public static readonly FieldList fields = new();
    /// <summary>
    /// A position serves as the id here, unlike IdProp, where the id is a number.
    /// </summary>
    public static readonly Field Id = fields.Vector2("id", "坐标");
    public static readonly Field Name = fields.String("name", "名称");
    /// <summary>
    /// The key is user although the member is called Account; look for user in the data.
    /// </summary>
    public static readonly Field Account = fields.Int("user", "所属账号");
    public static readonly Field Legion = fields.Int("legion", "所属军团");
}

/// <summary>An id and the account that it is open to.</summary>
public static class IdProp
{
    public const string UI_KEY = "IdProp";
    public const string UI_LABEL = "节点属性";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Open = fields.String("open", "开放账号");
}

/// <summary>A node's target.</summary>
public static class TargetData
{
    public const string UI_KEY = "TargetData";
    public const string UI_LABEL = "节点目标";

    public static readonly FieldList fields = new();
    public static readonly Field DataType = fields.Int("dataType", "类型");
    /// <summary>
    /// The function ignores its argument and returns None each time, so dataType has no influence
    /// on the type given for this id.
    /// </summary>
    public static readonly Field Id = fields.String("id", "id").TypeFrom(_ => FieldType.None);
}

/// <summary>The units of a team.</summary>
public static class UserTeamData
{
    public const string UI_KEY = "UserTeamData";
    public const string UI_LABEL = "组队信息";
    /// <summary>
    /// A bare key, not a Field; the list declares only the units.
    /// </summary>
    public const string Identity = "identity";

    public static readonly FieldList fields = new();
    public static readonly Field Units = fields.List("units", "部队列表", PlayerUnitMap.fields);
}

/// <summary>A unit of a team.</summary>
public static class PlayerUnitMap
{
    public const string UI_KEY = "PlayerUnitMap";
    public const string UI_LABEL = "组队部队";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    /// <summary>
    /// Selects the reference row for info, whereas id above is a separate text.
    /// </summary>
    public static readonly Field UnitId = fields.Int("unitId", "UnitId");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Health = fields.Int("health", "当前血量");
    public static readonly Field AllHealth = fields.Int("allHealth", "血量");
    public static readonly Field Index = fields.Int("index", "上场序号");
    public static readonly Field Level = fields.Int("level", "等级");
    /// <summary>
    /// The row comes from the UnitData table under the unit's unitId: unitId 7 asks for row 7.
    /// UnitId is passed by value during initialization, so moving it below this line would pass
    /// null.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "信息", UnitData.fields).Row(UnitData.type, UnitId);
}

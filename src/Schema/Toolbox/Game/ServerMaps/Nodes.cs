/*
 * Describes the cells of the shared map and the kinds of node that stand on them. The node classes
 * nest MapProp for side, place and state, and some add NodeProp or IdProp for ownership. MapNode
 * and BuildNode also compute entries from others in the same record: a cell's id comes from its
 * coordinates, and a building's row from the key in its map properties. Lambdas read the static
 * entries later, when they run, but an entry passed directly must already be initialized above.
 */
namespace project.game.define;

using Kiv;

/// <summary>A cell of the shared map.</summary>
public static class MapNode
{
    public const string UI_KEY = "MapNode";
    public const string UI_LABEL = "地图点";

    public static readonly FieldList fields = new();
    public static readonly Field X = fields.Int("x", "x");
    public static readonly Field Y = fields.Int("y", "y");
    public static readonly Field DataType = fields.Byte("dataType", "类型");
    /// <summary>
    /// The schema function ignores its argument and returns an empty list, so the value of dataType
    /// does not choose a shape here.
    /// </summary>
    public static readonly Field DataInfo = fields.Struct("dataInfo", "信息").SchemaFrom(_ => []);
    /// <summary>
    /// Joins the coordinates with a comma and no space: x 3 and y 5 give "3,5". Code that looks a
    /// cell up by this text must build it in the same form.
    /// </summary>
    public static readonly Field Position = fields
        .String("position", "坐标")
        .Computed(record => $"{record[X].Text},{record[Y].Text}");
    /// <summary>
    /// Computed as an empty text whatever the record holds, as is typeKey below.
    /// </summary>
    public static readonly Field Text = fields.String("text", "文本").Computed(_ => "");
    public static readonly Field TypeKey = fields.String("typeKey", "类型字符").Computed(_ => "");
    /// <summary>
    /// Copies the computed position, so the id of a cell is also "3,5" and changes with its
    /// coordinates. Two records with the same x and y therefore get the same id.
    /// </summary>
    public static readonly Field ID = fields.String("id", "ID").Computed(record => record[Position]);
    public static readonly Field Show = fields.Boolean("show", "显示").Ignore();
}

/// <summary>A point where units are deployed.</summary>
public static class PutNode
{
    public const string UI_KEY = "MapNodePut";
    public const string UI_LABEL = "地图部署点";

    public static readonly FieldList fields = new();
    public static readonly Field mapProp = fields.Struct("mapProp", "地图属性", MapProp.fields);
    public static readonly Field Range = fields.Int("range", "范围");
    /// <summary>
    /// Declared as an entry of the record itself, whereas BuildNode derives its end time from the
    /// nested state.
    /// </summary>
    public static readonly Field EndTime = fields.Timestamp("endTime", "结束时间");
}

/// <summary>A building on the shared map.</summary>
public static class BuildNode
{
    public const string UI_KEY = "MapNodeBuild";
    public const string UI_LABEL = "建筑节点";

    public static readonly FieldList fields = new();
    public static readonly Field nodeProp = fields.Struct("nodeProp", "节点属性", NodeProp.fields).Ignore();
    public static readonly Field mapProp = fields.Struct("mapProp", "地图属性", MapProp.fields);
    /// <summary>
    /// Follows mapProp, then doSustain, then time, so a building's end time is that of its current
    /// state. A change to any of these three entries affects it.
    /// </summary>
    public static readonly Field EndTime = fields
        .Timestamp("endTime", "结束时间")
        .Computed(record => record[mapProp][MapProp.DoSustain][SustainSingle.Time]);
    /// <summary>
    /// Lifts the key out of mapProp to the top level, because the row lookup below takes an entry
    /// of this record.
    /// </summary>
    public static readonly Field buildKey = fields
        .String("buildKey", "建筑key")
        .Computed(record => record[mapProp][MapProp.Key]);
    /// <summary>
    /// Last step of the chain from mapProp.key through buildKey to a row of the BuildData table. It
    /// must stay below buildKey, which is passed as a value during initialization and would
    /// otherwise still be null.
    /// </summary>
    public static readonly Field buildInfo = fields
        .Struct("buildInfo", "建筑信息", BuildData.fields)
        .Row(BuildData.type, buildKey);
}

/// <summary>An area that acts for a time.</summary>
public static class AreaNode
{
    public const string UI_KEY = "MapNodeArea";
    public const string UI_LABEL = "区域节点";

    public static readonly FieldList fields = new();
    public static readonly Field idProp = fields.Struct("idProp", "节点属性", IdProp.fields).Ignore();
    public static readonly Field mapProp = fields.Struct("mapProp", "地图属性", MapProp.fields);
    public static readonly Field StartTime = fields.Timestamp("startTime", "开始时间");
    public static readonly Field EndTime = fields.Timestamp("endTime", "结束时间");
    public static readonly Field Logic = fields.Int("logic", "逻辑模式");
    /// <summary>
    /// A plain number, unlike the start and end times, which are timestamps.
    /// </summary>
    public static readonly Field IntervalTime = fields.Int("intervalTime", "间隔时间");
}

/// <summary>A stronghold on the shared map.</summary>
public static class RegionNode
{
    public const string UI_KEY = "MapNodeRegion";
    public const string UI_LABEL = "Region节点";

    public static readonly FieldList fields = new();
    public static readonly Field mapProp = fields.Struct("mapProp", "地图属性", MapProp.fields);
    /// <summary>
    /// This key and the next three begin with a capital, while the later ones do not. Keep each
    /// spelling as it is, since the key and not the member name identifies the entry.
    /// </summary>
    public static readonly Field DispatchTime = fields.Timestamp("DispatchTime", "调度时间");
    public static readonly Field DispatchTarget = fields.Vector2("DispatchTarget", "调度目标");
    public static readonly Field ManualTarget = fields.Vector2("ManualTarget", "手动目标");
    public static readonly Field RefreshDefend = fields.Timestamp("RefreshDefend", "刷新时间");
    /// <summary>
    /// A position of its own, separate from the one in mapProp.
    /// </summary>
    public static readonly Field BuildPosition = fields.Vector2("buildPosition", "坐标");
    public static readonly Field Battle = fields.Int("battle", "战役状态");
    public static readonly Field BattleStartIdentity = fields.Int("battleStartIdentity", "开启战役方");
}

/// <summary>A unit on the shared map.</summary>
public static class UnitNode
{
    public const string UI_KEY = "UnitNode";
    public const string UI_LABEL = "单位节点";
    /// <summary>
    /// These four are bare keys and not Fields: the list below declares only idProp and mapProp.
    /// </summary>
    public const string MoveProp = "moveProp";
    public const string AbilityProp = "abilityProp";
    public const string BattleProp = "battleProp";
    public const string SyncProp = "syncProp";

    public static readonly FieldList fields = new();
    public static readonly Field idProp = fields.Struct("idProp", "节点属性", IdProp.fields).Ignore();
    public static readonly Field mapProp = fields.Struct("mapProp", "地图属性", MapProp.fields);
}

/// <summary>A legion on the shared map.</summary>
public static class LegionNode
{
    public const string UI_KEY = "MapNodeLegion";
    public const string UI_LABEL = "军团节点";

    public static readonly FieldList fields = new();
    /// <summary>
    /// Declared without Ignore, in contrast to the idProp of AreaNode and UnitNode.
    /// </summary>
    public static readonly Field idProp = fields.Struct("idProp", "id属性", IdProp.fields);
    public static readonly Field mapProp = fields.Struct("mapProp", "地图属性", MapProp.fields);
}

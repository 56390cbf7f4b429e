/*
 * Describes what the HUD shows for a building, a troop and the machine that a workshop builds.
 * Values stored in the record, such as Health, are joined by table rows found through Key or Tool
 * and by values worked out from these, such as Level and HealthScale. A building has a MachineInfo
 * structure in Extend just when HasMachine finds its table row in the machine family. Ok reads
 * Extend and Tip together, while Level hands the row in Info to UpgradeLevel. The rows follow Key,
 * so a record needs its Key before they mean anything.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>A building as the HUD shows it.</summary>
public static class BuildInfoSimple
{
    /// <summary>
    /// The words stand in another order than in the class name, so a search for one does not find
    /// the other.
    /// </summary>
    public const string UI_KEY = "BuildSimpleInfo";
    public const string UI_LABEL = "建筑简要信息";
    /// <summary>
    /// Used in a constant pattern in UpgradeLevel, so it must remain a const.
    /// </summary>
    private const string MachineFamily = "machine";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Key = fields.String("key", "KEY");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Mark = fields.String("mark", "标记");
    public static readonly Field Health = fields.Int("health", "兵力");
    public static readonly Field AllHealth = fields.Int("allHealth", "兵力上限");
    public static readonly Field Tool = fields.Int("tool", "道具");
    public static readonly Field Strengthen = fields.Int("strengthen", "强化");
    public static readonly Field Show = fields.Boolean("show", "显示");

    /// <summary>Why the building's machine cannot reach the chosen target; empty when it can.</summary>
    public static readonly Field Tip = fields.String("tip", "提示");
    public static readonly Field FixedLevel = fields.Boolean("fixedLevel", "固定等级");
    /// <summary>
    /// The condition and the schema ask the same question through HasMachine. Change both together,
    /// or the field could be present without a schema.
    /// </summary>
    public static readonly Field Extend = fields
        .Struct("extend", "扩展")
        .When(HasMachine)
        .SchemaFrom(building => HasMachine(building) ? MachineInfo.fields : null);

    /// <summary>Infinite or NaN when there is no limit: clamp it before drawing a bar.</summary>
    public static readonly Field HealthScale = fields
        .Float("healthScale", "兵力比例")
        .Computed(record => record[Health].Number / record[AllHealth].Number);
    public static readonly Field Info = fields
        .Struct("buildInfo", "建筑信息", BuildKeyData.fields)
        .Row(BuildKeyData.type, Key);
    public static readonly Field ToolInfo = fields
        .Struct("toolInfo", "道具信息", ToolData.fields)
        .Row(ToolData.type, Tool);
    public static readonly Field Handle = fields.List("handle", "操作").Ignore();
    public static readonly Field Select = fields.Boolean("select", "选中").Ignore();
    /// <summary>
    /// Taken from the table row in Info and not from the record's own numbers, so it follows Key.
    /// </summary>
    public static readonly Field Level = fields.Int("level", "等级").Computed(record => UpgradeLevel(record[Info]));
    /// <summary>
    /// A building without a machine is always Ok, whatever Tip says; with one, any text in Tip
    /// makes this false.
    /// </summary>
    public static readonly Field Ok = fields
        .Boolean("ok", "Ok")
        .Computed(record => !record[Extend].Exists || record[Tip].Text == "");

    /// <summary>
    /// Looks up the building's row by Key itself instead of reading Info, so the test for Extend
    /// does not depend on that field.
    /// </summary>
    private static bool HasMachine(Json building) =>
        Define.GetRefererData(BuildKeyData.type, building[Key].Text)[BuildInfo.ParentKey].Text == MachineFamily;

    /// <summary>0 for the first building of a family, for families without levels and for an unknown building.</summary>
    private static int UpgradeLevel(Json row)
    {
        var family = row[BuildInfo.ParentKey].Text;
        // The first building of a family names itself as its parent. For example, a row with Key
        // "a" and ParentKey "a" gives 0, while Key "b" with ParentKey "a" and ParentLevel 2 gives
        // 2. The three named families give 0 even when ParentLevel is set.
        var hasNoLevel = family == row[BuildInfo.Key].Text || family is MachineFamily or "jt" or "gate";
        return hasNoLevel ? 0 : row[BuildInfo.ParentLevel].Int;
    }
}

/// <summary>A troop as the HUD shows it.</summary>
public static class UnitInfoSimple
{
    public const string UI_KEY = "UnitInfoSimple";
    public const string UI_LABEL = "部队简要信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Key = fields.String("key", "KEY");
    public static readonly Field Health = fields.Int("health", "兵力");
    public static readonly Field AllHealth = fields.Int("allHealth", "兵力上限");
    public static readonly Field Status = fields.String("status", "状态");
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field StartTime = fields.Float("startTime", "开始时间");
    public static readonly Field DurationTime = fields.Float("durationTime", "持续时间");
    /// <summary>
    /// A start of 0 means that nothing is running, so the end is 0 too, even if a duration is set.
    /// A start of 1000 with a duration of 500 gives 1500.
    /// </summary>
    public static readonly Field EndTime = fields
        .Float("endTime", "结束时间")
        .Computed(record => record[StartTime].Int == 0 ? 0 : record[StartTime].Int + record[DurationTime].Int);

    /// <summary>Infinite or NaN when there is no limit: clamp it before drawing a bar.</summary>
    public static readonly Field HealthScale = fields
        .Float("healthScale", "兵力比例")
        .Computed(record => record[Health].Number / record[AllHealth].Number);
    public static readonly Field UnitInfo = fields
        .Struct("unitInfo", "部队信息", UnitKeyData.fields)
        .Row(UnitKeyData.type, Key);
    public static readonly Field Handle = fields.List("handle", "操作").Ignore();
}

/// <summary>The machine that a workshop builds.</summary>
public static class MachineInfo
{
    public const string UI_KEY = "MachineInfo";
    public const string UI_LABEL = "器械结构";

    public static readonly FieldList fields = new();
    public static readonly Field AutoType = fields.String("autoType", "自动类型");
    public static readonly Field Deploy = fields.Boolean("deploy", "deploy");
    public static readonly Field Distance = fields.Int("distance", "距离");
    public static readonly Field Start = fields.Int("start", "start");
    public static readonly Field Count = fields.Int("count", "count");
    /// <summary>
    /// Start 4 and Count 3 give 7; with a Count of 0, End equals Start.
    /// </summary>
    public static readonly Field End = fields
        .Int("end", "end")
        .Computed(record => record[Start].Int + record[Count].Int);
}

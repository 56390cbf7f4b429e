/*
 * Describes a single unit with its equipment, props, talents, numbers and state, and computes
 * whether it can be repaired, trained or made ready. Parsing has an effect beyond the record:
 * three maps are published as relation data, which talents and other schemas then read, so the
 * unit parsed last determines their values. The short equipment and prop lists are padded, and an
 * idle unit with a place in the line-up is marked as preparing. The permission flags build on that
 * status, and the Ok flags add the test of the costs.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>One of the player's units in full. Parsing it makes its talents and numbers the relation data.</summary>
public static class UserUnitDetailInfo
{
    public const string UI_KEY = "UnitDetailInfo";
    public const string UI_LABEL = "部队详细信息";

    /// <summary>
    /// Smallest lengths of the padded lists. A longer list is kept whole.
    /// </summary>
    private const int EquipSlots = 5;
    private const int PropSlots = 2;

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field UnitId = fields.Int("unitId", "部队ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Index = fields.Int("index", "上场序号");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Title = fields.String("title", "称号");
    public static readonly Field EquipList = fields
        .List("equipList", "装备列表", EquipInUserInfo.fields)
        .Fix(slots => FillSlots(slots, EquipSlots));
    public static readonly Field PropList = fields
        .List("propList", "道具列表", PropInUserInfo.fields)
        .Fix(slots => FillSlots(slots, PropSlots));
    /// <summary>
    /// Replaces the talent levels that PowerInfo.Level looks up, so parse the unit before its
    /// talents.
    /// </summary>
    public static readonly Field PowerMap = fields.Map("powerMap", "天赋字典", Field.Int).Publish(RelationData.POWER);
    public static readonly Field Data = fields.Map("data", "数据字典", Field.Int).Publish(RelationData.UNIT);
    /// <summary>
    /// Unlike Data, not published, so relation lookups do not see the original numbers.
    /// </summary>
    public static readonly Field DataOriginal = fields.Map("dataOriginal", "原始数据字典", Field.Int);
    public static readonly Field Total = fields.Map("total", "统计", Field.Int).Publish(RelationData.TOTAL);
    public static readonly Field Status = fields.Struct("status", "状态", Sustain.fields).After(MarkPreparing);
    public static readonly Field Group = fields.Int("group", "编组");
    public static readonly Field Ai = fields.Struct("ai", "Ai模式", UnitAi.fields);
    public static readonly Field Repair = fields.Struct("repair", "修理", ChangeStatus.fields);
    public static readonly Field Train = fields.Struct("train", "训练", ChangeStatus.fields);
    /// <summary>
    /// Needs an idle unit and a repair that yields something: with a repair value of 0 there is
    /// nothing to restore.
    /// </summary>
    public static readonly Field AllowRepair = fields
        .Boolean("allowRepair", "允许修理")
        .Computed(record => IsIdle(record) && record[Repair][ChangeStatus.Value].Int != 0);
    /// <summary>
    /// Adds the cost to AllowRepair. Allowed but not Ok means that the player cannot pay.
    /// </summary>
    public static readonly Field OkRepair = fields
        .Boolean("okRepair", "可以修理")
        .Computed(record => record[AllowRepair].Flag && CanPay(record[Repair]));
    public static readonly Field AllowTrain = fields
        .Boolean("allowTrain", "允许训练")
        .Computed(record => IsIdle(record));
    public static readonly Field OkTrain = fields
        .Boolean("okTrain", "可以训练")
        .Computed(record => record[AllowTrain].Flag && CanPay(record[Train]));
    /// <summary>
    /// A negative index means that the unit has no place yet. One with index 0 or more would be
    /// preparing already.
    /// </summary>
    public static readonly Field AllowReady = fields
        .Boolean("allowReady", "允许准备")
        .Computed(record => IsIdle(record) && record[Index].Int < 0);
    public static readonly Field Info = fields.Struct("info", "信息", UnitData.fields).Row(UnitData.type, UnitId);
    public static readonly Field PowerInfo = fields
        .Map("powerInfo", "天赋信息", PowerData.fields)
        .Row(PowerData.type, UnitId)
        .Refreshed();
    /// <summary>
    /// Uses a fixed key instead of a field of the unit, so units share the same row.
    /// </summary>
    public static readonly Field XPInfo = fields
        .Struct("xpInfo", "xp信息", ConfigData.XPFields)
        .FixedRow(ConfigData.type, ConfigData.unitXPKey);

    /// <summary>
    /// Negative types count as idle here, while Sustain.ReplaceIdle replaces exactly 0.
    /// </summary>
    private static bool IsIdle(Json unit) => unit[Status][Sustain.Type].Int <= Sustain.Idle;

    /// <summary>
    /// Looks at the first cost alone; further entries do not influence the result.
    /// </summary>
    private static bool CanPay(Json change) => change[ChangeStatus.Consume][0][DataRelationInfo.Ok].Flag;

    private static void MarkPreparing(Json unit, Json status)
    {
        // Index 0 is a valid place. An idle unit at index 0 becomes type 5, which IsIdle then
        // rejects, so it can be neither repaired nor trained.
        if (unit[Index].Int >= 0)
            Sustain.ReplaceIdle(status, Sustain.Preparing);
    }

    /// <summary>A list that is too short gets an empty record in each free slot.</summary>
    private static Json FillSlots(Json slots, int count)
    {
        // A list that is long enough is returned as it is, including any gaps in it.
        if (slots.Count >= count)
            return slots;

        // Anything that is not a list, such as a missing value, starts as an empty one. An
        // existing list is filled in place.
        var filled = slots.IsList ? slots : Json.List();
        // Two pieces of equipment with five slots keep their positions and are followed by three
        // empty records, so readers can address each slot. A gap between entries is filled too.
        for (var slot = 0; slot < count; slot++)
            filled[slot] = filled[slot].Exists ? filled[slot] : Json.Object();

        return filled;
    }
}

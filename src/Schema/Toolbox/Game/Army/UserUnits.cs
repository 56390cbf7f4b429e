/*
 * Describes the player's units in their shorter forms: as list entries, as fighters and as
 * occupants of garage places. A list entry corrects its status after parsing, so that an idle unit
 * without health appears as broken. Garage places embed the list entry and get the same correction
 * through it, whereas a fighter keeps the status it was sent with. In each form the static data of
 * the unit is joined in by its unit id.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>An entry of the player's list of units.</summary>
public static class UserUnitInfo
{
    public const string UI_KEY = "UserUnitInfo";
    public const string UI_LABEL = "部队信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field UnitId = fields.Int("unitId", "UnitId");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Health = fields.Int("health", "当前血量");
    public static readonly Field AllHealth = fields.Int("allHealth", "血量");
    public static readonly Field Index = fields.Int("index", "上场序号");
    public static readonly Field Level = fields.Int("level", "等级");
    /// <summary>
    /// MarkBroken runs once the status is parsed and reads the unit's health, which must be in the
    /// record by then.
    /// </summary>
    public static readonly Field Status = fields.Struct("status", "状态", Sustain.fields).After(MarkBroken);
    public static readonly Field Group = fields.Int("group", "编组");
    public static readonly Field Ai = fields.Struct("ai", "Ai模式", UnitAi.fields);
    public static readonly Field Action = fields.Int("action", "行动力");
    /// <summary>
    /// This and the two flags below have defaults, so a fresh entry is unselected, selectable and
    /// numbered 0.
    /// </summary>
    public static readonly Field ShowIndex = fields.Int("showIndex", "显示序号").Default(0);
    public static readonly Field Select = fields.Boolean("select", "选中").Default(false);
    public static readonly Field Disabled = fields.Boolean("disabled", "禁选").Default(false);
    /// <summary>
    /// Joined by UnitId, the kind of unit, and not by Id, which names this particular one. UnitId
    /// must be declared above, since its value is passed on while this initialiser runs.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "信息", UnitData.fields).Row(UnitData.type, UnitId);

    private static void MarkBroken(Json unit, Json status)
    {
        // Health of 0 with status 0 becomes 99 and gets the text for awaiting repair. With status
        // 4, repair under way, nothing changes.
        if (unit[Health].Int <= 0)
            Sustain.ReplaceIdle(status, Sustain.Broken);
    }
}

/// <summary>A unit as it goes into a fight.</summary>
public static class UserFightUnitInfo
{
    /// <summary>
    /// Differs from the class name, so a search for the class will not find uses of the key.
    /// </summary>
    public const string UI_KEY = "UserCurrentUnitInfo";
    public const string UI_LABEL = "作战部队信息";
    public const string Handle = "handle";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field UnitId = fields.Int("unitId", "部队ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Health = fields.Int("health", "当前血量");
    public static readonly Field AllHealth = fields.Int("allHealth", "血量");
    /// <summary>
    /// Turns the zero-based place into one that starts at 1: 0 becomes 1, and -1, no place, becomes
    /// 0. Do not compare it directly with the index of UserUnitInfo or UserUnitDetailInfo, which
    /// stays as sent.
    /// </summary>
    public static readonly Field Index = fields.Int("index", "上场序号").Fix(index => index.Int + 1);
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Title = fields.String("title", "称号");
    /// <summary>
    /// Not padded, unlike the list in UserUnitDetailInfo, so it can be shorter than the number of
    /// slots.
    /// </summary>
    public static readonly Field PropList = fields.List("propList", "道具列表", PropInUserInfo.fields);
    public static readonly Field Group = fields.Int("group", "编组");
    public static readonly Field Ai = fields.Struct("ai", "Ai模式", UnitAi.fields);
    /// <summary>
    /// Has no follow-up step, so an idle fighter stays idle whatever its health or index.
    /// </summary>
    public static readonly Field Status = fields.Struct("status", "状态", Sustain.fields);
    public static readonly Field Info = fields.Struct("info", "信息", UnitData.fields).Row(UnitData.type, UnitId);
    public static readonly Field BuffList = fields.List("buffList", "buff列表").Ignore();
}

/// <summary>How a unit fights on its own.</summary>
public static class UnitAi
{
    public const string UI_KEY = "UnitAi";
    public const string UI_LABEL = "部队Ai设置";

    /// <summary>
    /// Shared by the list entry, the fighter and the unit detail, so a field added here appears in
    /// all three.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field TargetSelect = fields.Int("targetSelect", "目标选择");
    public static readonly Field PrioritySelect = fields.Int("prioritySelect", "优先级选择");
    public static readonly Field BehaviorAuto = fields.Boolean("behaviorAuto", "自动技能");
}

/// <summary>A place in the garage of ready units.</summary>
public static class GarageReadyInfo
{
    public const string UI_KEY = "GarageReadyInfo";
    public const string UI_LABEL = "车库Ready信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Key = fields.String("key", "KEY");
    public static readonly Field Open = fields.Boolean("open", "打开");
    public static readonly Field Ready = fields.Boolean("ready", "准备");
    public static readonly Field Lock = fields.Boolean("lock", "锁定");
    public static readonly Field Fight = fields.Boolean("fight", "战斗");
    public static readonly Field Clear = fields.Boolean("clear", "清除");
    /// <summary>
    /// Parsed with the full list entry schema, including its defaults and the marking of broken
    /// units.
    /// </summary>
    public static readonly Field Unit = fields.Struct("unit", "单位", UserUnitInfo.fields);
}

/// <summary>A place in a team's garage.</summary>
public static class GarageTeamInfo
{
    public const string UI_KEY = "GarageTeamInfo";
    public const string UI_LABEL = "车库Team信息";

    /// <summary>
    /// Has no lock or fight flag, unlike GarageReadyInfo, so code that handles both kinds of place
    /// cannot count on those.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Key = fields.String("key", "KEY");
    public static readonly Field Open = fields.Boolean("open", "打开");
    public static readonly Field Ready = fields.Boolean("ready", "准备");
    public static readonly Field Clear = fields.Boolean("clear", "清除");
    public static readonly Field Unit = fields.Struct("unit", "单位", UserUnitInfo.fields);
}

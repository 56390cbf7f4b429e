/*
 * Describes a unit's talents and their levels, and computes what the player can do with a talent
 * at its current level. The level is not part of the talent's own record: it comes from the
 * relation data that parsing a unit detail publishes, so a unit detail has to be parsed first.
 * From that level Research picks the matching entry of the level list, and the flags, texts and
 * status codes follow from that entry. A talent parsed after another unit's detail therefore shows
 * that other unit's level.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A talent of a unit, at the level of the unit detail that was parsed last.</summary>
public static class PowerInfo
{
    public const string UI_KEY = "PowerInfo";
    public const string UI_LABEL = "天赋信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "标题");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field UnitId = fields.Int("unitId", "部队id");
    public static readonly Field Levels = fields.List("levels", "等级", PowerLevelInfo.fields);
    public static readonly Field Show = fields.Boolean("show", "显示");
    /// <summary>
    /// Looked up under RelationData.POWER by the talent's id. UserUnitDetailInfo.PowerMap publishes
    /// those numbers, keyed by talent.
    /// </summary>
    public static readonly Field Level = fields.Int("level", "当前等级").Relation(RelationData.POWER, Id);
    /// <summary>
    /// The entry whose level equals Level, or a null record with a warning that starts with "Power"
    /// when there is none. Conform, Satisfy, Update and Type depend on it through Research, which
    /// finds it by the key "levelInfo".
    /// </summary>
    public static readonly Field LevelInfo = fields
        .Struct("levelInfo", "当前信息", PowerLevelInfo.fields)
        .Computed(record => Research.CurrentLevel(record, "Power"));
    public static readonly Field Open = fields.Boolean("open", "开启").Computed(Research.IsOpen);
    public static readonly Field Max = fields.Int("max", "Max").Computed(Research.TopLevel);
    public static readonly Field IsMax = fields.Boolean("isMax", "是否Max").Computed(Research.IsMax);
    public static readonly Field Conform = fields.Boolean("conform", "符合条件").Computed(Research.Conforms);
    public static readonly Field Satisfy = fields.Boolean("satisfy", "满足条件").Computed(Research.IsSatisfied);
    /// <summary>
    /// Judges the entry of the current level and not the talent. Null is also the result when
    /// something is unmet but has no text, so null does not prove that the talent can be upgraded;
    /// read Satisfy for that.
    /// </summary>
    public static readonly Field Error = fields
        .Boolean("error", "错误")
        .Computed(record => Prerequisites.Error(record[LevelInfo], withoutText: null));
    public static readonly Field Data = fields.String("data", "数据").Computed(Research.LevelText);
    public static readonly Field Update = fields.String("update", "升级").Computed(Research.CanUpgrade);
    /// <summary>
    /// A number from 0 to 3: locked, conditions met but not payable, upgradable, complete.
    /// </summary>
    public static readonly Field Type = fields.Int("type", "数据类型").Computed(Research.Status);
}

/// <summary>One level of a talent, with what the step to the next needs.</summary>
public static class PowerLevelInfo
{
    public const string UI_KEY = "PowerLevelInfo";
    public const string UI_LABEL = "天赋等级信息";

    public static readonly FieldList fields = new();
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    /// <summary>
    /// Belongs to the step up from this level, so the entry of level 2 holds what level 3 needs.
    /// </summary>
    public static readonly Field Require = fields.List("require", "升级条件", CompareDataRelationReachInfo.fields);
    public static readonly Field Consume = fields.List("consume", "升级消耗", DataRelationReachInfo.fields);
    public static readonly Field EffectText = fields.List("effect_text", "升级效果", ShowAttrTextInfo.fields);
    public static readonly Field Effect = fields.None("effect", "效果");
}

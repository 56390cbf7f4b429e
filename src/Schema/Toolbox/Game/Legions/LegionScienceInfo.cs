/*
 * Describes one science of a legion: its texts, its list of levels and the state derived from
 * them. The current level is not part of the science's own data but is looked up by Id in the
 * relation data that a parsed legion publishes. Research then turns the record into the current
 * level's row, the flags and the texts, so a legion has to be parsed before these values mean
 * anything.
 */
namespace project.game.define;

using Kiv;

/// <summary>A science at the level of the legion that was parsed last.</summary>
public static class LegionScienceInfo
{
    public const string UI_KEY = "LegionScienceInfo";
    public const string UI_LABEL = "军团科技树信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field Levels = fields.List("levels", "等级", ScienceLevelInfo.fields);
    /// <summary>
    /// Id is passed here as a value, not inside a lambda, so it must be declared above this field.
    /// If the published sciences hold 3 under the key 7, the science with id 7 is at level 3.
    /// </summary>
    public static readonly Field Level = fields.Int("level", "当前等级").Relation(RelationData.LEGION_SCIENCES, Id);
    public static readonly Field LevelInfo = fields
        .Struct("levelInfo", "当前等级信息", ScienceLevelInfo.fields)
        .Computed(record => Research.CurrentLevel(record, "Science"));
    public static readonly Field Open = fields.Boolean("open", "开启").Computed(Research.IsOpen);
    public static readonly Field Max = fields.Int("max", "Max").Computed(Research.TopLevel);
    public static readonly Field IsMax = fields.Boolean("isMax", "是否Max").Computed(Research.IsMax);
    public static readonly Field Confirm = fields.Boolean("conform", "符合条件").Computed(Research.Conforms);
    public static readonly Field Satisfy = fields.Boolean("satisfy", "满足条件").Computed(Research.IsSatisfied);
    /// <summary>
    /// Judges the row in LevelInfo, not the whole science, so the answer follows the current level.
    /// </summary>
    public static readonly Field Error = fields
        .Boolean("error", "错误")
        .Computed(record => Prerequisites.Error(record[LevelInfo], withoutText: ""));
    public static readonly Field Data = fields.String("data", "数据").Computed(Research.LevelText);
    public static readonly Field Update = fields.String("update", "升级").Computed(Research.CanUpgrade);
    public static readonly Field State = fields.Int("state", "开启状态").Computed(Research.State);
    public static readonly Field Status = fields.Int("status", "条件状态").Computed(Research.Status);
}

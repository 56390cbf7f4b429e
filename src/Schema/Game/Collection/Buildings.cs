/*
 * Describes the rows of the building table, with the levels of each building and the modes in
 * which it can be built. A BuildInfo row holds a list of BuildLevelInfo and a list of BuildMode.
 * Some fields are derived from the stored ones: PowerList from StrengthenList, PowerKey from Key,
 * Info from the first level and, within a level, Attr from its effects. The lambdas read other
 * fields by record, so a changed source field changes the meaning of what is derived from it.
 * BuildInfoSimple reads ParentKey and ParentLevel from these rows to choose a machine structure
 * and a level.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A row of the building table.</summary>
public static class BuildInfo
{
    public const string UI_KEY = "BuildInfo";
    public const string UI_LABEL = "建筑结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Type = fields.Byte("type", "类型");
    public static readonly Field Range = fields.Int("range", "同步范围");
    public static readonly Field TargetMode = fields.Int("targetMode", "目标模式");
    public static readonly Field FixRange = fields.Int("fixRange", "范围");
    public static readonly Field CanDestroy = fields.Boolean("canDestroy", "可销毁");
    /// <summary>
    /// Order matters: Info takes the entry at index 0, so the first level has to stay in front.
    /// </summary>
    public static readonly Field Levels = fields.List("levels", "等级", BuildLevelInfo.fields);
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field DefineKeys = fields.List("defineKeys", "同步值", Field.String);
    public static readonly Field LogicRange = fields.Int("logicRange", "逻辑范围");
    public static readonly Field Modes = fields.List("modes", "建照模式", BuildMode.fields);
    public static readonly Field BuildingType = fields.Byte("buildingType", "建照类型");
    public static readonly Field NoticeKeys = fields.List("noticeKeys", "同步值", Field.String);
    /// <summary>
    /// BuildInfoSimple compares this with the row's own Key and with fixed family names. Renaming a
    /// family in the table therefore also needs a change in that code.
    /// </summary>
    public static readonly Field ParentKey = fields.String("parentKey", "父级Key");
    /// <summary>
    /// Shown as the building's level in the HUD, except for the rows that UpgradeLevel sets to 0.
    /// </summary>
    public static readonly Field ParentLevel = fields.Int("parentLevel", "父级Level");
    /// <summary>
    /// OrEmpty is applied to the stored list before others use it; PowerList builds on the result.
    /// </summary>
    public static readonly Field StrengthenList = fields
        .List("strengthenList", "强化列表", SortListInfo.fields)
        .Fix(SortListInfo.OrEmpty);
    public static readonly Field DefaultStrengthen = fields.Int("defaultStrengthen", "默认强化");

    /// <summary>The ids of the strengthen rows that the building can take.</summary>
    public static readonly Field PowerList = fields
        .List("powerList", "能力列表", SortListInfo.fields)
        .Computed(record => SortListInfo.IdsOf(record[StrengthenList]));
    /// <summary>
    /// A naming rule and not a stored value: Key "tower" gives "towerPower". Whatever is filed
    /// under that name must be renamed together with Key.
    /// </summary>
    public static readonly Field PowerKey = fields
        .String("powerKey", "PowerKey")
        .Computed(record => record[Key].Text + "Power");

    /// <summary>The first level, a <see cref="BuildLevelInfo"/> in spite of the declared schema.</summary>
    public static readonly Field Info = fields
        .Struct("info", "信息", UnitLevelInfo.fields)
        .Computed(record => record[Levels][0]);
}

/// <summary>One level of a building.</summary>
public static class BuildLevelInfo
{
    public const string UI_KEY = "BuildLevelInfo";
    public const string UI_LABEL = "建筑等级信息";

    public static readonly FieldList fields = new();
    public static readonly Field Show = fields.List("show", "初始化show", Field.Int);
    public static readonly Field CanDefense = fields.Int("canDefense", "是否防御");
    public static readonly Field DefendRange = fields.Int("defendRange", "驻守范围");
    public static readonly Field RecoverTime = fields.Int("recoverTime", "恢复时间");
    public static readonly Field BuildTime = fields.Int("buildTime", "建造时间");
    public static readonly Field RemoveTime = fields.Int("removeTime", "拆除时间");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field Require = fields.List("require", "升级条件", CompareDataRelationTextInfo.fields);
    public static readonly Field Consume = fields.List("consume", "升级消耗", DataRelationReachInfo.fields);
    public static readonly Field Other = fields.String("other", "其他");
    public static readonly Field DefineDefault = fields.List("defineDefault", "同步默认值", Field.Int);
    public static readonly Field NoticeDefault = fields.List("noticeDefault", "通知默认值", Field.Int);
    public static readonly Field Effect = fields.List("effect", "效果", EffectInfo.fields);
    /// <summary>
    /// Built from this level's own Effect list, so the attributes of two levels are compared by
    /// reading Attr on each; nothing is added up across levels here.
    /// </summary>
    public static readonly Field Attr = fields
        .Map("attr", "属性")
        .Computed(record => EffectInfo.AttributesOf(record[Effect]));
}

/// <summary>A way in which a building can be built.</summary>
public static class BuildMode
{
    public const string UI_KEY = "BuildMode";
    public const string UI_LABEL = "建筑模式信息";

    public static readonly FieldList fields = new();
    public static readonly Field Mode = fields.Byte("mode", "模式");
    public static readonly Field Type = fields.Int("type", "类型");
}

/*
 * Declares a unit row and the entries of its level list. A hero row embeds a unit through
 * HeroInfo.UnitInfo, and UserHeroInfo.Attr follows that path to the attributes of one level. Those
 * attributes are no plain column: they are computed from the level's own effects, so a change to
 * the effects reaches the hero only after the level and then the hero are computed again.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A row of the unit table.</summary>
public static class UnitInfo
{
    public const string UI_KEY = "UnitInfo";
    public const string UI_LABEL = "部队结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Category = fields.Int("category", "分类");
    public static readonly Field Type = fields.Byte("type", "类型");
    public static readonly Field Range = fields.Int("range", "同步层级");
    public static readonly Field Mode = fields.Int("mode", "模式");
    public static readonly Field CanDestroy = fields.Boolean("canDestroy", "可被摧毁");
    public static readonly Field CanAi = fields.Boolean("canAi", "可Ai");
    /// <summary>
    /// UserHeroInfo.Attr uses the hero's level itself as the index, without subtracting one: level
    /// 3 reads the entry at index 3, the fourth in the list. The order of the entries therefore
    /// matters, and the Level number inside an entry plays no part in that choice.
    /// </summary>
    public static readonly Field Levels = fields.List("levels", "等级信息", UnitLevelInfo.fields);
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field DefineKeys = fields.List("defineKeys", "同步值", Field.String);
    public static readonly Field Healths = fields.List("healths", "分血量", Field.Int);
    public static readonly Field DimensionScore = fields.String("dimensionScor", "维度评分");
    public static readonly Field NoticeKeys = fields.List("noticeKeys", "同步值", Field.String);
}

/// <summary>One level of a unit.</summary>
public static class UnitLevelInfo
{
    public const string UI_KEY = "UnitLevelInfo";
    public const string UI_LABEL = "部队等级信息";

    /// <summary>
    /// Must stay the first initialiser, since the declarations below register themselves on it.
    /// Reading it from UnitInfo.Levels makes the runtime initialise this class first, so the level
    /// schema has its fields before the unit schema embeds it.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Show = fields.List("show", "初始化show", Field.Int);
    public static readonly Field RecoverTime = fields.Int("recoverTime", "恢复时间");
    public static readonly Field PowerPoint = fields.Int("powerPoint", "天赋点");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field Require = fields.List("require", "升级条件", CompareDataRelationTextInfo.fields);
    public static readonly Field Consume = fields.List("consume", "升级消耗", DataRelationReachInfo.fields);
    public static readonly Field EffectText = fields.List("effect_text", "佩戴效果", ShowTextInfo.fields);
    public static readonly Field DefineDefault = fields.List("defineDefault", "同步默认", Field.Int);
    public static readonly Field NoticeDefault = fields.List("noticeDefault", "同步默认值", Field.Int);
    public static readonly Field Healths = fields.List("healths", "血量", Field.Int);
    public static readonly Field CanDefense = fields.Boolean("canDefense", "能防御");
    public static readonly Field Effect = fields.List("effect", "效果", EffectInfo.fields);
    /// <summary>
    /// Derived from this entry's own Effect list, so levels do not add up here: the bonuses of
    /// level 2 do not include those of level 1 unless its list repeats them.
    /// </summary>
    public static readonly Field Attr = fields
        .Map("attr", "属性")
        .Computed(record => EffectInfo.AttributesOf(record[Effect]));
}

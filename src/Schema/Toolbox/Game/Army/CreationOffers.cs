/*
 * Describes what the legion or the player can build or raise, as schemas whose fields are partly
 * read from a record and partly computed from it. Static initialisers fill each class's field
 * list, and the computed fields then judge a record: whether its conditions and costs are met and
 * which error to show. Legion buildings and units get these answers from Prerequisites, while the
 * player's buildings look at costs alone. A legion building also reports its count and limit,
 * which come from relation data through Define and not from the offer, so those answers depend on
 * what that data holds at the moment of computing.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A building that the legion may build, within its limit for that building.</summary>
public static class CreateLegionBuildInfo
{
    /// <summary>
    /// CreateBuildInfo has the same key and label, so the key alone does not tell the two schemas
    /// apart.
    /// </summary>
    public const string UI_KEY = "CreateBuildInfo";
    public const string UI_LABEL = "创建建筑结构";

    /// <summary>
    /// Static initialisers run in textual order, so the list must stay above the fields that
    /// register themselves in it; below them it would still be null.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Type = fields.Byte("type", "类型");
    public static readonly Field Range = fields.Int("range", "同步范围");
    public static readonly Field FixRange = fields.Int("fixRange", "范围");
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field Require = fields.List("require", "创建条件", CompareDataRelationTextInfo.fields);
    public static readonly Field Consume = fields.List("consume", "创建消耗", DataRelationReachInfo.fields);
    public static readonly Field DefineKeys = fields.List("defineKeys", "同步值", Field.String);
    public static readonly Field DefineDefault = fields.List("defineDefault", "同步默认值", Field.Int);
    public static readonly Field Time = fields.Int("time", "建造时间");
    public static readonly Field TimeChange = fields.Int("timeChange", "建造时间变化");
    public static readonly Field ConsumeChange = fields.Int("ConsumeChange", "建造消耗变化");
    public static readonly Field NoticeKeys = fields.List("noticeKeys", "同步值", Field.String);
    public static readonly Field NoticeDefault = fields.List("noticeDefault", "同步默认值", Field.Int);
    /// <summary>
    /// True when both the conditions and the costs are met, so it can be false while Allow is true:
    /// the conditions hold but the player cannot pay.
    /// </summary>
    public static readonly Field Satisfy = fields
        .Boolean("satisfy", "满足条件")
        .Computed(record => Prerequisites.AreMet(record));
    /// <summary>
    /// Leaves the costs out, which separates an offer that is locked from one that is merely too
    /// expensive.
    /// </summary>
    public static readonly Field Allow = fields
        .Boolean("allow", "允许")
        .Computed(record => Prerequisites.MeetsConditions(record));
    /// <summary>
    /// The computation gives null when all is met, otherwise the first error text, or an empty text
    /// when neither list supplies one. Null and empty therefore mean different things.
    /// </summary>
    public static readonly Field Error = fields
        .Boolean("error", "错误")
        .Computed(record => Prerequisites.Error(record, withoutText: ""));
    /// <summary>
    /// Tells that a limit exists, not that it is reached. The default of -1 stands for no limit, so
    /// a recorded limit of 0 still counts as one.
    /// </summary>
    public static readonly Field IsMax = fields
        .Boolean("isMax", "有限制")
        .Computed(record => LegionCounter(record, "BuildMax", -1) >= 0);
    public static readonly Field Content = fields.String("content", "数据").Computed(CountAndLimit);

    /// <summary>
    /// Joins count and limit with a comma: 2 built of 5 gives "2,5". Both default to 0 here, so an
    /// offer without counters gives "0,0", and the limit in this text cannot show whether one is
    /// recorded; IsMax can.
    /// </summary>
    private static Json CountAndLimit(Json offer) =>
        $"{LegionCounter(offer, "BuildNumber", 0)},{LegionCounter(offer, "BuildMax", 0)}";

    /// <summary>
    /// Looks up one of the legion's counters for this building. The caller picks the default,
    /// because a missing limit must read as -1 in IsMax but as 0 in the text.
    /// </summary>
    private static int LegionCounter(Json offer, string suffix, int defaultValue)
    {
        var counters = Define.GetRefererData(RelationGroupData.type);
        var legion = Define.GetRelationData(RelationData.LEGION_DATA);
        // The counter's name is the offer's key followed by the suffix, so a key of "tower" reads
        // "towerBuildMax". Changing a key or a suffix breaks the link to the counters.
        return RelationGroupInfo.GetValue(counters, legion, offer[Key].Text + suffix, defaultValue);
    }
}

/// <summary>A building that the player may build. Only its costs are tested.</summary>
public static class CreateBuildInfo
{
    public const string UI_KEY = "CreateBuildInfo";
    public const string UI_LABEL = "创建建筑结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Type = fields.Byte("type", "类型");
    public static readonly Field Range = fields.Int("range", "同步范围");
    public static readonly Field FixRange = fields.Int("fixRange", "范围");
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field Require = fields.List("require", "创建条件", CompareDataRelationTextInfo.fields);
    public static readonly Field Consume = fields.List("consume", "创建消耗", DataRelationReachInfo.fields);
    public static readonly Field DefineKeys = fields.List("defineKeys", "同步值", Field.String);
    public static readonly Field DefineDefault = fields.List("defineDefault", "同步默认值", Field.Int);
    public static readonly Field Time = fields.Int("time", "建造时间");
    public static readonly Field TimeChange = fields.Int("timeChange", "建造时间变化");
    public static readonly Field ConsumeChange = fields.Int("ConsumeChange", "建造消耗变化");
    public static readonly Field NoticeKeys = fields.List("noticeKeys", "同步值", Field.String);
    public static readonly Field NoticeDefault = fields.List("noticeDefault", "同步默认值", Field.Int);
    /// <summary>
    /// Tests the costs and ignores Require, so an unmet condition does not make this false.
    /// </summary>
    public static readonly Field Satisfy = fields
        .Boolean("satisfy", "满足条件")
        .Computed(record => Prerequisites.CanPay(record));
    public static readonly Field Allow = fields.Boolean("allow", "允许").Computed(_ => true);
    /// <summary>
    /// Builds on Satisfy: null when the costs can be paid, otherwise the error found in the cost
    /// list, or an empty text if there is none. An unmet condition is not reported.
    /// </summary>
    public static readonly Field Error = fields
        .Boolean("error", "错误")
        .Computed(record => record[Satisfy].Flag ? null : DataRelationReachInfo.GetError(record[Consume]) ?? "");
    /// <summary>
    /// Constant, as are Allow and Content: no counter is looked up for these buildings, yet a
    /// record offers the same keys as a legion building.
    /// </summary>
    public static readonly Field IsMax = fields.Boolean("isMax", "有限制").Computed(_ => false);
    public static readonly Field Content = fields.String("content", "数据").Computed(_ => 0);
}

/// <summary>A unit that the player may raise.</summary>
public static class CreateUnitInfo
{
    public const string UI_KEY = "CreateUnitInfo";
    public const string UI_LABEL = "创建部队结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Category = fields.Int("category", "分类");
    public static readonly Field Range = fields.Int("range", "同步层级");
    public static readonly Field Mode = fields.Int("mode", "模式");
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field Require = fields.List("require", "创建条件", CompareDataRelationTextInfo.fields);
    public static readonly Field Consume = fields.List("consume", "创建消耗", DataRelationReachInfo.fields);
    public static readonly Field DefineKeys = fields.List("defineKeys", "同步值", Field.String);
    public static readonly Field DefineDefault = fields.List("defineDefault", "同步默认值", Field.Int);
    public static readonly Field NoticeKeys = fields.List("noticeKeys", "同步值", Field.String);
    public static readonly Field NoticeDefault = fields.List("noticeDefault", "同步默认值", Field.Int);
    /// <summary>
    /// The unit's data is taken from the UnitData rows by the offer's own id. Id is passed as an
    /// object while this initialiser runs, so it must be declared above.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "信息", UnitData.fields).Row(UnitData.type, Id);
    public static readonly Field Satisfy = fields
        .Boolean("satisfy", "满足条件")
        .Computed(record => Prerequisites.AreMet(record));
    /// <summary>
    /// An unmet condition is reported before an unmet cost, so a player who lacks both sees the
    /// condition first.
    /// </summary>
    public static readonly Field Error = fields
        .Boolean("error", "错误")
        .Computed(record => Prerequisites.Error(record, withoutText: ""));
    /// <summary>
    /// Starts as true, so an offer passes the filter until something sets it to false.
    /// </summary>
    public static readonly Field Filter = fields.Boolean("filter", "过滤").Default(true);
}

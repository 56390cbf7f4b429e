/*
 * Declares the layout of the lesson table and of the parts nested in a lesson: its steps, its
 * teaching texts and its features. A lesson row holds these parts as lists whose elements follow
 * the field lists of the classes below it. MapFeatureInfo also serves the campaign, endless,
 * co-operative and versus map tables, so a change to it reaches those layouts too.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A row of the table of lessons.</summary>
public static class MapSingleInfo
{
    public const string UI_KEY = "MapSingleInfo";
    public const string UI_LABEL = "章节地图信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field No = fields.Int("no", "编号");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field MapId = fields.Int("mapId", "地图id");
    public static readonly Field Require = fields.List("require", "达成条件", CompareDataRelationReachInfo.fields);
    /// <summary>
    /// Naming MapStepInfo.fields makes the runtime initialise that class first, so its list is
    /// ready although it stands lower in the text. A reference from there back to
    /// MapSingleInfo.fields would close a cycle, and one side could then receive null.
    /// </summary>
    public static readonly Field Steps = fields.List("steps", "步骤信息", MapStepInfo.fields);
    public static readonly Field Teaching = fields.List("teaching", "教学信息", MapTeachInfo.fields);
    public static readonly Field Features = fields.List("features", "功能列表", MapFeatureInfo.fields);
    public static readonly Field Base = fields.Boolean("base", "基地");
    public static readonly Field Reward = fields.List("reward", "奖励", ShowDataInfo.fields);
    public static readonly Field CardList = fields.String("cardList", "卡牌列表").Ignore();
    public static readonly Field InitConfig = fields.String("initConfig", "初始化配置").Ignore();
    public static readonly Field Star = fields.String("star", "星级").Ignore();
    /// <summary>
    /// Text here and in MapPVEInfo, but Boolean in MapChallengeInfo and MapEndlessInfo, so code
    /// shared by the tables cannot read it in one way.
    /// </summary>
    public static readonly Field Open = fields.String("open", "打开").Ignore();
}

/// <summary>A step of a lesson. Its key is "single-", the id of the lesson, "-" and the action that counts.</summary>
public static class MapStepInfo
{
    public const string UI_KEY = "MapStepInfo";
    public const string UI_LABEL = "章节地图步骤信息";

    public static readonly FieldList fields = new();
    /// <summary>
    /// A plain value that nothing here computes. The steps of lesson 7 start with "single-7-", so
    /// giving a lesson another id means rewriting the keys of its steps as well.
    /// </summary>
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Number = fields.Int("number", "数量");
    public static readonly Field Current = fields.Int("current", "当前").Ignore();
    /// <summary>
    /// No rule ties this flag to Number and Current: raising Current to Number does not set it, so
    /// the code that counts has to do so.
    /// </summary>
    public static readonly Field Finish = fields.Boolean("finish", "完成").Ignore();
}

/// <summary>A teaching text of a lesson.</summary>
public static class MapTeachInfo
{
    public const string UI_KEY = "MapTeachInfo";
    public const string UI_LABEL = "章节地图教学信息";

    public static readonly FieldList fields = new();
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
}

/// <summary>A feature of a map, such as "Tip", "WaitTime", "Teach" or "BossTime", and its argument.</summary>
public static class MapFeatureInfo
{
    public const string UI_KEY = "MapFeatureInfo";
    public const string UI_LABEL = "地图功能信息";

    public static readonly FieldList fields = new();
    public static readonly Field Key = fields.String("key", "key");
    /// <summary>
    /// Text whatever the feature is, so a numeric argument has to be parsed by the code that
    /// handles the key.
    /// </summary>
    public static readonly Field Value = fields.String("value", "value");
}

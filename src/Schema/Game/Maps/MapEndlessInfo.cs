/*
 * Declares the layout of an endless map row and derives several of its values from the row's id.
 * RankKey is built from the id, the history and difficulty keys are built from RankKey, and
 * OpenRatio is looked up in a fixed switch. A changed id therefore moves the map to other
 * leaderboards and may change its ratio. The remaining members are plain values, nested lists or
 * results that are filled in later.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A row of the table of endless maps. The menu fills in the player's result.</summary>
public static class MapEndlessInfo
{
    public const string UI_KEY = "MapEndlessInfo";
    public const string UI_LABEL = "无尽地图信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field No = fields.Int("no", "编号");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field MapId = fields.Int("mapId", "地图id");
    public static readonly Field Require = fields.List("require", "达成条件", CompareDataRelationReachInfo.fields);
    public static readonly Field People = fields.Int("people", "人数");
    public static readonly Field Unit = fields.Int("unit", "单位数");
    public static readonly Field Recommend = fields.Int("recommend", "推荐等级");
    public static readonly Field CountDown = fields.Int("countDown", "倒计时");
    public static readonly Field SuccessText = fields.String("successText", "成功文本");
    public static readonly Field FailText = fields.String("failText", "失败文本");
    public static readonly Field Features = fields.List("features", "功能列表", MapFeatureInfo.fields);
    public static readonly Field Base = fields.Boolean("base", "基地");
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field Reward = fields.List("reward", "奖励", ShowDataInfo.fields);
    public static readonly Field CardList = fields.String("cardList", "卡牌列表").Ignore();
    public static readonly Field InitConfig = fields.String("initConfig", "初始化配置").Ignore();
    public static readonly Field Type = fields.String("type", "类型");
    /// <summary>
    /// Gives a row without a mode the endless one, so code that handles rows of several tables can
    /// tell where it belongs.
    /// </summary>
    public static readonly Field Mode = fields.Int("mode", "模式").Default((int)MapMode.Endless);
    public static readonly Field Result = fields.Map("result", "结果").Ignore();
    public static readonly Field Version = fields.String("version", "版本").Ignore();
    /// <summary>
    /// Id 4 gives "endless-4". The two keys below build on this value, so a change of the format
    /// changes them too, and scores kept under the old keys are no longer found.
    /// </summary>
    public static readonly Field RankKey = fields
        .String("rankKey", "排行key")
        .Computed(record => $"endless-{record[Id].Text}");
    /// <summary>
    /// Passes RankKey on unchanged, so for id 4 both are "endless-4"; the two rankings are not told
    /// apart by their key.
    /// </summary>
    public static readonly Field HistoryRankKey = fields
        .String("historyRankKey", "历史排行key")
        .Computed(record => record[RankKey]);
    /// <summary>
    /// Adds a suffix to RankKey: id 4 gives "endless-4-difficulty".
    /// </summary>
    public static readonly Field RankDiffKey = fields
        .String("rankDiffKey", "难度排行key")
        .Computed(record => $"{record[RankKey].Text}-difficulty");
    /// <summary>
    /// Derived from the id, so a ratio is changed in OpenRatioOf and not in the table.
    /// </summary>
    public static readonly Field OpenRatio = fields
        .Int("openRatio", "通关比例")
        .Computed(record => OpenRatioOf(record[Id].Int));
    public static readonly Field Open = fields.Boolean("open", "打开").Ignore();

    /// <summary>
    /// Ids without an arm, such as 3 or that of a newly added map, fall through to 0. Id 5 shares
    /// an arm with 4 and gives 5. A new map that needs a ratio must get its own arm here.
    /// </summary>
    private static int OpenRatioOf(int id) =>
        id switch
        {
            1 => 10,
            2 => 8,
            4 or 5 => 5,
            _ => 0,
        };
}

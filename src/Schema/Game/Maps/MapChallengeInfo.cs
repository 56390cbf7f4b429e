/*
 * Declares the layout of a campaign map row, in which table data and the player's results share
 * one record. Conditions, features and rewards are nested lists with their own layouts, and the
 * leaderboard key is derived from the row's id instead of being stored in the table. The record
 * keys mix camel case and underscores and differ in places from those of the endless table, so a
 * key cannot be guessed from the member's name or copied from a sibling class.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A row of the table of campaign maps. The menu fills in the player's results.</summary>
public static class MapChallengeInfo
{
    public const string UI_KEY = "MapChallengeInfo";
    public const string UI_LABEL = "挑战地图信息";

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
    public static readonly Field WinReward = fields.List("win_reward", "胜利奖励", ShowDataInfo.fields);
    public static readonly Field OpenReward = fields.List("open_reward", "通关奖励", ShowDataInfo.fields);
    /// <summary>
    /// Text under "open_ratio", while MapEndlessInfo.OpenRatio is an integer under "openRatio" that
    /// is computed from the id.
    /// </summary>
    public static readonly Field OpenRatio = fields.String("open_ratio", "通关比例");
    public static readonly Field CardList = fields.String("card_list", "卡牌列表").Ignore();
    /// <summary>
    /// The capital R belongs to the key; "lose_reward" would be a different one.
    /// </summary>
    public static readonly Field LoseReward = fields.String("lose_Reward", "失败奖励").Ignore();
    public static readonly Field InitConfig = fields.String("init_config", "初始化配置").Ignore();
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field Author = fields.String("author", "作者");
    /// <summary>
    /// The cast is needed because the field holds an integer and MapMode is an enum; renumbering
    /// that enum would change the meaning of stored modes.
    /// </summary>
    public static readonly Field Mode = fields.Int("mode", "模式").Default((int)MapMode.Challenge);
    public static readonly Field Finish = fields.String("finish", "完成").Ignore();
    public static readonly Field Select = fields.String("select", "选中").Ignore();
    public static readonly Field Time = fields.String("time", "时间").Ignore();
    public static readonly Field HTime = fields.String("htime", "h时间").Ignore();
    public static readonly Field ETime = fields.String("etime", "e时间").Ignore();
    public static readonly Field AiMode = fields.String("aiMode", "Ai模式").Default("easy");
    /// <summary>
    /// Shares the default of AiMode, so a row without a value reads "easy" here as well, and "easy"
    /// alone does not prove that a result was recorded.
    /// </summary>
    public static readonly Field AiModeFinish = fields.String("aiModeFinish", "Ai模式完成").Default("easy");
    /// <summary>
    /// Id 12 gives "challenge-12". The prefix keeps it apart from "endless-12", the key of the
    /// endless map with the same id, so scores of the two tables do not meet under one key.
    /// </summary>
    public static readonly Field RankKey = fields
        .String("rankKey", "排行key")
        .Computed(record => $"challenge-{record[Id].Text}");
    public static readonly Field Open = fields.Boolean("open", "打开").Ignore();
}

/*
 * Declares the records of finished matches: the profile's result, the online result, the best
 * campaign times and a history with totals. Static classes register typed fields in a list of
 * their own, and those fields then act as keys into Json records. The history nests:
 * MapSettlementInfo lists MapSettlementEventInfo entries, each holds a MapSettlementRecordInfo,
 * and its Meta is a MapData record. Two fields are worked out from the rest of their record: New
 * through IsNewBest and Trophy through TakeTrophies. The second also shortens Results, so code
 * that shows the rewards depends on Trophy having been worked out first.
 */
namespace project.game.define;

using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>The result of a match as the profile reports it.</summary>
public static class MapEndInfo
{
    public const string UI_KEY = "MapEndInfo";
    public const string UI_LABEL = "地图结果信息";

    /// <summary>
    /// Static initialisers run from top to bottom, so this list must stay above the fields that
    /// register in it; below them it would still be null when they use it.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field End = fields.Int("end", "结果");
    public static readonly Field Results = fields.List("results", "奖励", ShowDataInfo.fields);

    /// <summary>The previous best: 0 when there is none, -1 when the map keeps none.</summary>
    public static readonly Field Record = fields.Int("record", "记录");
    public static readonly Field Value = fields.Int("value", "成绩");

    /// <summary>"1" when higher values are better.</summary>
    public static readonly Field Order = fields.String("order", "排序");
    public static readonly Field New = fields.Boolean("new", "新纪录").Computed(result => IsNewBest(result));
    public static readonly Field EndType = fields.String("endType", "结束类型").Ignore();
    public static readonly Field Difficulty = fields.Int("difficulty", "难度").Ignore();
    public static readonly Field AiMode = fields.String("aiMode", "Ai").Ignore();
    public static readonly Field Type = fields.String("type", "类型").Ignore();

    /// <summary>
    /// Compares Value with Record in the direction that Order gives. With Record 5000, Value 4200
    /// and Order "0" the result is true, as 4200 &lt; 5000; with Order "1" the same numbers give
    /// false.
    /// </summary>
    private static bool IsNewBest(Json result)
    {
        var value = result[Value].Int;
        // The arms are tried in order. -1 has to be caught first, or a value of 10 would beat it
        // when higher is better. With a Record of 0, 0 against 0 misses the second arm and reaches
        // the last, where both strict comparisons give false; an equal value is therefore not a
        // new best.
        return result[Record].Int switch
        {
            -1 => false,
            0 when value != 0 => true,
            var best => result[Order].Int == 1 ? value > best : value < best,
        };
    }
}

/// <summary>The result of an online match.</summary>
public static class PVPMapEndInfo
{
    public const string UI_KEY = "PVPMapEndInfo";
    public const string UI_LABEL = "对战地图结果信息";

    public static readonly FieldList fields = new();
    public static readonly Field Sort = fields.Boolean("sort", "排名");
    public static readonly Field Results = fields.List("results", "奖励", ShowDataInfo.fields);
    /// <summary>
    /// Working this out edits Results as well. Once the single trophy entry is gone, a second run
    /// on the same record gives 0.
    /// </summary>
    public static readonly Field Trophy = fields.Int("trophy", "积分").Computed(TakeTrophies);

    /// <summary>Trophies are shown on their own, so they leave the list of rewards.</summary>
    private static Json TakeTrophies(Json result)
    {
        var trophyId = GameCoreManager.single.GetRelationGroupId("user", "trophy");
        var rewards = result[Results];
        // Type and id must both match. The first match is taken, so a second trophy entry would
        // stay among the rewards.
        var trophies = rewards.FirstOrDefault(reward =>
            reward[ShowDataInfo.Type].Text == "user" && reward[ShowDataInfo.Id].Int == trophyId
        );
        // An empty list or one without trophies ends here, with Results unchanged.
        if (trophies is null)
            return 0;

        // The local variable still holds the entry, so its number can be read after the removal.
        rewards.Remove(trophies);
        return trophies[ShowDataInfo.Number].Int;
    }
}

/// <summary>The best times on a campaign map in milliseconds: on easy, hard and hell. 0 is none.</summary>
public static class ChallengeMapInfo
{
    public const string UI_KEY = "ChallengeMapInfo";
    public const string UI_LABEL = "挑战地图信息";

    public static readonly FieldList fields = new();
    public static readonly Field Time = fields.Int("time", "时间");
    public static readonly Field HTime = fields.Int("htime", "h时间");
    public static readonly Field ETime = fields.Int("etime", "e时间");
}

/// <summary>A list of match results with their totals.</summary>
public static class MapSettlementInfo
{
    public const string UI_KEY = "MapSettlementInfo";
    public const string UI_LABEL = "地图战绩信息";

    public static readonly FieldList fields = new();
    public static readonly Field List = fields.List("list", "战绩列表", MapSettlementEventInfo.fields);
    public static readonly Field Stat = fields.Struct("stat", "统计", MapSettlementStatInfo.fields);
}

/// <summary>The counts of draws, wins, losses and matches.</summary>
public static class MapSettlementStatInfo
{
    public const string UI_KEY = "MapSettlementStatInfo";
    public const string UI_LABEL = "地图战绩统计信息";

    public static readonly FieldList fields = new();
    public static readonly Field Draw = fields.Int("battle_draw_number", "平");
    public static readonly Field Win = fields.Int("battle_success_number", "胜");
    public static readonly Field Lose = fields.Int("battle_fail_number", "败");
    public static readonly Field Total = fields.Int("battle_number", "总共");
}

/// <summary>One match result with the player's own side.</summary>
public static class MapSettlementEventInfo
{
    public const string UI_KEY = "MapSettlementEventInfo";
    public const string UI_LABEL = "地图战绩事件信息";

    public static readonly FieldList fields = new();
    public static readonly Field Event = fields.String("event", "结果");
    public static readonly Field Meta = fields.Struct("meta", "自己", MapPlayerInfo.fields);
    public static readonly Field Record = fields.Struct("record", "记录", MapSettlementRecordInfo.fields);
}

/// <summary>The settlement of one match.</summary>
public static class MapSettlementRecordInfo
{
    public const string UI_KEY = "MapSettlementRecordInfo";
    public const string UI_LABEL = "地图战绩记录信息";

    public static readonly FieldList fields = new();
    public static readonly Field Meta = fields.Struct("meta", "战绩", MapData.fields);
}

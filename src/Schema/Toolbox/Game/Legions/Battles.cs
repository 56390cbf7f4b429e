/*
 * Describes legion battles, from the summary that a player sees to statistics, rankings and
 * rewards. Some values are rewritten while parsing: the battle type becomes a side, and the
 * receive flag is inverted and then handed to the reward list. Whether the player is the commander
 * comes from the signed-in user's legion, not from the battle. LegionBattleDetail wraps the
 * summary, so these conversions apply inside it as well.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>A legion battle as the player sees it.</summary>
public static class LegionBattleInfo
{
    public const string UI_KEY = "LegionBattleInfo";
    public const string UI_LABEL = "军团战役数据";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field StartTime = fields.Int("startTime", "开始时间");
    public static readonly Field EndTime = fields.Int("endTime", "结束时间");
    public static readonly Field CompleteTime = fields.Int("completeTime", "完成时间");
    public static readonly Field JoinTime = fields.Int("joinTime", "参与时间");
    public static readonly Field Rank = fields.Int("rank", "排名");
    public static readonly Field All = fields.Int("all", "总数");
    /// <summary>
    /// After parsing this holds a RegionDetail side instead of the server's code, so compare it
    /// with those constants and not with the raw number.
    /// </summary>
    public static readonly Field Type = fields.Int("type", "战役类型").Fix(SideOf);
    public static readonly Field IsComplete = fields.Boolean("isComplete", "是否完成");
    public static readonly Field IsFail = fields.Boolean("isFail", "是否失败");
    public static readonly Field Star = fields.Int("star", "星级");
    /// <summary>
    /// ReceiveStatus passes this list to ShowDataInfo.Handle together with the received flag, so
    /// the rewards have to be in the record when that step runs.
    /// </summary>
    public static readonly Field Reward = fields.List("reward", "奖励", ShowDataInfo.fields);

    /// <summary>Whether the rewards were received. The server sends the opposite.</summary>
    public static readonly Field ReceiveStatus = fields
        .Boolean("receiveStatus", "是否领取")
        .Fix(pending => pending.Exists ? !pending.Flag : pending)
        .After((battle, received) => ShowDataInfo.Handle(battle[Reward], received.Flag));
    /// <summary>
    /// Ignores the battle record, so the answer is the same for each battle and follows the legion
    /// data of the signed-in user at the time of computing.
    /// </summary>
    public static readonly Field IsMaster = fields
        .Boolean("isMaster", "司令")
        .Computed(_ => SignedInUser.Legion[LegionDetailInfo.IsMaster]);
    /// <summary>
    /// Takes both flags: a commander of a battle that did not fail gets false, and so does an
    /// ordinary member of a failed one.
    /// </summary>
    public static readonly Field ShowReward = fields
        .Boolean("showReward", "显示奖励")
        .Computed(record => record[IsMaster].Flag && record[IsFail].Flag);

    private static Json SideOf(Json code)
    {
        // A missing type stays missing; otherwise a battle without one would be given a side.
        if (!code.Exists)
            return code;

        // Code 0 is the attacking side, and any other number, such as 1 or 2, the defending side.
        return code.Int == 0 ? RegionDetail.Attack : RegionDetail.Defend;
    }
}

/// <summary>A legion battle with its statistics, rankings and rewards.</summary>
public static class LegionBattleDetail
{
    public const string UI_KEY = "LegionBattleDetail";
    public const string UI_LABEL = "军团战役详情";

    public static readonly FieldList fields = new();
    /// <summary>
    /// The battle itself, with the side, the inverted receive flag and the commander flag already
    /// worked out by LegionBattleInfo.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "基础信息", LegionBattleInfo.fields);
    public static readonly Field Contribute = fields.Int("contribute", "贡献");
    public static readonly Field Contributes = fields.List("contributes", "贡献统计", StatItem.fields);
    public static readonly Field Kill = fields.List("kill", "击杀统计", StatItem.fields);
    public static readonly Field BeKill = fields.List("beKill", "销毁统计", StatItem.fields);
    /// <summary>
    /// Shares its line format with AllRank; the two differ in whom they rank, the legion's own
    /// members or all players.
    /// </summary>
    public static readonly Field LegionRank = fields.List("legionRank", "军团内用户排行", RankItem.fields);
    public static readonly Field AllRank = fields.List("allRank", "全部用户排行", RankItem.fields);
    /// <summary>
    /// Rewards in groups, a list for each key, unlike the flat list in Info. No received flag is
    /// applied to them or to RankReward here.
    /// </summary>
    public static readonly Field StarReward = fields.MapList("star_reward", "星级奖励", ShowDataInfo.fields);
    public static readonly Field RankReward = fields.MapList("rank_reward", "排行奖励", ShowDataInfo.fields);
}

/// <summary>A player's line in a battle's ranking.</summary>
public static class RankItem
{
    public const string UI_KEY = "RankItem";
    public const string UI_LABEL = "排行信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Rank = fields.Int("rank", "排名");
    public static readonly Field Kill = fields.Int("kill", "击杀");
    public static readonly Field BeKill = fields.Int("beKill", "销毁");
    public static readonly Field Contribute = fields.Int("contribute", "贡献");
}

/// <summary>A named number of a statistic.</summary>
public static class StatItem
{
    public const string UI_KEY = "StatItem";
    public const string UI_LABEL = "统计数据";
    /// <summary>
    /// A bare key name that is not in the field list, so the schema does not declare it as a field.
    /// </summary>
    public const string Key = "key";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Value = fields.Int("value", "值");
}

/// <summary>A contribution.</summary>
public static class ContributeInfo
{
    public const string UI_KEY = "ContributeInfo";
    public const string UI_LABEL = "贡献数据";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Contribute = fields.Int("contribute", "值");
}

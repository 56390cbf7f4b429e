/*
 * Holds the smaller tables around strongholds. RegionLegion, RegionAnalize, RegionBattle and
 * RegionSetting are the nested parts of RegionDetail, while RegionBattleInfo gathers lists of
 * LegionRegionInfo and NearRegionInfo. The one piece of logic is in RegionAnalize, which turns
 * counts keyed by side into a list of labelled pairs.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>The legion that holds a stronghold.</summary>
public static class RegionLegion
{
    public const string UI_KEY = "RegionLegion";
    public const string UI_LABEL = "据点军团信息";

    public static readonly FieldList fields = new();
    /// <summary>
    /// An int here, whereas LegionInfo.Id is a string, so the two need a common form before they
    /// are compared.
    /// </summary>
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Position = fields.Vector2("position", "驻地");
}

/// <summary>Kills and losses at a stronghold, by side.</summary>
public static class RegionAnalize
{
    public const string UI_KEY = "RegionAnalize";
    public const string UI_LABEL = "据点分析统计";

    public static readonly FieldList fields = new();
    /// <summary>
    /// Arrives as a map from side to count, but after Fix the record holds a list of StatItem
    /// pairs. Read it as a list and not by side.
    /// </summary>
    public static readonly Field Kill = fields.Map("kill", "击杀", Field.Int).Fix(LogAndListBySide);
    public static readonly Field BeKill = fields.Map("beKill", "死亡", Field.Int).Fix(ListBySide);

    private static Json LogAndListBySide(Json counts)
    {
        if (counts.Exists)
            PlatformLog.Error(counts.ToString());

        return ListBySide(counts);
    }

    /// <summary>
    /// Counts of 5 for side 1 and 3 for side 2 become two entries, each with the side's identity
    /// string as key and the count as value. Missing counts stay null instead of becoming an empty
    /// list, so a reader can tell the two apart.
    /// </summary>
    private static Json ListBySide(Json counts) =>
        counts.Exists ? Json.List(counts.Members.Select(count => Pair(side: count.Key, count.Value))) : Json.Null;

    /// <summary>
    /// The side comes from a map key and is read as a number, because GetIdentityString is called
    /// with an int. The keys must therefore be numeric.
    /// </summary>
    private static Json Pair(Json side, Json count) =>
        Json.Object().With(StatItem.Key, Game.Global.GetIdentityString(side.Int)).With(StatItem.Value, count);
}

/// <summary>The current battle for a stronghold.</summary>
public static class RegionBattle
{
    public const string UI_KEY = "RegionBattle";
    public const string UI_LABEL = "据点战役信息";

    /// <summary>
    /// RegionDetail asks whether this record exists to decide if a battle is on, and doesn't look
    /// at the times. Leave it out, rather than sending it empty, when there is no battle.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Contribute = fields.Int("contribute", "贡献");
    /// <summary>
    /// Has the same key and value rows as the lists in RegionAnalize, but arrives in that form and
    /// needs no Fix.
    /// </summary>
    public static readonly Field Contributes = fields.List("contributes", "贡献数据", StatItem.fields);
    public static readonly Field StartTime = fields.Int("startTime", "开始时间");
    public static readonly Field EndTime = fields.Int("endTime", "结束时间");
    public static readonly Field IsJoin = fields.Boolean("isJoin", "是否已经加入");
    public static readonly Field StarReward = fields.MapList("star_reward", "星级奖励", ShowDataInfo.fields);
    public static readonly Field RankReward = fields.MapList("rank_reward", "排行奖励", ShowDataInfo.fields);
}

/// <summary>Where a stronghold sends its troops.</summary>
public static class RegionSetting
{
    public const string UI_KEY = "RegionSetting";
    public const string UI_LABEL = "据点设置信息";

    public static readonly FieldList fields = new();
    public static readonly Field Target = fields.Int("target", "派遣目标");
}

/// <summary>A stronghold of a legion.</summary>
public static class LegionRegionInfo
{
    public const string UI_KEY = "LegionRegionInfo";
    public const string UI_LABEL = "军团据点信息";

    /// <summary>
    /// Identity is a number, as in RegionDetail, so it can be compared with Game.Global.identity to
    /// tell whose stronghold it is.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Position = fields.Vector2("position", "坐标");
    public static readonly Field Identity = fields.Int("identity", "身份");
    public static readonly Field Number = fields.Int("number", "数量");
}

/// <summary>A stronghold nearby.</summary>
public static class NearRegionInfo
{
    public const string UI_KEY = "NearRegionInfo";
    public const string UI_LABEL = "附近据点信息";

    /// <summary>
    /// Just a place: nothing here says who holds the stronghold, so that has to come from another
    /// record, such as RegionDetail.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Position = fields.Vector2("position", "坐标");
}

/// <summary>The legions' strongholds and those nearby.</summary>
public static class RegionBattleInfo
{
    public const string UI_KEY = "RegionBattleInfo";
    public const string UI_LABEL = "据点战斗信息";

    /// <summary>
    /// The two lists have different row types. Code that walks both can rely on Position alone, the
    /// one field they share.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Legions = fields.List("legions", "id", LegionRegionInfo.fields);
    public static readonly Field Nears = fields.List("nears", "坐标", NearRegionInfo.fields);
}

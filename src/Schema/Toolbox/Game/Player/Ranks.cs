/*
 * Describes rank records as static field lists. RankInfo is the shared shape: RankSelf, RankUser
 * and RankLegion nest its list, so a change there reaches all three, while LeaderboardInfo
 * declares its own rank and score. RankSelf alone rewrites a value, showing a rank below 1 as a
 * dash. In each class the list comes first, because static initializers run in textual order and
 * the entries below it are made through it.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A rank and score, now and in the previous period.</summary>
public static class RankInfo
{
    public const string UI_KEY = "RankInfo";
    public const string UI_LABEL = "排行数据结构";

    public static readonly FieldList fields = new();
    public static readonly Field Rank = fields.Int("rank", "排行");
    public static readonly Field Score = fields.Int("score", "积分");
    public static readonly Field PrevRank = fields.Int("prevRank", "上期排行");
    public static readonly Field PrevScore = fields.Int("prevScore", "上期积分");
}

/// <summary>The ranks of the player and of the player's legion.</summary>
public static class RankSelf
{
    public const string UI_KEY = "RankSelf";
    public const string UI_LABEL = "自身排行数据结构";

    public static readonly FieldList fields = new();
    /// <summary>
    /// The fix belongs to this entry and not to RankInfo.fields, so the rank inside RankUser or
    /// RankLegion gets no dash.
    /// </summary>
    public static readonly Field User = fields.Struct("user", "用户排行信息", RankInfo.fields).Fix(DashForNoRank);
    public static readonly Field Legion = fields.Struct("legion", "军团排行信息", RankInfo.fields).Fix(DashForNoRank);

    /// <summary>
    /// Tests only the current rank: rank 0 with prevRank 0 becomes rank "-" with prevRank 0, and
    /// rank 1 passes unchanged. The dash is a text, so a reader of the fixed rank can't count on a
    /// number. A value that is not an object is returned before any entry is read.
    /// </summary>
    private static Json DashForNoRank(Json entry) =>
        entry.IsObject && entry[RankInfo.Rank].Int < 1 ? entry.With(RankInfo.Rank, "-") : entry;
}

/// <summary>Another player with their rank.</summary>
public static class RankUser
{
    public const string UI_KEY = "RankUser";
    public const string UI_LABEL = "用户排行数据结构";

    public static readonly FieldList fields = new();
    public static readonly Field User = fields.Struct("user", "用户数据信息", OtherUser.fields);
    public static readonly Field Rank = fields.Struct("rank", "排行信息", RankInfo.fields);
}

/// <summary>A legion with its rank.</summary>
public static class RankLegion
{
    public const string UI_KEY = "RankLegion";
    public const string UI_LABEL = "军团排行数据结构";

    public static readonly FieldList fields = new();
    public static readonly Field Legion = fields.Struct("legion", "军团数据信息", LegionInfo.fields);
    public static readonly Field Rank = fields.Struct("rank", "军团排行信息", RankInfo.fields);
}

/// <summary>A line of a leaderboard.</summary>
public static class LeaderboardInfo
{
    public const string UI_KEY = "LeaderboardInfo";
    public const string UI_LABEL = "面板数据结构";

    public static readonly FieldList fields = new();
    public static readonly Field Rank = fields.Int("rank", "排行");
    public static readonly Field User = fields.Struct("user", "用户", OtherUser.fields);
    public static readonly Field Score = fields.Int("score", "积分");
}

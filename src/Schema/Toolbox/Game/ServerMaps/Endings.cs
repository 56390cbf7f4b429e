/*
 * Describes the results that close a game, with one record shape for each kind of game. Lessons
 * and games of players against players report only a group and an id. The co-operative, campaign
 * and endless shapes hold totals for the game and nest a list with one record per player. Those
 * player shapes are separate classes with repeated entries, so a common change has to be made in
 * each. A nested list may be declared further down, because using it initializes its class first.
 */
namespace project.game.define;

using Kiv;

/// <summary>The end of a lesson.</summary>
public static class MapSingleEndInfo
{
    public const string UI_KEY = "MapSingleEndInfo";
    public const string UI_LABEL = "地图结束信息";
    /// <summary>
    /// A bare key and not a Field: the list below declares only group and id.
    /// </summary>
    public const string Value = "value";

    public static readonly FieldList fields = new();
    public static readonly Field Group = fields.Int("group", "分组");
    public static readonly Field Id = fields.Int("id", "关系组id");
}

/// <summary>The end of a game of players against players.</summary>
public static class MapPvpEndInfo
{
    public const string UI_KEY = "MapPvpEndInfo";
    public const string UI_LABEL = "地图结束信息";
    public const string Value = "value";

    public static readonly FieldList fields = new();
    /// <summary>
    /// These entries match MapSingleEndInfo in key and type but belong to a separate list, so an
    /// edit to one leaves the other as it was.
    /// </summary>
    public static readonly Field Group = fields.Int("group", "分组");
    public static readonly Field Id = fields.Int("id", "关系组id");
}

/// <summary>The end of a co-operative game.</summary>
public static class MapPveEndInfo
{
    public const string UI_KEY = "MapPveEndInfo";
    public const string UI_LABEL = "地图结束信息";

    public static readonly FieldList fields = new();
    public static readonly Field Success = fields.Boolean("success", "成功");
    public static readonly Field People = fields.Int("people", "人数");
    /// <summary>
    /// A duration held as a plain number, not a Timestamp entry, so it is not a point in time.
    /// </summary>
    public static readonly Field Time = fields.Int("time", "时长");
    /// <summary>
    /// Uses the list of MapPvePeopleInfo, so an entry added there appears in each element of this
    /// result.
    /// </summary>
    public static readonly Field Result = fields.List("result", "个人", MapPvePeopleInfo.fields);
}

/// <summary>One player's result in a co-operative game.</summary>
public static class MapPvePeopleInfo
{
    public const string UI_KEY = "MapPvePeopleInfo";
    public const string UI_LABEL = "地图个人数据";

    public static readonly FieldList fields = new();
    public static readonly Field Nickname = fields.String("nickname", "昵称");
    public static readonly Field Avatar = fields.String("avatar", "头像");
    /// <summary>
    /// The record carries a number, and the fix replaces it with what GetIdentity returns for that
    /// number. The lambda runs when the fix is applied and not when this class is initialized, so
    /// Game.Global is needed only then.
    /// </summary>
    public static readonly Field Identity = fields
        .Int("identity", "identity")
        .Fix(identity => Game.Global.GetIdentity(identity.Int));
    /// <summary>
    /// Only the co-operative result rates a player with stars; the campaign and endless shapes have
    /// no such entry.
    /// </summary>
    public static readonly Field Star = fields.Int("star", "星级");
    public static readonly Field Reward = fields.List("reward", "奖励", ShowDataInfo.fields);
}

/// <summary>The end of a campaign game.</summary>
public static class MapChallengeEndInfo
{
    public const string UI_KEY = "MapChallengeEndInfo";
    public const string UI_LABEL = "地图结束信息";

    public static readonly FieldList fields = new();
    public static readonly Field Success = fields.Boolean("success", "成功");
    public static readonly Field People = fields.Int("people", "人数");
    public static readonly Field Time = fields.Int("time", "时长");
    /// <summary>
    /// The elements have the campaign's own player shape, which differs from the co-operative one
    /// by the lack of a star entry.
    /// </summary>
    public static readonly Field Result = fields.List("result", "个人", MapChallengePeopleInfo.fields);
}

/// <summary>One player's result in a campaign game.</summary>
public static class MapChallengePeopleInfo
{
    public const string UI_KEY = "MapChallengePeopleInfo";
    public const string UI_LABEL = "地图个人数据";

    public static readonly FieldList fields = new();
    public static readonly Field Nickname = fields.String("nickname", "昵称");
    public static readonly Field Avatar = fields.String("avatar", "头像");
    /// <summary>
    /// Converted in the same way as in MapPvePeopleInfo, by a separate lambda: a change to the
    /// conversion must be repeated here and in MapEndlessPeopleInfo.
    /// </summary>
    public static readonly Field Identity = fields
        .Int("identity", "identity")
        .Fix(identity => Game.Global.GetIdentity(identity.Int));
    public static readonly Field Reward = fields.List("reward", "奖励", ShowDataInfo.fields);
}

/// <summary>The end of an endless game.</summary>
public static class MapEndlessEndInfo
{
    public const string UI_KEY = "MapEndlessEndInfo";
    public const string UI_LABEL = "地图结束信息";

    public static readonly FieldList fields = new();
    public static readonly Field People = fields.Int("people", "人数");
    public static readonly Field Time = fields.Int("time", "时长");
    /// <summary>
    /// The number of waves, easily confused with time, the duration above. An endless game has no
    /// success entry.
    /// </summary>
    public static readonly Field Times = fields.Int("times", "波");
    public static readonly Field Result = fields.List("result", "个人", MapEndlessPeopleInfo.fields);
}

/// <summary>One player's result in an endless game.</summary>
public static class MapEndlessPeopleInfo
{
    public const string UI_KEY = "MapEndlessPeopleInfo";
    public const string UI_LABEL = "地图个人数据";

    public static readonly FieldList fields = new();
    /// <summary>
    /// The key is all lower case here, while the notices use userId, so the two spellings are not
    /// interchangeable.
    /// </summary>
    public static readonly Field UserId = fields.String("userid", "用户id");
    public static readonly Field Nickname = fields.String("nickname", "昵称");
    public static readonly Field Avatar = fields.String("avatar", "头像");
    public static readonly Field Identity = fields
        .Int("identity", "identity")
        .Fix(identity => Game.Global.GetIdentity(identity.Int));
    public static readonly Field Time = fields.Int("time", "时长");
    /// <summary>
    /// The player's own wave count, held apart from the count for the whole game in
    /// MapEndlessEndInfo.
    /// </summary>
    public static readonly Field Times = fields.Int("times", "波");
    public static readonly Field Reward = fields.List("reward", "奖励", ShowDataInfo.fields);
}

/*
 * Declares how another player appears in records, in full and in short form. Each static
 * initializer adds its field to its class's list, and Define.Compact writes one array element per
 * list entry, so declaration order is the positional format and an inserted field shifts those
 * after it. OtherUser nests the lists of OtherStatus, OtherUserExtend and TitleData, while
 * OtherStatus derives a presence number and its text from three flags.
 */
namespace project.core.define;

using Hexmarch;
using Kiv;

/// <summary>Another player, as every record that shows one carries it.</summary>
public static class OtherUser
{
    public const string UI_KEY = "其他用户数据";
    public const string UI_LABEL = "用户简易结构";
    public const string ConnectId = "connectId";

    /// <summary>
    /// Must stay above the fields: initializers run in textual order, and each one below calls into
    /// this list.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field UserId = fields.String("userId", "用户Id");
    public static readonly Field ShowId = fields.String("showId", "展示Id");
    public static readonly Field NickName = fields.String("nickName", "昵称").Sample("用户名");
    public static readonly Field Avatar = fields.String("avatar", "头像").Sample("b_06");
    public static readonly Field LastTime = fields.String("lastTime", "最后登录时间");
    public static readonly Field Status = fields.Struct("status", "状态扩展", OtherStatus.fields);
    public static readonly Field Extend = fields.Struct("extend", "扩展数据", OtherUserExtend.fields);
    public static readonly Field Country = fields.String("country", "国家");
    public static readonly Field Title = fields.Int("title", "称号");
    /// <summary>
    /// Refers to the row of the "title" table that Title names. Title must be declared above, or
    /// null would be passed here.
    /// </summary>
    public static readonly Field TitleRef = fields
        .Struct("titleRef", "称号信息", TitleData.fields)
        .Row(TitleData.type, Title);
}

/// <summary>The short form of another player.</summary>
public static class SimpleUser
{
    public const string UI_KEY = "其他用户数据";
    public const string UI_LABEL = "用户简易结构";

    /// <summary>
    /// These five keys and their order match the start of OtherUser, so both positional forms agree
    /// on their first five elements.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field UserId = fields.String("userId", "用户Id");
    public static readonly Field ShowId = fields.String("showId", "展示Id");
    public static readonly Field NickName = fields.String("nickName", "昵称").Sample("用户名");
    public static readonly Field Avatar = fields.String("avatar", "头像").Sample("b_06");
    public static readonly Field LastTime = fields.String("lastTime", "最后登录时间");
}

/// <summary>Another player's counters. They never become relation data.</summary>
public static class OtherUserExtend
{
    public const string UI_KEY = "OtherUserExtend";
    public const string UI_LABEL = "其他用户扩展";

    public static readonly FieldList fields = new();
    public static readonly Field Title = fields.String("title", "称号");
    public static readonly Field Notice = fields.String("notice", "描述");
    /// <summary>
    /// The Field.Int reader makes CompactMap send the values as numbers instead of texts.
    /// </summary>
    public static readonly Field Data = fields.Map("data", "数据", Field.Int);
    public static readonly Field Total = fields.Map("total", "统计", Field.Int);
    public static readonly Field IsSystem = fields.Boolean("isSystem", "AI");
}

/// <summary>Whether another player is online, and what they are doing.</summary>
public static class OtherStatus
{
    public const string UI_KEY = "其他用户状态数据";
    public const string UI_LABEL = "用户状态结构";

    public static readonly FieldList fields = new();
    public static readonly Field Online = fields.Boolean("online", "在线");
    public static readonly Field RoomStatus = fields.Boolean("room", "房间");
    public static readonly Field TeamStatus = fields.Boolean("team", "组队");
    public static readonly Field IsFriend = fields.Boolean("isFriend", "是否是好友");
    public static readonly Field StatusType = fields
        .String("statusType", "状态类型")
        .Computed(status => (int)PresenceOf(status));
    /// <summary>
    /// Reads the number that StatusType puts in the same record, so that one has to be computed
    /// first.
    /// </summary>
    public static readonly Field StatusText = fields
        .String("statusText", "状态文本")
        .Computed(status => TextOf((Presence)status[StatusType].Int));

    /// <summary>
    /// Records hold these as numbers, 0 to 3 in this order, so reordering the members changes what
    /// a statusType means.
    /// </summary>
    private enum Presence
    {
        Offline,
        Online,
        InTeam,
        InRoom,
    }

    /// <summary>
    /// The first matching arm wins: offline hides the other flags, and a team hides a room. With
    /// all three flags set the result is InTeam, so statusType is 2.
    /// </summary>
    private static Presence PresenceOf(Json status) =>
        (status[Online].Flag, status[TeamStatus].Flag, status[RoomStatus].Flag) switch
        {
            (false, _, _) => Presence.Offline,
            (_, true, _) => Presence.InTeam,
            (_, _, true) => Presence.InRoom,
            _ => Presence.Online,
        };

    /// <summary>
    /// The last arm serves Offline and also numbers outside the enum, since the cast from int
    /// checks no range.
    /// </summary>
    private static string TextOf(Presence presence) =>
        presence switch
        {
            Presence.Online => "在线",
            Presence.InTeam => "组队中",
            Presence.InRoom => "游戏中",
            _ => "离线",
        };
}

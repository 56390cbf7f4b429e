/*
 * Describes the people of a legion: members, applicants, the holders of posts and the posts
 * themselves. A member's rights come from two questions, whether the row is the signed-in player's
 * own and whether that player commands the legion; the Allow fields of LegionUserInfo combine the
 * two answers. The rights of a post are flags in LegionManagerInfo, and its conditions are checked
 * against the Require list.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A member of the player's legion, and what the player may do with them.</summary>
public static class LegionUserInfo
{
    public const string UI_KEY = "LegionUserInfo";
    public const string UI_LABEL = "军团用户信息";

    public static readonly FieldList fields = new();
    public static readonly Field User = fields.Struct("user", "用户信息", OtherUser.fields);
    public static readonly Field Title = fields.String("title", "管理称谓");
    public static readonly Field Data = fields.Map("data", "数据", Field.Int);
    /// <summary>
    /// Compares the member's user id with that of the signed-in player, and is false before sign-in
    /// or when the row has no user.
    /// </summary>
    public static readonly Field IsSelf = fields
        .Boolean("isSelf", "自己")
        .Computed(record => SignedInUser.Is(record[User]));

    /// <summary>The signed-in player, not this member, commands the legion.</summary>
    public static readonly Field IsMaster = fields
        .Boolean("isMaster", "司令")
        .Computed(_ => SignedInUser.Is(SignedInUser.Legion[LegionDetailInfo.Master]));
    /// <summary>
    /// Both a missing title and an empty one mean that the member holds no post.
    /// </summary>
    public static readonly Field IsManager = fields
        .Boolean("isManager", "管理")
        .Computed(record => record[Title].Exists && record[Title].Text != "");
    /// <summary>
    /// IsMaster speaks of the viewer and IsSelf of the row. A commander may thus remove others but
    /// gets false on their own row, and an ordinary member gets false on all rows.
    /// </summary>
    public static readonly Field AllowOut = fields
        .Boolean("allowOut", "允许踢出")
        .Computed(record => record[IsMaster].Flag && !record[IsSelf].Flag);
    /// <summary>
    /// Open to an ordinary member on their own row. A commander can't leave directly and gets
    /// AllowRelieve there instead, so the two are never true together.
    /// </summary>
    public static readonly Field AllowLeave = fields
        .Boolean("allowLeave", "允许退出")
        .Computed(record => record[IsSelf].Flag && !record[IsMaster].Flag);
    public static readonly Field AllowRelieve = fields
        .Boolean("allowRelieve", "允许卸任")
        .Computed(record => record[IsSelf].Flag && record[IsMaster].Flag);
    /// <summary>
    /// Depends on the viewer alone, so the value is the same for each row of the list.
    /// </summary>
    public static readonly Field AllowSelect = fields
        .Boolean("allowSelect", "允许选择")
        .Computed(record => !record[IsMaster].Flag);
}

/// <summary>A player who applies to join.</summary>
public static class LegionApplyUserInfo
{
    public const string UI_KEY = "LegionApplyUserInfo";
    public const string UI_LABEL = "军团用户申请信息";

    public static readonly FieldList fields = new();
    public static readonly Field User = fields.Struct("user", "用户信息", OtherUser.fields);
    public static readonly Field Data = fields.Map("data", "数据", Field.Int);
}

/// <summary>A post and the member who holds it.</summary>
public static class LegionManagerUser
{
    public const string UI_KEY = "LegionManagerUser";
    public const string UI_LABEL = "军团管理用户信息";

    public static readonly FieldList fields = new();
    public static readonly Field Key = fields.String("key", "Key").Sample("1");
    public static readonly Field User = fields.Struct("user", "用户信息", OtherUser.fields);
}

/// <summary>A post in a legion, with its conditions and rights.</summary>
public static class LegionManagerInfo
{
    public const string UI_KEY = "LegionManagerInfo";
    public const string UI_LABEL = "军团管理信息";

    public static readonly FieldList fields = new();
    public static readonly Field Key = fields.String("key", "Key").Sample("1");
    public static readonly Field Title = fields.String("title", "管理称谓").Sample("司令");
    /// <summary>
    /// Satisfy and Error both rest on these conditions. Satisfy is given the whole record, Error
    /// just this list.
    /// </summary>
    public static readonly Field Require = fields.List("require", "条件", CompareDataRelationReachInfo.fields);
    public static readonly Field AllowPeople = fields.String("allowPeople", "人员管理").Sample(true);
    public static readonly Field AllowBuild = fields.String("allowBuild", "建筑管理").Sample(true);
    public static readonly Field AllowOrder = fields.String("allowOrder", "订单管理").Sample(true);
    public static readonly Field AllowTask = fields.String("allowTask", "任务管理").Sample(true);
    public static readonly Field AllowCommand = fields.String("allowCommand", "命令管理").Sample(true);
    /// <summary>
    /// SignedInUser.MayLeadBattles reads this flag from the player's own post, and RegionDetail
    /// needs it both for joining and for starting a battle.
    /// </summary>
    public static readonly Field AllowBattle = fields.String("allowBattle", "战役管理").Sample(true);
    public static readonly Field User = fields.Struct("user", "用户信息", OtherUser.fields).Ignore();
    public static readonly Field Satisfy = fields
        .Boolean("satisfy", "满足条件")
        .Computed(record => Prerequisites.MeetsConditions(record));
    /// <summary>
    /// GetError may return null when there is nothing to report. It is turned into an empty text so
    /// that the field holds a string either way.
    /// </summary>
    public static readonly Field Error = fields
        .String("error", "错误")
        .Computed(record => CompareDataRelationReachInfo.GetError(record[Require]) ?? "");
}

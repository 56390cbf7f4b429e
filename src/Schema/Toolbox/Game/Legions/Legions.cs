/*
 * Declares the field tables for a legion in a short and a full form, for its exchange rates and
 * for its messages with rewards. Both legion forms publish their sciences, data and total under
 * the same three relation names, so fields elsewhere that look these up, such as
 * LegionScienceInfo.Level, follow the legion parsed last. The short form adds whether the player
 * may apply, the full one an XP row and whether the signed-in player commands the legion.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A legion: a group of players. Parsing it makes its numbers the relation data.</summary>
public static class LegionInfo
{
    public const string UI_KEY = "LegionInfo";
    public const string UI_LABEL = "军团信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field Title = fields.String("title", "title");
    public static readonly Field Notice = fields.String("notice", "notice");
    public static readonly Field Identity = fields.Int("identity", "identity");
    public static readonly Field Icon = fields.String("icon", "icon");
    public static readonly Field Master = fields.Struct("master", "司令信息", SimpleUser.fields);
    /// <summary>
    /// Maps a science's id to its level. LegionScienceInfo.Level reads the published map, so a
    /// change to the keys or the relation name has to be made there as well.
    /// </summary>
    public static readonly Field Sciences = fields
        .Map("sciences", "科技", Field.Int)
        .Publish(RelationData.LEGION_SCIENCES);
    public static readonly Field Data = fields.Map("data", "数据", Field.Int).Publish(RelationData.LEGION_DATA);
    public static readonly Field Total = fields.Map("total", "统计", Field.Int).Publish(RelationData.LEGION_TOTAL);
    public static readonly Field Position = fields.Vector2("position", "驻地");
    public static readonly Field ResourceRatio = fields.Map("resourceRatio", "资源兑换率", ResourceRatioInfo.fields);
    public static readonly Field AutoJoin = fields.Boolean("autoJoin", "自动加入");
    public static readonly Field IsApply = fields.Boolean("isApply", "申请状态");
    /// <summary>
    /// SignedInUser reads this flag from the player's own legion. RegionDetail then lets members of
    /// an official legion start battles and members of other legions join them.
    /// </summary>
    public static readonly Field IsOffice = fields.Boolean("isOffice", "官方");
    /// <summary>
    /// The plain opposite of IsApply: a legion whose apply flag is set can't be applied to again.
    /// </summary>
    public static readonly Field AllowApply = fields
        .Boolean("allowApply", "允许申请")
        .Computed(record => !record[IsApply].Flag);
}

/// <summary>A legion in full.</summary>
public static class LegionDetailInfo
{
    public const string UI_KEY = "LegionDetailInfo";
    public const string UI_LABEL = "军团详细信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field Title = fields.String("title", "title");
    public static readonly Field Notice = fields.String("notice", "notice");
    public static readonly Field Identity = fields.Int("identity", "identity");
    public static readonly Field Icon = fields.String("icon", "icon");
    /// <summary>
    /// Also decides the rights in LegionUserInfo: its IsMaster reads this field from the player's
    /// own legion through SignedInUser.Legion.
    /// </summary>
    public static readonly Field Master = fields.Struct("master", "司令信息", SimpleUser.fields);
    /// <summary>
    /// Uses the same relation name as LegionInfo.Sciences. Showing another legion's details
    /// therefore also changes the levels that science records look up.
    /// </summary>
    public static readonly Field Sciences = fields
        .Map("sciences", "科技", Field.Int)
        .Publish(RelationData.LEGION_SCIENCES);
    public static readonly Field Data = fields.Map("data", "数据", Field.Int).Publish(RelationData.LEGION_DATA);
    public static readonly Field Total = fields.Map("total", "统计", Field.Int).Publish(RelationData.LEGION_TOTAL);
    public static readonly Field Position = fields.Vector2("position", "驻地");
    public static readonly Field ResourceRatio = fields.Map("resourceRatio", "资源兑换率", ResourceRatioInfo.fields);
    public static readonly Field AutoJoin = fields.Boolean("autoJoin", "自动加入");
    public static readonly Field IsApply = fields.Boolean("isApply", "申请状态");
    public static readonly Field IsOffice = fields.Boolean("isOffice", "官方");
    /// <summary>
    /// The row is picked by two values of ConfigData and not by anything in the record, so it
    /// doesn't vary with the legion's level or id.
    /// </summary>
    public static readonly Field XPInfo = fields
        .Struct("xpInfo", "xp信息", ConfigData.XPFields)
        .FixedRow(ConfigData.type, ConfigData.legionXPKey);
    /// <summary>
    /// Compares user ids as text. The answer is no when nobody has signed in or the legion has no
    /// commander record.
    /// </summary>
    public static readonly Field IsMaster = fields
        .Boolean("isMaster", "司令")
        .Computed(record => SignedInUser.Is(record[Master]));
}

/// <summary>A legion's exchange rate for a resource.</summary>
public static class ResourceRatioInfo
{
    public const string UI_KEY = "ResourceRatioInfo";
    public const string UI_LABEL = "资源兑换";

    /// <summary>
    /// These rows fill the resourceRatio map of both LegionInfo and LegionDetailInfo, so a change
    /// here reaches both.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Resource = fields.String("resource", "资源");
    public static readonly Field Ratio = fields.Int("ratio", "比率");
    public static readonly Field Target = fields.String("target", "兑换目标");
}

/// <summary>A message to a legion's members, with rewards attached.</summary>
public static class LegionMessage
{
    public const string UI_KEY = "LegionMessage";
    public const string UI_LABEL = "军团消息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "id");
    public static readonly Field Title = fields.String("title", "标题");
    public static readonly Field Content = fields.String("content", "内容");
    public static readonly Field Receive = fields.List("receive", "奖励", ShowDataInfo.fields);
    public static readonly Field Status = fields.String("status", "状态");
    /// <summary>
    /// The callback hands the message's reward list and the received flag to ShowDataInfo.Handle,
    /// so Receive must be filled by the time it runs.
    /// </summary>
    public static readonly Field ReceiveStatus = fields
        .Boolean("receive_status", "奖励状态")
        .After((message, received) => ShowDataInfo.Handle(message[Receive], received.Flag));
    public static readonly Field CreateTime = fields.Times("createTime", "创建时间");
}

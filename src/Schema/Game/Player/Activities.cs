/*
 * Declares the layouts of activities, supply income, messages, actions on other players and help
 * texts. Some fields do more than hold a value: one flattens nested rewards, two are computed from
 * lists in the same record, and one passes a message's rewards on together with its claim flag.
 * These rules read sibling fields of the record they belong to, so the lists must be present in
 * that record for the results to mean anything.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A timed activity. Its reward tiers are flattened into one list.</summary>
public static class ActivityInfo
{
    public const string UI_KEY = "ActivityInfo";
    public const string UI_LABEL = "活动信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "标题");
    public static readonly Field Max = fields.Int("max", "保底次数");
    public static readonly Field Consume = fields.List("consume", "消耗", DataRelationReachInfo.fields);
    /// <summary>
    /// The source holds a list of tiers, each a list of rewards. SelectMany joins them in order, so
    /// [[a, b], [c]] becomes [a, b, c] and the tier borders are lost. A missing value is returned
    /// as it is, so it stays missing instead of turning into an empty list.
    /// </summary>
    public static readonly Field Receive = fields
        .ListList("receive", "奖励", ShowDataInfo.fields)
        .Fix(tiers => tiers.Exists ? Json.List(tiers.SelectMany(tier => tier)) : tiers);
    public static readonly Field Show = fields.Boolean("show", "显示");
    /// <summary>
    /// Follows from Consume through DataRelationInfo.AllMet, so it is not a value to be set by
    /// hand; to change the outcome, change the costs or what they are compared with.
    /// </summary>
    public static readonly Field Satisfy = fields
        .Boolean("satisfy", "满足条件")
        .Computed(record => DataRelationInfo.AllMet(record[Consume]));
}

/// <summary>The player's progress in an activity.</summary>
public static class UserActivityInfo
{
    public const string UI_KEY = "UserActivityInfo";
    public const string UI_LABEL = "用户活动记录";

    public static readonly FieldList fields = new();
    public static readonly Field Activity = fields.Struct("activity", "activity", ActivityInfo.fields);
    /// <summary>
    /// Counts towards the Max of the nested activity; no rule here caps it there or resets it.
    /// </summary>
    public static readonly Field Current = fields.Int("current", "当前次数");
    public static readonly Field IsFree = fields.Boolean("isFree", "免费");
}

/// <summary>The player's supply income and what has piled up.</summary>
public static class UserSupplyInfo
{
    public const string UI_KEY = "UserSupplyInfo";
    public const string UI_LABEL = "用户军备信息";

    public static readonly FieldList fields = new();
    public static readonly Field HourlyReceive = fields.List("hourlyReceive", "每小时收益", RelationTextInfo.fields);
    public static readonly Field DailyReceive = fields.List("dailyReceive", "每日收益", RelationTextInfo.fields);
    public static readonly Field Receive = fields.List("receive", "当前累计收益", RelationTextInfo.fields);
    /// <summary>
    /// Adds up the numbers of Receive, whatever they stand for: incomes of 120 and 30 give 150, and
    /// an empty list gives 0. The hourly and daily rates do not enter, so the result is a measure
    /// of what has piled up and not an amount of one currency.
    /// </summary>
    public static readonly Field ReceiveValue = fields
        .Int("receiveValue", "当前累计收益值")
        .Computed(record => record[Receive].Sum(income => income[RelationTextInfo.Number].Int));
}

/// <summary>A message to the player, with rewards attached.</summary>
public static class UserMessage
{
    public const string UI_KEY = "UserMessage";
    public const string UI_LABEL = "用户消息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "id");
    public static readonly Field Title = fields.String("title", "标题");
    public static readonly Field Content = fields.String("content", "内容");
    public static readonly Field Receive = fields.List("receive", "奖励", ShowDataInfo.fields);
    public static readonly Field Status = fields.Boolean("status", "状态");
    /// <summary>
    /// Hands the message's own reward list and the claim flag to ShowDataInfo.Handle, so Receive
    /// has to be filled in before this runs. Status is a separate flag and plays no part in it.
    /// </summary>
    public static readonly Field ReceiveStatus = fields
        .Boolean("receive_status", "奖励状态")
        .After((message, received) => ShowDataInfo.Handle(message[Receive], received.Flag));
    public static readonly Field CreateTime = fields.Times("createTime", "创建时间");
}

/// <summary>The actions that are offered on another player.</summary>
public static class OtherHandle
{
    public const string UI_KEY = "OtherHandle";
    public const string UI_LABEL = "用户操作";

    public static readonly FieldList fields = new();
    /// <summary>
    /// These three are plain flags without defaults or rules, so the code that offers the actions
    /// decides on them.
    /// </summary>
    public static readonly Field Friend = fields.Boolean("friend", "添加好友");
    public static readonly Field Message = fields.Boolean("message", "发送私信");
    public static readonly Field Legion = fields.Boolean("legion", "军团邀请");
}

/// <summary>An entry of the help texts.</summary>
public static class DescriptionInfo
{
    public const string UI_KEY = "DescriptionInfo";
    public const string UI_LABEL = "说明信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    /// <summary>
    /// A textual key beside the numeric Id; nothing here ties the two together or checks that a key
    /// is unique.
    /// </summary>
    public static readonly Field Key = fields.String("key", "KEY");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Show = fields.Boolean("show", "显示");
}

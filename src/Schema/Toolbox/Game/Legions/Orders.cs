/*
 * Describes trades, in which the player gives what Provide lists and gets what Exchange lists, and
 * the two wrappers that hold a player's or a legion's trades. Whether a trade can be made is
 * worked out for each OrderInfo from its Provide list, so both wrappers get that check by sharing
 * the same field list.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A trade: a payment for a reward.</summary>
public static class OrderInfo
{
    public const string UI_KEY = "OrderInfo";
    public const string UI_LABEL = "订单信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field Title = fields.String("title", "标题");
    /// <summary>
    /// The price of the trade. Its rows can be checked against what the player has, unlike those of
    /// Exchange, which describe the reward.
    /// </summary>
    public static readonly Field Provide = fields.List("provide", "提供", DataRelationReachInfo.fields);
    public static readonly Field Exchange = fields.List("exchange", "兑换", ShowDataInfo.fields);
    /// <summary>
    /// True when all entries of Provide are met; Exchange plays no part.
    /// </summary>
    public static readonly Field Satisfy = fields
        .Boolean("satisfy", "满足条件")
        .Computed(record => DataRelationInfo.AllMet(record[Provide]));
    public static readonly Field Error = fields
        .Boolean("error", "错误")
        .Computed(record => DataRelationReachInfo.GetError(record[Provide]));
}

/// <summary>The player's trades and the cost of renewing them.</summary>
public static class UserOrderWrap
{
    public const string UI_KEY = "UserOrderWrap";
    public const string UI_LABEL = "用户订单结构";

    public static readonly FieldList fields = new();
    public static readonly Field List = fields.List("list", "列表", OrderInfo.fields);
    public static readonly Field NextRefresh = fields.Times("nextRefresh", "下次刷新");
    /// <summary>
    /// Uses the same row type as OrderInfo.Provide, so a renewal's cost can be checked in the same
    /// way as a trade's price.
    /// </summary>
    public static readonly Field Consume = fields.List("consume", "刷新费用", DataRelationReachInfo.fields);
    public static readonly Field CanFree = fields.Boolean("canFree", "免费刷新");
}

/// <summary>The legion's trades.</summary>
public static class LegionOrderWrap
{
    public const string UI_KEY = "LegionOrderWrap";
    public const string UI_LABEL = "军团订单结构";

    /// <summary>
    /// Has no cost and no free renewal, unlike UserOrderWrap; code that handles both can rely on
    /// just List and NextRefresh.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field List = fields.List("list", "列表", OrderInfo.fields);
    public static readonly Field NextRefresh = fields.Times("nextRefresh", "下次刷新");
}

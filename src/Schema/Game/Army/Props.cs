/*
 * Declares the positional schemas for props as table rows, shop offers, owned stacks and stacks
 * carried by a unit. The prop schema ends with three flags worked out from columns read before
 * them. A shop offer carries its whole prop record inside it, while both kinds of stack carry only
 * a prop id and take the shared row from the reference data, which must be loaded first. In each
 * class `fields` must stay above the members that append to it.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A row of the table of props, the items that a player keeps between games.</summary>
public static class PropInfo
{
    public const string UI_KEY = "PropInfo";
    public const string UI_LABEL = "道具结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Name = fields.String("name", "标题");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field Quality = fields.Int("quality", "质量");
    public static readonly Field CanSell = fields.Boolean("canSell", "是否可卖");
    public static readonly Field Mode = fields.Byte("mode", "道具模式");
    public static readonly Field Max = fields.Int("max", "max");
    public static readonly Field DirectId = fields.Int("direct_id", "指令id");
    public static readonly Field Require = fields.List("require", "装载条件", CompareDataRelationReachInfo.fields);
    public static readonly Field Effect = fields.List("effect", "使用效果", ShowTextInfo.fields);
    public static readonly Field Receive = fields.List("receive", "使用得到", RelationTextInfo.fields);
    public static readonly Field SellReceive = fields.List("sell_receive", "出售得到", RelationTextInfo.fields);
    public static readonly Field Type = fields.String("type", "种类");
    public static readonly Field Show = fields.Boolean("show", "显示");
    /// <summary>
    /// Modes 0 and 2 give true, any other mode false. A null mode element is read as 0 and so gives
    /// true as well. This and the two flags below take places 15 to 17 without reading them, so a
    /// column added after them needs At with its real position.
    /// </summary>
    public static readonly Field IsUse = fields.Boolean("isUse", "使用").Computed(record => record[Mode].Int is 0 or 2);
    /// <summary>
    /// Repeats canSell under the key isSell, the same key that equipment rows have.
    /// </summary>
    public static readonly Field IsSell = fields.Boolean("isSell", "出售").Computed(record => record[CanSell].Flag);
    /// <summary>
    /// Depends on the two flags above, which must already be in the record. With mode 1 and canSell
    /// true, isUse is false and isSell true, so this is true; with mode 2 it is false, because the
    /// prop can also be used.
    /// </summary>
    public static readonly Field IsOnlySell = fields
        .Boolean("isOnlySell", "仅出售")
        .Computed(record => !record[IsUse].Flag && record[IsSell].Flag);
}

/// <summary>A prop that the shop offers.</summary>
public static class ShopPropInfo
{
    public const string UI_KEY = "ShopPropInfo";
    public const string UI_LABEL = "商品道具结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Consume = fields.List("consume", "购买消耗", DataRelationReachInfo.fields);
    public static readonly Field Require = fields.List("require", "购买条件", CompareDataRelationReachInfo.fields);
    /// <summary>
    /// Parsed from the offer's own element 3 with the full prop schema, computed flags included. No
    /// reference table is consulted, so this record is not the shared row that the stacks below
    /// point to.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "道具信息", PropInfo.fields);
    public static readonly Field Show = fields.Boolean("show", "显示");
}

/// <summary>A stack of props that the player owns.</summary>
public static class UserPropInfo
{
    public const string UI_KEY = "UserPropInfo";
    public const string UI_LABEL = "用户道具信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "Id");
    public static readonly Field PropId = fields.Int("propId", "道具id");
    public static readonly Field Number = fields.Int("number", "数量");
    /// <summary>
    /// The key is propId, not the stack's own id: a stack with id 5 and propId 12 gets the row
    /// under "12". The row is shared by all stacks of that prop, so data about one stack must not
    /// be written into it.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "信息", PropData.fields).Row(PropData.type, PropId);
}

/// <summary>A stack of props that a unit carries.</summary>
public static class PropInUserInfo
{
    public const string UI_KEY = "PropInUserInfo";
    public const string UI_LABEL = "使用中道具信息";

    public static readonly FieldList fields = new();
    public static readonly Field PropId = fields.Int("propId", "道具id");
    public static readonly Field Number = fields.Int("number", "数量");
    /// <summary>
    /// Works as in UserPropInfo, but the record has no id of its own, so propId is element 0 and
    /// this field takes place 2. It must stay below PropId, whose stored value it reads.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "信息", PropData.fields).Row(PropData.type, PropId);
}

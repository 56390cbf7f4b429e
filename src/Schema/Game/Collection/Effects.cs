namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>Effects and the things that they apply to.</summary>
public static class EffectItem
{
    public const string UI_KEY = "EffectItem";
    public const string UI_LABEL = "效果信息";

    public static readonly FieldList fields = new();
    public static readonly Field Relations = fields.List("relations", "关系", EffectItemRelation.fields);
    public static readonly Field List = fields.List("list", "列表", EffectItemListItem.fields);

    /// <summary>The attribute values of a list of these. A later effect replaces an earlier one.</summary>
    internal static Json AttributesOf(Json items) => EffectInfo.AttributesOf(items.SelectMany(item => item[List]));
}

/// <summary>The things that an effect applies to, by type and id.</summary>
public static class EffectItemRelation
{
    public const string UI_KEY = "EffectItemRelation";
    public const string UI_LABEL = "效果目标信息";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Ids = fields.List("ids", "IDs", Field.Int);
}

/// <summary>One effect.</summary>
public static class EffectItemListItem
{
    public const string UI_KEY = "EffectItemListItem";
    public const string UI_LABEL = "效果列表信息";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Key = fields.Int("key", "KEY");
    public static readonly Field Value = fields.Int("value", "VALUE");
}

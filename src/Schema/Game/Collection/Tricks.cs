/*
 * Declares the rows behind hero slots, trick settings and skins. TrickInfo rows become the
 * candidates that HeroInfo lists per slot, and UserHeroInfo then writes the purchase and select
 * marks into them. TrickSetting pairs a trick's id with a level and looks the trick up by that id.
 * StrengthenInfo rows are found by a player's skin id, and GetAttr turns their effects into the
 * attributes that Upgrades.SkinAttributes returns.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A row of the trick table: a skill or trait for a hero's slot.</summary>
public static class TrickInfo
{
    public const string UI_KEY = "TrickInfo";
    public const string UI_LABEL = "特技信息";
    public const string Lock = "lock";

    public static readonly FieldList fields = new();
    /// <summary>
    /// A number here, but UserHeroInfo compares it as text with the unlocked ids, so 12 matches an
    /// unlocked entry whose text is "12".
    /// </summary>
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Name = fields.String("name", "标题");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Category = fields.String("category", "分类");
    public static readonly Field Quality = fields.Int("quality", "品级");
    public static readonly Field Effect = fields.List("effect", "效果", EffectItemListItem.fields).Ignore();
    public static readonly Field Buy = fields.List("buy", "购买", DataRelationReachInfo.fields);
    /// <summary>
    /// Written by UserHeroInfo.Refresh, which tests the id against the hero's unlocked ids.
    /// RefreshItem reads it to decide whether a trick is free: one marked candidate in the slot is
    /// enough to make the slot no longer free. Refresh therefore has to run first for the same
    /// hero.
    /// </summary>
    public static readonly Field Purchase = fields.Boolean("purchase", "已购买").Ignore();
    /// <summary>
    /// UserHeroInfo.RefreshItem rewrites this for the whole slot, so choosing index 2 clears the
    /// mark that index 0 had before.
    /// </summary>
    public static readonly Field Select = fields.Boolean("select", "选中").Ignore();
}

/// <summary>A trick of a character, with the level that unlocks it.</summary>
public static class TrickSetting
{
    public const string UI_KEY = "TrickSetting";
    public const string UI_LABEL = "特技配置";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Level = fields.String("level", "key");
    public static readonly Field Info = fields.Struct("info", "Info", TrickData.fields).Row(TrickData.type, Id);
}

/// <summary>A row of the strengthen table: a building's upgrade, or a skin.</summary>
public static class StrengthenInfo
{
    public const string UI_KEY = "StrengthenInfo";
    public const string UI_LABEL = "强化信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    /// <summary>
    /// For a character's skin this is the second half of the model key: "a" with the skin key "b"
    /// gives "a-b" in UserCharacterInfo.
    /// </summary>
    public static readonly Field Key = fields.String("key", "Key");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Category = fields.String("category", "分类");
    public static readonly Field Level = fields.Int("level", "等级");
    /// <summary>
    /// A flat list of single effects, which GetAttr takes as it is. EffectItem nests the same
    /// entries one level deeper, so its lists go through EffectItem.AttributesOf, which flattens
    /// them first.
    /// </summary>
    public static readonly Field Effect = fields.List("effect", "效果", EffectItemListItem.fields);
    public static readonly Field Require = fields.List("require", "条件", DataRelationReachInfo.fields);
    public static readonly Field Consume = fields.List("consume", "消耗", DataRelationReachInfo.fields);
    public static readonly Field Buy = fields.List("buy", "购买", DataRelationReachInfo.fields);
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field Select = fields.Boolean("select", "选中").Ignore();
    public static readonly Field Purchase = fields.Boolean("purchase", "已购买").Ignore();

    /// <summary>The attribute bonuses in a row's list of effects.</summary>
    public static Json GetAttr(Json arr) => EffectInfo.AttributesOf(arr);
}

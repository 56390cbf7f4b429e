/*
 * Declares the player's record of a character and derives what the menus show from a few stored
 * values: the character id, the counters, the skin and the purchase flag. Info and SkinInfo are
 * looked up by id, and level, costs and upgrade permission come from Upgrades, which heroes use
 * too. Only the size-dependent attributes and the model key are worked out here. SetData changes a
 * counter in Data and leaves the derived fields as they were.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>The player's copy of a character, with what the menus show of it.</summary>
public static class UserCharacterInfo
{
    public const string UI_KEY = "UserCharacterInfo";
    public const string UI_LABEL = "玩家角色详情";

    /// <summary>
    /// Picks the character counters when Upgrades asks for a group id. Heroes pass "hero", so the
    /// same key, such as "level", can lead to a different counter.
    /// </summary>
    private const string Kind = "character";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field CId = fields.String("cId", "cId");
    public static readonly Field Data = fields.Map("data", "数据", Field.Int);
    public static readonly Field Skin = fields.Int("skin", "皮肤");
    public static readonly Field Buy = fields.Boolean("buy", "购买");
    public static readonly Field Select = fields.Boolean("select", "选择");
    public static readonly Field Show = fields.Boolean("show", "显示");
    /// <summary>
    /// Looked up by CId, not by Id as in UserHeroInfo. The level costs, the attributes and the keys
    /// below are read from this row.
    /// </summary>
    public static readonly Field Info = fields
        .Struct("info", "角色信息", CharacterData.fields)
        .Row(CharacterData.type, CId)
        .Refreshed();
    public static readonly Field Level = fields
        .Int("level", "level")
        .Computed(record => Upgrades.LevelOf(record, Kind));
    /// <summary>
    /// The level counted from 0, so level 1 gives 0.
    /// </summary>
    public static readonly Field LevelIndex = fields
        .Int("levelIndex", "levelIndex")
        .Computed(record => record[Level].Int - 1);
    public static readonly Field Max = fields.Boolean("max", "Max").Computed(Upgrades.IsMax);
    public static readonly Field LevelText = fields.String("levelText", "level文字").Computed(Upgrades.LevelText);
    public static readonly Field UpdateConsume = fields
        .List("updateConsume", "升级消耗", DataRelationReachInfo.fields)
        .Computed(Upgrades.Costs);
    /// <summary>
    /// Reduces the cost list to its first entry, whose Ok flag Upgrades.IsAllowed tests, so it
    /// depends on UpdateConsume being up to date.
    /// </summary>
    public static readonly Field UpdateConsumeValue = fields
        .Struct("updateConsumeValue", "升级消耗值", DataRelationReachInfo.fields)
        .Computed(record => DataRelationReachInfo.FirstOf(record[UpdateConsume]));
    public static readonly Field AllowUpdate = fields.Boolean("allowUpdate", "允许升级").Computed(Upgrades.IsAllowed);

    /// <summary>The size whose attributes the page shows: "small", "middle" or "large".</summary>
    public static readonly Field Type = fields.String("type", "Type").Ignore();
    public static readonly Field Index = fields.Int("index", "Index").Ignore();
    /// <summary>
    /// Depends on Type, which is set from outside the record's own data, so a new size shows only
    /// once this is computed again.
    /// </summary>
    public static readonly Field Attr = fields.Map("attr", "属性").Computed(AttributesOfSize);
    public static readonly Field SkinInfo = fields
        .Struct("skinInfo", "皮肤信息", StrengthenData.fields)
        .Row(StrengthenData.type, Skin);
    /// <summary>
    /// Differs from Key when a skin is worn: character "a" with skin "b" has the skin key "b" but
    /// the key "a-b". Without a skin both are "a".
    /// </summary>
    public static readonly Field SkinKey = fields.String("skinKey", "皮肤Key").Computed(Upgrades.SkinKey);
    public static readonly Field Key = fields.String("key", "Key").Computed(ModelKey);
    public static readonly Field SkinAttr = fields.Map("skinAttr", "皮肤属性").Computed(Upgrades.SkinAttributes);
    public static readonly Field Trophy = fields.Int("trophy", "奖杯").Ignore();

    /// <summary>The attribute values of a list of <see cref="EffectItem"/>.</summary>
    public static Json GetAttr(Json arr) => EffectItem.AttributesOf(arr);

    /// <summary>Sets a counter such as "level". The computed fields follow with the next refresh.</summary>
    public static Json SetData(Json obj, string key, int value) => Upgrades.SetCounter(obj, Kind, key, value);

    private static Json AttributesOfSize(Json character)
    {
        var size = character[Type].Text;
        // The size doubles as the name of a field in the character row, so only these three names
        // are let through. Any other text gives null instead of reading an unrelated field.
        return size is "small" or "middle" or "large" ? GetAttr(character[Info][size]) : Json.Null;
    }

    private static Json ModelKey(Json character)
    {
        var key = character[Info][CharacterInfo.Key];
        return Upgrades.HasSkin(character) ? $"{key.Text}-{character[SkinInfo][StrengthenInfo.Key].Text}" : key;
    }
}

/*
 * Declares how a hero row is read: plain columns come first, then fields looked up in the trick,
 * unit and configuration tables by ids or by a fixed key. UserHeroInfo.Info embeds the resulting
 * row, and the selection code there takes the trick lists as the candidates of each slot.
 * GameSchemas.LoadTables loads tricks and units before heroes, because these lookups need them.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A row of the hero table, with the tricks that fit each of its slots.</summary>
public static class HeroInfo
{
    public const string UI_KEY = "HeroInfo";
    public const string UI_LABEL = "英雄信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Key = fields.String("key", "Key");
    public static readonly Field Icon = fields.String("icon", "Icon");
    public static readonly Field Level = fields.Int("level", "level");
    public static readonly Field UnitId = fields.String("unitId", "模型Id");
    public static readonly Field Consume = fields.List("consume", "购买消耗", DataRelationReachInfo.fields);
    public static readonly Field DirectIds1 = fields.List("directIds1", "技能id列表", Field.Int);
    public static readonly Field DirectIds2 = fields.List("directIds2", "被动id列表", Field.Int);
    public static readonly Field TrickIds1 = fields.List("trickIds1", "属性id列表1", Field.Int);
    public static readonly Field TrickIds2 = fields.List("trickIds2", "属性id列表2", Field.Int);
    public static readonly Field StrengthenId = fields.Int("strengthenId", "强化id");
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field StrengthenList = fields
        .List("strengthenList", "强化列表", SortListInfo.fields)
        .Fix(SortListInfo.OrEmpty);
    /// <summary>
    /// Static initialisers run from top to bottom and Rows receives DirectIds1 as a value, so the
    /// id columns must stay above the lists that use them. The key "active" is also a slot name:
    /// UserHeroInfo reads the candidates with its own field of that key, so the two must change
    /// together.
    /// </summary>
    public static readonly Field Active = fields
        .List("active", "技能列表", TrickData.fields)
        .Rows(TrickData.type, DirectIds1);
    public static readonly Field Passive = fields
        .List("passive", "被动列表", TrickData.fields)
        .Rows(TrickData.type, DirectIds2);
    public static readonly Field Attr1 = fields
        .List("attr1", "属性1列表", TrickData.fields)
        .Rows(TrickData.type, TrickIds1);
    public static readonly Field Attr2 = fields
        .List("attr2", "属性2列表", TrickData.fields)
        .Rows(TrickData.type, TrickIds2);
    /// <summary>
    /// A single trick instead of a list, and taken from the trick table, not the strengthen table.
    /// UserHeroInfo.RefreshItem has a separate branch for it.
    /// </summary>
    public static readonly Field Strengthen = fields
        .Struct("strengthen", "强化信息", TrickData.fields)
        .Row(TrickData.type, StrengthenId);
    public static readonly Field SkinList = fields
        .List("skinList", "皮肤列表")
        .Computed(record => SortListInfo.IdsOf(record[StrengthenList]));
    public static readonly Field UnitInfo = fields
        .Struct("unitInfo", "模型Info", UnitData.fields)
        .Row(UnitData.type, UnitId);
    /// <summary>
    /// The key is fixed, so heroes share one row. Upgrades.Costs reads it through
    /// CharacterInfo.LevelInfo for heroes too, so both fields need the same key.
    /// </summary>
    public static readonly Field LevelInfo = fields
        .Struct("levelInfo", "等级信息", ConfigData.LevelConsumeFields)
        .FixedRow(ConfigData.type, ConfigData.heroConsumeKey)
        .Refreshed();
}

/*
 * Describes a row of the character table, together with the rows it points to in other tables.
 * DirectId leads to the commander's command, UnitId to its model, and LevelInfo to a row of the
 * configuration table. Lists that may be absent are replaced when read, so that the fields built
 * on them, such as SkinList, have a list to work with.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A row of the character table: a commander.</summary>
public static class CharacterInfo
{
    public const string UI_KEY = "CharacterInfo";
    public const string UI_LABEL = "角色信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Key = fields.String("key", "Key");
    public static readonly Field Icon = fields.String("icon", "Icon");
    public static readonly Field Level = fields.Int("level", "level");
    public static readonly Field DirectId = fields.String("directId", "DirectId");
    public static readonly Field Effect = fields.String("effect", "Effect").Ignore();
    /// <summary>
    /// A missing list becomes an empty one, so a loop over the tricks needs no check; a list that
    /// exists is passed on unchanged.
    /// </summary>
    public static readonly Field Tricks = fields
        .List("tricks", "特技配置列表", TrickSetting.fields)
        .Fix(tricks => tricks.Exists ? tricks : Json.List());
    public static readonly Field UnitId = fields.String("unitId", "模型Id");
    public static readonly Field Consume = fields.List("consume", "购买消耗", DataRelationReachInfo.fields);
    public static readonly Field DirectDesc = fields.String("directDesc", "指令描述");
    public static readonly Field Small = fields.List("small", "小", EffectItem.fields);
    public static readonly Field Middle = fields.List("middle", "中", EffectItem.fields);
    public static readonly Field Large = fields.List("large", "大", EffectItem.fields);
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field StrengthenList = fields
        .List("strengthenList", "强化列表", SortListInfo.fields)
        .Fix(SortListInfo.OrEmpty);
    /// <summary>
    /// Holds ids taken from StrengthenList and not the entries themselves, by the same helper that
    /// fills PowerList in BuildInfo.
    /// </summary>
    public static readonly Field SkinList = fields
        .List("skinList", "皮肤列表")
        .Computed(record => SortListInfo.IdsOf(record[StrengthenList]));
    /// <summary>
    /// DirectId is handed over while the class is being initialised, so its declaration has to stay
    /// above this one.
    /// </summary>
    public static readonly Field DirectInfo = fields
        .Struct("directInfo", "指令Info", DirectData.fields)
        .Row(DirectData.type, DirectId);
    public static readonly Field UnitInfo = fields
        .Struct("unitInfo", "模型Info", UnitData.fields)
        .Row(UnitData.type, UnitId);
    /// <summary>
    /// The key is a constant, not a value of the record, so all commanders share one row of level
    /// costs.
    /// </summary>
    public static readonly Field LevelInfo = fields
        .Struct("levelInfo", "等级信息", ConfigData.LevelConsumeFields)
        .FixedRow(ConfigData.type, ConfigData.characterConsumeKey)
        .Refreshed();
}

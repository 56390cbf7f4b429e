/*
 * Describes the rows of the card table, the levels of a card, and the items that are bought and
 * used in a match. A CardInfo row holds its CardLevelInfo entries, and index 0 is the base level.
 * The marks Ok and Show on these entries are plain stored values: RefreshLevel sets them from the
 * card's Level, so it has to run again after Level or Levels changes. ToolInfo stands apart from
 * the cards and links an item to its command through DirectId.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>A row of the card table.</summary>
public static class CardInfo
{
    public const string UI_KEY = "CardInfo";
    public const string UI_LABEL = "卡片信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field Quility = fields.Int("quility", "质量");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Require = fields.Struct("require", "条件").Ignore();
    public static readonly Field EffectText = fields.Struct("effectText", "效果描述").Ignore();
    public static readonly Field TargetEffect = fields.Struct("targetEffect", "目标效果").Ignore();
    public static readonly Field Levels = fields.List("levels", "等级信息", CardLevelInfo.fields);
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field Select = fields.Boolean("select", "选中");
    /// <summary>
    /// Joins the two with a hyphen: Type "a" and Icon "7" give "a-7". Icon files or sprites looked
    /// up by this name have to follow the same pattern.
    /// </summary>
    public static readonly Field TypeIcon = fields
        .String("typeIcon", "类型图标")
        .Computed(record => $"{record[Type].Text}-{record[Icon].Text}");
    /// <summary>
    /// Counts all entries of Levels, the base entry at index 0 included.
    /// </summary>
    public static readonly Field MaxLevel = fields.Int("maxLevel", "最大等级").Computed(record => record[Levels].Count);
    public static readonly Field Level = fields.Int("level", "等级");

    /// <summary>Hides the base level and marks the levels that the card has reached.</summary>
    public static void RefreshLevel(Json obj)
    {
        // Changes the entries in place. Missing levels count as an empty list only if Count is 0,
        // in which case neither step below does anything.
        var levels = obj[Levels];
        if (levels.Count > 0)
            levels[0][CardLevelInfo.Show] = false;

        // Starts at 1, as the base level is hidden and needs no mark. With four entries and Level
        // 2, entries 1 and 2 become true and entry 3 false. False is written too, so a lowered
        // Level clears old marks.
        for (var level = 1; level < levels.Count; level++)
            levels[level][CardLevelInfo.Ok] = obj[Level].Int >= level;
    }
}

/// <summary>One level of a card.</summary>
public static class CardLevelInfo
{
    public const string UI_KEY = "CardLevelInfo";
    public const string UI_LABEL = "卡片等级信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Ok = fields.Boolean("ok", "生效").Default(false).Ignore();
    /// <summary>
    /// True by default, which is why RefreshLevel has to touch the base entry alone.
    /// </summary>
    public static readonly Field Show = fields.Boolean("show", "显示").Default(true).Ignore();
}

/// <summary>A row of the table of items that are bought and used in a match.</summary>
public static class ToolInfo
{
    public const string UI_KEY = "ToolInfo";
    public const string UI_LABEL = "局内道具信息";

    /// <summary>
    /// RefreshShopInfo has one chance for each of the levels 1 to 3, so a further level needs a
    /// change there as well.
    /// </summary>
    private const int TopLevel = 3;

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field Category = fields.String("category", "分类");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Buy = fields.Int("buy", "买");
    public static readonly Field Sell = fields.Int("sell", "卖");
    public static readonly Field DirectId = fields.Int("directId", "操作指令");
    public static readonly Field Require = fields.Struct("require", "条件").Ignore();
    public static readonly Field EffectText = fields.Struct("effectText", "效果描述").Ignore();
    public static readonly Field TargetEffect = fields.Struct("targetEffect", "目标效果").Ignore();
    public static readonly Field LevelUp = fields.Int("levelUp", "升级");
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field Select = fields.Boolean("select", "选中");
    /// <summary>
    /// Tests for equality: level 3 gives true, while 2 and 4 both give false.
    /// </summary>
    public static readonly Field Max = fields
        .Boolean("max", "最高级")
        .Computed(record => record[Level].Int == TopLevel);
    public static readonly Field DirectInfo = fields
        .Struct("directInfo", "指令Info", DirectData.fields)
        .Row(DirectData.type, DirectId);
}

namespace project.game.define;

using Kiv;

/// <summary>An item in a match's shop.</summary>
public static class ShopItemInfo
{
    public const string UI_KEY = "ShopItemInfo";
    public const string UI_LABEL = "商店道具信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field Info = fields.Struct("info", "信息", ToolData.fields).Row(ToolData.type, Id);
    public static readonly Field Buy = fields.Boolean("buy", "已购买").Default(false);
}

/// <summary>An item that a player holds in a match, and how many.</summary>
public static class ItemInfo
{
    public const string UI_KEY = "ItemInfo";
    public const string UI_LABEL = "道具信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field Number = fields.Int("number", "数量");
    public static readonly Field Info = fields.Struct("info", "信息", ToolData.fields).Row(ToolData.type, Id);
}

/// <summary>A card that a player holds in a match, and how many.</summary>
public static class TalentInfo
{
    public const string UI_KEY = "TalentInfo";
    public const string UI_LABEL = "天赋信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field Number = fields.Int("number", "数量");
    public static readonly Field Info = fields.Struct("info", "信息", CardData.fields).Row(CardData.type, Id);
}

/// <summary>A hero that can be recruited in a match.</summary>
public static class RecruitInfo
{
    public const string UI_KEY = "RecruitInfo";
    public const string UI_LABEL = "招募信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field Recruit = fields.Boolean("recruit", "已招募");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Info = fields.Struct("info", "信息", HeroData.fields).Row(HeroData.type, Id);
}

/// <summary>The cards that a level-up offers.</summary>
public static class RefreshCardInfo
{
    public const string UI_KEY = "RefreshCardInfo";
    public const string UI_LABEL = "刷新卡牌信息";

    public static readonly FieldList fields = new();
    public static readonly Field IdList = fields.List("idList", "id列表", Field.Int);
    public static readonly Field Gold = fields.Int("gold", "金币");
    public static readonly Field List = fields.List("list", "列表", CardData.fields).Rows(CardData.type, IdList);
}

/// <summary>A match's shop.</summary>
public static class RefreshShopInfo
{
    public const string UI_KEY = "RefreshShopInfo";
    public const string UI_LABEL = "刷新商店信息";
    public const string IdList = "idList";

    public static readonly FieldList fields = new();
    public static readonly Field List = fields.List("list", "列表", ItemInfo.fields);
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field RefreshGold = fields.Int("refreshGold", "刷新金币");
    public static readonly Field LevelUpGold = fields.Int("levelUpGold", "升级金币");

    /// <summary>The chances in percent of items of level 1, 2 and 3: this field and the next two.</summary>
    public static readonly Field T = fields.Int("t", "铜");
    public static readonly Field Y = fields.Int("y", "银");
    public static readonly Field J = fields.Int("j", "金");
}

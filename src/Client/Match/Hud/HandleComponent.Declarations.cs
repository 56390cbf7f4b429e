/*
 * Hands the HUD's names and labels to the reference data in one static pass. RegisterRefData first
 * declares the page's keys and parts, then walks the two tables above it for the refresh parts and
 * the upgrade fields, adds some nested keys one by one, and last registers the field tables of the
 * info classes. It reads constants and static tables, so it needs no HUD instance. An entry added
 * to RefreshKeys or UpgradeRow is registered without a change to the method.
 */
namespace project.game.component;

using Kiv;
using project.core.define;
using project.game.define;

// What the HUD's templates may name. The build checks them against it.
public sealed partial class HandleComponent
{
    /// <summary>Parts of the HUD that are bound again by themselves, since they change several times a second.</summary>
    private static readonly string[] RefreshKeys =
    [
        REFRESH_VALUE,
        BuildList.REFRESH_BUILD,
        HeroList.REFRESH_UNIT,
        HudNews.REFRESH_EVENT,
        BuildMenu.REFRESH_MENU,
    ];

    /// <summary>What the building's menu shows of an upgrade.</summary>
    private static readonly (string Key, string Label)[] UpgradeRow =
    [
        ("key", "建筑"),
        ("name", "名称"),
        ("desc", "描述"),
        ("isConversion", "改建"),
        ("price", "价格"),
        ("action", "操作"),
        ("isShort", "兵力不足"),
    ];

    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(HandleComponent), COMPONENT_KEY);
        PageKeys.DeclareParts<HudPart>(COMPONENT_KEY);
        foreach (var part in RefreshKeys)
            RefData.AddRef("refreshKey", part, "");
        // Upgrade fields go under the fixed name MenuUpgrade rather than the component's key, so
        // price, for example, is paired there with 价格.
        foreach (var (key, label) in UpgradeRow)
            Define.AddRef("MenuUpgrade", key, label);
        Define.AddRef(COMPONENT_KEY, $"{BuildMenu.MENU_NUMBER}.gate", "维修消耗");
        // Takes just the names from the described choices and drops their values, so the declared
        // keys follow whatever the order bar offers.
        foreach (var choice in OrderBar.DescribeChoices().Keys)
            Define.AddRef(COMPONENT_KEY, $"{OrderBar.ORDER_CHOICES}.{choice}", "自动派兵选项");
        foreach (var machine in (string[])[SelfInfo.Siege, SelfInfo.Aerial, SelfInfo.Blockade])
            Define.AddRef(COMPONENT_KEY, $"{SELF_INFO}.{machine}", "器械数量");
        // These five tables describe entries that the component itself holds, so they hang under
        // COMPONENT_KEY and the entry's key.
        Define.AddRef(COMPONENT_KEY, HeroList.HERO_SELECT_LIST, RecruitInfo.UI_LABEL, RecruitInfo.fields);
        Define.AddRef(COMPONENT_KEY, SELF_INFO, SelfInfo.UI_LABEL, SelfInfo.fields);
        Define.AddRef(COMPONENT_KEY, TalentChoice.REFRESH_CARD_INFO, RefreshCardInfo.UI_LABEL, RefreshCardInfo.fields);
        Define.AddRef(COMPONENT_KEY, ItemShop.REFRESH_SHOP_INFO, RefreshShopInfo.UI_LABEL, RefreshShopInfo.fields);
        Define.AddRef(COMPONENT_KEY, BuildMenu.MENU_TOOL, ToolInfo.UI_LABEL, ToolInfo.fields);
        // From here on a table is registered under its own UI_KEY. ToolInfo, RefreshCardInfo and
        // RefreshShopInfo come up a second time, because they also describe an entry of the
        // component above.
        Define.AddRef(BuffInfo.UI_KEY, BuffInfo.UI_LABEL, BuffInfo.fields);
        Define.AddRef(CardInfo.UI_KEY, CardInfo.UI_LABEL, CardInfo.fields);
        Define.AddRef(CardLevelInfo.UI_KEY, CardLevelInfo.UI_LABEL, CardLevelInfo.fields);
        Define.AddRef(SortInfo.UI_KEY, SortInfo.UI_LABEL, SortInfo.fields);
        Define.AddRef(DirectInfo.UI_KEY, DirectInfo.UI_LABEL, DirectInfo.fields);
        Define.AddRef(ItemInfo.UI_KEY, ItemInfo.UI_LABEL, ItemInfo.fields);
        Define.AddRef(ToolInfo.UI_KEY, ToolInfo.UI_LABEL, ToolInfo.fields);
        Define.AddRef(ShopItemInfo.UI_KEY, ShopItemInfo.UI_LABEL, ShopItemInfo.fields);
        Define.AddRef(MachineInfo.UI_KEY, MachineInfo.UI_LABEL, MachineInfo.fields);
        Define.AddRef(ChangeMessageInfo.UI_KEY, ChangeMessageInfo.UI_LABEL, ChangeMessageInfo.fields);
        Define.AddRef(EventMessageInfo.UI_KEY, EventMessageInfo.UI_LABEL, EventMessageInfo.fields);
        Define.AddRef(BuildInfoSimple.UI_KEY, BuildInfoSimple.UI_LABEL, BuildInfoSimple.fields);
        Define.AddRef(UnitInfoSimple.UI_KEY, UnitInfoSimple.UI_LABEL, UnitInfoSimple.fields);
        Define.AddRef(RefreshCardInfo.UI_KEY, RefreshCardInfo.UI_LABEL, RefreshCardInfo.fields);
        Define.AddRef(RefreshShopInfo.UI_KEY, RefreshShopInfo.UI_LABEL, RefreshShopInfo.fields);
    }
}

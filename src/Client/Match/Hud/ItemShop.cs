namespace project.game.component;

using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

/// <summary>The shop, where gold buys items.</summary>
public sealed class ItemShop : HudPart
{
    /// <summary>What is on offer.</summary>
    [StateKey]
    public const string REFRESH_SHOP_INFO = "refreshShopInfo";

    [StateKey]
    private const string SHOP_SHOW = "shopShow";

    public ItemShop(HandleComponent hud)
        : base(hud)
    {
        const string Shop = Aiming.ITEM_HANDLE;
        var showOffer = WhileAlive<Json>(ShowOffer);
        Page.OnClick(Shop, Open);
        Page.OnEvent(Shop, UIEvent.Close, Close);
        Page.OnEvent(Shop, UIEvent.Refresh, () => Once("refresh", () => PlayerRequest.RefreshShop(showOffer)));
        Page.OnEvent(Shop, UIEvent.Upgrade, () => Once("level", () => PlayerRequest.LevelUpShop(showOffer)));
        Page.OnEvent(Shop, UIEvent.Buy, (int index) => Once($"offer {index}", () => Buy(index)));
        Page.OnEvent(Shop, UIEvent.Sell, (int slot) => Sell(slot));
        Page.OnEvent(
            Shop,
            UIEvent.Upgrade,
            (int slot) => Once($"slot {slot}", () => PlayerRequest.LevelUpItem(slot, Ignore))
        );
    }

    protected internal override void Close() => Set(SHOP_SHOW, false);

    public static void ReportTrade(string toast)
    {
        Toast.Info(toast);
        Play(SoundType.Coin);
    }

    private void Open()
    {
        if (Hud.Get<Catalogues>().Items.Count == 0)
        {
            Toast.Warn("该地图禁用所有道具");
            return;
        }
        ReadOnce(REFRESH_SHOP_INFO, PlayerRequest.FreeRefreshShop);
        CloseOthers();
        Set(SHOP_SHOW, true);
    }

    /// <summary>An offer is taken from the click on, so that a double click does not buy it twice.</summary>
    private void Buy(int index)
    {
        var offer = State[REFRESH_SHOP_INFO][RefreshShopInfo.List][index];
        if (offer[ShopItemInfo.Buy].Flag || IsOfferNew)
            return;
        offer[ShopItemInfo.Buy] = true;
        PlayerRequest.BuyItem(offer[ShopItemInfo.Id].Int, WhileAlive<bool>(paid => OnBought(offer, paid)));
    }

    private void OnBought(Json offer, bool paid)
    {
        offer[ShopItemInfo.Buy] = paid;
        Page.RefreshUI();
        if (!paid)
            return;
        ReportTrade("购买成功");
        Page.Trigger(HandleComponent.Event.UseTool);
        if (State[REFRESH_SHOP_INFO][RefreshShopInfo.List].All(row => row[ShopItemInfo.Buy].Flag))
            PlayerRequest.FreeRefreshShop(ShowOffer);
    }

    private void ShowOffer(Json offer) => RenewOffer(REFRESH_SHOP_INFO, offer);

    private void Sell(int slot)
    {
        var items = Hud.Get<ItemSlots>();
        if (items.Take(slot))
            PlayerRequest.SellItem(slot, WhileAlive<bool>(OnAnswer));

        void OnAnswer(bool isSold)
        {
            if (isSold)
                ReportTrade("出售成功");
            items.Read();
        }
    }
}

namespace project.game.component;

using Game.Defines;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

// What gold buys: items in the shop, and badges for the clicked building.
public sealed partial class HandleComponent
{
    private const string Bought = "购买成功";

    private bool _badgeInFlight;

    private void InitShop()
    {
        const string Shop = Keys.ItemHandle;
        var showOffer = WhileAlive<Json>(offer => Set(Keys.RefreshShopInfo, offer));
        Page.OnClick(Shop, OpenShop);
        Page.OnEvent(Shop, UIEvent.Close, () => Set(Keys.ShopShow, false));
        Page.OnEvent(Shop, UIEvent.Refresh, () => PlayerRequest.RefreshShop(showOffer));
        Page.OnEvent(Shop, UIEvent.Upgrade, () => PlayerRequest.LevelUpShop(showOffer));
        Page.OnEvent(
            Shop,
            UIEvent.Buy,
            (int index) => BuyItem(state[Keys.RefreshShopInfo][RefreshShopInfo.List][index])
        );
        Page.OnEvent(Shop, UIEvent.Sell, (int slot) => SellItem(slot));
        Page.OnEvent(Shop, UIEvent.Upgrade, (int slot) => PlayerRequest.LevelUpItem(slot, Ignore));
    }

    private void OpenShop()
    {
        ReadOnce(Keys.UseList, PlayerRequest.GetUseList);
        if (state[Keys.UseList].Count == 0)
        {
            Toast.Warn("该地图禁用所有道具");
            return;
        }
        ReadOnce(Keys.RefreshShopInfo, PlayerRequest.FreeRefreshShop);
        state[Keys.InstallBuyShow] = false;
        DeferChoice();
        Set(Keys.ShopShow, true);
    }

    /// <summary>An offer is taken from the click on, so that a double click does not buy it twice.</summary>
    private void BuyItem(Json offer)
    {
        if (offer[ShopItemInfo.Buy].Flag)
            return;
        offer[ShopItemInfo.Buy] = true;
        PlayerRequest.BuyItem(offer[ShopItemInfo.Id].Int, WhileAlive<bool>(paid => OnItemBought(offer, paid)));
    }

    private static void ReportTrade(string toast)
    {
        Toast.Info(toast);
        Play(SoundType.Coin);
    }

    private void OnItemBought(Json offer, bool paid)
    {
        offer[ShopItemInfo.Buy] = paid;
        Page.RefreshUI();
        if (!paid)
            return;
        ReportTrade(Bought);
        Page.Trigger(Event.UseTool);
        if (state[Keys.RefreshShopInfo][RefreshShopInfo.List].All(row => row[ShopItemInfo.Buy].Flag))
            PlayerRequest.FreeRefreshShop(next => state[Keys.RefreshShopInfo] = next);
    }

    /// <summary>The slot is shown empty at once: the match takes a second sale of it for a broken command.</summary>
    private void SellItem(int slot)
    {
        var item = state[Keys.SelectItemList][slot];
        if (!item[Held].Flag)
            return;
        item[Held] = false;
        Page.RefreshUI();
        PlayerRequest.SellItem(
            slot,
            WhileAlive<bool>(sold =>
            {
                if (sold)
                    ReportTrade("出售成功");
                PlayerRequest.GetItemList(OnItems);
            })
        );
    }

    private void InitBadges()
    {
        const string Panel = Keys.BuyInstall;
        Page.OnClick(Panel, (string level) => ShowBadgeLevel(level));
        Page.OnEvent(Panel, UIEvent.Close, () => Set(Keys.InstallBuyShow, false));
        Page.OnEvent(Panel, UIEvent.Buy, (int index) => BuyBadge(state[Keys.InstallBuyList][index]));
        Page.OnEvent(Panel, UIEvent.Switch, (int slot) => SwitchBadge(slot));
        Page.OnEvent(Panel, UIEvent.Remove, RemoveBadge);
    }

    private void ShowBadgeLevel(string level)
    {
        state[Keys.InstallBuyLevel] = level;
        OpenBadges();
    }

    private void OpenBadges() => PlayerRequest.GetInstallList(ShowBadges);

    private void ShowBadges(Json badges)
    {
        if (badges.Count == 0)
        {
            Toast.Warn("该图禁用所有徽章");
            return;
        }
        var tradeIn = state[Keys.MenuTool][ToolInfo.Sell].Int;
        state[Keys.InstallBuyList] = Json.List(
            badges
                .Where(badge => badge[ToolInfo.Level].Int == state[Keys.InstallBuyLevel].Int && HelpsClicked(badge))
                .Select(badge => badge.Copy().With(ToolInfo.Buy, Math.Max(0, badge[ToolInfo.Buy].Int - tradeIn)))
        );
        PlayerRequest.GetEmptyInstallList(spares => state[Keys.EmptyInstallList] = CountCopies(spares));
        state[Keys.ShopShow] = false;
        DeferChoice();
        Set(Keys.InstallBuyShow, true);
    }

    private bool HelpsClicked(Json badge) =>
        Tables.Get<BuildDefine>(Clicked["key"].Text) is not { } building
        || Tables.Get<Tool>(badge[ToolInfo.Id].Int)?.Helps(building) == true;

    private void BuyBadge(Json badge) =>
        ChangeBadge(
            answer => PlayerRequest.BuyItemToBuild(badge[ToolInfo.Id].Int, ClickedCell, answer),
            OnSuccess(() =>
            {
                ReportTrade(Bought);
                Set(Keys.InstallBuyShow, false);
                Page.Trigger(Event.Install);
            })
        );

    private void SwitchBadge(int slot)
    {
        var badge = state[Keys.EmptyInstallList][slot][ItemInfo.Id].Int;
        ChangeBadge(answer => PlayerRequest.SwitchItem(slot, ClickedCell, answer), ReopenWithBadge(badge));
    }

    private void RemoveBadge() =>
        ChangeBadge(answer => PlayerRequest.RemoveItem(ClickedCell, answer), ReopenWithBadge(0));

    /// <summary>One change at a time: the second half of a double click would pay again, or swap back.</summary>
    private void ChangeBadge(Action<Action<bool>> send, Action<bool> onAnswer)
    {
        if (_badgeInFlight)
            return;
        _badgeInFlight = true;
        send(worked =>
        {
            _badgeInFlight = false;
            onAnswer(worked);
        });
    }

    /// <summary>Unless the player has closed the panel or turned to another building meanwhile.</summary>
    private Action<bool> ReopenWithBadge(int badge)
    {
        var building = Clicked;
        return OnSuccess(() =>
        {
            if (building != Clicked || !state[Keys.InstallBuyShow].Flag)
                return;
            SetMenuTool(badge);
            OpenBadges();
        });
    }
}

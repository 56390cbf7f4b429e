namespace project.game.component;

using Game.Defines;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

/// <summary>The badges that gold buys for the clicked building.</summary>
public sealed class BadgePanel : HudPart
{
    [StateKey]
    private const string INSTALL_BUY_SHOW = "installBuyShow",
        INSTALL_BUY_LIST = "installBuyList",
        INSTALL_BUY_LEVEL = "installBuyLevel",
        EMPTY_INSTALL_LIST = "emptyInstallList";

    [EventKey]
    private const string BUY_INSTALL = "buyInstall";

    private bool _isChanging;

    public BadgePanel(HandleComponent hud)
        : base(hud)
    {
        State[INSTALL_BUY_LEVEL] = 1;
        Page.OnClick(BUY_INSTALL, (string level) => ShowLevel(level));
        Page.OnEvent(BUY_INSTALL, UIEvent.Close, Close);
        Page.OnEvent(BUY_INSTALL, UIEvent.Buy, (int index) => Buy(State[INSTALL_BUY_LIST][index]));
        Page.OnEvent(BUY_INSTALL, UIEvent.Switch, (int slot) => Switch(slot));
        Page.OnEvent(BUY_INSTALL, UIEvent.Remove, Remove);
    }

    private BuildMenu Menu => Hud.Get<BuildMenu>();

    protected internal override void OnCaughtUp() => _isChanging = false;

    public void Open() => PlayerRequest.GetInstallList(Show);

    protected internal override void Close() => Set(INSTALL_BUY_SHOW, false);

    private void ShowLevel(string level)
    {
        State[INSTALL_BUY_LEVEL] = level;
        Open();
    }

    private void Show(Json badges)
    {
        if (badges.Count == 0)
        {
            Toast.Warn("该图禁用所有徽章");
            return;
        }
        var tradeIn = State[BuildMenu.MENU_TOOL][ToolInfo.Sell].Int;
        State[INSTALL_BUY_LIST] = Json.List(
            badges
                .Where(badge => badge[ToolInfo.Level].Int == State[INSTALL_BUY_LEVEL].Int && HelpsClicked(badge))
                .Select(badge => badge.Copy().With(ToolInfo.Buy, Math.Max(0, badge[ToolInfo.Buy].Int - tradeIn)))
        );
        PlayerRequest.GetEmptyInstallList(spares => State[EMPTY_INSTALL_LIST] = ItemSlots.CountCopies(spares));
        CloseOthers();
        Set(INSTALL_BUY_SHOW, true);
    }

    private bool HelpsClicked(Json badge) =>
        Tables.Get<BuildDefine>(Menu.Clicked["key"].Text) is not { } building
        || Tables.Get<Tool>(badge[ToolInfo.Id].Int)?.Helps(building) == true;

    private void Buy(Json badge) =>
        Change(
            answer => PlayerRequest.BuyItemToBuild(badge[ToolInfo.Id].Int, Menu.ClickedCell, answer),
            OnSuccess(() =>
            {
                ItemShop.ReportTrade("购买成功");
                Close();
                Page.Trigger(HandleComponent.Event.Install);
            })
        );

    private void Switch(int slot)
    {
        var badge = State[EMPTY_INSTALL_LIST][slot][ItemInfo.Id].Int;
        Change(answer => PlayerRequest.SwitchItem(slot, Menu.ClickedCell, answer), ReopenWith(badge));
    }

    private void Remove() => Change(answer => PlayerRequest.RemoveItem(Menu.ClickedCell, answer), ReopenWith(badge: 0));

    /// <summary>One change at a time: the second half of a double click would pay again, or swap back.</summary>
    private void Change(Action<Action<bool>> send, Action<bool> onAnswer)
    {
        if (_isChanging)
            return;
        _isChanging = true;
        send(worked =>
        {
            _isChanging = false;
            onAnswer(worked);
        });
    }

    /// <summary>Unless the player has closed the panel or turned to another building meanwhile.</summary>
    private Action<bool> ReopenWith(int badge)
    {
        var building = Menu.Clicked;
        return OnSuccess(() =>
        {
            if (building != Menu.Clicked || !State[INSTALL_BUY_SHOW].Flag)
                return;
            Menu.ShowBadge(badge);
            Open();
        });
    }
}

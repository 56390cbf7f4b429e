namespace project.core.component;

using Hexmarch;
using Kiv;
using project.core.view;

/// <summary>
/// The player's friends: asks for friendships, answers such requests, and ends friendships. It stays for the whole run, so news of
/// friends are read in every scene.
/// </summary>
public sealed partial class FriendComponent : GlobalNodeComponent
{
    public const string COMPONENT_KEY = "friend";

    [EventKey]
    public const string ADD_FRIEND = "addFriend",
        AGREE_FRIEND = "agreeFriend",
        REFUSE_FRIEND = "refuseFriend",
        REMOVE_FRIEND = "removeFriend",
        TAKE_BACK_REQUEST = "takeBackRequest",
        SWITCH_FRIEND_TAB = "switchFriendTab";

    /// <summary>The badges of new friends and of new requests.</summary>
    public const string FriendsBadge = "friend-all",
        RequestsBadge = "friend-apply";

    [StateKey]
    private const string CHOOSE_TAB = "chooseTab";

    private readonly CommonComponent _common;
    private readonly Json _state = Json.Object().With(CHOOSE_TAB, "friend");
    private BasePage _page;
    private bool _isJoining;

    public FriendComponent(BasePage page, CommonComponent common)
    {
        _page = page;
        _common = common;
        page.RegisterGlobalComponent(this, _state);
        GlobalComponentManager.single.Register(this);
        IsInitialized = true;
    }

    public bool IsInitialized { get; }

    /// <summary>Returns the shared instance, attached to this page.</summary>
    public static FriendComponent Of(BasePage page, CommonComponent common) =>
        GlobalComponentManager.single.GetOrCreate<FriendComponent>(page) ?? new(page, common);

    public static void RegisterRefData() => PageKeys.Declare(typeof(FriendComponent), COMPONENT_KEY, isGlobal: true);

    public string GetKey() => COMPONENT_KEY;

    public Json GetState() => _state;

    public void OnPage(BasePage page) => _page = page;

    public void OnInit()
    {
        _page.Receive(Message.FriendList, () => _page.Send(GuideComponent.Message.Clear, FriendsBadge));
        _page.OnEvent(SWITCH_FRIEND_TAB, UIEvent.Select, (string tab) => SwitchTab(tab));
        _page.OnClick(ADD_FRIEND, (string openId) => Ask(openId));
        _page.OnClick(TAKE_BACK_REQUEST, (string openId) => TakeBack(openId));
        _page.OnClick(AGREE_FRIEND, (string openId) => _common.ConfirmFriend(openId));
        _page.OnClick(REFUSE_FRIEND, (string openId) => _common.CancelFriend(openId));
        _page.OnClick(REMOVE_FRIEND, (string openId) => AskToRemove(openId));
        _page.Receive(SystemMessage.ConnectFail, () => OnJoined(false));
        _page.Receive(CommonComponent.Message.ReconnectFail, () => OnJoined(false));
        // A notice of what has changed meanwhile was lost.
        _page.Receive(CommonComponent.Message.ReconnectSuccess, Load);
        _page.Receive(SystemMessage.EventNotice, (Json notice) => OnNotice(notice));
    }

    public void OnDestroy() { }

    /// <summary>Asks for a friendship, from any scene. The server's next list says that it has been sent.</summary>
    public static void Ask(string userId) => Send(done: null, common => common.AddFriend(userId));

    /// <summary>Withdraws a request that has not been answered.</summary>
    public static void TakeBack(string userId) => Send("FRIEND_TAKEN_BACK", common => common.CancelFriend(userId));

    public static void Accept(string userId) => Send("PLAYER_IS_FRIEND", common => common.ConfirmFriend(userId));

    private static void Send(string? done, Action<CommonComponent> request)
    {
        if (!Kiv.Halvex.Client.Connected || GlobalComponentManager.single.Find<CommonComponent>() is not { } common)
        {
            Toast.Warn("FRIEND_OFFLINE");
            return;
        }
        request(common);
        if (done is not null)
            Toast.Info(done);
    }

    private void OnNotice(Json notice)
    {
        switch (notice["target"].Text)
        {
            case "friend":
                Load();
                break;
            case "message":
                _page.Send(GuideComponent.Message.Add, "email");
                break;
            case "declined":
                TellAnswer("PARTY_DECLINED");
                break;
            case "busy":
                TellAnswer("PARTY_BUSY");
                break;
        }

        // The player has invited this friend.
        void TellAnswer(string text) =>
            Players.Get(notice["values"][0].Text, friend => _common.Arrivals.Tell(text, friend["nickName"].Text));
    }

    private void SwitchTab(string tab)
    {
        _state[CHOOSE_TAB] = tab;
        _page.RefreshChildUI(this);
        if (tab == "apply")
            _page.Send(GuideComponent.Message.Clear, RequestsBadge);
    }

    private void AskToRemove(string openId) =>
        ConfirmDialog.Ask("FRIEND_REMOVE", "FRIEND_REMOVE_TEXT", () => _common.CancelFriend(openId));

    public static class Message
    {
        public static readonly SystemValue FriendList = SystemValue.Gain;
        public static readonly SystemValue ApplyList = SystemValue.Gain;
    }
}

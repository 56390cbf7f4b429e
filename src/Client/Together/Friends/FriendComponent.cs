namespace project.core.component;

using Hexmarch;
using Kiv;
using project.core.view;
using TeamConnect = Kiv.Halvex.Logic.TeamConnect;

/// <summary>
/// The player's friends: asks for friendships, answers such requests, and ends friendships. It stays for the whole run, so news of
/// friends are read in every scene.
/// </summary>
public sealed partial class FriendComponent : SharedComponent
{
    public const string COMPONENT_KEY = "friend";

    [EventKey]
    public const string ADD_FRIEND = "addFriend",
        AGREE_FRIEND = "agreeFriend",
        REFUSE_FRIEND = "refuseFriend",
        REMOVE_FRIEND = "removeFriend",
        TAKE_BACK_REQUEST = "takeBackRequest",
        SHOW_OTHER_INFO = "showOtherInfo",
        SWITCH_FRIEND_TAB = "switchFriendTab";

    [StateKey]
    private const string CHOOSE_TAB = "chooseTab";

    private readonly CommonComponent _common;
    private bool _isJoining;

    public FriendComponent(BasePage page, CommonComponent common)
        : base(page, COMPONENT_KEY, Json.Object().With(CHOOSE_TAB, "friend"))
    {
        _common = common;
        common.OnAccountLeft += Forget;
        Register();
    }

    /// <summary>Returns the shared instance, attached to this page.</summary>
    public static FriendComponent Of(BasePage page, CommonComponent common) =>
        GlobalComponentManager.single.GetOrCreate<FriendComponent>(page) ?? new(page, common);

    public static void RegisterRefData() => PageKeys.Declare(typeof(FriendComponent), COMPONENT_KEY, isGlobal: true);

    public override void OnInit()
    {
        Page.Receive(Message.FriendList, () => Page.Send(GuideComponent.Message.Clear, GuideComponent.FriendsBadge));
        Page.OnEvent(SWITCH_FRIEND_TAB, UIEvent.Select, (string tab) => SwitchTab(tab));
        Page.OnClick(ADD_FRIEND, (string openId) => Ask(openId));
        Page.OnClick(TAKE_BACK_REQUEST, (string openId) => TakeBack(openId));
        Page.OnClick(AGREE_FRIEND, (string openId) => _common.ConfirmFriend(openId));
        Page.OnClick(REFUSE_FRIEND, (string openId) => _common.CancelFriend(openId));
        Page.OnClick(REMOVE_FRIEND, (string openId) => AskToRemove(openId));
        Page.OnClick(SHOW_OTHER_INFO, (string userId) => PlayerDialog.Show(userId));
        Page.Receive(SystemMessage.ConnectFail, () => OnJoined(false));
        Page.Receive(CommonComponent.Message.ReconnectFail, () => OnJoined(false));
        // A notice of what has changed meanwhile was lost.
        Page.Receive(CommonComponent.Message.ReconnectSuccess, Load);
        Page.Receive(SystemMessage.EventNotice, (Json notice) => OnNotice(notice));
    }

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
                Page.Send(GuideComponent.Message.Add, "email");
                break;
            case TeamConnect.DeclinedNotice:
                TellAnswer("PARTY_DECLINED");
                break;
            case TeamConnect.BusyNotice:
                TellAnswer("PARTY_BUSY");
                break;
        }

        // The player has invited this friend.
        void TellAnswer(string text) =>
            Players.Get(notice["values"][0].Text, friend => _common.Arrivals.Tell(text, friend["nickName"].Text));
    }

    private void SwitchTab(string tab)
    {
        State[CHOOSE_TAB] = tab;
        Page.RefreshChildUI(this);
        if (tab == "apply")
            Page.Send(GuideComponent.Message.Clear, GuideComponent.RequestsBadge);
    }

    private void AskToRemove(string openId) =>
        ConfirmDialog.Ask("FRIEND_REMOVE", "FRIEND_REMOVE_TEXT", () => _common.CancelFriend(openId));

    public static class Message
    {
        public static readonly SystemValue FriendList = SystemValue.Gain;
        public static readonly SystemValue ApplyList = SystemValue.Gain;
    }
}

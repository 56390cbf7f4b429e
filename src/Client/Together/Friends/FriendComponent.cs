namespace project.core.component;

using Hexmarch;
using Kiv;
using project.core.view;

/// <summary>The friends panel: asks for friendships, answers such requests, and ends friendships.</summary>
public sealed partial class FriendComponent : NodeComponent
{
    public const string COMPONENT_KEY = "friend";
    public const string ADD_FRIEND = "addFriend",
        AGREE_FRIEND = "agreeFriend",
        REFUSE_FRIEND = "refuseFriend",
        REMOVE_FRIEND = "removeFriend",
        SWITCH_FRIEND_TAB = "switchFriendTab";

    /// <summary>The badges of new friends and of new requests.</summary>
    public const string FriendsBadge = "friend-all",
        RequestsBadge = "friend-apply";

    private const string CHOOSE_TAB = "chooseTab";

    private readonly BasePage _page;
    private readonly CommonComponent _common;
    private readonly Json _state = Json.Object().With(CHOOSE_TAB, "friend");
    private bool _isJoining;

    public FriendComponent(BasePage page, CommonComponent common)
    {
        _page = page;
        _common = common;
        page.RegisterComponent(this, _state);
    }

    public static void RegisterRefData()
    {
        RefData.AddRef("refreshKey", COMPONENT_KEY, "Friend组件");
        RefData.AddRef("dataKey", COMPONENT_KEY, "Friend组件");
        RefData.AddRefs(
            COMPONENT_KEY,
            [
                (FRIEND_LIST, "好友列表"),
                (APPLY_LIST, "申请列表"),
                (CHOOSE_TAB, "选择TAB"),
                (IS_LOADED, "已加载"),
                (IS_OFFLINE, "未连接"),
                (ONLINE, "在线好友数"),
                (PARTY_UNREAD, "队伍未读数"),
                (UNREAD, "好友未读数"),
                (NEWS, "未读总数"),
            ]
        );
        RefData.AddRef("eventKey", ADD_FRIEND, "好友", "添加好友");
        RefData.AddRefs(
            "eventKey",
            [
                (AGREE_FRIEND, "同意好友申请"),
                (REFUSE_FRIEND, "拒绝好友申请"),
                (REMOVE_FRIEND, "删除好友"),
                (SWITCH_FRIEND_TAB, "切换好友Tab"),
            ]
        );
    }

    public string GetKey() => COMPONENT_KEY;

    public void OnInit()
    {
        _page.Receive(Message.FriendList, () => _page.Send(GuideComponent.Message.Clear, FriendsBadge));
        _page.OnEvent(SWITCH_FRIEND_TAB, UIEvent.Select, (string tab) => SwitchTab(tab));
        _page.OnClick(ADD_FRIEND, (string openId) => AddFriend(openId));
        _page.OnClick(AGREE_FRIEND, (string openId) => _common.ConfirmFriend(openId));
        _page.OnClick(REFUSE_FRIEND, (string openId) => _common.CancelFriend(openId));
        _page.OnClick(REMOVE_FRIEND, (string openId) => AskToRemove(openId));
        _page.Receive(
            SystemMessage.ConnectFail,
            () =>
            {
                _isJoining = false;
                ShowOffline(true);
            }
        );
    }

    public void OnDestroy() { }

    private void SwitchTab(string tab)
    {
        _state[CHOOSE_TAB] = tab;
        _page.RefreshChildUI(this);
        if (tab == "apply")
            _page.Send(GuideComponent.Message.Clear, RequestsBadge);
    }

    private void AskToRemove(string openId) =>
        ConfirmDialog.Show(
            "FRIEND_REMOVE",
            "FRIEND_REMOVE_TEXT",
            isSure =>
            {
                if (isSure)
                    _common.CancelFriend(openId);
            }
        );

    private void AddFriend(string openId)
    {
        Toast.Info("好友申请消息");
        _common.AddFriend(openId);
    }

    public static class Message
    {
        public static readonly SystemValue FriendList = SystemValue.Gain;
        public static readonly SystemValue ApplyList = SystemValue.Gain;
    }
}

namespace Hexmarch.Tests.Online;

using static GameDriver;

/// <summary>Friends, chats and parties, as two players meet them in the menu.</summary>
public sealed class FriendsTests
{
    [Fact]
    public void FriendsFindEachOtherChatAndQueueTogether()
    {
        using var servers = new TestServers(sockets: TestServers.Patient);
        using var ada = new RemotePlayer(servers, "Ada", English);
        using var ben = new RemotePlayer(servers, "Ben", English);
        var bensId = ben.Ask(static _ => Kiv.Ashwyrm.Auth.UserId).Text;

        ada.Click("好友", "FRIEND_ADD_BY_ID");
        ada.Type(bensId);
        ada.Click("BTN_CONFIRM", "添加好友");
        ben.Click("好友", "FRIEND_ACCEPT");
        ada.Expect("在线");

        ada.Click("Ben");
        ada.Screenshot("friends-chat");
        ada.Click("PARTY_INVITE");
        ben.Click("PARTY_JOIN", "准备");
        ada.Expect("ROOM_IS_READY");
        ada.Screenshot("friends-party");
        ada.Click("back", "MENU_BATTLE");
        ada.ExpectToast("匹配服务正在维护中！");
        ben.ExpectToast("匹配服务正在维护中！");
    }
}

namespace Hexmarch.Tests.Online;

using static GameDriver;
using static OnlineSteps;

/// <summary>Friends, chats and parties, as two players meet them in the menu.</summary>
public sealed class FriendsTests
{
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WithoutAServerFriendsLeadToTheRoomsOfTheLocalNetwork(string language)
    {
        using var game = MenuSteps.InMenu(language);
        game.Click("好友");
        game.LookAtMenu("friends-offline");
        game.Click("FRIEND_LOCAL_ROOMS");
        game.Expect("ROOM_CREATE");
    }

    [Fact]
    public void FriendsFindEachOtherChatAndQueueTogether()
    {
        using var servers = new TestServers(
            sockets: TestServers.Patient with
            {
                SeatInMatch = TimeSpan.FromSeconds(10),
            }
        );
        using var ada = new RemotePlayer(servers, "Ada", English);
        using var ben = new RemotePlayer(servers, "Ben", English);

        ada.Click("好友", "FRIEND_FIND");
        ada.Type("ben");
        ada.Click("BTN_CONFIRM", "添加好友");
        ada.Expect("FRIEND_ASKED");
        ada.Screenshot("friends-asked");
        ben.Do(static game => PlayerProcess.ExpectToast(game, Local("FRIEND_WANTS_YOU", "Ada")));
        ben.Click("好友");
        ben.Expect("FRIEND_REQUESTS");
        ada.Click("FRIEND_TAKE_BACK");
        ada.ExpectGone("FRIEND_ASKED");
        ben.ExpectGone("FRIEND_REQUESTS");

        // Ada cannot ask again so soon, but Ben can.
        ben.Click("FRIEND_FIND");
        ben.Type(ada.Ask(static _ => Kiv.Ashwyrm.Auth.UserId).Text);
        ben.Click("BTN_CONFIRM", "添加好友");
        ada.Do(static game => PlayerProcess.ExpectToast(game, Local("FRIEND_WANTS_YOU", "Ben")));
        ben.CrashAndRestart();
        ben.Click("好友");
        ben.Expect("FRIEND_ASKED");
        ada.Click("FRIEND_ACCEPT");
        ben.Do(static game => PlayerProcess.ExpectToast(game, Local("FRIEND_IS_NEW", "Ada")));
        ada.Expect("在线");

        // The choice of a chat puts the caret into its field.
        ada.Click("Ben");
        ada.Type("Ranked, Ben?");
        ada.Click("CHAT_SEND");
        ada.Expect("Ranked, Ben?");
        ada.Screenshot("friends-chat");
        ada.Do(static game =>
        {
            var place = game.PlaceOf("PARTY_INVITE_SHORT");
            game.Click(place);
            game.Expect("PARTY_LEAVE");
            // It has come where "Invite" stood, and the second half of a double click must not press it.
            game.Click(place);
            game.Run(1);
            game.Expect("PARTY_LEAVE");
        });
        ben.Click("PARTY_DECLINE");
        ada.Do(static game => PlayerProcess.ExpectToast(game, Local("PARTY_DECLINED", "Ben")));
        ada.Click("PARTY_INVITE");
        ben.Click("PARTY_JOIN", "准备");
        ada.Expect("ROOM_IS_READY");
        ada.Screenshot("friends-party");

        // A game that has crashed finds its party again.
        ben.CrashAndRestart();
        ada.ExpectGone("ROOM_IS_READY");
        ben.Click("准备");
        ada.Expect("ROOM_IS_READY");
        ben.Screenshot("party-again");
        ada.Click("party-match");
        // There is no room host, and they wait for one. Both are told, so both were in the queue.
        ada.ExpectToast("匹配服务正在维护中！");
        ben.ExpectToast("匹配服务正在维护中！");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ARequestThatCannotBeAcceptedSaysWhy(string language)
    {
        using var servers = new TestServers(sockets: TestServers.Patient);
        using var ada = new RemotePlayer(servers, "Ada", language);
        var eve = SignIn("Eve");
        servers.Server.Friendships.Ask(eve, ada.Ask(static _ => Kiv.Ashwyrm.Auth.UserId).Text);
        for (var friend = 0; friend < 100; friend++)
            Befriend(servers, eve, SignIn($"friend {friend}"));

        ada.Click("好友", "FRIEND_ACCEPT");
        ada.ExpectToast("FRIEND_LIST_FULL");
        ada.Screenshot("friends-full");
        ada.Expect("FRIEND_REQUESTS");

        string SignIn(string name) => servers.Server.Accounts.SignInGuest(name).Id;
    }

    [Fact]
    public void APartyOfThreeFollowsItsCaptainIntoARoomAndTalks()
    {
        using var servers = new TestServers(sockets: TestServers.Patient);
        using var ada = new RemotePlayer(servers, "Ada", Chinese);
        using var ben = new RemotePlayer(servers, "Ben", English);
        using var cleo = new RemotePlayer(servers, "Cleo", English);
        Befriend(servers, ada, ben, cleo);

        FindBothFriends(ada);
        ada.Click("PARTY_INVITE");
        cleo.Expect("PARTY_JOIN");
        ada.Click("PARTY_LEAVE");
        cleo.Click("PARTY_JOIN");
        cleo.ExpectToast("PARTY_GONE");
        FormParty(ada, ben, cleo);
        ben.Expect("Cleo");

        cleo.Click("PARTY_CHAT", "chat-text");
        // The centre turns a pasted line separator into a space. The next line has to follow all the same.
        cleo.Type("good\u2028day");
        cleo.Click("CHAT_SEND");
        cleo.Click("chat-text");
        cleo.Type("<size=99>hello");
        cleo.Click("CHAT_SEND");
        cleo.Expect("<size=99>hello");
        ada.Click("PARTY");
        ada.Expect("<size=99>hello");
        ada.Screenshot("friends-party-chat");

        ada.Click("party-room", MapForThree, "ROOM_CREATE");
        cleo.Expect("PARTY_CAPTAIN_IN_ROOM");
        cleo.Screenshot("friends-captain-in-room");
        foreach (var member in new[] { ben, cleo })
        {
            member.Click("PARTY_GO");
            member.Expect("ROOM_YOU");
            member.Expect("Ada");
        }

        // The captain wants another map. Whoever stays behind is asked along.
        ada.Click("back", "BTN_CONFIRM", "ROOM_CREATE", MapForTwo, "ROOM_CREATE");
        cleo.Expect("PARTY_CAPTAIN_MOVED");
        cleo.Screenshot("friends-captain-moved");
        cleo.Click("PARTY_STAY");
        ben.Click("PARTY_GO");
        ben.Expect("ROOM_YOU");
        ada.Expect("Ben");
        cleo.Click("back", "back");

        // Back on the friends page, whose chat has connected again.
        ada.Click("back", "BTN_CONFIRM", "back", "chat-text");
        ben.ExpectGone("Ada");
        ben.Click("back", "back");

        // Whoever looks at maps meanwhile is asked afterwards.
        ben.Click("工坊");
        ada.Click("party-room", MapForThree, "ROOM_CREATE");
        ben.Do(static game => game.Run(2));
        ben.ExpectGone("PARTY_GO");
        ben.Click("back");
        ben.Expect("PARTY_CAPTAIN_IN_ROOM");
        // An invitation that has grown old.
        ada.Click("back", "back", "chat-text");
        ben.Click("PARTY_GO");
        ben.ExpectToast("room_not_found");
        ada.Click("PARTY_KICK");
        ben.ExpectToast("PARTY_KICKED");
    }

    [Fact]
    public void AFriendIsInvitedFromTheRoomAndStandsInItAfterOneClick()
    {
        using var servers = new TestServers(sockets: TestServers.Patient);
        using var ada = new RemotePlayer(servers, "Ada", English);
        using var ben = new RemotePlayer(servers, "Ben", Chinese);
        Befriend(servers, ada, ben);
        ada.Do(static game => game.OpenRoom(OnlineSteps.MapForTwo));
        // Whoever is invited needs no password.
        ada.Click("ROOM_SETTING_TITLE", "public-toggle", "BTN_CONFIRM");
        ada.Expect("Invite Ben");
        ada.Screenshot("room-invite");
        ada.Click("Invite Ben");
        ben.Expect("PARTY_JOIN");
        ben.Screenshot("room-invitation");
        ben.Click("PARTY_JOIN");
        ben.Expect("ROOM_YOU");
        ada.Expect("Ben");
        ada.Screenshot("room-of-two");
        ben.Screenshot("room-of-two");

        // Out of the battle, and not asked back into its room.
        ben.Click("准备");
        ada.Expect("ROOM_IS_READY");
        ada.Click("GAME_START");
        WaitForBattle(ada, ben);
        ben.Click("BATTLE_MENU", "BATTLE_LEAVE", "BTN_CONFIRM");
        ben.Do(static game => game.WaitForScene("Main"));
        ben.Expect("准备");
        ben.Do(static game => game.Run(2));
        ben.ExpectGone("PARTY_GO");

        // Out of the party, and back again.
        ben.Click("PARTY_LEAVE");
        FightAgain(ada);
        ada.Click("Invite Ben");
        ben.Click("PARTY_JOIN");
        ben.Expect("ROOM_YOU");
    }

    [LongFact]
    public void AfterAnOutageThePartyIsTheOneThatTheServerKnows()
    {
        using var servers = new TestServers();
        using var ada = new RemotePlayer(servers, "Ada", English);
        using var ben = new RemotePlayer(servers, "Ben", English);
        using var cleo = new RemotePlayer(servers, "Cleo", Chinese);
        Befriend(servers, ada, ben, cleo);
        FindBothFriends(ada);
        FormParty(ada, ben, cleo);
        ExpectOthers("Ada Cleo");

        LeaveDuringOutage(ada);
        ExpectOthers("Cleo");
        LeaveDuringOutage(cleo);
        ExpectOthers("");
        ada.Do(static game =>
            game.RunUntil(
                () => game.Texts.Count(text => text == Local("PARTY_INVITE_SHORT")) == 2,
                "both friends to invite",
                seconds: 40
            )
        );

        void LeaveDuringOutage(RemotePlayer member)
        {
            ben.CutLine(silently: false);
            Thread.Sleep(TimeSpan.FromSeconds(15));
            member.Click("PARTY_LEAVE");
            ben.Line.Mend();
        }

        void ExpectOthers(string names) =>
            ben.Do(
                static (game, names) =>
                    game.RunUntil(
                        () =>
                        {
                            var others = game.Page.state["team"]["list"].Skip(1).Select(slot => slot["nickName"].Text);
                            return string.Join(' ', others.Order()).Trim() == names;
                        },
                        $"the party of \"{names}\"",
                        seconds: 40
                    ),
                names
            );
    }

    [LongFact]
    public void ASearchIsSeenFromEveryPageAndEndsWithAnInvitation()
    {
        using var servers = new TestServers(sockets: TestServers.Patient with { BotsAfter = TimeSpan.FromMinutes(10) });
        servers.StartRoomHost();
        using var ada = new RemotePlayer(servers, "Ada", English);
        using var ben = new RemotePlayer(servers, "Ben", English);
        Befriend(servers, ada, ben);
        servers.WaitForRoomHost();

        // The room is closed before Ben answers. He is in the party all the same.
        ada.Do(static game => game.OpenRoom(MapForTwo));
        ada.Click("Invite Ben");
        ben.Expect("PARTY_JOIN");
        ada.Click("back", "back", "好友");
        ben.Click("PARTY_JOIN");
        ben.ExpectToast("room_not_found");
        ben.Click("back");

        // The second search of a visit to the menu was once hidden behind the page.
        foreach (var page in (string[])["main-task", "main-rank"])
        {
            ben.Click("准备");
            ada.Expect("ROOM_IS_READY");
            ben.Click(page);
            ada.Click("party-match");
            ben.Click("取消排队", "back");
            ada.ExpectGone("MATCH_SEARCHING");
        }

        ben.Click("PARTY_LEAVE", "main-start");
        ben.Expect("MATCH_SEARCHING");
        ada.Click("back");
        ada.Do(static game => game.OpenRoom(MapForTwo));
        ada.Click("Invite Ben");
        ben.Click("PARTY_JOIN", "准备");
        ben.ExpectGone("MATCH_SEARCHING");
        ada.Expect("ROOM_IS_READY");
        ada.Click("GAME_START");
        WaitForBattle(ada, ben);
    }

    /// <summary>The last button to invite somebody is Cleo's only when both are there.</summary>
    private static void FindBothFriends(RemotePlayer ada)
    {
        ada.Click("好友");
        ada.Do(static game => game.RunUntil(() => game.Page.state["friend"]["online"].Int == 2, "both friends"));
    }

    private static void FormParty(RemotePlayer ada, RemotePlayer ben, RemotePlayer cleo)
    {
        ada.Click("PARTY_INVITE");
        cleo.Click("PARTY_JOIN");
        ada.Expect("组队中");
        ada.Click("PARTY_INVITE");
        ben.Click("PARTY_JOIN");
    }
}

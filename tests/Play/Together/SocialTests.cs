namespace Hexmarch.Tests.Online;

using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using project.core.component;
using project.game.component;
using static GameDriver;

/// <summary>The wait in a lobby and the channels of the chat, without a second player.</summary>
public sealed class SocialTests
{
    [Fact]
    public void ALobbyWaitsCanBeLeftAndCallsBackWhenItsRoomIsFull()
    {
        using var servers = new TestServers(sockets: TestServers.Patient);
        servers.Server.GameServer.Lobbies = new Lobbies(_ => "room");
        using var game = new GameDriver(English, servers.Address);
        servers.StartWithAccount(game, "Ada");
        LogInAtGameServer(game);
        var page = game.Page;
        var lobby = new RoomComponent(page);
        var calls = new List<int>();

        lobby.Join(people: 2, "duel", time: 30, calls.Add);
        game.RunUntil(() => page.state["room"]["waitShow"].Flag, "the wait");
        page.Event(RoomComponent.CANCEL_ONLINE, UIEvent.Close);
        game.RunUntil(() => !page.state["room"]["waitShow"].Flag, "the end of the wait");

        page.On(SystemEvent.RoomJoinPlayer, (string _) => page.Send(SystemMessage.RoomJoinPlayer, true));
        page.Send(SystemMessage.SceneJoinRoom, Json.Object().With("number", 2).With("token", "room"));
        Assert.Empty(calls);
        page.Send(SystemMessage.RoomJoinPlayer, Json.Object().With("User_id", "Ben"));
        page.Send(SystemMessage.RoomJoinPlayer, Json.Object().With("User_id", "one too many"));
        Assert.Equal([2], calls);
    }

    [Fact]
    public void ChatOpensTheWantedFriendOnceTheListHasComeAndCountsUnreadLines()
    {
        using var game = LoggedIn();
        var page = game.Page;
        _ = new GuideComponent(page);
        _ = new ChatComponent(page);
        var (chat, badges) = (page.state["chat"], page.state["guide"]["badge"]);
        var requests = new List<string>();
        page.On(SystemEvent.OpenChat, (string channel) => requests.Add($"open {channel}"));
        page.On(SystemEvent.GetUpdateFriendChat, () => requests.Add("list"));
        page.On(SystemEvent.SendChat, (Json line) => requests.Add($"{line["channel"].Text} {line["content"].Text}"));
        chat["friendList"] = Json.List([Friend("ben"), Friend("cleo"), Friend("dan")]);

        page.Send(SystemMessage.UnReadNumberChat, Json.Object().With("channel", "friend,ben-id"));
        page.Send(SystemMessage.UnReadNumberChat, Json.Object().With("channel", "global:public"));
        Assert.Equal((1, 0), (badges["message-friend-ben-id"].Int, badges["message-global"].Int));

        page.Send(ChatComponent.Message.Open);
        page.Send(ChatComponent.Message.ToFriend, "ben");
        page.Send(SystemMessage.UpdateFriendChat, Json.Parse("""[{"openId":"stranger"},{"openId":"dan"}]"""));
        page.Change(ChatComponent.SEND_MESSAGE, "hello");
        page.Click(ChatComponent.SEND_MESSAGE);
        page.Send(SystemMessage.ReceiveChat, Json.Object().With("channel", "friend:ben-id").With("content", "hi"));

        Assert.Equal(["open global:public", "list", "open friend:ben-id", "friend:ben-id hello"], requests);
        Assert.Equal(["dan", "ben", "cleo"], chat["friendList"].Select(friend => friend["userId"].Text));
        Assert.Equal((1, 0), (chat["friendIndex"].Int, badges["message-friend-ben-id"].Int));
        Assert.Equal(("", "hi"), (chat["content"].Text, chat["data"]["friend:ben-id"][0]["content"].Text));

        // A line that was refused is not lost, and does not push away a new one.
        page.Send(ChatComponent.Message.Refused, "hello");
        page.Send(ChatComponent.Message.Refused, "once more");
        Assert.Equal("hello", chat["content"].Text);

        // The service has no end of lines for somebody who stays on the page.
        for (var number = 1; number <= 300; number++)
        {
            var line = Json.Object().With("channel", "global:public").With("content", number);
            page.Send(SystemMessage.ReceiveChat, line);
        }
        var kept = chat["data"]["global:public"].Select(line => line["content"].Int);
        Assert.Equal(Enumerable.Range(101, 200), kept);

        static Json Friend(string name) => Json.Object().With("userId", name).With("connectId", $"{name}-id");
    }

    /// <summary>Somebody else may close a chat at any time. What was meant for it must not go to everybody.</summary>
    [Fact]
    public void ALineForAClosedChatIsNotSentToEverybody()
    {
        using var game = LoggedIn();
        var page = game.Page;
        _ = new GuideComponent(page);
        _ = new ChatComponent(page);
        var sent = new List<string>();
        page.On(SystemEvent.SendChat, (Json line) => sent.Add($"{line["channel"].Text} {line["content"].Text}"));
        var ben = Json.Object().With("userId", "ben").With("connectId", "ben-id");
        page.Send(ChatComponent.Message.Open);

        page.Send(ChatComponent.Message.FriendList, Json.List([ben]));
        page.Send(ChatComponent.Message.ToFriend, "ben");
        page.Change(ChatComponent.SEND_MESSAGE, "for Ben");
        page.Send(ChatComponent.Message.FriendList, Json.List());
        page.Click(ChatComponent.SEND_MESSAGE);

        page.Click(ChatComponent.SWITCH_CHAT_TAB, ChatComponent.PartyTab);
        page.Change(ChatComponent.SEND_MESSAGE, "for the party");
        page.Send(ChatComponent.Message.LeaveTeam);
        page.Click(ChatComponent.SEND_MESSAGE);

        Assert.Equal(["global:public ", "global:public "], sent);
    }

    /// <summary>Fifty strangers can write to everybody, and the server has to be asked for each of them.</summary>
    [Fact]
    public void AFriendsLineWaitsForNoStranger()
    {
        using var game = LoggedIn();
        var friends = new FriendComponent(game.Page, GlobalComponentManager.single.Find<CommonComponent>()!);
        friends.Players.Keep(Json.Object().With("userId", "ben"));
        _ = new ChatConnection(game.Page, friends);
        var shown = new List<string>();
        game.Page.Receive(SystemMessage.ReceiveChat, (Json line) => shown.Add(line["content"].Text));

        Arrive("global:public", "Buy!", "eve");
        Arrive("friend:ben", "Hi Ada", "ben");

        game.RunUntil(() => shown.Count == 2, "both lines");
        Assert.Equal(["Hi Ada", "Buy!"], shown);

        static void Arrive(string channel, string text, string writer)
        {
            ChatService.Subscribe(channel);
            var body = Wire.Encode(new[] { channel, text, writer });
            var message = MessageReader.FromDatagram(null, [0, (byte)body.Length, .. body])!;
            ChatService.Listener.OnAcceptAsync((byte)ChatEvent.Publish, message);
        }
    }

    [Fact]
    public void FiftyStrangersWhoAskForAFriendshipLeaveTheFriendsOnThePage()
    {
        using var servers = new TestServers();
        var ben = servers.AccountOf("Ben").Id;
        OnlineSteps.Befriend(servers, ben, servers.AccountOf("Cleo").Id);
        for (var guest = 0; guest < 50; guest++)
            servers.Server.Friendships.Ask(servers.AccountOf($"Eve {guest}").Id, ben);
        using var game = servers.Visit("Ben");
        game.Click("back");
        game.Click("好友");
        game.Expect("Eve 49");
        game.Expect("Cleo");
        game.LookAtMenu("friends-asked-by-many");
        game.Click("Cleo");
        game.Click("FRIEND_ACCEPT", 0);
        game.RunUntil(() => servers.Server.Friendships.Of(ben).Count == 2, "the new friend");
    }

    /// <summary>A program can name another room 20 times a second. The player must still get to the button that leaves the party.</summary>
    [Fact]
    public void ACaptainWhoChangesRoomsAllTheTimeLeavesTheMenuToTheMember()
    {
        using var servers = new TestServers();
        using var game = servers.Visit("Ben");
        game.Click("back");
        Move(1);
        game.Expect("PARTY_CAPTAIN_IN_ROOM");
        for (var room = 2; room < 20; room++)
            Move(room);
        game.Click("PARTY_STAY");
        game.Run(10);
        Move(20);
        game.ExpectGone("PARTY_STAY");
        game.Click("好友");
        game.Expect("FRIEND_FIND");

        void Move(int room)
        {
            EnterRoom(game, $"room {room}");
            game.Run(0.05f);
        }
    }

    /// <summary>The party may end while the question is open: the servers have started again.</summary>
    [Fact]
    public void WhoeverIsNotInThePartyAnyMoreIsNotSentToLookForItsCaptainsRoom()
    {
        using var servers = new TestServers();
        using var game = servers.Visit("Ben");
        game.Click("back");
        EnterRoom(game, "room 1");
        game.Expect("PARTY_CAPTAIN_IN_ROOM");
        game.Page.Send(SystemMessage.TeamLeave);
        game.Click("PARTY_GO");
        Assert.Contains(Local("room_not_found"), game.Toasts);
        Assert.False(game.Shows("ROOM_CREATE"));
    }

    /// <summary>The first room was closed before the list showed it, and the list is older than the connection.</summary>
    [Fact]
    public void WhoeverLooksForTheCaptainsRoomStillFollowsToTheNextOne()
    {
        using var servers = new TestServers();
        using var game = servers.Visit("Ben");
        game.Click("back");
        var joined = new List<string>();
        game.Page.On(SystemEvent.RoomAll, () => { });
        game.Page.On(SystemEvent.RoomJoinPlayer, (string id) => joined.Add(id));
        game.Page.Send(SystemMessage.RoomList, Json.List([Json.Object().With("id", "room 2")]));
        foreach (var room in (string[])["room 1", "room 2"])
        {
            EnterRoom(game, room);
            game.Click("PARTY_GO");
            game.Expect("ROOM_CREATE");
        }
        game.RunUntil(() => joined.Count > 0, "the way into the room");
        Assert.Equal(["room 2"], joined);
    }

    /// <summary>Both parties are full or gone, and Dan's plays in a room.</summary>
    [Fact]
    public void WhoeverIsInvitedTwiceAnswersBothAndFindsTheRoomOfAFullParty()
    {
        using var servers = new TestServers();
        using var game = servers.Visit("Ben");
        game.Click("back");
        game.Page.On(SystemEvent.TeamJoinPlayer, (string _) => game.Page.Send(SystemMessage.TeamConnectFail));
        Invite(game, "Ada", room: "");
        Invite(game, "Dan", room: "room 1");
        game.Expect("Ada");
        Assert.False(game.Shows("Dan"));
        game.Click("PARTY_JOIN");
        game.ExpectToast("PARTY_GONE");
        game.Expect("Dan");
        game.Click("PARTY_JOIN");
        game.ExpectToast("PARTY_FOLLOWS");
    }

    /// <summary>The others still wait there.</summary>
    [Fact]
    public void WhoeverIsInvitedIntoARoomGoesThereAlsoWhenTheCaptainHasLeftIt()
    {
        using var servers = new TestServers();
        using var game = servers.Visit("Ben");
        game.Click("back");
        game.Page.On(SystemEvent.TeamJoinPlayer, (string _) => EnterRoom(game, room: ""));
        Invite(game, "Ada", room: "room 1");
        game.Click("PARTY_JOIN");
        game.ExpectToast("PARTY_FOLLOWS");
        game.Expect("ROOM_CREATE");
    }

    [Fact]
    public void ACaptainWhoseSearchIsRefusedReadsWhetherSomebodyIsNotReady()
    {
        using var servers = new TestServers();
        using var game = servers.Visit("Ada");
        game.Click("back");
        Refuse(isReady: false);
        game.ExpectToast("PARTY_NOT_READY");
        Refuse(isReady: true);
        game.ExpectToast("PARTY_NO_SEARCH");

        void Refuse(bool isReady)
        {
            var member = Json.Object().With("userId", "Ben").With("isReady", isReady);
            game.Page.Send(SystemMessage.TeamJoinPlayer, member);
            game.Page.Send(SystemMessage.SceneJoinLobby, false);
        }
    }

    private static void Invite(GameDriver game, string friend, string room)
    {
        var invitation = Json.Object().With("user_id", friend).With("token", $"{friend}'s party").With("room", room);
        game.Page.Send(SystemMessage.SceneInvitedTeam, invitation);
        game.Run(1);
    }

    /// <summary>The captain of the player's party goes there.</summary>
    private static void EnterRoom(GameDriver game, string room)
    {
        var captain = Json.Object().With("userId", "Ada").With("isMaster", true).With("location", room);
        game.Page.Send(SystemMessage.TeamReadyPlayer, captain);
    }

    /// <summary>The usual login knows only the backend.</summary>
    private static void LogInAtGameServer(GameDriver game)
    {
        var token = Auth.SessionToken;
        game.Page.Trigger(SystemEvent.Logout);
        game.Run(0.5f);
        game.WaitForScene("Login");
        // The title would leave for the game after the login.
        game.Page.Receive(SystemMessage.GetRealStatus, (Json _) => { });
        var isInLobby = false;
        Project.AuthFlow(token, _ => SceneConnect.Connect(success => isInLobby = success));
        game.RunUntil(() => isInLobby && global::Game.Managers.GameSingleManager.single.IsLogin(), "the game server");
    }
}

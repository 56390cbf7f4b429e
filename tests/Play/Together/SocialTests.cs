namespace Hexmarch.Tests.Online;

using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using project.core.component;
using project.game.component;
using static GameDriver;

/// <summary>Teams, friends, the lobby and chat. No page has them, so the tests build them at the title.</summary>
public sealed class SocialTests
{
    [Fact]
    public void TwoPlayersBecomeFriendsAndATeam()
    {
        using var servers = new TestServers(sockets: TestServers.Patient);
        using var ada = new RemotePlayer(servers, "Ada", English);
        using var ben = new RemotePlayer(servers, "Ben", English);
        var adaId = ada.Ask(static game => BuildComponents(game)).Text;
        var benId = ben.Ask(static game => BuildComponents(game)).Text;

        ada.Do(static (game, id) => game.Page.Click(FriendComponent.ADD_FRIEND, id), benId);
        Await(ben, "guide.badge.friend-apply", "1");
        ben.Do(static (game, id) => game.Page.Click(FriendComponent.AGREE_FRIEND, id), adaId);
        Await(ada, "guide.badge.friend-all", "1");

        ada.Do(static (game, id) => game.Page.Click(TeamComponent.TEAM_INVITE, id), benId);
        ben.Expect("组队邀请描述");
        ben.Click("BTN_CONFIRM");
        Await(ada, "team.list.1.userId", benId);
        Await(ben, "team.list.1.userId", adaId);
        Await(ben, "team.isCaptain", "False");
        Await(ada, "team.isAllReady", "False");

        ben.Do(static game => game.Page.Click(TeamComponent.TEAM_READY));
        Await(ada, "team.isAllReady", "True");
        Await(ben, "team.allowEdit", "False");

        ada.Do(static (game, id) => game.Page.Click(TeamComponent.TEAM_KICK, id), benId);
        Await(ben, "team.isSolo", "True");
        Await(ada, "team.list.1.userId", "");
    }

    [Fact]
    public void AChatLineReachesBothPlayersAndCountsAsUnreadWhileThePanelIsClosed()
    {
        using var servers = new TestServers(sockets: TestServers.Patient);
        using var ada = new RemotePlayer(servers, "Ada", English);
        using var ben = new RemotePlayer(servers, "Ben", English);
        // A player's own line comes back only when the centre has taken the subscription before it.
        foreach (var player in new[] { ben, ada })
        {
            player.Do(static (game, name) => ConnectAndSay(game, name), player.Name);
            Await(player, "chat.data.global:public.0.content", player.Name);
            Await(player, "chat.data.global:public.0.self", "True");
        }

        Await(ben, "chat.data.global:public.1.content", "Ada");
        Await(ben, "chat.data.global:public.1.self", "False");
        Await(ben, "guide.badge.message-global", "1");
        ben.Do(static game =>
        {
            game.Page.Send(ChatComponent.Message.Open);
            Assert.Equal(0, game.Page.state["guide"]["badge"]["message-global"].Int);
        });

        static void ConnectAndSay(GameDriver game, string text)
        {
            _ = new ChatComponent(game.Page);
            new ChatConnection(game.Page).Connect(NetworkComponent.Of(game.Page));
            game.RunUntil(() => game.Page.state["chat"]["channel"].Exists, "the chat's connection");
            game.Page.Change(ChatComponent.SEND_MESSAGE, text);
            game.Page.Click(ChatComponent.SEND_MESSAGE);
        }
    }

    [Fact]
    public void ALobbyWaitsCanBeLeftAndCallsBackWhenItsRoomIsFull()
    {
        using var servers = new TestServers(sockets: TestServers.Patient);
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

        static Json Friend(string name) => Json.Object().With("userId", name).With("connectId", $"{name}-id");
    }

    /// <summary>Gives the player's id.</summary>
    private static Json BuildComponents(GameDriver game)
    {
        LogInAtGameServer(game);
        _ = new GuideComponent(game.Page);
        _ = new FriendComponent(game.Page, game.Common);
        _ = new TeamComponent(game.Page);
        return Auth.UserId;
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

    /// <summary>Until the member of the page's state at this path has this text.</summary>
    private static void Await(RemotePlayer player, string path, string text) =>
        player.Do(
            static (game, wanted) =>
            {
                var sides = wanted.Split('=');
                game.RunUntil(() => sides[0].Split('.').Aggregate(game.Page.state, Member).Text == sides[1], wanted);
            },
            $"{path}={text}"
        );

    private static Json Member(Json parent, string key) =>
        int.TryParse(key, out var index) ? parent[index] : parent[key];
}

namespace Hexmarch.Tests;

using game.Halvex;
using Hexmarch.Backend;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using Microsoft.AspNetCore.Http;
using static GameDriver;

/// <summary>What pages ask of the services and what they hear, against the development servers.</summary>
public sealed class RequestTests : IDisposable
{
    private readonly TestServers _servers = new();
    private readonly GameDriver _game;
    private readonly Account _account;

    public RequestTests()
    {
        _game = new(English, _servers.Address);
        _account = _servers.StartWithAccount(_game, "Ada");
    }

    private BasePage Page => _game.Page;

    public void Dispose()
    {
        _game.Dispose();
        _servers.Dispose();
    }

    [Fact]
    public void ARoomIsMadeListedChattedInAndStartedOnTheNearestZone()
    {
        using var log = _game.LogEverything();
        var zones = Ask(SystemMessage.ZoneList, () => Page.Trigger(SystemEvent.Check));
        Assert.True(zones[0]["select"].Flag && zones[0]["signal"].Float >= 0, zones.ToString());
        Ask(SystemMessage.CenterConnectSuccess, () => Page.Trigger(SystemEvent.CenterConnect));

        Page.Trigger(
            SystemEvent.RoomInitPlayer,
            project.game.Global.FormatPlayer(Json.Object().With("id", _account.Id))
        );
        var room = Json.Object().With("roomName", "Ford").With("playerTotal", 2).With("roomPassword", "731904");
        var made = Ask(SystemMessage.RoomCreate, () => Page.Trigger(SystemEvent.RoomCreate, room));
        Assert.Equal(("Ford", false), (made["roomName"].Text, made["running"].Flag));
        var listed = Ask(SystemMessage.RoomList, () => Page.Trigger(SystemEvent.RoomAll), rooms => rooms.Count > 0);
        Assert.Equal(made["id"].Text, listed[0]["id"].Text);
        var line = Ask(SystemMessage.RoomChat, () => Page.Trigger(SystemEvent.RoomSendChat, "CHAT_GG"));
        Assert.Equal((_account.Id, "CHAT_GG"), (line["senderId"].Text, line["message"].Text));
        Assert.True(Ask(SystemMessage.RoomStart, () => Page.Trigger(SystemEvent.RoomStart))["running"].Flag);

        Page.Trigger(SystemEvent.RoomLeavePlayer);
        var request = Json.Object().With("playerId", _account.Id).With("mode", "chess").With("mapId", "1");
        Assert.Equal(
            "unknown_mode",
            Ask(SystemMessage.MatchFailed, () => Page.Trigger(SystemEvent.MatchJoin, request)).Text
        );
        Assert.DoesNotContain(log.Texts, text => text.Contains("731904") || text.Contains(Auth.SessionToken));

        // A measurement leaves the connection on its server, though another one of the zone may answer faster by now.
        var centre = new Uri(ConnectManager.CenterServerAddress);
        ZoneLatencyService.ApplyZoneMapping(ConnectManager.CenterServerAddress, "127.0.0.1:9");
        Ask(SystemMessage.ZoneList, () => Page.Trigger(SystemEvent.Check));
        Assert.Equal("127.0.0.1:9", GameCenter.single.GetAddress(centre)?.Authority);
    }

    [Fact]
    public void OfARoomOfAnotherVersionTheListHasWhatEveryVersionTellsAndADamagedOneIsLeftOut()
    {
        var version = GameCenter.GetVersion();
        var good = new RoomInfo(2, version, RoomDataSerializer.EncodeRoom(Json.Object().With("roomName", "Ford")))
        {
            identity = "b",
        };
        var bad = new RoomInfo(2, version, [0xC1, 0x02]) { identity = "a" };
        var other = new RoomInfo(4, "9", [0xC1, 0x02]) { identity = "c" };
        var listed = Ask(SystemMessage.RoomList, () => CombinedP2PListener.Instance.OnGetAllRoom([bad, good, other]));
        Assert.Equal(["b", "c"], listed.Select(room => room["id"].Text));
        Assert.Equal(("9", 4), (listed[1]["version"].Text, listed[1]["playerTotal"].Int));
        Errors.Expect($"room[0] id=a appVersion={version} dataLen=2 firstBytes=C1-02");
    }

    /// <summary>Anybody may list rooms with thousands of small values. All in one frame would make the page stutter each second.</summary>
    [Fact]
    public void RoomsThatTakeLongToReadAreSpreadOverSeveralFrames()
    {
        var decode = RoomDataSerializer.DeserializeRoom!;
        _game.BeforeStop(() => RoomDataSerializer.DeserializeRoom = decode);
        List<long> frames = [];
        RoomDataSerializer.DeserializeRoom = data =>
        {
            frames.Add(Hexmarch.Engine.Stage.Clock.Frame);
            Thread.Sleep(10);
            return decode(data);
        };
        var data = RoomDataSerializer.EncodeRoom(Json.Object().With("roomName", "Ford"));
        var rooms = Enumerable.Range(0, 12).Select(number => new RoomInfo(2, "", data) { identity = $"{number}" });
        var listed = Ask(SystemMessage.RoomList, () => CombinedP2PListener.Instance.OnGetAllRoom([.. rooms]));
        Assert.Equal(12, listed.Count);
        Assert.Equal(frames.Distinct(), frames);
    }

    [Theory]
    [InlineData("""{"status":400,"message":"closed"}""", "closed")]
    [InlineData("""{"status":200,"result":""}""", "token is empty")]
    public void ARefusedCentreTokenIsReportedAndCanBeAskedForAgain(string reply, string error)
    {
        Ask(SystemMessage.ZoneList, () => Page.Trigger(SystemEvent.QueryZone));
        _servers.Answer("/auth/accessToken", http => http.Response.WriteAsync(reply));
        Assert.Equal(error, Ask(SystemMessage.CenterConnectFail, () => Page.Trigger(SystemEvent.CenterConnect)).Text);
        _servers.AnswerNormally();
        Ask(SystemMessage.CenterConnectSuccess, () => Page.Trigger(SystemEvent.CenterSwitchConnect));
    }

    [Fact]
    public void ALostCentreIsLookedForInTheZoneListsAndGivenUpWithoutThem()
    {
        var zone = Ask(SystemMessage.ZoneInfo, () => Page.Trigger(SystemEvent.QueryZone))["name"].Text;
        var centre = new Uri(ConnectManager.CenterServerAddress);
        ZoneLatencyService.ApplyZoneMapping(ConnectManager.CenterServerAddress, "127.0.0.1:9");
        Project.HandleServerShutdown("update", 0, zone);
        _game.RunUntil(
            () => GameCenter.single.GetAddress(centre)?.Authority == _servers.Address,
            "the zone's live server"
        );
        Assert.Equal("ws", ConnectManager.ServerSettings!.ProtocolPrefix);

        _servers.Answer("/zone/", http => Results.NotFound().ExecuteAsync(http));
        Ask(SystemMessage.CenterReconnectFail, () => Kiv.Halvex.Client.CenterListener.OnReconnect(false));
    }

    [Fact]
    public void TheGameServerTakesATypedTokenAndServesProfileLobbyAndTeam()
    {
        var token = Auth.SessionToken;
        Page.Trigger(SystemEvent.Logout);
        using var log = _game.LogEverything();
        // The title would leave for the game after the login.
        Page.Receive(SystemMessage.GetRealStatus, (Json _) => { });
        Ask(SystemMessage.AppNeedLogin, () => Project.AuthFlow("wrong", null));
        Page.Change("loginUser", token);
        Ask(SystemMessage.LoginFinish, () => Page.Event("loginUser", UIEvent.Confirm));
        Assert.Equal((_account.Id, _account.Id), (Auth.UserId, KnownPlayers.LoggedIn?.Id));

        Ask(SystemMessage.ChangeNameSuccess, () => Page.Trigger(SystemEvent.ChangeName, "Grace"));
        Assert.NotEmpty(
            Ask(SystemMessage.GenerateName, () => Page.Trigger(SystemEvent.GenerateName, "en"))["nickname"].Text
        );
        Assert.Equal(
            "mail",
            Ask(SystemMessage.GetCount, () => Page.Trigger(SystemEvent.GetCount, "mail"))["target"].Text
        );

        Page.Trigger(SystemEvent.UpdatePreference, Json.Parse("""{"volume":5,"hints":true,"name":"Ada"}"""));
        Dictionary<string, object?>? preferences = null;
        AuthConnect.GetPreference(all => preferences = all);
        Assert.Equal([5, true, "Ada"], preferences!.Values);

        _servers.Server.GameServer.Lobbies = new Lobbies(_ => "room");
        var isInLobby = false;
        SceneConnect.Connect(success => isInLobby = success);
        _game.RunUntil(() => isInLobby, "the lobby");
        Ask(
            SystemMessage.HalvexError,
            () => CreateTeam(places: 0),
            error => error.Text == BaseEventComponent.TeamFailed
        );
        Assert.Equal("next", Ask(SystemMessage.TeamCreate, () => CreateTeam(places: 3)).Text);
        var member = Ask(SystemMessage.TeamJoinPlayer, () => Page.Trigger(SystemEvent.TeamRefresh));
        Assert.True(member["isMaster"].Flag);

        // Only the scene's request counts as an analytics event.
        Assert.Equal(0, LobbyEventsAfter(SystemEvent.TeamJoinLobby));
        Page.Trigger(SystemEvent.TeamLeaveLobby);
        Assert.Equal(1, LobbyEventsAfter(SystemEvent.SceneJoinLobby));
        Ask(SystemMessage.TeamLeave, () => Page.Trigger(SystemEvent.SceneLeaveLobby, false));
        Assert.DoesNotContain(log.Texts, text => text.Contains(token) || text.Contains(TeamConnect.Token!));

        int LobbyEventsAfter(SystemValue request)
        {
            var lobby = Json.Parse("""{"lobby":"duel","people":4}""");
            Assert.True(Ask(SystemMessage.SceneJoinLobby, () => Page.Trigger(request, lobby)).Flag);
            return log.Texts.Count(text => text.Contains("event:joinLobby"));
        }

        void CreateTeam(int places)
        {
            GameCenter.TeamMaxNum = places;
            Page.Trigger(SystemEvent.TeamCreate, "next");
            GameCenter.TeamMaxNum = 0;
        }
    }

    [Fact]
    public void AGamesOwnConnectionHearsARefusalAndAnOpenNamespaceAnswersAtOnce()
    {
        var own = new OwnConnect();
        _game.BeforeStop(() => (BaseConnect.n, BaseConnect.listener, BaseConnect.Page) = (null, null, null));
        BaseConnect.listener = own;
        BaseConnect.GetListener = () => own;
        Page.Receive(SystemMessage.GetRealStatus, (Json _) => { });
        var token = Auth.SessionToken;
        Page.Trigger(SystemEvent.Logout);
        Ask(SystemMessage.LoginFinish, () => Project.AuthFlow(token, null));
        var answers = new System.Collections.Concurrent.ConcurrentQueue<bool>();
        BaseConnect.Init(Kiv.Halvex.Client.Of(200));
        BaseConnect.Connect(Page, answers.Enqueue);
        _game.RunUntil(() => !answers.IsEmpty, "the server's answer");
        Assert.Equal([false], answers);

        var isInLobby = false;
        SceneConnect.Connect(success => isInLobby = success);
        _game.RunUntil(() => isInLobby, "the lobby");
        BaseConnect.n = Kiv.Halvex.Client.Of((byte)GameChannel.Lobby);
        BaseConnect.Connect(Page, answers.Enqueue);
        Assert.Equal([false, true], answers);
    }

    [Fact]
    public void APlatformsReplyLogsInAndAnIncompleteOneFails()
    {
        Page.Trigger(SystemEvent.Logout);
        Page.Receive(SystemMessage.GetRealStatus, (Json _) => { });
        _game.BeforeStop(() => SocialManager.localPlayer = null);
        var requests = GlobalComponentManager.single.Find<BaseEventComponent>()!;
        Page.Trigger(SystemEvent.AuthLogin, (int)SocialPlatform.Wechat);
        _game.Expect("授权失败");
        requests.AuthLoginIn(SocialPlatform.Wechat, new() { ["code"] = "42" }, null);
        _game.Expect("登陆异常");

        Ask(
            SystemMessage.LoginFinish,
            () => requests.AuthLoginIn(SocialPlatform.Wechat, new() { ["code"] = "42", ["state"] = "s" }, null)
        );
        Assert.Equal(_servers.Server.Accounts.SignInOauth("wechat_app", "42").Id, Auth.UserId);
    }

    [Fact]
    public void TheBackendServesRecordsBoardsAndTheHeartbeat()
    {
        Assert.True(
            Ask(SystemMessage.SaveRecord, () => _game.Common.SaveUserData(Json.Object().With("stage", 4))).Flag
        );
        Assert.Equal(4, Ask(SystemMessage.LoadRecord, () => Page.Trigger(SystemEvent.LoadRecord))["stage"].Int);
        var own = Ask(
            SystemMessage.SceneNumberLeaderboard,
            () => Page.Trigger(SystemEvent.SceneListLeaderboard, "challenge-1")
        );
        Assert.Equal("challenge-1", own["identity"].Text);
        Ask(SystemMessage.OnlineResult, () => Page.Trigger(SystemEvent.Online));
        Assert.Equal("not_found", Ask(SystemMessage.Error, () => Page.Trigger(SystemEvent.ValidCode, "NOTHING")).Text);
    }

    /// <summary>Makes the request and waits for the message, which must come on the main thread.</summary>
    private Json Ask(SystemValue message, Action request, Func<Json, bool>? isWanted = null)
    {
        Json? heard = null;
        Page.Receive(message, () => Hear(Json.Null));
        Page.Receive(message, (string text) => Hear(text));
        Page.Receive(message, (bool flag) => Hear(flag));
        Page.Receive(message, (Json record) => Hear(record));
        request();
        _game.RunUntil(() => heard is not null, "the answer", seconds: 1);
        return heard!;

        void Hear(Json value)
        {
            if (!Hexmarch.Engine.Stage.MainThread.IsCurrent)
                PlatformLog.Error("a page message came on another thread");
            if (isWanted?.Invoke(value) != false)
                heard ??= value;
        }
    }

    private sealed class OwnConnect : BaseConnect, NamespaceListener
    {
        public void OnServerShutdown(string reason, long delayMs, string zone) { }
    }
}

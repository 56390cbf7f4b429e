/*
 * Tests the search for a match from the menu of one game that runs in the test's own process. The
 * constructor starts servers and a game and logs Ada in, so a test begins at the menu. Most tests
 * then speak for the centre themselves: they put a handler on the page for an outgoing
 * SystemEvent, send the SystemMessage that would come back, and check the words on the screen, the
 * state of the menu's components or the requests they collected.
 */
namespace Hexmarch.Tests.Online;

using Kiv;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using project.game.component;
using project.game.page;
using static GameDriver;
using MatchType = Kiv.Halvex.Network.MatchType;

/// <summary>The Battle button of a player with an account, against servers that have no room host.</summary>
public sealed class QueueTests : IDisposable
{
    /// <summary>
    /// A field initializer runs before the constructor's body, which needs the servers' address.
    /// The copy of Patient differs from it in SeatInMatch alone.
    /// </summary>
    private readonly TestServers _servers = new(
        sockets: TestServers.Patient with
        {
            SeatInMatch = TimeSpan.FromSeconds(1),
        }
    );
    private readonly GameDriver _game;

    /// <summary>
    /// xUnit makes a new instance for each test case, so each has servers and a game of its own.
    /// </summary>
    public QueueTests()
    {
        // The Chinese strings in the tests are keys, like MENU_BATTLE. Local looks up the English
        // words for them.
        _game = new(English, _servers.Address);
        _servers.OpenMenuWithAccount(_game, "Ada");
    }

    private BasePage Page => _game.Page;
    /// <summary>
    /// Holds only while the menu is the root page, since the cast throws for another one.
    /// </summary>
    private MainPage Menu => (MainPage)Page.rootPage!;

    public void Dispose()
    {
        // The game goes first, because it was given the address of these servers.
        _game.Dispose();
        _servers.Dispose();
    }

    [Fact]
    public void WithoutARoomHostOrACentreThePlayerIsToldAndTheMenuWorks()
    {
        // Has to start before the click, or the lines that the click causes would be missed.
        using var log = PlatformLog.Capture();
        _game.Click("MENU_BATTLE");
        _game.ExpectToast("匹配服务正在维护中！");
        // Whoever runs the servers reads why, and so does the player.
        Assert.Single(log.Texts, line => line.Contains("there is no room host"));
        Assert.Contains(log.Texts, line => line.Contains(Local("匹配服务正在维护中！")));

        // From here on the login service refuses an access token, so the second search fails for
        // another reason. Its toast joins two texts, the failure and its cause.
        _servers.Refuse("/auth/accessToken", "TIME_OUT");
        _game.Click("MENU_BATTLE");
        _game.ExpectToast(Localization.Pair(Local("连接失败"), Local("网络超时")));
        _game.ExpectGone("MATCH_SEARCHING");
        // The button is back, so a player can search again after a failure.
        _game.Find("MENU_BATTLE");
    }

    /// <summary>The players of a match and its room host need the same rules.</summary>
    [Fact]
    public void AGameOfAnotherVersionIsToldBeforeTheSearch()
    {
        // The host claims a version one above the game's own, which is enough to differ.
        var token = _servers.Server.Tokens.IssueHost(new("quarn", Machine.VersionNumber + 1));
        using var host = new Stranger(_servers.Server.EndPoint.Port, token);
        // Without this wait the click could come before the host is known, and the search would
        // end as it does without any host.
        _game.RunUntil(() => host.Heard.Any(frame => frame.Code == (int)VorlanType.Auth), "the room host");
        _game.Click("MENU_BATTLE");
        _game.ExpectToast("MATCH_OTHER_VERSION");
        _game.ExpectGone("MATCH_SEARCHING");
    }

    /// <summary>Whoever leaves the friends' page just when the line breaks would else look at the cover for ever.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhoeverClosesTheConnectionNeedNotWaitForIt(bool isCovered)
    {
        _game.Click("好友");
        _game.RunUntil(() => Menu.Network.IsConnect, "the centre");
        // Only the message is sent. The real connection still stands until Close.
        Page.Send(SystemMessage.CenterReconnecting);
        // With true, the cover is on the screen before the connection closes. With false, Close
        // follows the message at once, so a cover that is still to come must not appear either.
        if (isCovered)
            _game.Expect("ONLINE_RECONNECTING");
        Menu.Network.Close();
        // Gives a late cover the time to show itself before the check.
        _game.Run(1);
        _game.ExpectGone("ONLINE_RECONNECTING");
    }

    /// <summary>The captain could put the member back into the queue at once, again and again.</summary>
    [Fact]
    public void AMemberOfAPartyWhoLeavesTheQueueIsNotReadyForItAnyMore()
    {
        var readiness = new List<bool>();
        Page.On(SystemEvent.CenterConnect, () => { });
        Page.On(SystemEvent.TeamReadyPlayer, (Json ready) => readiness.Add(ready["status"].Flag));
        // This player is in the party as a member, not its master, and is ready, so leaving the
        // queue has something to take back.
        var member = Json.Object()
            .With("userId", AuthConnect.player.UserId)
            .With("isMaster", false)
            .With("isReady", true);
        Page.Send(SystemMessage.TeamJoinPlayer, member);
        Page.Trigger(TeamComponent.Event.Search, 0);
        _game.Click("取消排队");
        // Exactly one message, and it says false. A repeated one would fail too.
        Assert.Equal([false], readiness);
    }

    [Fact]
    public void ACancelBeforeTheCentreIsConnectedSendsNoRequest()
    {
        var requests = new List<Json>();
        Page.On(SystemEvent.CenterConnect, () => { });
        Page.On(SystemEvent.MatchJoin, (Json request) => requests.Add(request));
        _game.Click("MENU_BATTLE");
        _game.Click("取消排队");
        // The connection comes only after the cancel. This is the moment at which a request that
        // was still held back would go out.
        Page.Send(SystemMessage.CenterConnectSuccess);
        _game.Settle();
        Assert.Empty(requests);

        // The counterpart with the same handlers: a search that nobody cancels does reach the
        // list, so the empty list above means something.
        _game.ChooseMode("MAP_MATCH_1");
        _game.Click("MENU_BATTLE");
        _game.Expect("MATCH_SEARCHING");
        _game.RunUntil(() => requests.Count > 0, "the request, which waits for the check of the version");
        // MAP_MATCH_1 arrives as mapId "1". Single also fails if the cancelled search was sent
        // after all.
        Assert.Equal(("1", "Ada"), (Assert.Single(requests)["mapId"].Text, requests[0]["playerData"]["name"].Text));
    }

    /// <summary>Meanwhile a match may have been found, which would else begin without this player.</summary>
    [Fact]
    public void ABrokenLineCostsThePlaceInTheQueueOnlyWhenTheCentreHasForgottenIt()
    {
        Page.On(SystemEvent.MatchJoin, (Json _) => { });
        _game.Click("MENU_BATTLE");
        _game.RunUntil(() => Menu.Match.IsMatching, "the request");
        BreakLine();
        // After the first break the centre reports a status, so it still knows the search and the
        // place is kept.
        Page.Send(SystemMessage.MatchStatus, Json.Object().With("status", 2));
        _game.Run(4);
        _game.Expect("MATCH_READY");

        // This time no status follows the reconnection, and the place counts as lost.
        BreakLine();
        _game.ExpectToast("MATCH_PLACE_LOST");
        _game.ExpectGone("MATCH_READY");
        _game.Find("MENU_BATTLE");

        // The game runs after each message, so that it really passes through the broken state
        // before the line is back.
        void BreakLine()
        {
            Page.Send(SystemMessage.CenterReconnecting);
            _game.Run(1);
            Page.Send(SystemMessage.CenterReconnectSuccess);
            _game.Run(1);
        }
    }

    /// <summary>
    /// Each round presses the button again, so a failure that left the menu searching would stop
    /// the next round. The reason "odd" has no text of its own and appears inside the general
    /// sentence.
    /// </summary>
    [Fact]
    public void EveryFailureEndsTheWaitWithItsOwnWords()
    {
        (string Reason, string Toast)[] failures =
        [
            ("invalid_request", "匹配请求异常"),
            ("room_create_timeout", "房间创建超时，请重试"),
            ("no_service_client", "服务繁忙，请稍后重试"),
            ("unknown_mode", "不支持的匹配模式"),
            ("no_match_found", "匹配超时，未找到对手"),
            ("connection_lost", "MATCH_PLACE_LOST"),
            ("already_matching", "已在匹配中"),
            ("odd", "Matchmaking failed: odd"),
        ];
        Page.On(SystemEvent.MatchJoin, (Json _) => { });
        foreach (var (reason, toast) in failures)
        {
            _game.Click("MENU_BATTLE");
            _game.RunUntil(() => Menu.Match.IsMatching, "the request");
            Page.Send(SystemMessage.MatchFailed, reason);
            _game.ExpectToast(toast);
            // The connection is closed after each of these reasons but "already_matching", so the
            // last round starts with an open one.
            Assert.Equal(reason == "already_matching", Menu.Network.IsConnect);
        }
    }

    [Fact]
    public void AMatchWithoutItsRoomEndsTheWaitAndStartsNoBattle()
    {
        Page.On(SystemEvent.MatchJoin, (Json _) => { });
        _game.Click("MENU_BATTLE");
        _game.RunUntil(() => Menu.Match.IsMatching, "the request");

        // The empty array is the room's data, which the listener misses. The length is written as
        // a single byte, so this framing suits bodies of up to 255 bytes.
        var body = Wire.Encode<object?[]>(["a room", Array.Empty<object?>(), "match", "1", 0]);
        var message = MessageReader.FromDatagram(null, [0, (byte)body.Length, .. body])!;
        // Hands the message straight to the listener, as if it had come over the line.
        VorlanMatchService.Listener.OnAcceptAsync((byte)MatchType.MatchSuccess, message);

        _game.ExpectToast("匹配服务正在维护中！");
        // The logged error is part of the case, and has to be expected because an unexpected one
        // fails a test.
        Errors.Expect("roomData is empty");
        _game.ExpectGone("MATCH_SEARCHING");
        _game.Find("MENU_BATTLE");
    }

    [Fact]
    public void EverybodyWhoseLineBreaksInARankedMatchIsNamed()
    {
        var away = new List<string>();
        Page.Receive(PlayerRoomComponent.Message.PlayerLine, (Json news) => away.Add(news["name"].Text));
        string[] names = ["Ben", "Cleo"];
        // The later news carries only an id, so the names must come from here: "id of Ben" leads
        // to "Ben".
        Menu.PlayerRoom.InitMatchDetail(
            Json.List(names.Select(name => Json.Object().With("userId", $"id of {name}").With("name", name)))
        );
        // Both lines break and neither returns in between, so the first loss must not hide the
        // second.
        foreach (var name in names)
            Page.Send(OnlineMessage.RoomLine, Json.Object().With("id", $"id of {name}").With("works", false));
        Assert.Equal(names, away);
    }

    [Fact]
    public void ABoardShowsFromTheCacheAndALateAnswerDoesNotReplaceIt()
    {
        var rank = Menu.Rank;
        rank.SetCurrentRankKey("first");
        Answer("first", "Ben", ownRank: 7);
        rank.SetCurrentRankKey("second");
        // Nothing has arrived for the second board, so it is empty and does not keep Ben's row or
        // the rank 7.
        Assert.Equal((0, 0), (rank.CurrentRankList.Count, rank.CurrentPlayerRank));

        // Belongs to the board that is no longer selected. It may go into the cache, but not onto
        // the screen.
        Answer("first", "Cleo", ownRank: -1);
        Assert.Empty(rank.CurrentRankList);
        rank.SetCurrentRankKey("first");
        var leader = rank.CurrentRankList[0];
        // Cleo has replaced Ben in the cache, and the own rank of -1 is given as 0.
        Assert.Equal(("Cleo", 61_500, 0), (leader["nickName"].Text, leader["score"].Int, rank.CurrentPlayerRank));

        // A board comes in two messages, the rows and the player's own rank, which share the
        // identity that tells whose answer it is.
        void Answer(string key, string name, int ownRank)
        {
            var row = Json.Object().With("nickName", name).With("score", 61_500).With("rank", 1);
            var board = Json.Object().With("identity", key);
            Page.Send(SystemMessage.SceneListLeaderboard, board.Copy().With("result", Json.List([row])));
            Page.Send(SystemMessage.SceneNumberLeaderboard, board.Copy().With("result", ownRank));
        }
    }
}

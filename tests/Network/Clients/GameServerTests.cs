/*
 * Runs the static clients of the game (AuthConnect, SceneConnect, TeamConnect, RoomConnect and
 * ChatService) against a live server and checks both sides. They connect through a Line that a
 * test can cut and mend, while each OtherPlayer goes straight to the server's port and stays
 * connected meanwhile. Events of the own clients are noted in _heard, those of another player in
 * its Heard as "NAMESPACE/EVENT [ITEMS]". Answer and Expect turn callbacks and events into calls
 * that wait. The static clients outlive a test, so Hear takes its handlers off again at the end.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using Hexmarch.Servers;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using Client = Kiv.Halvex.Client;

/// <summary>The process's own clients against the development servers. The other player is a bare connection.</summary>
public sealed class GameServerTests : ServerTest
{
    /// <summary>
    /// Nothing empties this during a test, so a line once heard stays. The room test compares the
    /// whole queue, in order.
    /// </summary>
    private readonly ConcurrentQueue<string> _heard = [];
    /// <summary>
    /// Only the own clients depend on this. Cutting it leaves the server and the other players
    /// running, so they can act while this client is away.
    /// </summary>
    private readonly Line _line;

    /// <summary>
    /// xUnit creates the class anew for each test case, so each starts with a fresh connection. The
    /// line must exist before the hub, which is given its port, and the hub's pump is in place
    /// before anything waits for the connection.
    /// </summary>
    public GameServerTests()
    {
        _line = Own(new Line(Port));
        Own(new OnlineHub(_line.Port));
        Pumps.Add(OnlineHub.Pump);
        Client.Connect();
        // As the application does: after each connect of the root namespace it logs in again.
        AuthConnect.App(_ =>
        {
            // On the first connect nobody is logged in and nothing happens. After an outage the
            // kept token is sent again, and "logged in again True" tells the tests that the server
            // took it.
            if (AuthConnect.IsLogin)
                AuthConnect.Auth(AuthConnect.Token!, player => _heard.Enqueue($"logged in again {player is not null}"));
        });
        Until(() => Client.Of(0).IsConnected);
        Pump();
    }

    /// <summary>
    /// Read anew at each use, so it follows whoever is logged in. A test that needs the id or token
    /// after Clear or another login must keep it beforehand.
    /// </summary>
    private static string OwnId => AuthConnect.player.UserId;

    /// <summary>All others wait while it is read, and a program can send fifty a second.</summary>
    [Theory]
    [InlineData(10_000, true)]
    [InlineData(20_000, false)]
    public void ALoginBringsOnlyAShortRecordOfItsPlatform(int letters, bool isTaken)
    {
        // The photo makes up nearly the whole record, so the limit lies between the two lengths
        // tried.
        var record = Json.Object().With("openId", "ann").With("photo", new string('x', letters)).ToString();
        var player = Answer<GamePlayer?>(done => AuthConnect.AppOfflineOauth("platform", record, done));
        Assert.Equal(isTaken, player is not null);
    }

    [Fact]
    public void LoginsShareTheBackendsAccountsAndTokens()
    {
        Assert.Null(Answer<GamePlayer?>(done => AuthConnect.Auth("guessed", done)));
        Assert.False(AuthConnect.IsLogin);
        Assert.NotNull(Answer<GamePlayer?>(done => AuthConnect.Login("anna", "secret word", done)));
        // Kept for later: the token is used after Clear, and the id shows that it leads back to
        // the same account.
        var (id, token) = (OwnId, AuthConnect.Token!);
        Assert.Equal(id, Server.Accounts.FindByToken(TokenKind.Login, token)?.Id);
        Assert.Null(Answer<GamePlayer?>(done => AuthConnect.Login("anna", "wrong", done)));

        Assert.True(Answer<bool>(done => AuthConnect.Change("Anna", "adult_2", (changed, _) => done(changed))));
        AuthConnect.UpdatePreference("volume", 5);
        // The value went out as the number 5 and comes back as text.
        Assert.Equal("5", Answer<Dictionary<string, object?>>(AuthConnect.GetPreference)["volume"]);
        Assert.False(Answer<RealInfo>(AuthConnect.GetRealStatus).NeedReal);
        // One count per name asked for, so two names give two zeros.
        Assert.Equal([0, 0], Answer<int[]?>(done => AuthConnect.GetCount(["mail", "gifts"], true, done))!);

        var before = AuthConnect.player;
        AuthConnect.Clear();
        var record = Answer<GamePlayer?>(done => AuthConnect.Auth(token, done))!.Instance!;
        // A new login makes a new player object, so a reference held from before Clear no longer
        // stands for the current player.
        Assert.NotSame(before, AuthConnect.player);
        Assert.Equal((id, "Anna", "local"), (OwnId, record["nickName"].Text, record["platform"].Text));

        // A login elsewhere takes the place of this one and leaves its game in peace.
        Hear(AuthConnect.Listener, nameof(AuthConnect.OnLogin), () => _heard.Enqueue("elsewhere"));
        // The same token means the same account on a second connection. From here on the server
        // treats this client as logged out, which the null answer below shows. That answer also
        // gives a notice time to arrive before "elsewhere" is ruled out.
        LogInOther(token);
        Assert.Null(Answer<int[]?>(done => AuthConnect.GetCount(["friend"], true, done)));
        Assert.DoesNotContain("elsewhere", _heard);
        Assert.DoesNotContain(Log.Texts, line => line.Contains(token) || line.Contains("secret word"));
    }

    [Fact]
    public void ADeviceThatHasLostTheLoginToAnotherDoesNotTakeItBackAfterAnOutage()
    {
        LogInAsGuest();
        var (id, token) = (OwnId, AuthConnect.Token!);
        LogInOther(token);
        // The menu waits for the first connect only.
        AuthConnect.Listener.OnConnectAction = null;
        Hear(AuthConnect.Listener, nameof(AuthConnect.OnConnectEvent), (bool _) => _heard.Enqueue("connected"));

        // The line is cut while the server is down, so the client cannot return before Mend, with
        // the server running again.
        RestartServer(_line.Cut);
        _line.Mend();
        Expect("connected");
        // This is answered after whatever else the client has asked.
        Answer<string?>(AuthConnect.Version);
        // Had the client sent its token by itself after the reconnect, the account would be online
        // here. The Auth below, called on purpose, is what brings it back.
        Assert.False(Server.Presence.IsOnline(id));

        // The player looks at the friends here.
        Assert.NotNull(Answer<GamePlayer?>(done => AuthConnect.Auth(token, done)));
        Assert.True(Server.Presence.IsOnline(id));
    }

    /// <summary>They stay in the server's memory as long as the player does.</summary>
    [Fact]
    public void PreferencesAndNamesOfBoardsAreShortAndGoWithTheirPlayer()
    {
        LogInAsGuest();
        // A key of 65 letters and a value of 1001 are both turned down. UpdatePreference takes no
        // callback, so the keys read back afterwards are what shows it.
        AuthConnect.UpdatePreference(new string('k', 65), "1");
        AuthConnect.UpdatePreference("text", new string('v', 1001));
        AuthConnect.UpdatePreference("volume", 5);
        Assert.Equal(["volume"], Answer<Dictionary<string, object?>>(AuthConnect.GetPreference).Keys);

        Assert.True(Answer<bool>(SceneConnect.Connect));
        Assert.False(Answer<bool>(done => SceneConnect.UpdateLeaderboard(new string('b', 65), 1, done)));
        Assert.True(Answer<bool>(done => SceneConnect.UpdateLeaderboard("wins", 1, done)));
        Assert.Equal(1, Answer<int>(done => SceneConnect.NumberLeaderboard("wins", done)));
        var token = AuthConnect.Token!;
        // The login moves to another connection and then back. The preferences belonged to the
        // session that ended, so the list read after the return is empty.
        LogInOther(token);
        AuthConnect.Clear();
        Answer<GamePlayer?>(done => AuthConnect.Auth(token, done));
        Assert.Empty(Answer<Dictionary<string, object?>>(AuthConnect.GetPreference));
    }

    /// <summary>No notice tells what has changed meanwhile, such as an unread message, so the menu asks again.</summary>
    [Fact]
    public void WhoeverHasConnectedTheLobbyIsToldOfTheWayBack()
    {
        LogInAsGuest();
        var connects = 0;
        // The callback is given once and called again after each way back: 1 for the first
        // connect, 2 after the cut, 3 after the restart. Failures add nothing.
        SceneConnect.Connect(success => connects += success ? 1 : 0);
        Until(() => connects == 1);
        _line.Cut();
        // The client has to notice the loss before the line is mended; otherwise there might be no
        // reconnect to count.
        Until(() => !ConnectManager.CenterClient.IsConnected);
        _line.Mend();
        Until(() => connects == 2);

        // The line stays whole here, so the server is kept down until the client has noticed.
        RestartServer(() => Until(() => !ConnectManager.CenterClient.IsConnected));
        Until(() => connects == 3);
    }

    [Fact]
    public void AskingAgainAndAgainDisturbsNobody()
    {
        LogInAsGuest();
        List<string> refusals = [];
        Client.OnError = refusals.Add;
        var ben = LogInOther();
        // Each round asks and takes back, so the next request is not merely a repetition of an
        // open one. Of 50 requests at most 20 may reach Ben, and the wait is for 30 refusals.
        for (var request = 0; request < 50; request++)
        {
            AuthConnect.InviteFriend(ben.Id);
            AuthConnect.ConfirmFriend(ben.Id, false);
        }
        Until(() => refusals.Count >= 30);
        Assert.InRange(ben.Heard.Count(line => line.StartsWith("0/126")), 1, 20);
    }

    [Fact]
    public void AFriendRequestTooManyIsRefusedInWords()
    {
        var ben = NewPlayer();
        // These requests are entered on the server itself, so neither a client nor the limit on an
        // address plays a part. They fill Ben's list exactly, and the one sent by the client is
        // the first too many.
        for (var guest = 0; guest < Friendships.MostOpenRequests; guest++)
            Server.Friendships.Ask(NewPlayer(), ben);
        LogInAsGuest();
        List<string> refusals = [];
        Client.OnError = refusals.Add;
        AuthConnect.InviteFriend(ben);
        Until(() => refusals.Count > 0);
        Assert.Equal(["too_many_requests"], refusals);
    }

    [Fact]
    public void WhoeverHasAHundredFriendsIsAskedAndAcceptedNoMore()
    {
        LogInAsGuest();
        List<string> refusals = [];
        Client.OnError = refusals.Add;
        var eve = NewPlayer();
        // Eve asks while she still has room. Only then do her hundred friends follow, so it is the
        // acceptance that fails and not the request.
        Server.Friendships.Ask(eve, OwnId);
        for (var guest = 0; guest < 100; guest++)
            Befriend(eve, NewPlayer());

        AuthConnect.ConfirmFriend(eve, true);
        Until(() => refusals.Count == 1);
        // A refused acceptance leaves the request open, so the player can still turn it down.
        // Doing so brings no error: the second refusal belongs to the new invitation.
        Assert.Equal([eve], Server.Friendships.Applicants(OwnId).Select(sender => sender.Id));
        AuthConnect.ConfirmFriend(eve, false);
        AuthConnect.InviteFriend(eve);
        Until(() => refusals.Count == 2);
        Assert.Equal(["too_many_friends", "too_many_friends"], refusals);
    }

    [Fact]
    public void AnIdWithAnotherSpellingIsStillThatPlayer()
    {
        LogInAsGuest();
        List<string> refusals = [];
        Client.OnError = refusals.Add;
        var (ben, carl) = (NewPlayer(), NewPlayer());
        Befriend(OwnId, ben);
        // The first id is already a friend and the second is the player's own, so both are dropped
        // without a word. Carl's is sent last: once his request is there, the other two have been
        // handled.
        AuthConnect.InviteFriend($"0{ben}");
        AuthConnect.InviteFriend($" {OwnId}");
        AuthConnect.InviteFriend($" {carl}");
        Until(() => Server.Friendships.AskedBy(OwnId).Count > 0);
        Assert.Equal([carl], Server.Friendships.AskedBy(OwnId).Select(asked => asked.Id));

        AuthConnect.ConfirmFriend($"0{ben}", false);
        Until(() => Server.Friendships.Of(ben).Count == 0);
        Assert.Empty(refusals);
    }

    [Fact]
    public void OneAddressSendsOnlySoManyFriendRequests()
    {
        LogInAsGuest();
        List<string> refusals = [];
        Client.OnError = refusals.Add;
        // The limit is shared with the chat lines that are kept. Using it up for this address
        // leaves no room for even a first request.
        Server.Spent.Take(Limits.Disk, "127.0.0.1", 2 * Limits.Disk.AtOnce);
        AuthConnect.InviteFriend(NewPlayer());
        Until(() => refusals.Count > 0);
        Assert.Equal(["no_room_left"], refusals);
    }

    [Fact]
    public void OnlyTheAddresseeMakesAFriendshipAndEitherFriendEndsIt()
    {
        LogInAsGuest();
        var (ben, carl) = (LogInOther(), LogInOther());
        Hear(
            AuthConnect.Listener,
            nameof(AuthConnect.OnConfirmedFriend),
            (string id, bool accepts) => _heard.Enqueue($"{id} {accepts}")
        );
        AuthConnect.InviteFriend(ben.Id);
        Until(() => ben.Heard.Contains($"0/126 [{OwnId}]"));
        Assert.Equal([OwnId], Server.Friendships.Applicants(ben.Id).Select(sender => sender.Id));
        // Carl was not asked, so his acceptance creates nothing. That _heard holds a single line
        // after Ben's answer shows that Carl's attempt was not announced either.
        carl.Ask(this, 0, (byte)AuthEvent.ConfirmFriend, OwnId, true);
        Assert.False(Server.Friendships.AreFriends(OwnId, carl.Id));
        ben.Ask(this, 0, (byte)AuthEvent.ConfirmFriend, OwnId, true);
        Expect($"{ben.Id} True");
        Assert.Single(_heard);
        var own = Server.Accounts.Find(OwnId)!;
        // Friends also count as followed by the player, which is what the server's maps go by.
        Assert.Equal([ben.Id], Server.Maps.FollowedBy(own, page: 1, size: 10).Select(friend => friend.Id));
        var record = Server.Friendships.Describe(own, Server.Accounts.Find(ben.Id)!);
        Assert.True(record["status"]["online"].Flag && record["status"]["isFriend"].Flag);

        // The same call that turns down a request ends an existing friendship, and the former
        // friend is told.
        AuthConnect.ConfirmFriend(ben.Id, false);
        Until(() => Server.Friendships.Of(ben.Id).Count == 0);
        Until(() => ben.Heard.Contains("0/125 [friend]"));
    }

    [Fact]
    public void ATeamFormsSurvivesACutAndKicks()
    {
        LogInAsGuest();
        var (ben, stranger) = (LogInOther(), LogInOther());
        Hear(
            TeamConnect.Listener,
            nameof(TeamConnect.OnJoinPlayerEvent),
            (TeamPlayer member) => _heard.Enqueue($"{member.UserId} joins")
        );
        Hear(
            TeamConnect.Listener,
            nameof(TeamConnect.OnKickPlayerEvent),
            (TeamPlayer member) => _heard.Enqueue($"{member.UserId} kicked")
        );
        // The team client is static. Without this, a test that fails halfway would leave its team
        // to the next one.
        AtEnd(TeamConnect.Leave);
        Assert.True(Answer<bool>(SceneConnect.Connect));
        Assert.False(Answer<bool>(done => TeamConnect.Join("no such team", done)));
        var team = Answer<string?>(done => SceneConnect.CreateTeam(3, done))!;
        // Invitations arrive in the lobby's namespace, 1, so Ben has to be connected there to hear
        // of one.
        ben.Connect(this, 1);

        // The invitation waits for the connect.
        TeamConnect.Join(team, null);
        // The stranger and Ben differ only in the friendship made next: the same request fails
        // without it and succeeds with it.
        Assert.False(Answer<bool>(done => TeamConnect.Invite(stranger.Id, done)));
        Befriend(OwnId, ben.Id);
        Assert.True(Answer<bool>(done => TeamConnect.Invite(ben.Id, done)));
        Until(() => ben.Heard.Any(notice => notice.StartsWith($"1/127 [{OwnId} {team}")));
        // Each opens a dialog over whatever the friend does.
        var more = Enumerable.Range(0, 10).Count(_ => Answer<bool>(done => TeamConnect.Invite(ben.Id, done)));
        Assert.InRange(more, 1, 3);
        // Knowing the team's name is not enough. The stranger, who has no invitation, is turned
        // away with the same token that lets Ben in.
        Assert.False(stranger.Connect(this, 3, team));
        Assert.True(ben.Connect(this, 3, team));
        Expect($"{ben.Id} joins");
        Assert.Equal($"player {ben.Id}", TeamConnect.Get(ben.Id)!.Instance!["nickName"].Text);
        Assert.Same(AuthConnect.player, TeamConnect.Listener.player!.player);
        Assert.Equal("not_allowed", ben.Ask(this, 3, (byte)TeamEvent.KickPlayer, OwnId));

        // Ben changes his state while the line is cut, so the notice of it cannot reach this
        // client. It has to learn "menu" from what the server tells it on its return to the team.
        _line.Cut();
        ben.Ask(this, 3, (byte)TeamEvent.ReadyPlayer, true, "menu");
        Until(() => !ConnectManager.CenterClient.IsConnected);
        _line.Mend();
        Expect("logged in again True");
        Until(() => TeamConnect.IsConnected() && TeamConnect.Get(ben.Id) is { Status: true, Location: "menu" });

        // The creator may do what Ben was refused above. Both sides are checked: Ben is told, and
        // the own list is left with one member.
        TeamConnect.KickPlayer(ben.Id);
        Expect($"{ben.Id} kicked");
        Until(() => ben.Heard.Contains($"3/4 [{ben.Id}]"));
        Assert.Equal([OwnId], TeamConnect.Listener.TeamPlayers.Keys);
    }

    [Fact]
    public void AfterAnOutageAMemberKnowsWhoIsLeftAndOnePlayerIsNoTeam()
    {
        LogInAsGuest();
        Hear(TeamConnect.Listener, nameof(TeamConnect.OnLeaveEvent), () => _heard.Enqueue("left"));
        AtEnd(TeamConnect.Leave);
        Assert.True(Answer<bool>(SceneConnect.Connect));
        var team = Answer<string?>(done => SceneConnect.CreateTeam(3, done))!;
        Assert.True(Answer<bool>(done => TeamConnect.Join(team, done)));
        // Being alone in a team does not show as being in one. The flag turns true once the others
        // have joined.
        Assert.False(Server.Presence.StatusOf(OwnId)["team"].Flag);
        var (ben, carl) = (LogInOther(), LogInOther());
        // An invited friend takes these steps in this order: connected to the lobby to be reached,
        // then a friend, then invited, and only then let into the team.
        foreach (var friend in (OtherPlayer[])[ben, carl])
        {
            friend.Connect(this, 1);
            Befriend(OwnId, friend.Id);
            Assert.True(Answer<bool>(done => TeamConnect.Invite(friend.Id, done)));
            Assert.True(friend.Connect(this, 3, team));
        }
        Until(() => TeamConnect.Listener.TeamPlayers.Count == 3);
        Assert.True(Server.Presence.StatusOf(OwnId)["team"].Flag);

        _line.Cut();
        // Carl leaves unseen by this client. The count of 2 after the return shows that the list
        // is replaced by the server's and not just added to.
        carl.Ask(this, 3, (byte)TeamEvent.LeavePlayer);
        Until(() => !ConnectManager.CenterClient.IsConnected);
        _line.Mend();
        Expect("logged in again True");
        Until(() => TeamConnect.Listener.TeamPlayers.Count == 2);

        // With Ben gone only the player remains, and the server ends the team, so the client hears
        // "left" without having asked to leave.
        ben.Ask(this, 3, (byte)TeamEvent.LeavePlayer);
        Expect("left");
        Assert.False(TeamConnect.Running());
    }

    [Fact]
    public void ATeamThatWasLeftIsNotEnteredAgainByTheNextConnection()
    {
        LogInAsGuest();
        var ben = LogInOther();
        AtEnd(TeamConnect.Leave);
        Assert.True(Answer<bool>(SceneConnect.Connect));
        var team = Answer<string?>(done => SceneConnect.CreateTeam(3, done))!;
        Assert.True(Answer<bool>(done => TeamConnect.Join(team, done)));
        ben.Connect(this, 1);
        Befriend(OwnId, ben.Id);
        Assert.True(Answer<bool>(done => TeamConnect.Invite(ben.Id, done)));
        Assert.True(ben.Connect(this, 3, team));

        TeamConnect.Leave();
        // Ben's notice proves that the server has taken the departure. A cut before that could
        // lose the request and leave the player a member.
        Until(() => ben.Heard.Contains($"3/3 [{OwnId}]"));
        _line.Cut();
        Until(() => !ConnectManager.CenterClient.IsConnected);
        _line.Mend();
        Expect("logged in again True");
        Assert.True(Answer<bool>(SceneConnect.Connect));
        // This is answered after whatever else the client has connected again.
        var other = Answer<string?>(done => SceneConnect.CreateTeam(3, done))!;
        Assert.Empty(TeamConnect.Listener.TeamPlayers);
        // Whoever has left cannot come back by the name alone, though this player created the
        // team.
        Assert.False(Answer<bool>(done => TeamConnect.Join(team, done)));
        Assert.True(Answer<bool>(done => TeamConnect.Join(other, done)));
        // Ben has heard of this member once, when he came.
        Assert.Single(ben.Heard, notice => notice.StartsWith($"3/2 [{OwnId}"));
    }

    [Fact]
    public void TheNextAccountOfTheDeviceIsNotInTheFirstOnesTeam()
    {
        LogInAsGuest();
        // Kept for the end of the test, since the logins that follow replace it in AuthConnect.
        var token = AuthConnect.Token!;
        Assert.True(Answer<bool>(SceneConnect.Connect));
        var team = Answer<string?>(done => SceneConnect.CreateTeam(3, done))!;
        Assert.True(Answer<bool>(done => TeamConnect.Join(team, done)));

        LogOut();
        LogInAsGuest();
        // The second account also logs in by its token, the way a reconnect does, which must not
        // bring back the first one's team.
        Assert.NotNull(Answer<GamePlayer?>(done => AuthConnect.Auth(AuthConnect.Token!, done)));
        Assert.True(Answer<bool>(SceneConnect.Connect));
        Assert.False(TeamConnect.Running());
        Assert.Empty(TeamConnect.Listener.TeamPlayers);

        // The first account is called back.
        LogOut();
        Hear(
            SceneConnect.Listener,
            nameof(SceneConnect.OnInvitedTeamEvent),
            (string _, string name) => _heard.Enqueue(name)
        );
        Assert.NotNull(Answer<GamePlayer?>(done => AuthConnect.Auth(token, done)));
        Assert.True(Answer<bool>(SceneConnect.Connect));
        // Logging out did not leave the team on the server, so its creator is invited to it again
        // on returning to the lobby.
        Expect(team);

        // Clear comes before the new connection. If the token were still there, the constructor's
        // callback could log the first account in again.
        void LogOut()
        {
            AuthConnect.Clear();
            Client.Close();
            Client.Connect();
            Assert.True(Answer<bool>(AuthConnect.App));
        }
    }

    [Fact]
    public void ATeamThatIsGoneAfterAnOutageIsLeftAndMakesRoomForAnother()
    {
        LogInAsGuest();
        Hear(TeamConnect.Listener, nameof(TeamConnect.OnLeaveEvent), () => _heard.Enqueue("left"));
        AtEnd(TeamConnect.Leave);
        EnterNewTeam();
        // The menu waits for the first connect only.
        AuthConnect.Listener.OnConnectAction = null;

        // A new server knows neither sessions nor teams.
        RestartServer(_line.Cut);
        // The login survives the restart but the team does not, so the attempt to return to it
        // fails and the client gives it up. Expect waits for that before a new team is tried.
        _line.Mend();
        Expect("left");
        Assert.Empty(TeamConnect.Listener.TeamPlayers);
        EnterNewTeam();
        Assert.Equal([OwnId], TeamConnect.Listener.TeamPlayers.Keys);

        // Called before and after the outage. The second call succeeds only if the client has let
        // go of the first team.
        void EnterNewTeam()
        {
            Assert.True(Answer<bool>(SceneConnect.Connect));
            var team = Answer<string?>(done => SceneConnect.CreateTeam(3, done))!;
            Assert.True(Answer<bool>(done => TeamConnect.Join(team, done)));
            Assert.True(TeamConnect.IsConnected());
        }
    }

    [Fact]
    public void ALobbyLeadsThroughTheStagesOfAGameRoom()
    {
        Server.AddAreas();
        // All recorders of this test write to the same queue, so the order can be checked across
        // the different listeners.
        ConnectManager.ObjectSync = Recorder.Of<ObjectSync>(_heard);
        LogInAsGuest();
        var ben = LogInOther();
        string? token = null;
        Hear(
            SceneConnect.Listener,
            nameof(SceneConnect.OnJoinedRoomEvent),
            (string room, int _) =>
            {
                token = room;
            }
        );
        Answer<bool>(SceneConnect.Connect);
        // What one says goes to all, so a crowd would keep the server busy.
        Assert.False(Answer<bool>(done => SceneConnect.JoinLobby("duel", new() { ["people"] = 200 }, done)));
        Assert.True(Answer<bool>(done => SceneConnect.JoinLobby("duel", new() { ["people"] = 2 }, done)));
        ben.Connect(this, 1);
        ben.Ask(this, 1, (byte)SceneEvent.LobbyJoin, "duel", null);
        // The lobby is for two, so Ben's joining fills it, and the event brings the room's token.
        Until(() => token is not null);

        // Each stage may begin only when the one before is done. Starting here, while the room is
        // still at Wait, throws and leaves no step in the list below.
        RoomConnect.ConnectGame(token!, Recorder.Of<GameBeforeListener>(_heard));
        Expect("OnEnterRoom True");
        Assert.Contains(
            "stage need ready, now:Wait",
            Assert
                .Throws<InvalidOperationException>(() => RoomConnect.StartInitGame(Recorder.Of<GameListener>(_heard)))
                .Message
        );
        Assert.True(RoomConnect.JoinGame(online: true, null));
        RoomConnect.ReadyGame(Recorder.Of<GameReadyListener>(_heard));
        // Waiting for the own readiness before Ben connects fixes the order of the steps. Without
        // it, his joining could come first.
        Expect($"OnReadyPlayer {OwnId}");
        ben.Connect(this, 2, token);
        ben.Ask(this, 2, (byte)Kiv.Halvex.Logic.RoomEvent.Ready);
        Expect("OnReadyAll");
        RoomConnect.StartInitGame(Recorder.Of<GameListener>(_heard));
        RoomConnect.FinishInitGame();
        // The items travel as encoded bytes and reach the listener decoded, as "[march 3]".
        ben.Ask(this, 2, (byte)Kiv.Halvex.Logic.RoomEvent.Process, Wire.Encode<object[]>(["march", 3]));
        Expect("OnProcessRoom [march 3]");
        Answer<bool>(done => RoomConnect.LeaveGame(exit: true, () => done(true)));

        // The whole queue is compared, so a step that is missing, repeated or out of order fails
        // the test, as does one too many.
        string[] steps =
        [
            "Register 2",
            "OnEnterRoom True",
            "Join True",
            "Plugin",
            "OnReady",
            $"OnReadyPlayer {OwnId}",
            $"OnPlayerJoin {ben.Id}",
            $"OnReadyPlayer {ben.Id}",
            "OnReadyAll",
            "StartInit",
            "OnInitGame",
            $"SwitchArea {token} Single 0",
            "OnStart",
            "OnProcessRoom [march 3]",
            "Leave True",
        ];
        Assert.Equal(steps, _heard);
        Assert.False(RoomConnect.inRoom);
        Until(() => ben.Heard.Contains($"2/1 [{OwnId}]"));
    }

    [Fact]
    public void ChatTopicsOutliveTheCentresSession()
    {
        var id = NewPlayer();
        Hear(
            ChatService.Listener,
            nameof(ChatService.OnPublish),
            (string topic, string text, string from) => _heard.Enqueue($"{from} in {topic}: {text}")
        );
        // Chat has its own login: a token for the centre is enough, and AuthConnect has no part in
        // it.
        ChatService.RefreshToken(Server.Tokens.Issue(TokenKind.Centre, id));
        ChatService.Join();
        // The server knows "guild-17", the game only "guild". The client translates both ways, so
        // Ben's line to the full name below is heard under the alias.
        ChatService.Subscribe("guild-17", alias: "guild");
        ChatService.Subscribe("world");
        ChatService.Subscribe("trade");
        ChatService.UnSubscribe("trade");
        ChatService.Publish("guild", "hello");
        Expect($"{id} in guild: hello");

        // The reconnect gets a new session, which knows no topics.
        Hear(
            Client.CenterListener,
            nameof(NetworkListener.OnReconnectEvent),
            (bool success) => _heard.Enqueue($"reconnect {success}")
        );
        RestartServer(whileDown: () => Until(() => !ConnectManager.CenterClient.IsConnected));
        Expect("reconnect True");
        ChatService.Publish("world", "back");
        // Nobody subscribed again here, so hearing this shows that the client restored its topics
        // in the new session.
        Expect($"{id} in world: back");

        var ben = Connect();
        var bensChat = ben.Centre.Register(ServiceNumber.Chat, Recorder.Of<ServiceListener>([]));
        // "trade" goes first on the same connection. Once the guild's line is heard, one from
        // "trade" would have arrived too, so its absence shows that a topic given up is not
        // restored.
        foreach (var topic in new[] { "trade", "guild-17" })
            bensChat.SendObject((byte)ChatEvent.Publish, [topic, "hi"]);
        Expect($"{ben.Id} in guild: hi");
        Assert.DoesNotContain(_heard, line => line.Contains("trade"));
    }

    [Fact]
    public void ALongStayInTheBackgroundClosesTheConnectionAndOfflineModeWaitsForThat()
    {
        // While the client runs, the switch is ignored and reads false right after being set.
        Client.OfflineMode = true;
        Assert.False(Client.OfflineMode);

        // The timeout is static, so it is put back for later tests. This is arranged before the
        // change, in case the test fails in between.
        AtEnd(() => ConnectManager.backgroundTimeout = 60);
        ConnectManager.backgroundTimeout = 0.2f;
        DispatchManager.DM!.OnPause(true);
        // Both ends are awaited: the client has stopped, and the server holds no session that
        // would still count as a player.
        Until(() => !Client.IsRunning && Server.GameServer.SessionCount == 0);
        Client.OfflineMode = true;
        Assert.True(Client.Connected);
    }

    /// <summary>
    /// Looks through everything heard so far, so a line from earlier in the test satisfies it at
    /// once. To wait for a second occurrence, count instead.
    /// </summary>
    private void Expect(string line) => Until(() => _heard.Contains(line), $"\"{line}\"");

    private void LogInAsGuest() => Answer<GamePlayer>(AuthConnect.Guest);

    /// <summary>
    /// Turns a call with a callback into one that waits. The queue's filling counts as the answer
    /// and not its value, so null is a valid answer, for example from a refused login. Only the
    /// first is returned; some callbacks, like that of SceneConnect.Connect, come again after a
    /// reconnect, and those go unread.
    /// </summary>
    private T Answer<T>(Action<Action<T>> ask)
    {
        ConcurrentQueue<T> answers = [];
        ask(answers.Enqueue);
        Until(() => !answers.IsEmpty);
        return answers.First();
    }

    /// <summary>Subscribes to an event of a client that outlives the test.</summary>
    private void Hear(object client, string eventName, Delegate handler)
    {
        // The event is looked up by name, so it must be public, and the handler's type must match
        // it exactly. A lambda passed as Delegate becomes an Action of its parameters, which is
        // why callers spell out their types.
        var subscribers = client.GetType().GetEvent(eventName)!;
        subscribers.AddEventHandler(client, handler);
        AtEnd(() => subscribers.RemoveEventHandler(client, handler));
    }

    /// <summary>
    /// Without a token this is a new account; with one it is that token's account, whose login
    /// moves to this connection. The pump is added before the first Connect, which waits for an
    /// answer that the pump has to carry.
    /// </summary>
    private OtherPlayer LogInOther(string? token = null)
    {
        token ??= Server.Tokens.Issue(TokenKind.Login, NewPlayer());
        var other = new OtherPlayer(Server.Accounts.FindByToken(TokenKind.Login, token)!.Id, Port);
        AtEnd(other.Connection.Close);
        Pumps.Add(other.Pump);
        other.Connect(this, 0);
        other.Ask(this, 0, (byte)AuthEvent.Auth, token);
        return other;
    }

    private sealed class OtherPlayer
    {
        public OtherPlayer(string id, int port)
        {
            Id = id;
            Connection.SetApp("hexmarch", "1", "");
            Connection.Connect($"ws://127.0.0.1:{port}");
        }

        public string Id { get; }
        public Dravin Connection { get; } = new();
        public ConcurrentQueue<string> Heard { get; } = [];

        public void Pump()
        {
            Connection.ReadQueue(100);
            Connection.WriteQueue(100);
        }

        /// <summary>
        /// The numbers follow the events sent there: 0 for the login, 1 for the lobby, 2 for a room
        /// and 3 for a team. The last two need the token of the room or team. The listener is set
        /// before connecting, so the result and the first notices are not missed. Returns whether
        /// the server let the player in.
        /// </summary>
        public bool Connect(GameServerTests test, byte number, string? token = null) =>
            test.Answer<bool>(done =>
            {
                var listener = new NamespaceSpy(number, Heard);
                listener.OnConnectEvent += done;
                Connection.Of(number).listener = listener;
                Connection.Of(number).Connect(token is null ? null : "token=" + token);
            });

        /// <summary>Returns the error, if there is one.</summary>
        public string? Ask(GameServerTests test, byte number, byte what, params object?[] items) =>
            test.Answer<string?>(done =>
                Connection.Of(number).Emit(what, items, needSync: false, (_, error) => done(error))
            );
    }
}

/// <summary>
/// Listens to one namespace of another player. Several share a queue, so each entry begins with its
/// number: if member 7 leaves a team, a teammate has "3/3 [7]".
/// </summary>
internal sealed class NamespaceSpy(byte number, ConcurrentQueue<string> heard) : NetworkListener, NamespaceListener
{
    public object?[]? OnEvent(byte eb, object?[] param)
    {
        heard.Enqueue($"{number}/{eb} {Recorder.Show(param)}");
        // The server's event gets an answer, in case it asked for one.
        return ["heard"];
    }

    /// <summary>
    /// Errors have a colon in place of the slash, so tests that look for a notice do not take them
    /// for one.
    /// </summary>
    public void OnError(string message) => heard.Enqueue($"{number}: {message}");
}

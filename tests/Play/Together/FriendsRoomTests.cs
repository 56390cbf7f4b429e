namespace Hexmarch.Tests.Online;

using global::Core;
using global::Game;
using global::Game.Managers;
using Hexmarch.Servers;
using Kiv;
using project.core.view;
using project.game.component;
using static GameDriver;
using static OnlineSteps;

/// <summary>Two friends in a room. Each has a game process, and plays it through its pages.</summary>
public sealed class FriendsRoomTests : IDisposable
{
    private const string RoomName = "Friday night";
    private const int Won = 1,
        Lost = 2;

    private TestServers _servers = null!;
    private RemotePlayer _ada = null!,
        _ben = null!;

    public void Dispose()
    {
        _ada.Dispose();
        _ben.Dispose();
        _servers.Dispose();
    }

    [Fact]
    public void FriendsMeetPlayAndReturnToTheirRoom()
    {
        MeetInALockedRoom();
        StartBattle(master: _ada, member: _ben);
        ExpectOrdersToArrive(_ben, _ada);
        EndBattle(winner: _ada, loser: _ben);

        // The master leaves the next battle, and the room with it.
        StartAgain(master: _ada, member: _ben);
        _ada.Click("BATTLE_MENU", "BATTLE_LEAVE", "BTN_CONFIRM");
        _ada.Do(static game => game.WaitForScene("Main"));
        _ben.Do(static game => PlayerProcess.ExpectToast(game, Local("ONLINE_PLAYER_LEFT", "Ada")));
        Assert.Equal(1, _ben.Report()["Ben"]["result"].Int);
        FightAgain(_ben);
        _ben.Expect("GAME_START");
        _ben.ExpectGone(_ada.Name);
    }

    [Fact]
    public void TheHostChangesTheMapAndTheGuestStays()
    {
        Meet(MapForThree);
        _ada.Click("ROOM_RULES", "rule-infinite", "BTN_DONE");
        _ben.Click("准备");
        _ada.Expect("ROOM_IS_READY");

        _ada.Click("ROOM_CHANGE_MAP");
        // In the list, and beside it as the chosen one.
        _ada.Do(static game => Assert.Equal(2, game.Texts.Count(text => text == Local(MapForThree))));
        _ada.Screenshot("room-change-map");
        _ada.Click(MapForFour, "ROOM_TAKE_MAP", "2 : 2");
        // Whoever was ready has not seen this map.
        _ada.Expect("ROOM_WAIT_FOR_READY");
        _ben.Expect(MapForFour);
        _ben.Expect("ROOM_RULE_INFINITE");
        _ada.Screenshot("room-of-four");
        _ben.Screenshot("room-of-four");

        StartBattle(master: _ada, member: _ben);
        Assert.Equal("1 1 2 2", _ben.Ask(static _ => TeamsOfBattle()).Text);
    }

    [Fact]
    public void AShortOutageOfTheHostCostsNobodyTheWaitingRoom()
    {
        Meet();
        _ada.CutLine(silently: false);
        Thread.Sleep(TimeSpan.FromSeconds(3));
        _ada.Line.Mend();
        _ada.ExpectToast("重连成功");
        ExpectEachOther(_ada, _ben);
        StartBattle(master: _ada, member: _ben);
    }

    [Fact]
    public void AMemberWhoLeavesLoses()
    {
        Meet();
        StartBattle(master: _ada, member: _ben);
        _ben.Click("BATTLE_MENU", "BATTLE_LEAVE");
        _ben.Expect("退出确认描述");
        _ben.Click("BTN_CONFIRM");

        var report = _ada.Report();
        Assert.Equal((1, 2), (report["Ada"]["result"].Int, report["Ben"]["result"].Int));
        _ada.Ask(static game =>
        {
            var icons = DialogView.GetActiveRoot()!.FindAll<IconView>();
            var faces = icons.Where(icon => icon.HasClass("ready-player-avatar")).ToList();
            Assert.True(faces.Count >= 2);
            // Both have the avatar of a new account: the leaver has not got the computer's.
            Assert.Single(faces.Select(face => face.Style.BackgroundImage).Distinct());
            return true;
        });
    }

    [Fact]
    public void ABeatenPlayerWatchesWithClockAndChat()
    {
        Meet(MapForThree);
        StartBattle(master: _ada, member: _ben);
        _ben.GiveUp();
        _ben.Expect("BATTLE_OUT");
        _ben.Do(static game => game.Expect(GameDriver.Local("BATTLE_PLACE", 3)));
        _ben.Do(static game => Assert.Contains(game.Texts, text => text.Length == 5 && text[2] == ':'));
        _ben.Screenshot("beaten");
        Say(_ben, "CHAT_GG", _ada);
        // There is nothing more to lose, so nothing is asked.
        _ben.Click("BATTLE_LEAVE");
        _ben.Do(static game => game.WaitForScene("Main"));
    }

    [Fact]
    public void WhoeverLosesTheLineAtTheReportGoesBackToTheRoomAllTheSame()
    {
        MeetInALockedRoom();
        StartBattle(master: _ada, member: _ben);
        _ben.GiveUp();
        _ben.Report();
        _ben.CutLine(silently: false);
        _ben.Do(static game =>
            game.RunUntil(
                () => !GlobalComponentManager.single.Find<PlayerRoomComponent>()!.InRoom(),
                "the end of the attempts to reconnect",
                seconds: 40
            )
        );
        _ben.Line.Mend();
        FightAgain(_ada, _ben);
        ExpectEachOther(_ada, _ben);
    }

    [Theory]
    [InlineData("all_hash_error")]
    [InlineData("no_opponent")]
    public void ABattleThatIsBrokenOffForEverybodyLeavesThemInTheirRoom(string reason)
    {
        Meet();
        StartBattle(master: _ada, member: _ben);
        _ada.Do(
            static (game, reason) =>
            {
                var match = (PlayGameCore)game.Match;
                match.SyncModule.Broadcast(SyncMessageType.Error, reason);
                match.HandleError(reason);
            },
            reason
        );
        foreach (var player in (RemotePlayer[])[_ada, _ben])
        {
            player.Click("BTN_CONFIRM");
            player.Expect("ROOM_YOU");
        }
        ExpectEachOther(_ada, _ben);
    }

    [Fact]
    public void WhoeverFightsWhileTheServerStartsAgainReadsOnceThatTheRoomIsGone()
    {
        Meet();
        StartBattle(master: _ada, member: _ben);
        _ben.Do(static game =>
        {
            game.Page.Send(SystemMessage.RoomConnectFail, "room_not_found");
            ((PlayGameCore)game.Match).HandleError("room_not_found");
            game.Run(seconds: 1);
            Assert.DoesNotContain(GameDriver.Local("room_not_found"), game.Toasts);
        });
        _ben.Expect("ONLINE_ROOM_GONE");
    }

    [Fact]
    public void ABattleIsWonByConquest()
    {
        Meet();
        StartBattle(master: _ada, member: _ben);
        // The master's clock makes the frames, so she may hurry.
        _ada.Do(static game =>
        {
            game.IsRealTime = false;
            game.Conquer();
            game.IsRealTime = true;
        });
        _ben.Do(static game => game.PlayUntil(() => game.IsOver, "the last frame", seconds: 150));
        ExpectReport(winner: _ada, loser: _ben);
    }

    [LongFact]
    public void ALockedRoomOutlivesCutLinesAndChangesOfItsMaster()
    {
        Start(new());
        using var cleo = new RemotePlayer(_servers, "Cleo", English);
        var password = OpenLockedRoom();
        _ben.Click("MENU_ROOMS");
        _ben.Expect(RoomName);
        _ben.Screenshot("rooms");
        _ben.Click(RoomName);
        _ben.Type("000000");
        _ben.ExpectToast("密码错误");
        // It is asked for again.
        _ben.Expect("请输入6位房间密码");
        _ben.Type(password);
        ExpectEachOther(_ada, _ben);
        cleo.Click("MENU_ROOMS");
        cleo.Expect("ROOM_FULL");
        cleo.Screenshot("rooms");
        cleo.Click("ROOM_FULL");
        cleo.ExpectToast("房间已满");

        _ada.Click("ROOM_RULES", "rule-infinite", "BTN_DONE");
        _ben.Expect("ROOM_RULE_INFINITE");
        _ada.Screenshot("room");
        _ben.Screenshot("room");
        _ben.Click("CHAT_TITLE", "CHAT_NICE");
        _ada.Expect("CHAT_NICE");
        StartBattle(master: _ada, member: _ben);
        ExpectOrdersToArrive(_ada, _ben);
        Say(_ada, "CHAT_ATTACK", _ben);

        PlayThroughOutage(away: _ben, present: _ada, silently: false);
        PlayThroughOutage(away: _ada, present: _ben, silently: true);
        EndBattle(winner: _ada, loser: _ben, picture: "report");

        // The role went to Ben while Ada was away.
        StartAgain(master: _ben, member: _ada);
        ExpectOrdersToArrive(_ada, _ben);
        EndBattle(winner: _ben, loser: _ada);

        _ben.Click("back", "BTN_CONFIRM");
        _ada.Expect("GAME_START");
        EnterLockedRoom(cleo, password);
        _ada.Expect(cleo.Name);
        _ada.Click("ROOM_KICK", "BTN_CONFIRM");
        cleo.ExpectToast("ROOM_KICKED");
        cleo.Expect("ROOM_CREATE");
        _ada.ExpectGone(cleo.Name);
    }

    /// <summary>Ada is master again when Ben replays the frames that she once played alone, with other orders.</summary>
    [LongFact]
    public void TwoMastersInTurnLoseTheirLineAndNobodyIsOutOfSync()
    {
        Start(new());
        _ada.Do(static game => game.OpenRoom(MapForTwo));
        _ben.Click("MENU_ROOMS", "ROOM_JOIN");
        _ada.Expect(_ben.Name);
        StartBattle(master: _ada, member: _ben);
        ExpectOrdersToArrive(_ben, _ada);

        _ben.CutLine(silently: true);
        // Nobody has noticed the outage yet, and the connection swallows it.
        _ben.Click("聊天", "CHAT_HELP");
        _ben.Do(static game =>
        {
            ExpectWait(game, "ONLINE_WAITING_FOR_FRAMES");
            // Meanwhile the connection is tried again and again.
            for (var i = 0; i < 100; i++)
            {
                game.Run(0.1f);
                Assert.DoesNotContain(Local("ONLINE_RECONNECTING"), game.Texts);
            }
        });
        _ben.Line.Cut();
        _ben.Line.Mend();
        _ada.Expect("CHAT_HELP");
        _ben.WaitForMatchTime(_ada.MatchTime() + 2000);

        _ada.CutLine(silently: true);
        _ada.Do(static game => game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]));
        PlayThroughOutage(away: _ada, present: _ben, silently: true);
        PlayThroughOutage(away: _ben, present: _ada, silently: true);
        EndBattle(winner: _ada, loser: _ben);
    }

    private static string TeamsOfBattle()
    {
        var seats = GameSingleManager.single.GetRoomInfo()["roomData"]["playerList"];
        return string.Join(' ', seats.Select(seat => seat["data"]["group"].Int));
    }

    private static void EnterLockedRoom(RemotePlayer player, string password)
    {
        // The list is up to a second old, and a room that it shows as full is refused.
        player.Expect("ROOM_JOIN");
        player.Click(RoomName);
        player.Expect("请输入6位房间密码");
        player.Type(password);
    }

    private static void Say(RemotePlayer speaker, string phrase, RemotePlayer listener)
    {
        speaker.Click("聊天", phrase);
        foreach (var player in new[] { listener, speaker })
        {
            player.Do(
                static (game, name) =>
                {
                    var says = Localization.Pair(name, "");
                    game.Expect(says);
                    Assert.Single(game.Texts, text => text == says);
                },
                speaker.Name
            );
        }
        listener.Expect(phrase);
    }

    private static void StartBattle(RemotePlayer master, RemotePlayer member)
    {
        master.Expect("ROOM_WAIT_FOR_READY");
        member.Click("准备");
        master.Expect("ROOM_IS_READY");
        master.Click("GAME_START");
        WaitForBattle(master, member);
    }

    /// <summary>The member is ready by leaving the report.</summary>
    private static void StartAgain(RemotePlayer master, RemotePlayer member)
    {
        master.Expect("ROOM_IS_READY");
        master.Click("GAME_START");
        WaitForBattle(master, member);
    }

    private static void EndBattle(RemotePlayer winner, RemotePlayer loser, string? picture = null)
    {
        loser.GiveUp();
        ExpectReport(winner, loser, picture);
    }

    private static void ExpectReport(RemotePlayer winner, RemotePlayer loser, string? picture = null)
    {
        var report = winner.Report();
        Assert.Equal((Won, Lost), (report[winner.Name]["result"].Int, report[loser.Name]["result"].Int));
        Assert.Equal(report.ToString(), loser.Report().ToString());
        if (picture is not null)
        {
            winner.Screenshot(picture);
            loser.Screenshot(picture);
        }

        // Nobody counts as lost while reading the report.
        FightAgain(loser);
        loser.Expect(winner.Name);
        loser.ExpectGone("ROOM_IS_AWAY");
        FightAgain(winner);
        winner.Expect(loser.Name);
    }

    private void Start(SocketOptions timeouts)
    {
        _servers = new(sockets: timeouts);
        _ada = new(_servers, "Ada", English);
        _ben = new(_servers, "Ben", Chinese);
    }

    private void Meet(string map = MapForTwo)
    {
        Start(TestServers.Patient);
        _ada.Do(static (game, map) => game.OpenRoom(map), map);
        _ben.Click("MENU_ROOMS", "ROOM_JOIN");
        _ada.Expect(_ben.Name);
    }

    private void MeetInALockedRoom()
    {
        Start(TestServers.Patient);
        var password = OpenLockedRoom();
        _ben.Click("MENU_ROOMS");
        EnterLockedRoom(_ben, password);
        _ada.Expect(_ben.Name);
    }

    /// <summary>The dialog draws the password.</summary>
    private string OpenLockedRoom() =>
        _ada.Ask(static game =>
        {
            game.Click("MENU_ROOMS");
            game.RunUntil(() => game.Texts.Exists(text => text.EndsWith(" ms")), "the zone's delay");
            game.OpenRoom(MapForTwo);
            game.Click("ROOM_SETTING_TITLE");
            game.Click("name-field");
            game.Press(Engine.Key.End);
            foreach (var _ in "Ada's room")
                game.Press(Engine.Key.Backspace);
            game.Type(RoomName);
            game.Click("public-toggle");
            game.Click("BTN_CONFIRM");
            game.Expect(RoomName);
            return game.Texts.Single(text => text.Length == 6 && text.All(char.IsDigit));
        }).Text;
}

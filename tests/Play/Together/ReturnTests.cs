namespace Hexmarch.Tests.Online;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex.Network;
using static GameDriver;
using static OnlineSteps;

/// <summary>A game ends in the middle of an online battle, and a player is on two devices at once.</summary>
public sealed class ReturnTests : IDisposable
{
    private readonly TestServers _servers = new(sockets: TestServers.Patient);
    private readonly RemotePlayer _ada,
        _ben;

    public ReturnTests()
    {
        _ada = new(_servers, "Ada", English);
        _ben = new(_servers, "Ben", Chinese);
    }

    public void Dispose()
    {
        _ada.Dispose();
        _ben.Dispose();
        _servers.Dispose();
    }

    [Fact]
    public void AGameThatCrashedInABattleFindsTheWayBack()
    {
        MeetInARoom();
        _ben.CrashAndRestart();
        _ada.Do(static game =>
            game.PlayUntil(() => game.Texts.Exists(text => text.StartsWith("Ben lost")), "who is away")
        );
        _ada.Screenshot("away");

        _ben.Expect("BATTLE_STILL_RUNNING");
        _ben.Do(static game =>
        {
            // The time that is left runs.
            var before = game.Texts;
            game.Run(1.5f);
            Assert.NotEqual(before, game.Texts);
        });
        _ben.Screenshot("battle-still-running");

        // The line breaks once more, and he is asked again when it works.
        _ben.CutLine(silently: false);
        _ben.Click("BATTLE_RETURN");
        _ben.Do(static game =>
            game.RunUntil(
                () => game.Toasts.Exists(text => text.StartsWith(Local("连接失败"))),
                "the refusal",
                seconds: 40
            )
        );
        _ben.Line.Mend();
        _ben.Click("BATTLE_RETURN");
        _ben.Do(static game => game.WaitForScene("Single"));
        _ben.WaitForMatchTime(_ada.MatchTime() + 1000);
        ExpectOrdersToArrive(_ben, _ada);
        ExpectOrdersToArrive(_ada, _ben);
        _ben.Screenshot("returned");
        _ben.GiveUp();
        var report = _ada.Report();
        Assert.Equal((1, 2), (report["Ada"]["result"].Int, report["Ben"]["result"].Int));
        Assert.Equal(report.ToString(), _ben.Report().ToString());
        FightAgain(_ada, _ben);
        // Both are in their room again.
        ExpectEachOther(_ada, _ben);
    }

    /// <summary>Whoever has waited for a silent host, or for the own line, has lost neither the battle nor the room by that.</summary>
    [Fact]
    public void WhoeverStopsWaitingCanReturnFromTheMenu()
    {
        MeetInARoom();
        _ada.CutLine(silently: true);
        StopWaiting("host");
        _ben.Click("BATTLE_RETURN");
        _ben.Do(static game => game.WaitForScene("Single"));
        _ada.Line.Cut();
        _ada.Line.Mend();
        _ben.WaitForMatchTime(_ada.MatchTime() + 1000);
        ExpectOrdersToArrive(_ben, _ada);

        _ben.CutLine(silently: false);
        StopWaiting("line");
        _ben.Click("BATTLE_RETURN");
        _ben.Do(static game => game.WaitForScene("Single"));
        _ben.WaitForMatchTime(_ada.MatchTime() + 1000);
        _ben.GiveUp();
        Assert.Equal(1, _ada.Report()["Ada"]["result"].Int);
        FightAgain(_ada, _ben);
        _ben.Expect(_ada.Name);
    }

    private void StopWaiting(string picture)
    {
        _ben.Click("BATTLE_LEAVE");
        _ben.Expect("ONLINE_PLACE_IS_KEPT");
        _ben.Screenshot($"stopped-waiting-for-{picture}");
        _ben.Click("BTN_CONFIRM");
        _ben.Do(static game => game.WaitForScene("Main"));
        _ben.Do(static game => game.Run(2));
        _ben.Line.Mend();
        _ben.Expect("BATTLE_STILL_RUNNING");
    }

    [Fact]
    public void APlayerIsOnlineOnOneDeviceAndNeverThrownOutOfABattle()
    {
        using var laptop = new RemotePlayer(_servers, "Ada", Chinese);
        laptop.Click("MENU_ROOMS");
        laptop.Expect("ROOM_LIST_EMPTY");
        // Else it might be the one that comes later.
        laptop.Do(static game =>
            game.RunUntil(
                () => VorlanRoomService.Listener.proxy is { IsConnected: true, waitAuth: false },
                "the centre's welcome",
                seconds: 30
            )
        );

        MeetInARoom();
        laptop.Expect("ONLINE_ELSEWHERE");
        laptop.Screenshot("elsewhere");
        laptop.Click("BTN_CONFIRM");
        laptop.Expect("MENU_BATTLE");

        laptop.Click("MENU_ROOMS");
        laptop.Do(static game =>
            PlayerProcess.ExpectToast(game, Localization.Pair(Local("连接失败"), Local("ONLINE_PLAYING_ELSEWHERE")))
        );
        laptop.Screenshot("playing-elsewhere");
        ExpectOrdersToArrive(_ada, _ben);
        ExpectOrdersToArrive(_ben, _ada);
    }

    [Fact]
    public void ADuelIsTakenUpAgain()
    {
        BeginDuel();
        ExpectOrdersToArrive(_ben, _ada);
        var hand = HandOf(_ada);

        _ada.CrashAndRestart();
        _ada.Expect("BATTLE_STILL_RUNNING");
        _ada.Screenshot("duel-still-running");
        // Nobody loses the duel by a click or a key that was meant for the menu.
        _ada.Do(static game =>
        {
            game.Run(1);
            game.Click(new Vector2(20, 20));
            game.Press(Key.Escape);
            game.Settle();
        });
        _ada.Click("BATTLE_RETURN");
        _ada.Do(static game => game.WaitForScene("Single"));
        _ada.WaitForMatchTime(_ben.MatchTime() + 1000);
        Assert.Equal(hand, HandOf(_ada));
        ExpectOrdersToArrive(_ada, _ben);
        ExpectOrdersToArrive(_ben, _ada);

        _ada.Kill();
        _ben.GiveUp();
        SeeTheResult(_ada, _ben);
        _ada.Click("BATTLE_REPLAY");
        _ada.Do(static game => game.WaitForScene("Record"));

        static string HandOf(RemotePlayer player) =>
            player
                .Ask(static _ => string.Join(' ', Kiv.PlayerService.single.GetCurrentPlayer()!.account.itemList))
                .Text;
    }

    [Fact]
    public void WhoseGameHasDiedBeforeTheEndReadsTheResultAndGoesBackToTheRoom()
    {
        MeetInARoom();
        _ben.Kill();
        _ada.GiveUp();
        SeeTheResult(_ben, _ada);
        _ben.Line.Mend();
        FightAgain(_ada, _ben);
        ExpectEachOther(_ada, _ben);
    }

    [Fact]
    public void WhoeverIsAskedWhetherToReturnReadsThatTheBattleHasEndedMeanwhile()
    {
        BeginDuel();
        _ada.CrashAndRestart();
        _ada.Expect("BATTLE_STILL_RUNNING");
        _ben.GiveUp();
        _ada.Expect("BATTLE_HAS_RESULT");
        _ada.Click("BTN_CLOSE");
        // She has won it.
        _ada.Do(static game =>
            game.RunUntil(() => game.Page.state["rank"]["trophyTotal"]["value"].Int > 0, "her trophies")
        );
    }

    /// <summary>Her game had nothing to keep of a battle that was yet to begin.</summary>
    [Fact]
    public void WhoseGameHasDiedJustBeforeTheStartFindsTheWayIntoTheBattle()
    {
        GetReadyInARoom();
        _ben.Kill();
        _ada.Click("GAME_START");
        _ada.Do(static game => game.WaitForScene("Single"));
        _ben.CrashAndRestart();
        _ben.Expect("BATTLE_STILL_RUNNING");
        _ben.Click("BATTLE_RETURN");
        WaitForBattle(_ada, _ben);
        ExpectOrdersToArrive(_ada, _ben);
        ExpectOrdersToArrive(_ben, _ada);
        _ben.GiveUp();
        Assert.Equal(_ada.Report().ToString(), _ben.Report().ToString());
    }

    /// <summary>The result waits as long as the battle would have, and then needs no line.</summary>
    private static void SeeTheResult(RemotePlayer left, RemotePlayer other)
    {
        var report = other.Report();
        left.CrashAndRestart();
        left.Expect("BATTLE_HAS_RESULT");
        left.Screenshot("battle-has-result");
        left.Click("BATTLE_SEE_RESULT");
        Assert.Equal(report.ToString(), left.Report().ToString());
        left.CutLine(silently: false);
        left.Do(static game =>
        {
            game.Run(3);
            Assert.False(project.core.view.LoadingOverlay.IsShowing);
        });
        left.Screenshot("report-without-a-line");
    }

    [Fact]
    public void ABattleThatIsGivenUpIsLost()
    {
        MeetInARoom();
        _ben.CrashAndRestart();
        _ben.Expect("BATTLE_STILL_RUNNING");
        _ben.Do(static game => game.Run(1));
        _ben.Click("BATTLE_GIVE_UP");
        Assert.Equal(1, _ada.Report()["Ada"]["result"].Int);
        _ada.Do(static game =>
        {
            // Longer than any passing message: the report itself says why the battle is over.
            game.Run(6);
            game.ExpectPart("Ben left the battle after 00:");
        });
        _ada.Screenshot("given-up");
    }

    [Fact]
    public void AHostWhoseLineFallsSilentBeforeTheStartReadsThatNoBattleHasBegun()
    {
        GetReadyInARoom();
        StartWhileSilent(_ada);
        _ada.Expect("ONLINE_START_LOST");
        _ada.Screenshot("start-lost");
        // He leads the room now, and she is back in it.
        _ben.Expect("GAME_START");
        _ada.Click("BTN_CONFIRM");
        _ada.Expect("ROOM_YOU");
        _ada.Expect(_ben.Name);
    }

    [Fact]
    public void AGuestWhoseLineBreaksKeepsTheSeatAndMissesNoBattle()
    {
        EnterARoom();
        // Nobody hears it before the line works again.
        _ben.Line.Swallow();
        _ben.Click("准备");
        _ben.CutLine(silently: false);
        _ben.Expect("ONLINE_RECONNECTING");
        _ben.Line.Mend();
        _ben.Expect("取消准备");
        _ada.Expect("ROOM_IS_READY");

        // The broken line swallows the start too.
        StartWhileSilent(_ben);
        WaitForBattle(_ada, _ben);
        ExpectOrdersToArrive(_ada, _ben);
        ExpectOrdersToArrive(_ben, _ada);
    }

    /// <summary>He has loaded the battle long before her, and the loading cover alone would tell him nothing.</summary>
    [LongFact]
    public void WhoeverWaitsLongForTheBeginningReadsForWhom()
    {
        GetReadyInARoom();
        _ada.Click("GAME_START");
        var sleep = Task.Run(() => _ada.Sleep(TimeSpan.FromSeconds(60)));
        _ben.Do(static game => game.RunUntil(() => game.Shows("BATTLE_LEAVE"), "the way out", seconds: 60));
        _ben.Do(static game => ExpectWait(game, "ONLINE_WAITING_FOR_HOST"));
        _ben.Screenshot("loading-host");
        sleep.Wait();
        WaitForBattle(_ada, _ben);
        ExpectOrdersToArrive(_ada, _ben);
        ExpectOrdersToArrive(_ben, _ada);
    }

    /// <summary>The line of one of the two swallows the start, and breaks.</summary>
    private void StartWhileSilent(RemotePlayer away)
    {
        using var log = PlatformLog.Capture();
        away.CutLine(silently: true);
        _ada.Click("GAME_START");
        _ada.Do(static game => game.Run(1));
        // A loaded machine may need longer to tell the centre. Her own line loses the start.
        var isHeard = () => log.Texts.Any(static line => line.Contains(" begins: "));
        Assert.True(away == _ada || SpinWait.SpinUntil(isHeard, TimeSpan.FromMinutes(1)), "no battle has begun");
        away.Line.Cut();
        away.Line.Mend();
    }

    private void BeginDuel()
    {
        _servers.StartRoomHost();
        _ada.Do(static game => game.ChooseMode("MAP_MATCH_1"));
        _ben.Do(static game => game.ChooseMode("MAP_MATCH_1"));
        _servers.WaitForRoomHost();
        _ada.Click("MENU_BATTLE");
        _ben.Click("MENU_BATTLE");
        WaitForBattle(_ada, _ben);
    }

    private void MeetInARoom()
    {
        GetReadyInARoom();
        _ada.Click("GAME_START");
        WaitForBattle(_ada, _ben);
        ExpectOrdersToArrive(_ben, _ada);
    }

    private void GetReadyInARoom()
    {
        EnterARoom();
        _ben.Click("准备");
        _ada.Expect("ROOM_IS_READY");
    }

    private void EnterARoom()
    {
        _ada.Do(static game => game.OpenRoom(MapForTwo));
        _ben.Click("MENU_ROOMS", "ROOM_JOIN");
        _ada.Expect(_ben.Name);
    }
}

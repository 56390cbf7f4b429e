/*
 * Plays whole matches with two players, Ada and Ben, and checks what their reports, menus and
 * boards say afterwards. A test calls Start first, since it alone fills the fields, and ranked
 * play then waits for the room host before anyone searches. The players are steered by clicks and
 * by static lambdas that run in the player's process: these can capture nothing from the test, and
 * hand a result back only as Json. Meet brings both into a battle, and PlayDuel builds on it to
 * give a finished report.
 */
namespace Hexmarch.Tests.Online;

using global::Core.Defines;
using Hexmarch.Servers;
using static GameDriver;
using static OnlineSteps;

/// <summary>Ranked matches with the real room host. It and each player have a process of their own.</summary>
public sealed class RankedMatchTests : IDisposable
{
    private TestServers _servers = null!;
    private RemotePlayer _ada = null!,
        _ben = null!;

    /// <summary>
    /// Ada comes first, an order that the loops below follow.
    /// </summary>
    private RemotePlayer[] Both => [_ada, _ben];

    public void Dispose()
    {
        // The players end before the servers they are connected to.
        _ada.Dispose();
        _ben.Dispose();
        _servers.Dispose();
    }

    [Fact]
    public void ADuelGivesTheTrophiesOfItsReportWhichLeadsToTheReplay()
    {
        Start(TestServers.Patient);
        ChooseDuel();
        var report = PlayDuel();
        _ada.Click("BATTLE_REPLAY");
        _ada.Do(static game => game.WaitForScene("Record"));
        _ada.Expect("REPLAY_SPEED_QUARTER");
        _ada.Click("BATTLE_LEAVE", "BTN_CONFIRM");
        _ada.Do(static game => game.WaitForScene("Main"));
        // Ada has already left by way of the replay, so only Ben still stands at his report.
        LeaveReport(_ben);
        // The menu must show the same trophies that the report promised.
        foreach (var player in Both)
            ExpectTrophies(player, report);
    }

    [Fact]
    public void APartyFightsSideBySideAndNeverAgainstItself()
    {
        // No other party is in the queue, so bots have to fill the other side, and two seconds
        // keep that wait short.
        Start(TestServers.Patient with { BotsAfter = TimeSpan.FromSeconds(2) });
        Befriend(_servers, _ada, _ben);
        _ada.Do(static game => game.ChooseMode("MAP_MATCH_1"));
        _ada.Click("好友", "PARTY_INVITE");
        _ben.Click("PARTY_JOIN", "准备");
        _ada.Expect("ROOM_IS_READY");
        // A search without a room host would end at once with a toast.
        _servers.WaitForRoomHost();
        _ada.Click("back", "MENU_BATTLE");
        // Ada chose the duel, where the two would be opponents. The game asks first, and the click
        // on PARTY_CHANGE_MODE goes on to the battle.
        _ada.Expect("PARTY_PLAYS_TEAMS");
        _ada.Screenshot("party-mode");
        _ada.Click("PARTY_CHANGE_MODE");

        // Bots are their opponents.
        WaitForBattle(Both);
        _ada.Screenshot("party-battle");
        ExpectOrdersToArrive(_ada, _ben);
        _ben.GiveUp();
        // Ben is out while his ally plays on. The report comes only after Ada has given up too.
        _ben.Expect("BATTLE_OUT");
        _ben.Screenshot("party-beaten");
        _ada.GiveUp();
        var report = _ada.Report();
        // Allies share one result, whoever gave up first.
        Assert.Equal(report["Ada"]["result"].Int, report["Ben"]["result"].Int);
        foreach (var player in Both)
            player.Screenshot("party-report");
    }

    [LongFact]
    public void TrophiesOutliveARestartAndStandOnTheBoard()
    {
        Start(TestServers.Patient);
        ChooseDuel();
        // Each player leaves the queue before the next one enters it, so the two cannot be matched
        // here.
        foreach (var player in Both)
        {
            player.Click("MENU_BATTLE");
            player.Expect("MATCH_SEARCHING");
            player.Screenshot("waiting");
            player.Click("取消排队");
        }
        var report = PlayDuel();
        foreach (var player in Both)
            player.Screenshot("ranked-report");
        LeaveReport(Both);

        // The restarted game logs in silently, so the trophies checked below cannot be left over
        // from the old game's memory.
        _ada.Do(static game =>
        {
            game.Restart();
            game.EnterMenuWithAccount();
        });
        foreach (var player in Both)
        {
            ExpectTrophies(player, report);
            player.Click("RANK_TITLE");
            // The duel gave Ada at least 10 trophies and Ben none, so she leads and the places are
            // 1 and 2.
            Assert.Equal(["Ada", "Ben"], NamesOnBoard(player));
            var ownPlace = player.Ask(static game => game.Page.state["rank"]["playerRank"]).Int;
            Assert.Equal(player == _ada ? 1 : 2, ownPlace);
            player.Screenshot("trophy-board");
        }
    }

    [LongFact]
    public void MatchesCopeWithACutLineAQuitterAnEmptyQueueAndALostHost()
    {
        // A player waits a minute for a lost host. The centre must not end the match in the same moment, with other words.
        Start(new() { SeatInMatch = TimeSpan.FromSeconds(90) });
        ChooseDuel();
        Meet();
        _ben.CutLine(silently: true);
        // ExpectWait compares only the words before the first placeholder, because the seconds
        // keep changing.
        _ben.Do(static game => ExpectWait(game, "ONLINE_WAITING_FOR_FRAMES"));
        _ben.Expect("BATTLE_LEAVE");
        _ben.Screenshot("ranked-reconnecting");
        _ben.Line.Mend();
        // Two seconds beyond Ada's time, so Ben must have caught up and also receive new frames.
        _ben.WaitForMatchTime(_ada.MatchTime() + 2000);
        // The second outage is the long one, and orders must pass in both directions after it.
        PlayThroughOutage(away: _ben, present: _ada, silently: true);

        _ben.Click("BATTLE_MENU", "BATTLE_LEAVE", "BTN_CONFIRM");
        _ben.Expect("MENU_BATTLE");
        // Ben left for good, so Ada has won and gets the trophies of a victory.
        Assert.True(_ada.Report()["Ada"]["trophy"].Int >= 10);
        LeaveReport(_ada);

        // Alone in the queue, she gets a bot. It has to take something.
        _ada.Click("MENU_BATTLE");
        WaitForBattle(_ada);
        _ada.Do(static game =>
        {
            // Counted at the start, as the bot already owns buildings then. Only a further one
            // proves a conquest.
            var before = CountEnemyBuildings();
            game.PlayUntil(() => CountEnemyBuildings() > before, "the bot's first conquest", seconds: 120);

            int CountEnemyBuildings() => game.Buildings.Count(build => build.State.Relation == Relation.Enemy);
        });

        // Ends the host in the middle of the battle. The limit of 120 seconds below leaves room
        // for the minute that a player waits.
        _servers.RoomHost!.Dispose();
        _ada.Do(static game =>
            game.PlayUntil(() => game.Shows("ONLINE_NO_ANSWER"), "the message that nobody answers", seconds: 120)
        );
        _ada.Click("BTN_CONFIRM");
        _ada.Expect("MENU_BATTLE");
    }

    [LongFact]
    public void ACampaignMapsBoardShowsTheFasterPlayerFirst()
    {
        Start(TestServers.Patient);
        // Ada idles longer than Ben before she conquers, which makes her the slower one although
        // she plays first.
        _ada.Do(static game => WinFirstMap(game, idleSeconds: 60));
        _ben.Do(static game => WinFirstMap(game, idleSeconds: 0));
        // After her victory, the next map is selected.
        _ada.Click("Borders");
        _ada.Click("RANK_TITLE");
        Assert.Equal(["Ben", "Ada"], NamesOnBoard(_ada));
    }

    private static void ExpectTrophies(RemotePlayer player, Json report) =>
        player.Expect(report[player.Name]["trophy"].Text);

    /// <summary>
    /// Plays in steps of ten seconds, and the step at the limit counts too: 60 idle seconds give
    /// seven steps, or 70 seconds, and 0 gives one step of 10.
    /// </summary>
    private static void WinFirstMap(GameDriver game, float idleSeconds)
    {
        game.IsRealTime = false;
        game.Click("main-single");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        for (var passed = 0; passed <= idleSeconds; passed += 10)
        {
            game.Play(10);
            // Fills up the capital after each step, so that it can hold out while the player
            // idles.
            game.SetTroops(game.OwnCapital, 900);
        }
        game.Conquer();
        // The player's process runs in real time otherwise, so the setting is put back for the
        // steps that follow.
        game.IsRealTime = true;
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
    }

    /// <summary>From the top.</summary>
    private static IEnumerable<string> NamesOnBoard(RemotePlayer player) =>
        player
            .Ask(static game =>
            {
                // Both names must be on the screen before the list is read, or it could still be
                // incomplete.
                game.Expect("Ada");
                game.Expect("Ben");
                var rows = game.Page.state["rank"]["listRank"];
                return Json.List(rows.Select(row => row["nickName"]));
            })
            .Select(name => name.Text);

    /// <summary>
    /// The order matters: the players need running servers. They speak different languages, so
    /// clicks and expectations name keys and not words.
    /// </summary>
    private void Start(SocketOptions timeouts)
    {
        _servers = new(sockets: timeouts);
        _servers.StartRoomHost();
        _ada = new(_servers, "Ada", English);
        _ben = new(_servers, "Ben", Chinese);
    }

    private void ChooseDuel()
    {
        foreach (var player in Both)
            player.Do(static game => game.ChooseMode("MAP_MATCH_1"));
        // Waiting here once lets the tests press the Battle button right afterwards.
        _servers.WaitForRoomHost();
    }

    /// <summary>Ben gives up too early for trophies. Gives the report, which is the same for both.</summary>
    private Json PlayDuel()
    {
        Meet();
        ExpectOrdersToArrive(_ada, _ben);
        // Chat has to cross from one process to the other, and Ada sees who wrote it.
        _ben.Click("聊天", "CHAT_GG");
        _ada.Expect("Ben: ");

        _ben.GiveUp();
        var report = _ada.Report();
        // Compares the whole text, so names, results, trophies and their order must agree.
        Assert.Equal(report.ToString(), _ben.Report().ToString());
        // The report is passed as the message, so a failure shows its numbers.
        Assert.True(report["Ada"]["trophy"].Int >= 10 && report["Ben"]["trophy"].Int == 0, report.ToString());
        return report;
    }

    /// <summary>
    /// Both press the button before anyone is waited for. WaitForBattle blocks on one player at a
    /// time, and Ada's duel cannot begin until Ben searches too.
    /// </summary>
    private void Meet()
    {
        foreach (var player in Both)
            player.Click("MENU_BATTLE");
        WaitForBattle(Both);
    }
}

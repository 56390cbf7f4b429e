namespace Hexmarch.Tests.Online;

using System.Diagnostics;
using System.Numerics;
using global::Core.Defines;
using Kiv;
using Kiv.Halvex;
using static GameDriver;
using static OnlineSteps;

/// <summary>Friends in one network and without a server. Each has a game process and a network of their own.</summary>
public sealed class LocalRoomTests : IDisposable
{
    /// <summary>Longer than a silent link is kept outside a battle.</summary>
    private static readonly TimeSpan Outage = TimeSpan.FromSeconds(13);

    private readonly DataFolder _cables = new();
    private readonly List<RemotePlayer> _players = [];

    public void Dispose()
    {
        _players.ForEach(player => player.Dispose());
        _cables.Dispose();
    }

    [Fact]
    public void ThreeFriendsFindEachOtherFightLoseACableAndFightAgain()
    {
        LossyNetwork.SkipUnlessPossible();
        var ada = Enter("Ada", English);
        var ben = Enter("Ben", Chinese);
        var cleo = Enter("Cleo", English);

        ada.Click("MENU_ROOMS");
        ada.Expect("ROOM_LOCAL_EMPTY");
        ada.Screenshot("local-empty");
        ada.Click("ROOM_CREATE", MapForThree);
        ada.Screenshot("local-new");
        ada.Click("ROOM_CREATE");
        ada.Expect("ROOM_YOU");
        ben.Click("MENU_ROOMS");
        ben.Expect("ROOM_JOIN");
        ben.Screenshot("local-list");
        ben.Do(static game => game.JoinRoom());
        cleo.Click("MENU_ROOMS");
        cleo.Do(static game => game.JoinRoom());

        cleo.Expect(ben.Name);
        cleo.Click("room-message");
        cleo.Type("Hello, Ada & Ben!");
        cleo.Click("ROOM_CHAT_SEND");
        foreach (var player in _players)
            player.Expect("Hello, Ada & Ben!");
        ben.Screenshot("local-room");

        Start(ada, ben, cleo);
        ExpectOrdersToArrive(cleo, ben);

        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = true);
        var pulled = Stopwatch.StartNew();
        ada.Do(static game =>
            game.RunUntil(
                () => game.Texts.Exists(text => text.StartsWith("Ben lost the connection")),
                "the news of the cable"
            )
        );
        Thread.Sleep(Outage > pulled.Elapsed ? Outage - pulled.Elapsed : TimeSpan.Zero);
        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = false);
        ben.WaitForMatchTime(ada.MatchTime() + 2000);
        ExpectOrdersToArrive(ben, cleo);

        ben.GiveUp();
        ada.Do(static game => PlayerProcess.ExpectToast(game, Local("ONLINE_GAVE_UP", "Ben")));
        ada.Click("BATTLE_MENU", "BATTLE_LEAVE");
        ada.Expect("ONLINE_HOST_LEAVES");
        cleo.GiveUp();
        // The battle is over, and so is the question whether to leave it.
        ada.ExpectGone("ONLINE_HOST_LEAVES");
        Assert.Equal(1, ada.Report()["Ada"]["result"].Int);
        ada.Screenshot("local-report");

        // Back in the same room. The guests are ready by that, and nobody counts as lost while reading the report.
        FightAgain(ben, cleo);
        ben.Expect(ada.Name);
        ben.ExpectGone("ROOM_IS_AWAY");
        FightAgain(ada);
        ada.ExpectGone("ROOM_IS_AWAY");
        ada.Screenshot("local-again");
        ada.Click("GAME_START");
        WaitForBattle(ada, ben, cleo);

        // The battle runs on Ada's computer. She loses by leaving it, the other two are still enemies, and the room stays.
        ada.Click("BATTLE_MENU", "BATTLE_LEAVE", "BTN_CONFIRM");
        foreach (var player in _players)
        {
            var report = player.Report();
            Assert.Equal(
                (2, 0, 0),
                (report["Ada"]["result"].Int, report["Ben"]["result"].Int, report["Cleo"]["result"].Int)
            );
        }
        ada.Screenshot("local-forfeit");
        ben.Screenshot("local-host-left");
        FightAgain(ada, ben, cleo);
        ada.Click("GAME_START");
        WaitForBattle(ada, ben, cleo);

        // Beaten, she reads what her leaving means for the others, also when she closes the window.
        ada.Click("BATTLE_MENU", "放弃确认标题", "BTN_CONFIRM");
        ada.Expect("BATTLE_OUT");
        ada.Screenshot("local-host-beaten");
        ada.Click("BATTLE_LEAVE");
        ada.Expect("ONLINE_ENDS_FOR_ALL");
        ada.Screenshot("local-host-leaves");
        ada.Click("BTN_CANCEL");
        ada.Do(static _ => Engine.App.Close());
        ada.Expect("ONLINE_ENDS_FOR_ALL");

        // Her computer is gone without a word.
        ada.Kill();
        foreach (var player in (RemotePlayer[])[ben, cleo])
        {
            player.Click("BATTLE_LEAVE");
            player.Expect("ONLINE_HOST_SILENT");
            player.Click("BTN_CONFIRM", "MENU_ROOMS");
            player.Expect("ROOM_LOCAL_EMPTY");
        }
    }

    [LongFact]
    public void AnEveningOfThreeBattlesOnThreeMapsNeedsOneRoom()
    {
        LossyNetwork.SkipUnlessPossible();
        var ada = Enter("Ada", English);
        var ben = Enter("Ben", Chinese);
        var cleo = Enter("Cleo", English);
        ada.Do(static game => game.OpenRoom(MapForTwo));
        ben.Click("MENU_ROOMS");
        ben.Do(static game => game.JoinRoom());
        ada.Expect(ben.Name);

        foreach (var map in (string[])[MapForThree, "MAP_FILE_302", "MAP_FILE_303"])
        {
            ada.Click("ROOM_CHANGE_MAP", map, "ROOM_TAKE_MAP");
            // The first map had no seat for her.
            if (map == MapForThree)
            {
                cleo.Click("MENU_ROOMS");
                cleo.Do(static game => game.JoinRoom());
            }
            ben.Expect(map);
            cleo.Expect(map);
            Start(ada, ben, cleo);
            ExpectOrdersToArrive(cleo, ben);
            ben.GiveUp();
            cleo.GiveUp();
            Assert.Equal(1, ada.Report()["Ada"]["result"].Int);
            FightAgain(ben, cleo, ada);
        }
    }

    private (RemotePlayer Ada, RemotePlayer Ben) BeginDuel(string languageOfAda, string languageOfBen)
    {
        LossyNetwork.SkipUnlessPossible();
        var ada = Enter("Ada", languageOfAda);
        var ben = Enter("Ben", languageOfBen);
        ada.Do(static game => game.OpenRoom(MapForTwo));
        ben.Click("MENU_ROOMS");
        ben.Do(static game => game.JoinRoom());
        ada.Expect(ben.Name);
        Start(ada, ben);
        return (ada, ben);
    }

    /// <summary>Nobody can tell whose line is broken, so nobody wins by it.</summary>
    [LongFact]
    public void AGuestWhoseLineWasSilentForLongReturnsFromTheMenu()
    {
        var (ada, ben) = BeginDuel(English, Chinese);

        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = true);
        ben.Click("BATTLE_LEAVE");
        ben.Expect("ONLINE_HOST_SILENT");
        ben.Screenshot("local-silent-host");
        ben.Click("BTN_CONFIRM");
        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = false);
        ben.Expect("BATTLE_STILL_RUNNING");
        ben.Click("BATTLE_RETURN");
        ben.Do(static game => game.WaitForScene("Single"));
        ben.WaitForMatchTime(ada.MatchTime() + 1000);
        ExpectOrdersToArrive(ben, ada);

        // Whoever opens a room meanwhile does not return, and nobody has to wait for that.
        ada.Do(static _ => ConnectManager.P2PRoomService.SeatTime = TimeSpan.FromMinutes(5));
        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = true);
        ben.Click("BATTLE_LEAVE");
        ben.Expect("ONLINE_HOST_SILENT");
        ben.Click("BTN_CONFIRM");
        ben.Do(static game => game.OpenRoom(MapForTwo));
        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = false);
        Assert.Equal(1, ada.Report()["Ada"]["result"].Int);
    }

    [Fact]
    public void AGuestWhoseGameCrashedFindsTheWayBackToTheHost()
    {
        var (ada, ben) = BeginDuel(Chinese, English);
        // A loaded machine can need more than a minute to start the game.
        ada.Do(static _ => ConnectManager.P2PRoomService.SeatTime = TimeSpan.FromMinutes(5));
        ExpectOrdersToArrive(ben, ada);

        ben.CrashAndRestart();
        ada.Do(static game =>
            game.PlayUntil(() => game.Texts.Exists(text => text.StartsWith("Ben 掉线了")), "who is away")
        );
        ada.Screenshot("local-away");
        ben.Expect("BATTLE_STILL_RUNNING");
        ben.Screenshot("local-still-running");
        ben.Click("BATTLE_RETURN");
        ben.Do(static game => game.WaitForScene("Single"));
        ben.WaitForMatchTime(ada.MatchTime() + 1000);
        ExpectOrdersToArrive(ben, ada);
        ExpectOrdersToArrive(ada, ben);
        ben.Screenshot("local-returned");
        ben.GiveUp();
        Assert.Equal(1, ada.Report()["Ada"]["result"].Int);
        FightAgain(ada);

        // He has an account, and its servers are away at the next start.
        ben.Do(static _ => Kiv.Ashwyrm.Auth.UserId = "7");
        // She begins as soon as he is ready, and his menu is still covered. He must find the way back into this battle too.
        ben.Click("BATTLE_AGAIN");
        ada.Do(static game =>
            game.RunUntil(
                () => ConnectManager.RoomService.GetAllClient().TrueForAll(guest => guest.isReady),
                "his return"
            )
        );
        ada.Click("GAME_START");
        WaitForBattle(ada, ben);

        // Whoever does not want to return ends it for the others at once.
        ben.CrashAndRestart();
        ben.Expect("BATTLE_STILL_RUNNING");
        ben.Click("BATTLE_GIVE_UP");
        Assert.Equal(1, ada.Report()["Ada"]["result"].Int);
        ben.Click("MENU_ROOMS");
        ben.Expect("ROOM_JOIN");

        // The replay knows which side was his.
        ben.Do(static game => game.Press(Engine.Key.Escape));
        ben.Click("回放", "RESULT_FAIL", "BTN_WATCH_REPLAY");
        ben.Do(static game =>
        {
            game.WaitForScene("Record");
            game.RunUntil(() => global::Game.Global.identity == 2, "his side");
        });
        ben.Screenshot("local-replay");
    }

    /// <summary>A second game on her computer still hears her.</summary>
    [Fact]
    public void WhileTheHostHasNoNetworkTheBattleStandsStillForAll()
    {
        LossyNetwork.SkipUnlessPossible();
        var ada = Enter("Ada", Chinese);
        var ben = Enter("Ben", English);
        ada.Do(static game => game.OpenRoom(MapForThree));
        var cleo = new RemotePlayer(ada, "Cleo", English);
        _players.Add(cleo);
        foreach (var guest in (RemotePlayer[])[ben, cleo])
        {
            guest.Click("MENU_ROOMS");
            guest.Do(static game => game.JoinRoom());
            ada.Expect(guest.Name);
        }
        Start(ada, ben, cleo);
        CutTheHost(ada, ben, seconds: 5);
        ExpectOrdersToArrive(ben, ada);
        ExpectOrdersToArrive(ada, ben);

        // A guest's computer may speak from another address by now, such as that of its Wi-Fi.
        ben.Do(static _ => LossyNetwork.SetAddress(72));
        File.Move(Path.Combine(_cables.Path, "2"), Path.Combine(_cables.Path, "72"));
        ben.WaitForMatchTime(ada.MatchTime() + 2000);
        ExpectOrdersToArrive(ben, ada);

        // Her guest listens to the address that he has called.
        ada.Do(static _ => LossyNetwork.SetAddress(71));
        ada.Do(static game => ExpectWait(game, "ONLINE_WAITING_FOR_FRAMES"));
        var stopped = ada.MatchTime();
        ben.Do(static game => ExpectWait(game, "ONLINE_WAITING_FOR_HOST"));
        Assert.Equal(stopped, ada.MatchTime());
        ada.Do(static _ => LossyNetwork.SetAddress(1));
        ben.WaitForMatchTime(stopped + 2000);
    }

    [Fact]
    public void AGuestWhoReturnsFromAnotherAddressReadsThatHisSeatIsGone()
    {
        var (ada, ben) = BeginDuel(English, Chinese);
        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = true);
        ada.Do(static _ =>
        {
            var rooms = ConnectManager.RoomService;
            rooms.Kick(rooms.GetAllClient().Single().clientId);
        });
        ben.Do(static _ =>
        {
            LossyNetwork.SetAddress(72);
            PlayerProcess.Cable!.IsUnplugged = false;
        });
        File.Move(Path.Combine(_cables.Path, "2"), Path.Combine(_cables.Path, "72"));
        ben.Expect("网络连接已经中断");
    }

    /// <summary>A notebook is put into its dock: it keeps its Wi-Fi, and speaks from the address of the cable.</summary>
    [Fact]
    public void WhoeverPlugsInACableBesideTheWiFiPlaysOn()
    {
        var (ada, ben) = BeginDuel(English, Chinese);
        File.CreateSymbolicLink(Path.Combine(_cables.Path, "82"), Path.Combine(_cables.Path, "2"));
        ben.Do(static _ => LossyNetwork.AddAddress(82));
        ExpectOrdersToArrive(ben, ada);
        File.CreateSymbolicLink(Path.Combine(_cables.Path, "81"), Path.Combine(_cables.Path, "1"));
        ada.Do(static _ => LossyNetwork.AddAddress(81));
        ben.WaitForMatchTime(ada.MatchTime() + 2000);
        ExpectOrdersToArrive(ben, ada);

        // He calls the host again, at the address that he knows.
        ben.Do(static _ => LossyNetwork.SetAddress(72));
        File.CreateSymbolicLink(Path.Combine(_cables.Path, "72"), Path.Combine(_cables.Path, "2"));
        ben.WaitForMatchTime(ada.MatchTime() + 2000);
        ExpectOrdersToArrive(ben, ada);

        // And she calls him, who cannot know her new one.
        ada.Do(static _ => LossyNetwork.SetAddress(71));
        File.CreateSymbolicLink(Path.Combine(_cables.Path, "71"), Path.Combine(_cables.Path, "1"));
        ben.WaitForMatchTime(ada.MatchTime() + 2000);
        ExpectOrdersToArrive(ben, ada);
    }

    [Fact]
    public void AGuestWhoseCableIsOutAtTheEndSeesItWithTheNextOne()
    {
        var (ada, ben) = BeginDuel(Chinese, English);
        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = true);
        ada.GiveUp();
        FightAgain(ada);
        Thread.Sleep(Outage);
        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = false);
        Assert.Equal(1, ben.Report()["Ben"]["result"].Int);
        FightAgain(ben);
        ben.Expect(ada.Name);
        ada.Click("GAME_START");
        WaitForBattle(ada, ben);

        // The seat of a game that ended without a word is free as soon as its player has closed the news of the result.
        ben.Kill();
        ada.GiveUp();
        FightAgain(ada);
        ben.CrashAndRestart();
        ben.Expect("BATTLE_HAS_RESULT");
        ben.Click("BTN_CLOSE", "MENU_ROOMS");
        ben.Do(static game => game.JoinRoom());
        ada.Expect(ben.Name);
        Start(ada, ben);

        // A guest can also come back from another address, such as that of his Wi-Fi.
        ben.Do(static _ => PlayerProcess.Cable!.IsUnplugged = true);
        ada.GiveUp();
        FightAgain(ada);
        File.CreateSymbolicLink(Path.Combine(_cables.Path, "72"), Path.Combine(_cables.Path, "2"));
        ben.Do(static _ =>
        {
            LossyNetwork.SetAddress(72);
            PlayerProcess.Cable!.IsUnplugged = false;
        });
        Assert.Equal(1, ben.Report()["Ben"]["result"].Int);
        FightAgain(ben);
        ExpectEachOther(ada, ben);
    }

    [Fact]
    public void AGuestWhoseGameHasDiedBeforeTheEndReadsTheResultAndGoesBackToTheRoom()
    {
        var (ada, ben) = BeginDuel(English, English);
        // A loaded machine can need more than a minute to start the game.
        ada.Do(static _ => ConnectManager.P2PRoomService.SeatTime = TimeSpan.FromMinutes(5));
        ben.Kill();
        ada.GiveUp();
        var report = ada.Report();
        ben.CrashAndRestart();
        ben.Expect("BATTLE_HAS_RESULT");
        ben.Click("BATTLE_SEE_RESULT");
        Assert.Equal(report.ToString(), ben.Report().ToString());
        ben.Screenshot("local-result-after-a-crash");
        FightAgain(ada, ben);
        ExpectEachOther(ada, ben);
        ada.Click("GAME_START");
        WaitForBattle(ada, ben);
    }

    [Fact]
    public void WhoeverIsAskedWhetherToReturnReadsThatTheBattleHasEndedMeanwhile()
    {
        var (ada, ben) = BeginDuel(English, English);
        ada.Do(static _ => ConnectManager.P2PRoomService.SeatTime = TimeSpan.FromMinutes(5));
        ben.CrashAndRestart();
        ben.Expect("BATTLE_STILL_RUNNING");
        ada.GiveUp();
        ben.Expect("BATTLE_HAS_RESULT");
        ben.Click("BATTLE_SEE_RESULT");
        Assert.Equal(1, ben.Report()["Ben"]["result"].Int);
    }

    /// <summary>He cannot know whether it was the host who was away.</summary>
    [LongFact]
    public void AGuestWhoseCableIsOutForLongReadsThatHeMayHaveLost()
    {
        var (ada, ben) = BeginDuel(English, English);
        ben.Do(static _ => LossyNetwork.PullCable());
        Thread.Sleep(TimeSpan.FromSeconds(70));
        Assert.Equal(2, ada.Report()["Ben"]["result"].Int);
        ben.Expect("ONLINE_HOST_LOST");
        ben.Screenshot("local-guest-out");
    }

    /// <summary>Some systems take the address away with the cable.</summary>
    [Fact]
    public void PlayersAtOneComputerWaitForItsAddress()
    {
        LossyNetwork.SkipUnlessPossible();
        var ada = Enter("Ada", English);
        // Once her game answers, it has the network that his shares.
        ada.Do(static game => game.OpenRoom(MapForTwo));
        var ben = new RemotePlayer(ada, "Ben", Chinese);
        _players.Add(ben);
        ben.Click("MENU_ROOMS");
        ben.Do(static game => game.JoinRoom());
        ada.Expect(ben.Name);
        Start(ada, ben);
        ada.Do(static _ => LossyNetwork.SetAddress(71));
        ada.Do(static game => ExpectWait(game, "ONLINE_WAITING_FOR_FRAMES"));
        var stopped = ada.MatchTime();
        ada.Do(static _ => LossyNetwork.SetAddress(1));
        ben.WaitForMatchTime(stopped + 2000);
    }

    /// <summary>Her guest has read by then that nobody wins.</summary>
    [LongFact]
    public void AHostWhoseComputerSleptForLongDoesNotWin()
    {
        var (ada, ben) = BeginDuel(English, Chinese);
        ada.Sleep(TimeSpan.FromSeconds(70));
        ben.Expect("ONLINE_HOST_LOST");
        ada.Expect("ONLINE_YOU_LOST_LINE");
    }

    /// <summary>The clock of a game that stutters falls behind that of its guests.</summary>
    [LongFact]
    public void AHostWhoseGameStuttersWithoutNetworkDoesNotWin()
    {
        var (ada, ben) = BeginDuel(English, Chinese);
        ada.Do(static game =>
        {
            game.LongestFrame = 0.25f;
            LossyNetwork.PullCable();
        });
        for (var stop = 0; stop < 65; stop++)
        {
            ada.Sleep(TimeSpan.FromSeconds(1));
            Thread.Sleep(200);
        }
        ben.Expect("ONLINE_HOST_LOST");
        ada.Do(static game => Assert.Contains(Local("ONLINE_YOU_LOST_LINE"), game.Texts));
    }

    [LongFact]
    public void AGuestWhoseComputerSleptForLongReadsThatHeHasLost()
    {
        var (ada, ben) = BeginDuel(Chinese, English);
        ben.Sleep(TimeSpan.FromSeconds(70));
        ben.Expect("网络连接已经中断");
        Assert.Equal(1, ada.Report()["Ada"]["result"].Int);
    }

    /// <summary>Nobody is left who could tell the host that the cable works again.</summary>
    [Fact]
    public void AHostWhoseGuestHasGoneDuringAnOutagePlaysOn()
    {
        var (ada, ben) = BeginDuel(Chinese, English);
        ada.Do(static _ => LossyNetwork.PullCable());
        ada.Do(static game => ExpectWait(game, "ONLINE_WAITING_FOR_FRAMES"));
        _players.Remove(ben);
        ben.Dispose();
        ada.Do(static _ => LossyNetwork.PlugIn());
        ada.WaitForMatchTime(ada.MatchTime() + 2000);
    }

    /// <summary>The host's army stands before the guest's empty capital. Nobody shall win by pulling a cable.</summary>
    [LongTheory]
    [InlineData(10, English, Chinese)]
    [InlineData(30, Chinese, English)]
    public void AnArmyWaitsBeforeAnEmptyCapitalUntilItsDefenderCanAct(
        int seconds,
        string hostSpeaks,
        string guestSpeaks
    )
    {
        var (ada, ben) = BeginDuel(hostSpeaks, guestSpeaks);
        // The first army takes the towers on the way, and the second one passes them.
        ada.Do(static game =>
        {
            WaitForArmy(game, buildings: 1);
            game.Drag([game.OwnCapital, game.EnemyCapital]);
            WaitForArmy(game, buildings: 3);
        });
        var defence = Task.Run(() =>
            ben.Do(static game =>
            {
                var capital = game.OwnCapital;
                var near = 0.3f * Vector3.Distance(game.EnemyCapital.GetPosition(), capital.GetPosition());
                game.PlayUntil(IsArmyNear, "the army", seconds: 90);
                game.Drag([capital, game.Neighbours(capital).MaxBy(build => build.Offset.Y)!]);
                game.PlayUntil(() => capital.State.Health < 5, "the garrison's march");

                bool IsArmyNear() =>
                    BigGameService.single.Units.Any(unit =>
                        unit.State.Relation == Relation.Enemy
                        && Vector3.Distance(unit.GetPosition(), capital.GetPosition()) < near
                    );
            })
        );
        ada.Do(static game => game.Drag([game.OwnCapital, game.EnemyCapital]));
        defence.GetAwaiter().GetResult();
        CutTheHost(ada, ben, seconds);
        ben.Do(static game => Assert.True(GameDriver.IsOwn(game.OwnCapital) && !game.IsOver));

        static void WaitForArmy(GameDriver game, int buildings) =>
            game.PlayUntil(
                () => game.OwnCapital.State.Health >= 60 && game.OwnBuildings.Count >= buildings,
                "an army",
                seconds: 90
            );
    }

    private static void CutTheHost(RemotePlayer host, RemotePlayer guest, int seconds)
    {
        host.Do(static _ => LossyNetwork.PullCable());
        host.Do(static game => ExpectWait(game, "ONLINE_WAITING_FOR_FRAMES"));
        guest.Do(static game => ExpectWait(game, "ONLINE_WAITING_FOR_HOST"));
        var stopped = host.MatchTime();
        Thread.Sleep(TimeSpan.FromSeconds(seconds));
        host.Screenshot($"local-host-cut-{seconds}");
        guest.Screenshot($"local-host-waits-{seconds}");
        // A game that stops for a moment has heard nobody in that time.
        host.Sleep(TimeSpan.FromSeconds(3));
        host.Do(
            static (game, guest) =>
            {
                game.Run(1);
                Assert.DoesNotContain(Local("ONLINE_PLAYER_BACK", guest), game.Toasts);
            },
            guest.Name
        );
        Assert.Equal(stopped, host.MatchTime());
        host.Do(static _ => LossyNetwork.PlugIn());
        guest.WaitForMatchTime(stopped + 2000);
        guest.Screenshot($"local-host-back-{seconds}");
        // It was the host who was away.
        host.Do(
            static (game, guest) => Assert.DoesNotContain(Local("ONLINE_PLAYER_BACK", guest), game.Toasts),
            guest.Name
        );
    }

    [Fact]
    public void InAWaitingRoomBothSidesAreToldOfALostSeat()
    {
        LossyNetwork.SkipUnlessPossible();
        var ada = Enter("Ada", English);
        var ben = Enter("Ben", Chinese);
        ada.Do(static game => game.OpenRoom(MapForTwo));
        ben.Click("MENU_ROOMS");
        KeepSilentLinks(seconds: 300);
        ben.Do(static game => game.JoinRoom());
        ada.Expect(ben.Name);

        ben.Do(static _ => LossyNetwork.PullCable());
        ada.Do(static game => PlayerProcess.ExpectToast(game, Local("ROOM_PLAYER_AWAY", "Ben")));
        ada.Screenshot("local-guest-away");
        ben.ExpectToast("ROOM_NO_CABLE");
        ben.Screenshot("local-no-cable");
        ben.Do(static _ => LossyNetwork.PlugIn());
        ada.Do(static game => PlayerProcess.ExpectToast(game, Local("ONLINE_PLAYER_BACK", "Ben")));
        ada.ExpectGone("ROOM_IS_AWAY");

        KeepSilentLinks(seconds: 6);
        ben.Do(static _ => LossyNetwork.PullCable());
        ada.Do(static game => PlayerProcess.ExpectToast(game, Local("ROOM_PLAYER_LEFT", "Ben")));
        ben.Expect("ROOM_CREATE");
        ben.Do(static _ => LossyNetwork.PlugIn());
        KeepSilentLinks(seconds: 300);
        ben.Do(static game => game.JoinRoom());
        ada.Expect(ben.Name);
    }

    /// <summary>A loaded machine can stop a game for longer than a silent link is usually kept outside a battle.</summary>
    private void KeepSilentLinks(int seconds)
    {
        foreach (var player in _players)
        {
            player.Do(
                static (_, seconds) =>
                    ConnectManager.P2PServer.UdpListener!.SocketTimeout = TimeSpan.FromSeconds(int.Parse(seconds)),
                $"{seconds}"
            );
        }
    }

    [LongFact]
    public void EightFriendsFillARoomAndABattle()
    {
        LossyNetwork.SkipUnlessPossible();
        string[] names = ["Ada", "Ben", "Cleo", "Dan", "Eve", "Finn", "Gus", "Hana"];
        var players = names.Select((name, index) => Enter(name, index % 2 == 0 ? English : Chinese)).ToArray();
        var (host, guests) = (players[0], players[1..]);
        host.Do(static game => game.OpenRoom("MAP_FILE_801"));
        host.Screenshot("eight-alone");
        foreach (var guest in guests)
        {
            guest.Click("MENU_ROOMS");
            guest.Do(static game => game.JoinRoom());
        }
        host.Screenshot("eight-full");
        Start(host, guests);
        ExpectOrdersToArrive(guests[6], guests[0]);
        host.Screenshot("eight-battle");
        foreach (var guest in guests)
            guest.GiveUp();
        Assert.Equal(1, host.Report()["Ada"]["result"].Int);
        host.Screenshot("eight-report");
        guests[0].Screenshot("eight-report");
        FightAgain(players);
        host.Expect("Hana");
    }

    private static void Start(RemotePlayer master, params RemotePlayer[] members)
    {
        foreach (var member in members)
            member.Click("准备");
        master.Click("GAME_START");
        WaitForBattle([master, .. members]);
    }

    private RemotePlayer Enter(string name, string language)
    {
        var player = new RemotePlayer(_cables, device: _players.Count + 1, name, language);
        _players.Add(player);
        return player;
    }
}

namespace Hexmarch.Tests.Match;

using System.Numerics;
using global::Game;
using global::Game.Defines;
using global::Game.Managers;
using global::Game.Scripts.Panel;
using global::Game.Spaces;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.view;
using static GameDriver;

/// <summary>Every kind of map begins, ends in each way, and lets the player go on.</summary>
public sealed class MapKindTests
{
    private const int Overwhelming = 3000;

    private static GameSingleManager Profile => GameSingleManager.single;

    [Theory]
    [InlineData("single/1", "BATTLE_LESSON_DONE", 0)]
    [InlineData("challenge/1", "胜利", 3)]
    [InlineData("endless/1", "胜利", 3)]
    [InlineData("local/official/$1", "胜利", 0)]
    [InlineData("custom/official/$1", "胜利", 3)]
    [InlineData("match/1", "胜利", 3)]
    public void AMapIsRestartedGivenUpLostAndWon(string map, string victory, int records)
    {
        using var game = InBattle(map);
        var board = Board(game);

        game.Click("BATTLE_PAUSE");
        game.Click("BATTLE_RESTART");
        game.Click("BTN_CONFIRM");
        WaitForNewMatch(game);
        Assert.Equal(board, Board(game));

        var capital = game.OwnCapital;
        game.GiveUp();
        game.Expect("失败");
        Assert.False(capital.Panel!.levelUp.Active, "A building that was given up still offers its upgrade.");
        PlayAgain(game);

        LetTheEnemyWin(game);
        game.Expect("失败");
        PlayAgain(game);

        game.SetTroops(game.OwnCapital, Overwhelming);
        game.Conquer();
        game.Expect(victory);
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        Assert.Equal(records, Profile.GetRecords().Count);
    }

    [Fact]
    public void ARaceSaysWhatToTake()
    {
        using var game = InBattle(
            "local/match/102",
            prepare: () =>
            {
                var race = Profile.GetSelectLocalMap()!;
                race["type"] = "fight";
                race["data"]["target"] = "-12,6";
                Profile.SaveLocalMap(race);
            }
        );
        game.Expect("BATTLE_RACE_GOAL");
        var target = game.Buildings.Single(build => build.Panel!.targetText.IsShown);
        Assert.Equal(new(-12, 6), target.Offset);
    }

    [Fact]
    public void TheLastMapShowsWhomToBeat()
    {
        using var game = InBattle("challenge/12");
        var target = game.Buildings.Single(build => build.State.ShowName.Length > 0);

        game.Click("HUD_OVERVIEW");
        game.Run(1.5f);
        game.Screenshot("target-overview");
        var name = PlateBounds.Of(target.Panel!.targetText.Rect);
        Assert.DoesNotContain(game.Buildings, build => build.Panel!.Bounds.Overlaps(name));
    }

    [Theory]
    [InlineData("room/official/$12", "BATTLE_REBEL_GOAL")]
    [InlineData("custom/official/$12", "BATTLE_REBEL_GOAL")]
    [InlineData("room/match/403", "BATTLE_TEAM_GOAL")]
    public void TheGoalNamesWhateverDecidesTheBattle(string map, string goal)
    {
        using var game = InBattle(map);
        game.Expect(goal);
    }

    /// <summary>Otherwise the best score would only tell who has the most patience.</summary>
    [Fact]
    public void TheHuntGrowsTooStrongForAPlayerWhoOnlyUpgrades()
    {
        using var game = InBattle("endless/2");
        for (var minute = 0f; minute < 15 && !game.Shows("BATTLE_OVER"); minute += 0.25f)
        {
            game.Click("HUD_UPGRADE_ALL");
            game.Play(15);
        }
        game.Expect("BATTLE_OVER");
    }

    /// <summary>Otherwise the better player would get the lower score, and wait for an end that never comes.</summary>
    [Theory]
    [InlineData("endless/2")]
    [InlineData("endless/4")]
    public void WhoHasTakenAllThatCanBeTakenStillHasEnemies(string map)
    {
        using var game = InBattle(map);
        var player = PlayerService.single.GetCurrentPlayer()!;
        var takeable = game.Buildings.Where(build => !IsOwn(build) && build.Data.BattleProp.Health < Overwhelming);
        foreach (var build in takeable.ToList())
        {
            game.HandOver(build, player);
            game.SetTroops(build, 100);
        }
        // Items take a share of any number.
        var last = game.Buildings.Single(build => build.Data.BattleProp.Health > Overwhelming);
        game.SetTroops(last, Overwhelming / 2);
        var score = player.score;

        game.Play(120);

        Assert.True(player.score > score, $"The score is still {score}.");
        Assert.True(last.Data.BattleProp.Health > Overwhelming, "The last rebels can be driven out.");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheFirstLessonCountsItsTasksAndIsTicked(string language)
    {
        using var game = InBattle("single/1", language);
        game.Expect("0/2");
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]);
        game.Expect("1/2");
        game.Screenshot("match-lesson");

        game.SetTroops(game.OwnCapital, Overwhelming);
        game.Conquer();
        game.Expect("BATTLE_LESSON_DONE");
        game.Screenshot("match-lesson-done");
        Assert.Contains(1, Profile.GetFinishedGuides());
    }

    [Theory]
    [InlineData(English, "match/1/101")]
    [InlineData(Chinese, "match/3/301")]
    public void AMatchShowsItsPlayersAndItsReportAndItsReplayFindsTheMap(string language, string map)
    {
        using var game = InBattle(map, language, waitForStart: false);
        game.Expect("3");
        game.Run(0.4f);
        game.Screenshot("match-players");
        game.WaitForStart();
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]);
        game.Play(30);
        game.GiveUp();
        game.Screenshot("match-report-lost");
        var end = Replays.Fingerprint(game);
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        Assert.Single(Profile.GetRecords());

        // Another match has been chosen since, and another commander.
        SelectMap("match/1/102");
        Profile.SelectCharacter(1);
        Replays.Open(game, 0);
        Replays.WatchToTheEnd(game);
        Assert.Equal(end, Replays.Fingerprint(game));
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AWonMatchAndALostCampaignMapHaveTheirOwnScreens(string language)
    {
        using var game = InBattle("match/1/101", language);
        game.SetTroops(game.OwnCapital, Overwhelming);
        game.Conquer();
        game.Run(1);
        game.Screenshot("match-report");
        Assert.Contains(Local("STAT_ATTACKS"), game.Texts);
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");

        SelectMap("challenge/2/hell");
        game.JumpTo("Single");
        game.WaitForStart();
        Assert.False(Global.ViewShow);
        game.GiveUp();
        game.Screenshot("match-lost");
        Assert.False(game.Shows("BATTLE_NEXT"));
    }

    [Theory]
    [InlineData("match/1/101", "the player's capital", "General Ironwall took your capital after ")]
    [InlineData("match/1/101", "a rival's capital", "You took General Ironwall's capital after ")]
    [InlineData("match/3/301", "nothing", "You surrendered after ")]
    [InlineData("match/3/301", "a rival's capital, time", "Time's up! 2 to 1 in buildings")]
    [InlineData("challenge/1", "the player's capital", "General Ironwall took your capital after ")]
    public void AResultSaysWhyAndWhenTheBattleEndedAndHasItsReplay(string map, string falls, string reason)
    {
        using var game = LoggedIn();
        var mode = GameCoreManager.single.GetMatchMap(3)!;
        var limit = mode.TimeOut;
        game.BeforeStop(() => mode.TimeOut = limit);
        if (falls.EndsWith("time"))
            mode.TimeOut = 4_000;
        SelectMap(map);
        game.JumpTo("Single");
        game.WaitForStart();
        var player = PlayerService.single.GetCurrentPlayer()!;
        var rival = PlayerService.single.GetPlayerList()!.First(side => side.isPlayer && side != player);
        if (falls == "the player's capital")
            game.HandOver(game.OwnCapital, rival);
        else if (falls.StartsWith("a rival's capital"))
            game.HandOver(game.EnemyCapital, player);
        if (falls == "nothing")
            game.GiveUp();
        game.PlayUntil(() => game.IsOver, "the end");
        game.Settle();

        game.Screenshot($"result-{map.Replace('/', '-')}-{reason.Split(' ')[0]}");
        game.ExpectPart(reason);
        game.Click("BATTLE_REPLAY");
        game.WaitForScene("Record");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ARoomsBattleShowsItsGoalAndStandingsAndWhoFightsOnAfterADefeat(string language)
    {
        using var game = InBattle("room/match/301", language);
        game.Expect("BATTLE_ROOM_GOAL");
        var rival = Local("电脑-1");
        var before = game.Texts.Count(text => text == rival);
        game.MoveTo(SystemInput.screenCenter * new Vector2(1, 1.93f));
        game.Settle();
        game.Screenshot("match-standings");
        Assert.Equal(before + 1, game.Texts.Count(text => text == rival));
        game.Play(20);
        game.Click("BATTLE_PAUSE");
        game.Click("放弃确认标题");
        game.Click("BTN_CONFIRM");
        game.Expect("BATTLE_WATCH");
        // A frame that is on its way at the end would still be played, and is in no replay.
        game.Match.GameModule.FrameModule.EndFrame();
        game.Click("BATTLE_LEAVE");
        game.PlayUntil(() => game.IsOver, "the end");
        game.Settle();
        game.Screenshot("match-report-room");
        var defeat = PlayerService.single.GetCurrentPlayer()!.endTime;
        string[] results = [Local("BATTLE_PLACE", 3), Local("BATTLE_FIGHTS_ON"), Standings.OutAt(defeat)];
        // The heading, then the cards.
        Assert.Equal([results[0], results[1], results[1], results[2]], game.Texts.Where(results.Contains));
        var end = Replays.Fingerprint(game);
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");

        Replays.Open(game, 0);
        Replays.WatchToTheEnd(game);
        Assert.Equal(end, Replays.Fingerprint(game));
    }

    [Fact]
    public void ATeamMatchShowsOneRedAndOneBlueShare()
    {
        using var game = InBattle("match/4/402");
        game.HandOver(
            game.Buildings.First(build => build.State.Account is null),
            PlayerService.single.GetCurrentPlayer()!
        );
        game.Play(1.2f);
        var segments = DialogView.GetActiveRoot()!.FindAll<Element>(withClass: "battle-progress-segment");
        Assert.Equal(["3", "2"], segments.ConvertAll(segment => segment.Find<GameLabel>()!.text));
        Assert.True(
            segments[0].Style.BackgroundColor!.Value.R > 0.8f && segments[1].Style.BackgroundColor!.Value.B > 0.8f
        );
    }

    [Fact]
    public void TheBarAndThePlatesTellWhoIsThePlayersPartner()
    {
        using var game = InBattle("room/match/402");
        game.Play(1.2f);
        var self = PlayerService.single.GetCurrentPlayer()!;
        var partner = PlayerService
            .single.GetPlayerList()!
            .Single(side => side != self && side.GetGroup() == self.GetGroup());
        var bar = DialogView.GetActiveRoot()!.Find<ProgressBar>()!;
        var marked = bar.FindAll<Element>(withClass: "battle-progress-name-item")
            .Single(name => name.Find(withClass: "partner-sign")!.IsDisplayed);
        Assert.Equal(Local(partner.name), marked.Find<GameLabel>()!.text);
        var segments = bar.FindAll<Element>(withClass: "battle-progress-segment");
        var own = segments.FindIndex(segment => segment.HasClass("battle-progress-segment--own"));
        var next = segments.FindIndex(segment => segment.HasClass("battle-progress-segment--partner"));
        Assert.Equal(1, Math.Abs(next - own));
        game.HandOver(game.Buildings.First(build => build.State.Account is null), self);
        game.Play(1);
        var names = bar.FindAll<GameLabel>(withClass: "battle-progress-name").ConvertAll(name => name.WorldRect);
        Assert.All(names.Zip(names.Skip(1)), pair => Assert.True(pair.First.Right <= pair.Second.Left));
        game.View.FreeCamera.SetProcess(game.View.FreeCamera.max);
        game.Run(0.5f);
        Assert.All(
            game.Buildings,
            build => Assert.Equal(build.State.Account is not null, build.Panel!.team.SceneObject.Active)
        );
    }

    [Fact]
    public void TheCountdownTakesTheClicksOnTheMap()
    {
        using var game = InBattle("match/1/101", waitForStart: false);
        game.Expect("2");
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]);
        game.WaitForStart();
        game.Play(0.6f);
        Assert.Empty(game.Commands);
    }

    [Fact]
    public void EscapeClosesABuildingsMenuThenPausesThenGoesOn()
    {
        using var game = InBattle("challenge/1");
        game.Click(game.OwnCapital);
        foreach (var speed in new[] { 1, 0, 1 })
        {
            game.Press(Key.Escape);
            game.Settle();
            Assert.Equal(speed, Stage.Clock.Scale);
            Assert.False(game.Shows("HUD_BADGE"));
        }
    }

    [Theory]
    [InlineData("challenge/1")]
    [InlineData("match/1")]
    public void EscapeLeavesABattleThatHasEndedOnceThePlayerHasSeenIt(string map)
    {
        using var game = InBattle(map);
        game.GiveUp();
        game.Expect("BATTLE_LEAVE");
        // So soon it was meant for the pause, and a click for the talents that stood there.
        game.Press(Key.Escape);
        game.Click(game.PlaceOf("BATTLE_LEAVE"));
        game.Run(1.2f);
        game.Expect("BATTLE_LEAVE");
        game.Press(Key.Escape);
        game.WaitForScene("Main");
    }

    /// <summary>The report of all sides is there before the player's own result.</summary>
    [Fact]
    public void EscapeDoesNotLeaveAReportThatHasJustCome()
    {
        using var game = InBattle("match/1");
        game.Page.Send(SingleSystemMessage.Settlement, Json.Object().With("playerList", Json.List([])));
        game.Expect("BATTLE_LEAVE");
        game.Press(Key.Escape);
        game.Run(1.2f);
        game.Expect("BATTLE_LEAVE");
    }

    /// <summary>It has the true trophies, and may arrive before the frame in which the player falls.</summary>
    [Fact]
    public void TheHostsReportOfARankedMatchStays()
    {
        using var game = InBattle("match/1");
        var report = PlayerService.single.BuildMatchReport()!;
        foreach (var seat in report["playerList"].Where(seat => seat["isUser"].Flag))
            seat["user"]["name"] = "As the host says";
        game.Page.Send(SingleSystemMessage.Settlement, report);
        game.Expect("As the host says");
        game.Page.Send(SingleSystemMessage.Die);
        game.Run(1);
        game.Expect("As the host says");
    }

    [Fact]
    public void WhatIsReadyLaterThanTheTerrainIsReportedOnceMore()
    {
        using var game = InBattle("single/1");
        var reports = 0;
        game.Page.Receive(CoreSystemMessage.GameReconnect, () => reports++);
        var space = Scenes.Find<CoreGameSpace>()!;
        space.AccountFinish();
        space.MapFinish();
        Assert.Equal((2, true, true), (reports, space.account, space.map));
        space.Restart();
        Assert.False(space.account || space.map);

        var terrain = space.View.GridTerrain;
        space.CloseDataSync();
        space.CloseSync();
        Assert.True(terrain.closeDataSync);
        space.GameReady();
        space.OpenSync();
        Assert.True(space.ready && !terrain.closeDataSync);
    }

    [Fact]
    public void NoComputerPlayerOfALessonHasAHero()
    {
        using var game = InBattle("single/1");
        game.Play(100);
        Assert.All(PlayerService.single.GetPlayerList()!, side => Assert.Empty(side.heroUnit));
    }

    [Fact]
    public void SharingAResultKeepsItsPictureAndSaysWhere()
    {
        using var game = InBattle("endless/2");
        game.GiveUp();
        game.Click("BATTLE_SHARE");
        game.Screenshot("match-share");
        game.RunUntil(() => game.Toasts.Count > 0, "the picture's place");
        var picture = Assert.Single(Directory.GetFiles(Path.Combine(Machine.DataFolder, "ScreenShot")));
        Assert.Equal([Local("BATTLE_PICTURE_SAVED", picture)], game.Toasts);
    }

    [Fact]
    public void ACampaignMapShowsItsTimeLimitWarnsOfItAndSaysWhenItIsUp()
    {
        using var game = LoggedIn();
        var row = GameCoreManager.single.GetChallengeMap(1)!;
        var limit = row.TimeOut;
        game.BeforeStop(() => row.TimeOut = limit);
        row.TimeOut = 65_000;
        SelectMap("challenge/1");
        game.JumpTo("Single");
        game.WaitForStart();
        game.Expect("BATTLE_TIME_LEFT");
        game.PlayUntil(() => game.Shows("BATTLE_LAST_MINUTE"), "the warning", seconds: 7);
        game.Screenshot("match-time-limit");
        game.PlayUntil(() => game.IsOver, "the end of the time", seconds: 62);
        game.Expect("BATTLE_TIME_IS_UP");
    }

    [Fact]
    public void TheFirstWaveAndTheBossAreCountedDown()
    {
        using var game = InBattle("challenge/1");
        game.Page.state.With("waitTime", 3000).With("bossTime", 6000);
        game.Page.RefreshUI();
        game.Expect("BATTLE_FIRST_WAVE");
        game.PlayUntil(() => !game.Shows("BATTLE_FIRST_WAVE"), "the first wave", seconds: 4);
        game.Expect("BATTLE_BOSS_IN");
        game.PlayUntil(() => game.Shows("BATTLE_BOSS"), "the boss", seconds: 4);
        Assert.False(game.Shows("BATTLE_BOSS_IN") || game.Shows("BATTLE_LAST_MINUTE"));
    }

    [Fact]
    public void TheLastMinuteOfAMatchIsAnnouncedOnce()
    {
        using var game = InBattle("match/1/101");
        game.Page.state["countDown"] = 65_000;
        game.Play(3);
        Assert.False(game.Shows("BATTLE_LAST_MINUTE"));
        game.PlayUntil(() => game.Shows("BATTLE_LAST_MINUTE"), "the warning", seconds: 4);
        game.Screenshot("match-last-minute");
        game.Play(7);
        Assert.False(game.Shows("BATTLE_LAST_MINUTE"));
    }

    [Fact]
    public void TheMenuOffersNoEventsWhereThereAreNone()
    {
        using var game = InBattle("local/official/$1");
        game.Click("BATTLE_PAUSE");
        Assert.False(game.Shows("BATTLE_EVENTS"));
    }

    [Fact]
    public void TheEventsOfAnOwnMapAreListedAndLeadToTheirPlace()
    {
        const string Event =
            """{"triggerType": 0, "timeDelay": 600000, "source": {"type": 5, "position": "13,0"}, "actionParams": ["Rebellion"]}""";
        using var game = InBattle(
            "local/official/$1",
            prepare: () =>
            {
                var file = Global.LocalMapWithId(Profile.GetSelectLocalMap()!["id"].Text);
                Manager.SaveToZip(
                    file,
                    new SavedMap(SavedMap.Read(File.ReadAllBytes(file)))
                    {
                        ["events"] = PackedBytes.Write(new[] { Event }),
                    }
                );
            }
        );
        game.Click("BATTLE_PAUSE");
        // Whom the event makes has to fall as well.
        game.Expect("BATTLE_REBEL_GOAL");
        game.Click("BATTLE_EVENTS");
        game.Screenshot("match-events");
        game.Click("event-item-locate");
        game.Run(1);
        Assert.InRange((game.PlaceOf(game.EnemyCapital) - SystemInput.screenCenter).Length(), 0, 40);
        Assert.False(game.Shows("BATTLE_PAUSED") || SystemInput.dialogOpen);
    }

    [Theory]
    [InlineData("match/1/101")]
    [InlineData("match/1/103")]
    [InlineData("room/match/104")]
    [InlineData("match/3/303", false)]
    [InlineData("match/4/402")]
    [InlineData("challenge/3")]
    [InlineData("challenge/5")]
    [InlineData("challenge/8")]
    [InlineData("challenge/12")]
    public void ABattleOpensWithTheOwnCapitalAndItsNameBesideTheHud(string map, bool showsName = true)
    {
        using var game = InBattle(map);
        game.Run(3);
        var foot = game.PlaceOf(game.OwnCapital);
        Assert.Null(new ScreenContent().Pick(foot));
        var name = game.OwnCapital.Panel!.nameText.Rect;
        Vector2[] corners = [name.WorldPoint(Vector2.Zero), name.WorldPoint(Vector2.One)];
        Assert.All(
            corners.Append(foot),
            place => Assert.Equal(place, Vector2.Clamp(place, Vector2.Zero, SystemInput.screenSize))
        );
        Assert.False(showsName && corners.Any(Overlays.PointerOverUi));
    }

    [Fact]
    public void ABattleOnSmallLandOpensOnItsMiddle()
    {
        using var game = InBattle("room/official/$51");
        game.Run(2);
        var places = game.Buildings.Select(build => build.GetPosition().X).ToList();
        var middle = (places.Min() + places.Max()) / 2;
        Assert.InRange(game.View.FreeCamera.GetPoint().X, middle - 1, middle + 1);
    }

    [Theory]
    [InlineData("room/match/601")]
    [InlineData("room/match/801")]
    public void OnLargeLandABattleOpensInlandOfACapitalThatIsClearOfTheHud(string map)
    {
        using var game = InBattle(map);
        game.Run(2);
        var capital = game.OwnCapital.GetPosition() with { Y = 0 };
        Assert.True(game.View.FreeCamera.GetPoint().Length() < capital.Length() - 2);
        var place = game.PlaceOf(game.OwnCapital) / SystemInput.screenSize;
        Assert.InRange(place.X, 0.23f, 0.77f);
        Assert.InRange(place.Y, 0.24f, 0.81f);
    }

    [Fact]
    public void NextMapOpensTheFollowingCampaignMapAndTheMenuTellsOfANewLevel()
    {
        using var game = InBattle(
            "challenge/1",
            prepare: () => Profile.SetUserAttr(ProfileAttr.Xp, Profile.expList[0] - 1)
        );
        game.SetTroops(game.OwnCapital, Overwhelming);
        game.Conquer();
        game.Click("BATTLE_NEXT");
        WaitForNewMatch(game);
        game.Click("BATTLE_PAUSE");
        game.Expect("The Ford");

        game.JumpTo("Main");
        Assert.Equal([Local("MENU_LEVEL", 2)], game.Toasts);
    }

    [Fact]
    public void AMapThatIsPlayedForPointsEndsWithItsScoreAndItsReplayIsOfThatMap()
    {
        using var game = InBattle("endless/2", prepare: () => Profile.SetDifficulty(2));
        game.Play(40);
        game.GiveUp();
        game.Expect("BATTLE_SCORE");
        game.Screenshot("match-score");
        var end = Replays.Fingerprint(game);
        Profile.SetDifficulty(0);
        game.Click("BATTLE_REPLAY");
        game.WaitForScene("Record");
        Replays.WatchToTheEnd(game);
        Assert.Equal(end, Replays.Fingerprint(game));
    }

    private static string Board(GameDriver game) =>
        string.Join(' ', game.Buildings.Select(build => $"{build.State.Id}:{build.State.IdentityNumber}"));

    private static void WaitForNewMatch(GameDriver game)
    {
        game.WaitForScene("Single");
        Assert.False(game.Page.state["startGame"].Flag);
        Assert.Equal(1, Stage.Clock.Scale);
        game.WaitForStart();
    }

    private static void PlayAgain(GameDriver game)
    {
        game.Click("BATTLE_AGAIN");
        WaitForNewMatch(game);
    }

    /// <summary>The player's buildings are kept empty and the others' full, until one of their waves has come through.</summary>
    private static void LetTheEnemyWin(GameDriver game) =>
        game.PlayUntil(
            () =>
            {
                foreach (var build in game.Buildings)
                {
                    game.SetTroops(
                        build,
                        build.State.Relation == global::Core.Defines.Relation.Enemy ? build.State.AllHealth : 0
                    );
                }

                game.Play(2);
                return game.IsOver;
            },
            "the defeat"
        );
}

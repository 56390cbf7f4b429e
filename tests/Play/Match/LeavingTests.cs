namespace Hexmarch.Tests.Match;

using System.Numerics;
using global::Game;
using global::Game.Basics;
using global::Game.Managers;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using project.core.view;
using project.game.component;
using static GameDriver;

/// <summary>Matches that end at a bad moment, or never begin.</summary>
public sealed class LeavingTests
{
    [Theory]
    [InlineData("in mid-drag")]
    [InlineData("while paused")]
    [InlineData("during the ready sequence")]
    [InlineData("while loading")]
    public void TheNextMatchIsSoundAfterOneWasLeft(string when)
    {
        using var game = InBattle("challenge/2/hell", waitForStart: when is "in mid-drag" or "while paused");
        if (when == "in mid-drag")
        {
            game.Press(game.PlaceOf(game.OwnCapital));
            game.MoveTo(game.PlaceOf(game.Neighbours(game.OwnCapital)[0]));
        }
        else if (when == "while paused")
        {
            game.Click("BATTLE_PAUSE");
        }
        else if (when == "while loading")
        {
            game.Page.Trigger(SystemEvent.ReplaceScene);
            game.RunUntil(() => !History.wait, "the new scene");
            Assert.False(game.Page.state["mapInfo"].Exists);
        }
        SelectMap("challenge/1");
        game.Common.ReadyJump();
        game.Page.Trigger(SystemEvent.ReplaceScene);
        game.WaitForScene("Single");
        game.Release();
        game.WaitForStart();

        Assert.True(Global.ViewShow);
        Assert.Empty(game.Commands);
        var free = game.Neighbours(game.OwnCapital).First(build => !IsOwn(build));
        game.Drag([game.OwnCapital, free]);
        game.PlayUntil(() => IsOwn(free), "the capture", seconds: 60);
    }

    [Theory]
    [InlineData(true, "ONLINE_PLAYER_LEFT")]
    [InlineData(false, "ONLINE_GAVE_UP")]
    public void APlayerWhoLeavesIsToldApartFromOneWhoSurrenders(bool leaves, string news)
    {
        using var game = InBattle("match/3/301");
        var rival = PlayerService.single.GetPlayerList()!.First(side => side.id != Global.playerId);
        var command = leaves ? PlayerAction.Leave(rival.id) : new PlayerAction(rival.id, GameAction.GiveUp, []);
        game.Match.GameModule.FrameModule.AddAction(command.ToObject());
        game.Play(1);
        game.ExpectToast(Local(news, rival.name));
    }

    [Fact]
    public void AStrangerOfTheSameNameWhoHasLeftDoesNotHideWhatAFriendDoes()
    {
        using var game = InBattle("match/3/301");
        var rivals = PlayerService.single.GetPlayerList()!.Where(side => side.id != Global.playerId).ToList();
        game.Page.Send(
            PlayerRoomComponent.Message.PlayerLeft,
            Json.Object().With("id", "eve").With("name", rivals[1].name).With("identity", rivals[0].id)
        );
        game.ExpectToast(Local("ONLINE_PLAYER_LEFT", rivals[1].name));
        game.Match.GameModule.FrameModule.AddAction(new PlayerAction(rivals[1].id, GameAction.GiveUp, []).ToObject());
        game.Play(1);
        game.ExpectToast(Local("ONLINE_GAVE_UP", rivals[1].name));
    }

    /// <summary>Whoever drops the connection all the time would keep his name on the battlefield.</summary>
    [Fact]
    public void AReturnIsNewsOnlyAfterSomeSecondsAndNotAgainAtOnce()
    {
        using var game = InBattle("match/3/301");
        (int Away, int Later, bool IsNews)[] returns = [(1, 1, false), (5, 10, true), (5, 20, false), (5, 1, true)];
        foreach (var (away, later, isNews) in returns)
        {
            TellLine(game, works: false);
            game.Run(away);
            Assert.Equal(away > 1, game.Texts.Exists(text => text.Contains("Cow")));
            TellLine(game, works: true);
            game.Run(0.5f);
            Assert.Equal(isNews, game.Toasts.Contains(Local("ONLINE_PLAYER_BACK", "Cow")));
            game.Run(later);
        }
    }

    [Fact]
    public void NobodyReadsOverTheReportWhoIsBackOrThatTheRoomIsGone()
    {
        using var game = InBattle("match/1/101");
        TellLine(game, works: false);
        game.Run(5);
        game.GiveUp();
        game.RunUntil(() => game.Toasts.Count == 0, "the end of earlier notices");
        TellLine(game, works: true);
        game.Page.Send(SystemMessage.RoomConnectFail, "room_not_found");
        game.Run(0.5f);
        Assert.Empty(game.Toasts);
    }

    private static void TellLine(GameDriver game, bool works) =>
        game.Page.Send(
            PlayerRoomComponent.Message.PlayerLine,
            Json.Object().With("id", "cow").With("name", "Cow").With("works", works)
        );

    [Theory]
    [InlineData("no definition")]
    [InlineData("no file")]
    [InlineData("no zip")]
    [InlineData("no elements")]
    public void AMapThatCannotBeReadSaysSoAndLeadsBack(string fault)
    {
        using var game = LoggedIn();
        SelectMap(fault == "no definition" ? "challenge/999" : "local/official/$1");
        var file = Global.LocalMapWithId(GameSingleManager.single.GetSelectLocalMap()?["id"].Text ?? "");
        if (fault == "no file")
            File.Delete(file);
        else if (fault == "no zip")
            File.WriteAllText(file, "no map");
        else if (fault == "no elements")
            Manager.SaveToZip(file, new SavedMap(SavedMap.Read(File.ReadAllBytes(file))) { ["info"] = [0xc1] });

        game.Common.ReadyJump();
        game.Page.Trigger(SystemEvent.JumpScene, "Single");
        game.Expect("地图载入失败");
        Errors.Expect("the match could not be loaded");
        game.Click("BTN_CONFIRM");
        game.WaitForScene("Login");
    }

    [Theory]
    [InlineData("match/4/402", false, false)]
    [InlineData("match/4/402", false, true)]
    // Only computers fight on there, so the report comes first.
    [InlineData("room/match/402", true, false)]
    [InlineData("room/match/402", true, true)]
    public void WhoLeavesHisPartnerAfterHisOwnDefeatHasPlayedTheMatchAndCanWatchItAgain(
        string map,
        bool hasReport,
        bool leavesByMenu
    )
    {
        using var game = InBattle(map);
        game.Click("BATTLE_PAUSE");
        game.Click("放弃确认标题");
        game.Click("BTN_CONFIRM");
        game.Expect("BATTLE_OUT");
        game.Play(2);
        game.Screenshot("beaten-" + map.Replace('/', '-'));
        game.Click("BATTLE_WATCH");
        game.Play(1);
        game.Screenshot("beaten-watching-" + map.Replace('/', '-'));
        game.Click("BATTLE_PAUSE");
        game.Expect("BTN_CONTINUE");
        Assert.False(game.Shows("放弃确认标题"), "a beaten player can surrender again");
        if (!leavesByMenu)
            game.Click("BTN_CONTINUE");
        game.Click("BATTLE_LEAVE");
        if (hasReport)
        {
            game.PlayUntil(() => game.IsOver, "the report");
            game.Click("BATTLE_LEAVE");
        }
        game.WaitForScene("Main");
        // The partner has not lost yet when the report comes, and teams share their result.
        var result = hasReport ? "finish" : "fail";
        Assert.Equal(result, Assert.Single(GameSingleManager.single.GetRecords())["result"].Text);
        Assert.Equal(hasReport ? 0 : 1, GameSingleManager.single.GetUserCustom("matchPlay"));
        Replays.Open(game, 0);
    }

    [Theory]
    [InlineData("challenge/1", "本地退出确认描述")]
    [InlineData("endless/1", "本地退出确认描述")]
    [InlineData("endless/2", "BATTLE_SCORE_IS_LOST")]
    public void LeavingSaysWhatItCosts(string map, string cost)
    {
        using var game = InBattle(map);
        game.Click("BATTLE_PAUSE");
        game.Click("BATTLE_LEAVE");
        game.Expect(cost);
        game.Screenshot($"leave-{map.Replace('/', '-')}");
    }

    [Fact]
    public void ClosingTheWindowPausesABattleAndAsksOnce()
    {
        using var game = InBattle("challenge/1");
        App.Close();
        game.Expect("BATTLE_QUIT_LOSES");
        Assert.Null(App.ExitCode);
        Assert.Equal(0, Stage.Clock.Scale);

        game.Click("BTN_CANCEL");
        game.Run(0.5f);
        Assert.False(App.MayClose!());
        Assert.True(App.MayClose());
    }

    [Fact]
    public void ThePauseMenuStaysWhenThePlayerClicksBesideIt()
    {
        using var game = InBattle("challenge/1");
        var capital = game.PlaceOf(game.OwnCapital);
        game.Press(Key.Escape);
        game.Expect("BATTLE_PAUSED");
        game.Click(capital);
        game.Drag(capital, capital + new Vector2(0, 100));
        game.Settle();
        game.Screenshot("pause");
        Assert.Equal(0, Stage.Clock.Scale);
        Assert.True(game.Shows("BATTLE_PAUSED"));
        game.Press(Key.Escape);
        game.ExpectGone("BATTLE_PAUSED");
        Assert.Equal(1, Stage.Clock.Scale);
    }

    [Fact]
    public void TheFirstClickAfterAPauseReachesTheMap()
    {
        using var game = InBattle("challenge/1");
        game.Press(Key.P);
        game.Expect("BATTLE_PAUSED");
        game.MoveTo(game.PlaceOf(game.OwnCapital));
        game.Press(Key.P);
        InputState.Press(MouseButton.Left);
        game.Frames(1);
        game.Release();
        game.Expect("HUD_BADGE");
    }

    /// <summary>The panel would lie behind the report's shade, and the report would be hidden.</summary>
    [Fact]
    public void WhoeverPressesPauseAsTheBattleEndsReadsTheReport()
    {
        using var game = InBattle("match/1/101");
        var pause = game.PlaceOf("BATTLE_PAUSE");
        game.Click("BATTLE_PAUSE");
        game.Click("放弃确认标题");
        game.Click(game.PlaceOf("BTN_CONFIRM"));
        game.Press(pause);
        game.PlayUntil(() => game.IsOver, "the end");
        game.Release();
        game.Settle();
        game.ExpectGone("BATTLE_PAUSED");
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
    }

    [Fact]
    public void ThePausedMapCanBeLookedAtAndTakesNoOrders()
    {
        using var game = InBattle("challenge/1");
        game.Press(Key.P);
        game.Click("BATTLE_LOOK");
        game.Screenshot("paused-map");
        Assert.False(game.Shows("HUD_TALENTS"));
        game.Click("HUD_OVERVIEW");
        Assert.True(game.View.IsTable);
        game.Click("HUD_OVERVIEW");
        var capital = game.PlaceOf(game.OwnCapital);
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]);
        game.Scroll(3);
        game.Settle();
        Assert.NotEqual(capital, game.PlaceOf(game.OwnCapital));

        game.Press(Key.Escape);
        game.Expect("BATTLE_RESTART");
        game.Click("BATTLE_LOOK");
        game.Press(Key.P);
        game.Run(0.5f);
        Assert.Equal(1, Stage.Clock.Scale);
        Assert.Empty(game.Commands);
    }

    [Fact]
    public void AMatchWhoseFramesStopIsCoveredAndThenGivenUp()
    {
        using var game = InBattle("challenge/1");
        var frames = game.Match.GameModule.FrameModule;
        game.Play(1);
        frames.EndFrame();
        game.Play(3);
        Assert.True(LoadingOverlay.IsShowing);
        game.Expect("WAITING");
        frames.ContinueFrame();
        game.Play(1);
        Assert.False(LoadingOverlay.IsShowing);

        frames.EndFrame();
        game.Play(62);
        game.Expect("网络中断");
        game.Click("BTN_CONFIRM");
        game.WaitForScene("Main");
    }

    [Theory]
    [InlineData(false, 118, "网络中断")]
    [InlineData(true, 2, "ONLINE_PUT_OUT")]
    public void ABattleThatItsHostNeverBeginsIsGivenUp(bool isSentAway, int seconds, string message)
    {
        using var game = LoggedIn();
        SelectMap("room/match/301");
        var room = GameSingleManager.single.GetRoomInfo();
        room["playerData"].Add(Json.Object().With("id", "host"));
        GameSingleManager.single.SelectRoomInfo(room);
        game.Common.ReadyJump();
        game.Page.Trigger(SystemEvent.JumpScene, "Single");
        game.RunUntil(() => game.Scene == "Single" && !History.wait, "the battle");
        if (!isSentAway)
            GlobalComponentManager.single.Find<PlayerRoomComponent>()!.ReturnTo(room);
        game.Play(seconds);
        Assert.False(game.Shows(message));
        game.Play(4);
        game.Expect(message);
        game.Click("BTN_CONFIRM");
        game.WaitForScene("Main");
    }

    /// <summary>The server may have closed it before the battle scene has opened, or say nothing more.</summary>
    [Theory]
    [InlineData(true, 1, "ONLINE_BROKEN_OFF")]
    [InlineData(false, 121, "网络中断")]
    public void ARankedMatchThatNeverBeginsIsGivenUp(bool isClosed, int seconds, string message)
    {
        using var game = LoggedIn();
        SelectMap("match/1/101");
        var match = GameSingleManager.single.BuildLocalMatchInfo(1).With("id", "1").With("playerCount", 2);
        match["mapInfo"]["map_no"] = "101";
        GameSingleManager.single.SaveMatchInfo(match);
        var rooms = ConnectManager.VorlanRoomService;
        rooms.SetMatchRoom("1", "player");
        if (isClosed)
        {
            var disband = new RoomMessage(null, false, "", (byte)ExitSubType.Disband);
            rooms.OnAcceptSync((byte)RoomType.Exit, [Wire.Encode(disband)]);
        }
        game.Common.ReadyJump();
        game.Page.Trigger(SystemEvent.JumpScene, "Single");
        game.RunUntil(() => game.Scene == "Single" && !History.wait, "the battle");
        game.Play(seconds);
        game.Expect(message);
        game.Click("BTN_CONFIRM");
        game.WaitForScene("Main");
    }

    [Theory]
    [InlineData("stage", GamePlayer.Status.Success, "BATTLE_LEAVE")]
    [InlineData("stage", GamePlayer.Status.Playing, "BTN_CONFIRM")]
    // Back into the room, and not into a battle that nobody else begins.
    [InlineData("battle", GamePlayer.Status.Success, "BATTLE_AGAIN")]
    public void ABattleThatEndsBeforeItBeginsCanBeLeft(string kind, GamePlayer.Status status, string wayOut)
    {
        using var game = LoggedIn();
        SelectMap("room/match/301");
        var room = GameSingleManager.single.GetRoomInfo();
        room["mapInfo"]["classes"] = kind;
        room["playerData"].Add(Json.Object().With("id", "host"));
        GameSingleManager.single.SelectRoomInfo(room);
        game.Common.ReadyJump();
        game.Page.Trigger(SystemEvent.JumpScene, "Single");
        game.RunUntil(() => game.Scene == "Single" && !History.wait, "the battle");
        GlobalComponentManager.single.Find<PlayerRoomComponent>()!.ReturnTo(room);
        ((PlayGameCore)game.Match).HandleEnd((int)status);
        game.Play(2);
        game.Expect(wayOut);
        Assert.Equal(kind == "battle", game.Shows("BATTLE_AGAIN"));
        game.Click(wayOut);
        game.WaitForScene("Main");
        // The result shows the map's picture, and there is no server.
        Errors.Allow("/thumb/");
    }

    [Fact]
    public void ABattleCanBeLeftWhileItCatchesUp()
    {
        using var game = InBattle("match/1/101");
        ((PlayGameCore)game.Match).HandleAllFrame(Enumerable.Repeat<object?>(Array.Empty<object?>(), 60_000).ToArray());
        game.Click("BATTLE_LEAVE");
        game.Expect("本地退出确认描述");
        game.Click("BTN_CONFIRM");
        game.WaitForScene("Main");
        Assert.False(ReplayLoadingOverlay.IsShowing);
    }

    [Fact]
    public void ACatchUpDoesNotTellOldNewsAgain()
    {
        using var game = InBattle("match/1/101");
        game.Play(91);
        game.Run(3);
        Assert.Equal(1, Stages());
        game.CatchUp();
        game.Run(3);
        Assert.Equal(1, Stages());

        static int Stages() =>
            DialogView
                .GetActiveRoot()!
                .FindAll<Engine.Documents.Element>(withClass: "battle-buff-icon")
                .Count(icon => icon.IsDisplayed);
    }

    [Fact]
    public void AfterCatchingUpTheBoardIsAsItWas()
    {
        using var game = InBattle("challenge/1");
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]);
        game.Play(30);
        game.Click("BATTLE_PAUSE");
        var before = Replays.Fingerprint(game);
        game.CatchUp();
        Assert.Equal(before, Replays.Fingerprint(game));
    }
}

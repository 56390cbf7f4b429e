namespace Hexmarch.Tests.Hud;

using System.Numerics;
using global::Game;
using global::Game.Elements;
using global::Game.Spaces;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.view;
using static global::Game.GameAction;
using MatchView = project.game.view.BattleView;

/// <summary>What a match adds to the HUD: the hand of cards, the bars and the banners.</summary>
public sealed class CardHandTests : HudTest
{
    /// <summary>A card that is played on an own building, and one that is played on any cell.</summary>
    private const int Cheer = 33;
    private const int Resonance = 32;

    public CardHandTests() => Open(Duel);

    private static Element Root => DialogView.GetActiveRoot()!;
    private static List<Element> Cards => [.. Root.Find(withClass: "cr-hand-area")!.Children];

    public static Vector2 PlaceOfCard(int slot)
    {
        var card = Cards[slot];
        var pixel = card.ToPanel(card.Size / 2) * card.Panel!.Scale;
        return new(pixel.X, card.Panel.Pixels.Y - pixel.Y);
    }

    [Fact]
    public void ACardIsPlayedOnlyWhenItIsPaidAndDroppedOnItsTarget()
    {
        Deal(Resonance, Cheer, Cheer, Cheer, Cheer);
        var order = Cards;
        SetGold(0);
        ExpectCommands((null, () => Play(1, Game.PlaceOf(Capital))));
        Game.ExpectToast("金币不足");

        SetGold(50);
        ExpectCommands(
            (null, () => Game.Click(PlaceOfCard(0))),
            (null, () => Play(0, Game.PlaceOf(Capital), () => Game.MoveTo(PlaceOfCard(3)))),
            (null, () => Play(1, Game.PlaceOf(Capital) + new Vector2(0, 200))),
            (UseCard, () => Play(1, Game.PlaceOf(Capital)))
        );
        Assert.Equal(Cheer, Game.Commands[^1].data![0]);
        Assert.Equal(order, Cards);
        Game.Expect(ItemName(Player.account.itemList[1]));
        ExpectCommands((MoreMove, () => Game.Drag([Capital, Game.Neighbours(Capital)[0]])));
    }

    [Fact]
    public void TheNextBattleOnAMapDealsOtherCardsAndItsReplayTheSame()
    {
        var hands = new List<string> { Hand() };
        for (var restart = 1; restart <= 2; restart++)
        {
            Click("BATTLE_PAUSE", "BATTLE_RESTART", "BTN_CONFIRM");
            Game.WaitForScene("Single");
            Game.WaitForStart();
            hands.Add(Hand());
        }
        Assert.NotEqual(1, hands.Distinct().Count());

        Game.GiveUp();
        Game.Click("BATTLE_REPLAY");
        Game.WaitForScene("Record");
        Game.RunUntil(() => Hand() == hands[^1], "the same hand");

        string Hand() => string.Join(' ', Game.Match.GameModule.GameLogicModule.GetPlayer(1)?.account.itemList ?? []);
    }

    [Fact]
    public void ALiftedCardTellsBeforeTheDropWhetherItWouldWork()
    {
        Deal(Cheer, Cheer, Cheer, Cheer, Cheer);
        SetGold(50);
        (BuildElement Target, string Sign, string Refusal)[] aims =
        [
            (Capital, "Camp", ""),
            (Game.Neighbours(Capital)[0], "House", "请拖到己方建筑上"),
        ];
        foreach (var (target, sign, refusal) in aims)
            Game.Drag(PlaceOfCard(1), Game.PlaceOf(target), beforeRelease: () => ExpectSign(sign, refusal));

        void ExpectSign(string sign, string refusal)
        {
            var label = Scenes.Find<OrderCount>()!;
            Assert.Equal((sign, Texts.Translate(refusal)), (label.text.Content, label.hurdles.Content));
            Game.Run(0.3f);
            // On its target the card is solid.
            Assert.Equal(refusal == "" ? 1 : 0.85f, Root.Find(withClass: "cr-card--dragging")!.Computed.Opacity);
        }
    }

    [Fact]
    public void TheSignOfALiftedCardStaysBesideThePointer()
    {
        Deal(Resonance, Resonance, Resonance, Resonance, Resonance);
        SetGold(50);
        Game.LookAt(Capital);
        var home = Game.PlaceOf(Capital);
        Game.Drag(PlaceOfCard(1), home, beforeRelease: MoveOn);

        void MoveOn()
        {
            var sign = Scenes.Find<OrderCount>()!.body;
            var before = sign.Position.X;
            Game.MoveTo(home + new Vector2(40, 0));
            Assert.Equal(before + 40, sign.Position.X, tolerance: 1);
        }
    }

    [Fact]
    public void ALiftedCardFollowsThePointerAlsoAfterASkillHasFoundItsTarget()
    {
        Deal(Cheer, Cheer, Cheer, Cheer, Cheer);
        SetGold(50);
        Game.Drag(Skill, Capital);
        var ground = Game.PlaceOf(Capital) + new Vector2(0, 200);
        Play(1, ground, ExpectCardThere);

        void ExpectCardThere()
        {
            var card = Root.Find(withClass: "cr-card--dragging")!;
            var pointer = card.Panel!.FromScreen(ground);
            Assert.True(card.WorldRect.Contains(pointer.X, pointer.Y), $"{card.WorldRect} is not at {pointer}");
        }
    }

    [Fact]
    public void TheRingOfACardTakesInTheBuildingsThatItReaches()
    {
        Deal(Resonance, Resonance, Resonance, Resonance, Resonance);
        SetGold(50);
        Game.LookAt(Capital);
        var home = Capital.GetPosition() with { Y = 0 };
        Game.Drag(PlaceOfCard(1), Game.PlaceOf(Capital), beforeRelease: AimAllAround);

        void AimAllAround()
        {
            var ring = Game.View.dragSelect;
            foreach (var cell in HexCube.DistanceRange(Capital.Offset, 3))
            {
                // A player does not aim at the middle of a cell.
                var place = HexCube.FromOffset(cell).ToPosition() + new Vector3(0.25f, 0, 0.25f);
                Game.MoveTo(MathTools.ToUIVector2(Game.View.Camera.ToScreen(place)));
                var refusal = Scenes.Find<OrderCount>()!.hurdles.Content;
                var apart = Vector3.Distance(home, ring.SceneObject.Position with { Y = 0 });
                var isInside = apart < ring.renderer.SceneObject.LocalScale.X / 2;
                Assert.True(isInside == (refusal == ""), $"{cell - Capital.Offset}: {apart}, {refusal}");
            }
        }
    }

    [Fact]
    public void TheOverviewShowsEveryBuildingAndPlaysCardsToo()
    {
        Deal(Cheer, Cheer, Cheer, Cheer, Cheer);
        SetGold(50);
        var before = Game.PlaceOf(Capital);
        Click("HUD_OVERVIEW");
        Game.Run(1.5f);
        foreach (var building in Game.Buildings)
        {
            var place = Game.PlaceOf(building);
            Assert.InRange(place.X, 230, 1240);
            Assert.InRange(place.Y, 180, 680);
        }
        ExpectCommands((UseCard, () => Play(1, Game.PlaceOf(Capital))));

        Click("HUD_OVERVIEW");
        Game.Run(1.5f);
        Assert.InRange(Vector2.Distance(before, Game.PlaceOf(Capital)), 0, 3);
    }

    [Fact]
    public void RestingOnACardOrHoldingItDescribesItUntilThePointerMovesAway()
    {
        Deal(Cheer, Cheer, Cheer, Cheer, Cheer);
        var description = Define.GetRefererData("tool", $"{Cheer}")["desc"].Text;
        var place = PlaceOfCard(2);
        Game.MoveTo(place);
        Game.Expect(description);
        Game.MoveTo(SystemInput.screenCenter);
        Assert.False(Game.Shows(description));

        Game.Press(place);
        Game.Run(0.2f);
        Assert.False(Game.Shows(description));
        Game.MoveTo(place + new Vector2(4, 0));
        Game.Run(0.2f);
        Assert.True(Game.Shows(description));
        Game.MoveTo(place + new Vector2(20, 0));
        Assert.False(Game.Shows(description));
        Game.Release();
    }

    [Fact]
    public void AnInterruptedDragPlaysNothingAndGivesTheMapBack()
    {
        Deal(Cheer, Cheer, Cheer, Cheer, Cheer);
        SetGold(50);
        var order = Cards;
        ExpectCommands(
            (null, () => Play(1, Game.PlaceOf(Capital), () => Root.CapturePointer(0))),
            (UseCard, () => Play(1, Game.PlaceOf(Capital), () => order[3].Send(new PointerDown { Pointer = 1 })))
        );
        Assert.Equal(order, Cards);

        ExpectCommands((null, () => Play(2, Game.PlaceOf(Capital), MatchView.Hide)));
        Assert.False(SystemInput.viewDragging);
    }

    [Fact]
    public void TheGameCanBeClosedWhileACardIsLifted()
    {
        Deal(Cheer, Cheer, Cheer, Cheer, Cheer);
        SetGold(50);
        Play(1, Game.PlaceOf(Capital), () => Game.Restart());
        Assert.False(SystemInput.viewDragging);
    }

    [Fact]
    public void StagesThatComeAtOnceAllFindASlot()
    {
        var icons = Root.FindAll<Element>(withClass: "battle-buff-icon");
        for (var stage = 1; stage <= 3; stage++)
            BuffBar.OnProductionAccel(stage);
        Assert.Equal([false, true, false], icons.Take(3).Select(icon => icon.IsDisplayed));
        Game.Run(3);
        Assert.Equal(3, icons.Count(icon => icon.IsDisplayed));

        for (var stage = 4; stage <= 12; stage++)
            BuffBar.OnProductionAccel(stage);
        Game.Run(3);
        Assert.All(icons, icon => Assert.True(icon.IsDisplayed));
    }

    [Fact]
    public void TheShareBarCrownsTheSideWithMostBuildings()
    {
        Game.Play(1.2f);
        var segments = Root.FindAll<Element>(withClass: "battle-progress-segment");
        var trophies = Root.FindAll<Element>(withClass: "battle-progress-trophy");
        Assert.Equal(segments[0].Width, segments[1].Width, tolerance: 1);
        Assert.DoesNotContain(trophies, trophy => trophy.IsDisplayed);

        Change(_ => Player.buildList.AddRange([.. Player.buildList]));
        Game.Play(2);
        var own = PlayerService.single.GetPlayerList()!.IndexOf(Player);
        Assert.Equal(2 * segments[1 - own].Width, segments[own].Width, tolerance: 2);
        Assert.Equal([trophies[own]], trophies.Where(trophy => trophy.IsDisplayed));
    }

    [Fact]
    public void TheCardLevelRisesEveryTwoMinutes()
    {
        (int Time, int Level, string Timer)[] cases =
        [
            (0, 1, "2:00"),
            (119_000, 1, "0:01"),
            (120_000, 2, "2:00"),
            (480_000, 5, "Max"),
            (900_000, 5, "Max"),
        ];
        var bar = new LevelBar();
        Change(_ =>
        {
            var now = Global.gameTime;
            foreach (var (time, level, timer) in cases)
            {
                Global.gameTime = time;
                bar.Refresh();
                Assert.NotNull(bar.CurrentWrap.Find(withClass: $"cr-level-icon--{level}"));
                Assert.Equal(timer, bar.CurrentWrap.Find<GameLabel>(withClass: "cr-level-current-timer")!.text);
            }
            Global.gameTime = now;
        });
    }

    [Fact]
    public void NewsWaitsForTheToastAndForTheNewsBeforeIt()
    {
        Toast.Info("Now");
        TagBanner.Show("FIRST_KILL", "<b>Ann</b>", Colour.Black);
        KillBanner.Show("Bob", Colour.Black, "Carl", Colour.Black);
        string[] lines = ["Now", "<b>Ann</b>", "Bob"];
        var seen = new List<string>();
        for (var look = 0; look < 60 && Root.FindAll<HudBanner>().Count > 0; look++)
        {
            Game.Run(0.2f);
            seen.AddRange(Game.Texts.Intersect(lines));
        }
        Assert.Equal(lines, seen.Distinct());
        Assert.Equal(lines, seen.Where((line, index) => index == 0 || line != seen[index - 1]));
    }

    [Fact]
    public void ShownNewsMakesRoomForAToast()
    {
        KillBanner.Show("General Ironwall", new(1, 0, 0), "Captain Gale", new(0, 0, 1));
        Game.Run(0.5f);
        Game.Screenshot("hud-kill-banner");
        Toast.Info("Now");
        Game.Run(0.5f);
        var banner = Root.Find(withClass: "kill-banner-content")!.WorldRect;
        var toast = Root.Find(withClass: "toast")!.WorldRect;
        Assert.True(toast.Bottom <= banner.Top, $"{toast} lies on {banner}");
    }

    [Fact]
    public void NewsThatHasWaitedForTooLongIsDropped()
    {
        GuideView.Tip(MatchView.Instance!.GetLevelBar()!.CurrentWrap, "A note that stays", null);
        TagBanner.Show("FIRST_KILL", "Ann", Colour.Black);
        Game.Run(9);
        GuideView.Hide();
        Game.Run(0.5f);
        Assert.DoesNotContain("Ann", Game.Texts);
        Assert.Empty(Root.FindAll<HudBanner>());
    }

    [Fact]
    public void TheLogKeepsItsLastLinesAndPutsLoggingBack()
    {
        LogTools.debug = false;
        using var log = PlatformLog.Capture();
        var sink = PlatformLog.Sink;
        LogView.Toggle();
        Assert.True(LogTools.debug);
        Parallel.For(0, 600, line => PlatformLog.Info($"line {line}"));
        PlatformLog.Warning("<b>the last</b>");
        Game.Frames(4);
        var lines = Root.FindAll<Label>(withClass: "log-view-item");
        Assert.Equal(500, lines.Count);
        Assert.Equal("the last", lines.Single(line => line.HasClass("log-view-item--warn")).Text);
        Game.Screenshot("hud-log");

        Click("X");
        Assert.False(LogTools.debug);
        Assert.Equal(sink, PlatformLog.Sink);
    }

    private void Play(int slot, Vector2 target, Action? beforeRelease = null) =>
        Game.Drag(PlaceOfCard(slot), target, beforeRelease: beforeRelease);
}

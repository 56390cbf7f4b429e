namespace Hexmarch.Tests;

using global::Game;
using global::Game.Defines;
using global::Game.Managers;
using global::Game.Scripts.Helper;
using global::Game.Scripts.Panel;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using static GameDriver;

/// <summary>The hints of a lesson find the way again, whatever the player has done instead of following them.</summary>
public class LessonTests
{
    private static GameSingleManager Profile => GameSingleManager.single;

    [Theory]
    [InlineData(1, "HINT_ROUTE_OFF", "HUD_PATH", "HUD_DEPLOY")]
    [InlineData(5, "HINT_CHEAP_BADGES", "capital", "HUD_BADGE", "HUD_BADGE_LEVEL_3")]
    [InlineData(8, "HINT_CHOOSE_NUMBER", "HUD_DEPLOY", "HUD_TIMER", "75%")]
    [InlineData(10, "HINT_OVERVIEW_OFF", "HUD_OVERVIEW")]
    public void HintsLeadBackFromWrongClicks(int lesson, string wayBack, params string[] clicks)
    {
        // A lesson also shows the buttons that the player has hidden.
        using var game = InBattle($"single/{lesson}", prepare: () => HideSettings("deployShow", "handleShow"));
        game.Run(2);
        foreach (var click in clicks)
        {
            if (click == "capital")
                game.Click(game.OwnCapital);
            else
                game.Click(click);
        }
        var newcomer = new Newcomer(game);
        newcomer.FinishLesson();
        Assert.Equal(Local(wayBack), newcomer.Read[0]);
        Assert.False(
            CacheTools.GetVal("HANDLE-USER-CONTINUOUS", false, player: false),
            "Route stays on for the next battle."
        );
        Assert.Equal("", CacheTools.GetVal("HANDLE-USER-DEPLOY-HANDLE", "", player: false));
    }

    private static void HideSettings(params string[] keys) =>
        Array.ForEach(keys, key => CacheTools.SetVal($"GAME-SETTING:{key}", false, player: false));

    [Fact]
    public void TheFirstLessonWaitsForASlowNewcomer()
    {
        using var game = InBattle("single/1");
        var troops = game.EnemyCapital.State.Health;
        game.Play(600);
        Assert.InRange(game.EnemyCapital.State.Health, 0, troops);
        Assert.Single(game.Buildings, build => build.State.Account == game.EnemyCapital.State.Account);
        new Newcomer(game).FinishLesson();
    }

    [Fact]
    public void HintsCanBeHiddenAndBroughtBackAndFindTheirBuildingsAgain()
    {
        using var game = InBattle("single/1");
        game.Run(2);
        game.Click("GUIDE_HIDE_HINTS");
        Assert.Equal("", Newcomer.Bubble);
        game.Click("Capture every building");
        Assert.Equal(Local("GUIDE_UI_TOUCH"), Newcomer.Bubble);

        game.View.FreeCamera.SetProcess(game.View.FreeCamera.min);
        game.View.FreeCamera.SetPosition(game.EnemyCapital.GetPosition() * 1.5f);
        game.Expect("GUIDE_SHOW_ME");
        game.Screenshot("guide-show-me");
        new Newcomer(game).FollowUntil(() => game.Shows("1/2"), "the first march");
    }

    private static void ForgetGuides() => CacheTools.SetObjVal("single-guideFinish", Json.Object(), player: true);

    /// <summary>A player who has seen no hint of a battle yet.</summary>
    internal static void ComeFromTheLessons()
    {
        ForgetGuides();
        Profile.FinishGuide(1);
    }

    [Fact]
    public void WhoBeginsWithABattleIsShownHowToAttack()
    {
        using var game = InBattle("challenge/1", prepare: ForgetGuides);
        game.Run(2);
        game.Screenshot("first-battle-untaught");
        Assert.NotEqual("", Newcomer.Bubble);
        game.Click("HUD_TALENTS");
        game.Click("HUD_ALL_TALENTS");
        game.Run(0.5f);
        Assert.Equal("", Newcomer.Bubble);
        game.Press(Key.Escape);
        game.Run(0.5f);
        var newcomer = new Newcomer(game);
        newcomer.FollowUntil(() => Newcomer.Bubble == Local("HINT_HERO_TAB"), "the next hint", seconds: 120);
        Assert.Equal([Local("HINT_ATTACK"), Local("HINT_MARCHING")], newcomer.Read.Take(2));
    }

    [Fact]
    public void ABeginnerIsSentAgainstNoPartnerAndNotDuringASiege()
    {
        using var game = InBattle(
            "room/match/402",
            prepare: () =>
            {
                ForgetGuides();
                project.game.view.FirstMatch.Keys.ToList().ForEach(Profile.SetGuideDone);
            }
        );
        var rules = game.Match.GameModule.GameLogicModule;
        var player = PlayerService.single.GetCurrentPlayer()!;
        var others = rules.PlayerList.Where(side => side.isPlayer && side != player).ToLookup(player.IsPartner);
        var capital = rules.FindBuild(game.OwnCapital.Offset)!;
        var neighbours = game.Buildings.Where(build => capital.Builds.Contains(build.Data)).ToList();
        neighbours.ForEach(build => game.HandOver(build, others[true].First()));
        game.SetTroops(game.OwnCapital, 50);
        game.Play(2);
        Assert.NotEqual(Local("HINT_ATTACK"), Newcomer.Bubble);

        var enemy = others[false].First();
        game.HandOver(neighbours[0], enemy);
        game.Play(1);
        game.Screenshot("first-battle-team");
        Assert.Equal(Local("HINT_ATTACK"), Newcomer.Bubble);

        game.Match.GameModule.FrameModule.WithoutFrames(() =>
            rules.GoToMove(enemy.account, rules.FindBuild(neighbours[0].Offset)!, capital, 10, null)
        );
        game.Play(1);
        Assert.NotEqual(Local("HINT_ATTACK"), Newcomer.Bubble);
    }

    /// <summary>They stand to the left of the button that it points at.</summary>
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheHintAtANewTalentDoesNotCoverTheUpgrades(string language)
    {
        using var game = InBattle("match/1/101", language, prepare: ComeFromTheLessons);
        game.Run(2);
        game.Match.GameModule.FrameModule.WithoutFrames(() =>
        {
            var own = PlayerService.single.GetCurrentPlayer()!;
            while (own.level == 0)
                game.Match.GameModule.GameLogicModule.AddExp(own.id, 1, default);
        });
        game.RunUntil(() => Newcomer.Bubble == Local("HINT_TALENT_BUTTON"), "the hint");
        game.Run(1);
        game.Screenshot("first-battle-talent");
        var tip = Scenes.FindAll<GuideSpotlight>().Find(spotlight => spotlight.IsShown)!;
        Assert.InRange(tip.bubble.Rect.WorldPoint(default).X, tip.frame.Rect.WorldPoint(default).X - 1, float.MaxValue);
    }

    [Fact]
    public void AHintStandsClearOfTheHandOfCards()
    {
        using var game = InBattle("room/match/402", prepare: TakeTheSecondSeatWithCards);
        game.Run(1);
        game.View.FreeCamera.SetPosition(game.OwnCapital.GetPosition() + new System.Numerics.Vector3(-8, 0, 10));
        game.Run(1);
        Assert.NotEqual("", Newcomer.Bubble);
        game.Screenshot("first-battle-cards");

        static void TakeTheSecondSeatWithCards()
        {
            ForgetGuides();
            var room = Profile.GetRoomInfo();
            var rules = room["mapInfo"]["data"];
            rules["mapConfig"] = Json.Object().With("itemCardMode", true);
            Global.FillPlayerSlot(rules["playerList"], 1, Profile.BuildPlayerData());
            room["roomData"] = rules.Copy();
            room["playerData"] = Json.List([rules["playerList"][1]]);
            Profile.SelectRoomInfo(room);
        }
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheFirstBattlePointsAtTheHeroUntilHeMarches(string language)
    {
        using var game = InBattle("challenge/1", language, prepare: ComeFromTheLessons);
        game.Run(2);
        Assert.Equal(Local("HINT_HERO_TAB"), Newcomer.Bubble);
        game.Screenshot("first-battle-hero");
        var newcomer = new Newcomer(game);
        newcomer.FollowUntil(
            () => game.Page.state["handle"]["unitList"][0]["status"].Text == "Moving",
            "the hero's march"
        );
        Assert.Equal([Local("HINT_HERO_TAB"), Local("HINT_HERO_RECRUIT"), Local("HINT_HERO_SEND")], newcomer.Read);

        game.Run(1);
        Assert.Equal("", Newcomer.Bubble);
        Assert.False(Newcomer.IsHandShown, "the hand points at nothing");

        game.Click("撤退");
        game.RunUntil(() => game.Page.state["handle"]["unitList"][0]["status"].Text == "Free", "his return");
        game.Run(1);
        Assert.NotEqual(Local("HINT_HERO_SEND"), Newcomer.Bubble);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AStandingOrderEndsItsLessonWhenTheTroopsArrive(string language)
    {
        using var game = InBattle(
            "single/4",
            language,
            prepare: () => Enumerable.Range(1, 3).ToList().ForEach(Profile.FinishGuide)
        );
        game.Run(2);
        var newcomer = new Newcomer(game);
        newcomer.FollowUntil(() => game.Page.state["marching"].Flag, "the order");
        Assert.False(game.Page.state["finish"].Flag);
        newcomer.FinishLesson();
        game.Expect("GUIDE_LEARNT_4");
        game.Screenshot("lesson-done");
        var end = global::Game.Global.gameTime;
        game.Run(1);
        Assert.Equal(end, global::Game.Global.gameTime);
        game.Click("BATTLE_NEXT_LESSON");
        game.WaitForScene("Single");
        Assert.Equal(5, Profile.GetSelectSingleMapId());
    }

    /// <summary>Keep 0 leaves no garrison, and an order that is taken back has taught nothing.</summary>
    [Fact]
    public void OnlyTheOrderThatALessonTeachesEndsIt()
    {
        using var game = InBattle(
            "single/7",
            prepare: () => Enumerable.Range(1, 6).ToList().ForEach(Profile.FinishGuide)
        );
        game.Run(2);
        var order = new[] { game.OwnCapital, game.Neighbours(game.OwnCapital)[0] };
        game.Click("HUD_DEPLOY");
        game.Drag(order);
        game.Play(2);
        Assert.Equal([false, false], Done());

        game.Click("50");
        game.Play(1);
        Assert.Equal([true, false], Done());
        game.Drag(order);
        game.PlayUntil(() => game.Page.state["marching"].Flag, "the order");
        Assert.Equal([true, true], Done());

        game.Click(game.OwnCapital);
        game.Click("HUD_CANCEL_ORDER");
        game.Play(1);
        Assert.Equal([true, false], Done());
        Assert.False(game.Page.state["marching"].Flag);
        game.Drag(order);
        game.GiveUp();
        game.Expect("失败");
        game.Run(3);
        Assert.DoesNotContain(7, Profile.GetFinishedGuides());

        IEnumerable<bool> Done() => game.Page.state["mapInfo"]["steps"].Select(step => step["finish"].Flag);
    }

    [Theory]
    [InlineData(7, "HUD_PATH")]
    [InlineData(10, "HUD_DEPLOY")]
    public void ADrawnWayIsNoOrderAndAnOrderIsNoDrawnWay(int lesson, string other)
    {
        using var game = InBattle($"single/{lesson}");
        game.Run(2);
        game.Click(other);
        var next = game.Neighbours(game.OwnCapital)[0];
        var beyond = game.Neighbours(next).First(build => build != game.OwnCapital);
        game.Drag([game.OwnCapital, next, beyond]);
        game.Play(20);
        Assert.NotEmpty(game.Commands);
        Assert.DoesNotContain(true, game.Page.state["mapInfo"]["steps"].Select(step => step["finish"].Flag));
        Assert.False(game.Page.state["finish"].Flag);
    }

    /// <summary>The troops that the order sends may take the last building, and end the battle, before the lesson sees them arrive.</summary>
    [Fact]
    public void WhoWinsTheMapByTheOrderHasDoneTheTask()
    {
        using var game = InBattle("single/4", prepare: () => Profile.FinishGuide(1));
        game.Run(2);
        new Newcomer(game).FollowUntil(() => game.Page.state["marching"].Flag, "the order");
        var own = PlayerService.single.GetCurrentPlayer()!;
        game.Buildings.FindAll(build => !IsOwn(build)).ForEach(build => game.HandOver(build, own));
        game.Expect("BATTLE_LESSON_DONE");
        Assert.Contains(4, Profile.GetFinishedGuides());
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WhoWinsTheMapHasFinishedTheLesson(string language)
    {
        using var game = InBattle(
            "single/4",
            language,
            prepare: () => Enumerable.Range(1, 3).ToList().ForEach(Profile.FinishGuide)
        );
        game.Conquer();
        game.Expect("BATTLE_LESSON_DONE");
        game.Screenshot("lesson-won");
        Assert.Contains(4, Profile.GetFinishedGuides());
        game.Click("BATTLE_NEXT_LESSON");
        game.WaitForScene("Single");
        Assert.Equal(5, Profile.GetSelectSingleMapId());
    }

    /// <summary>It does not matter which one was played last.</summary>
    [Fact]
    public void TheFirstLessonThatIsNotFinishedComesNext()
    {
        using var game = InBattle(
            "single/5",
            prepare: () => Enumerable.Range(1, 3).ToList().ForEach(Profile.FinishGuide)
        );
        game.GiveUp();
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        game.Settle();
        game.Click("GUIDE_PLAY_NEXT");
        game.Click("GUIDE_START_LESSON");
        game.WaitForScene("Single");
        game.WaitForStart();
        Assert.Equal(4, Profile.GetSelectSingleMapId());

        new Newcomer(game).FinishLesson();
        game.Screenshot("lesson-next");
        var marked = Assert.Single(GuidePanel.Instance.FindAll<Element>(withClass: "guide-item--next"));
        Assert.Contains(marked.FindAll<GameLabel>(), label => label.text == "Badges");
        game.Click("BATTLE_NEXT_LESSON");
        game.WaitForScene("Single");
        Assert.Equal(5, Profile.GetSelectSingleMapId());
    }

    /// <summary>Overview opens with what was chosen last, and in groups a drag sends nobody.</summary>
    [Fact]
    public void InTheOverviewAHintLeadsFromGroupsToDirectOrders()
    {
        using var game = InBattle("single/1");
        game.Run(2);
        game.Click("HUD_OVERVIEW");
        game.Click("HUD_GROUPS");
        game.Run(1);
        game.Screenshot("lesson-groups");
        var newcomer = new Newcomer(game);
        newcomer.FollowUntil(() => game.Shows("1/2"), "the first march");
        Assert.Equal(Local("HUD_DIRECT_HINT"), newcomer.Read[0]);
    }

    [Fact]
    public void TheLessonOfSkillsEndsWhenTheNumberHasClimbed()
    {
        using var game = InBattle("single/2", prepare: () => Profile.FinishGuide(1));
        game.Run(2);
        new Newcomer(game).FollowUntil(() => game.Page.state["finish"].Flag, "the skill");
        var troops = game.OwnCapital.State.Health;
        game.PlayUntil(() => game.Shows("BATTLE_LESSON_DONE"), "the lesson's result");
        Assert.InRange(game.OwnCapital.State.Health, troops + 5, int.MaxValue);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WhatAnUpgradeBringsIsNotCoveredByTheNextHint(string language)
    {
        using var game = InBattle("single/3", language, prepare: () => Profile.FinishGuide(1));
        game.Run(2);
        new Newcomer(game).FollowUntil(() => game.Shows("1/2"), "the first upgrade");
        game.RunUntil(() => Figures() is not null, "the figures");
        game.Run(0.5f);
        game.Screenshot("lesson-upgrade-figures");
        var bubble = Scenes.FindAll<GuideSpotlight>().Find(spotlight => spotlight.IsShown)!.bubble;
        Assert.Equal(Local("HINT_UPGRADED"), Newcomer.Bubble);
        Assert.False(PlateBounds.Of(bubble.Rect).Overlaps(PlateBounds.Of(Figures()!.Rect)));

        PlateLabel? Figures() =>
            game.OwnBuildings.Select(build => build.Panel?.valueList).FirstOrDefault(line => line is { IsShown: true });
    }

    [Fact]
    public void ALessonThatIsGivenUpIsLostAndLeadsBackToTheList()
    {
        using var game = InBattle("single/2", prepare: () => Profile.FinishGuide(1));
        game.GiveUp();
        game.Expect("失败");
        Assert.Equal("", Newcomer.Bubble);
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        game.Expect(Local("GUIDE_PROGRESS", 1, 10));
    }

    [Fact]
    public void ThePanelAfterALessonOpensOnlyLessonsThatAreUnlocked()
    {
        using var game = InBattle("single/4", prepare: () => Profile.FinishGuide(1));
        new Newcomer(game).FinishLesson();
        game.Click("Upgrades");
        Assert.Equal(4, Profile.GetSelectSingleMapId());
        game.Click("Badges");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.Expect("GUIDE_UI_INSTALL");
    }

    [LongFact]
    public void EveryCommanderCanFinishTheLessonOfSkills()
    {
        using var game = LoggedIn();
        for (var commander = 0; commander < GameCoreManager.single.GetCharacterList().Count; commander++)
        {
            if (!GameCoreManager.single.GetCharacterList()[commander].Show)
                continue;
            Profile.SetUserAttr(ProfileAttr.Gold, 99999);
            Profile.BuyCharacter(commander);
            Profile.SelectCharacter(commander);
            SelectMap("single/2");
            game.JumpTo("Single");
            game.WaitForStart();
            new Newcomer(game).FinishLesson();
            game.JumpTo("Main");
        }
    }

    /// <summary>Resonance helps own buildings, while the three other items of the lesson's shop harm or help a single one.</summary>
    [Fact]
    public void AnItemForOwnBuildingsIsAimedAtOne()
    {
        using var game = InBattle("single/6");
        var newcomer = new Newcomer(game);
        newcomer.FollowUntil(() => game.Page.state["mapInfo"]["steps"][0]["finish"].Flag, "an item");
        const int Resonance = 32;
        PlayerService.single.GetCurrentPlayer()!.ChangeItem(0, Resonance);
        newcomer.FinishLesson();
    }
}

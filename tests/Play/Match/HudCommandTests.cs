namespace Hexmarch.Tests.Hud;

using System.Numerics;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Elements;
using global::Game.Managers;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;
using project.game.component;
using static global::Game.GameAction;

/// <summary>Gestures on the HUD against the commands that the match plays. Plain drags are in Match/GestureTests.</summary>
public sealed class HudCommandTests : HudTest
{
    private object?[] LastArguments => Game.Commands[^1].data!;

    [Fact]
    public void TheOrderBarShapesEveryDrag()
    {
        Open(Borders);
        var (capital, house) = (Capital, House);
        ExpectCommands((MoreMove, () => March("25%")));
        Assert.Equal(0.25f, LastArguments[2]);
        Click("HUD_DEPLOY", "HUD_TIMER");
        Game.Click("75%", 0);
        ExpectCommands((AutoMoreMove, () => March()));
        Assert.Equal(["timer", 75], LastArguments[2..]);
        ExpectCommands(
            (AutoMoreMoveByPath, () => March("HUD_PATH")),
            (AutoMoveByPath, () => March("HUD_GATHER")),
            (AutoMove, () => March("HUD_PATH", "HUD_NUMBER", "HUD_FULL"))
        );
        Assert.Equal(["number", 1000], LastArguments[2..]);
        ExpectCommands((SetAuto, () => InMenu(capital, "HUD_DEPLOY", "HUD_RETAIN", "20")));
        Assert.Equal(["retain", 20], LastArguments[1..]);
        ExpectCommands(
            (null, () => Hold(capital, seconds: 0.4f)),
            (CancelAuto, () => Hold(capital, seconds: 0.9f)),
            (AutoMove, () => March("HUD_DEPLOY")),
            (CancelAuto, () => InMenu(capital, "HUD_DEPLOY", "HUD_CANCEL_ORDER")),
            (null, () => Game.Drag([capital, house], () => Game.MoveTo(Game.PlaceOf("HUD_DROP_TO_CANCEL")))),
            (GameAction.Move, () => Game.Drag([capital, house], () => Game.Run(1))),
            (null, () => Game.Common.SetSetting("deployHandle", "tap")),
            (GameAction.Move, () => Game.Drag([capital, house], () => Game.Run(0.4f))),
            (AutoMove, () => Game.Drag([capital, house], () => Game.Run(1))),
            (GameAction.Move, () => March())
        );

        Game.JumpTo("Main");
        Game.JumpTo("Single");
        Assert.Equal(0.25f, State["ratioValue"].Float);
        Assert.Equal("number", State["deployHandleModel"].Text);
        Assert.False(State["handleModelMultiple"].Flag);

        void March(params string[] choices)
        {
            Click(choices);
            Game.Drag([capital, house]);
        }
    }

    [Theory]
    [InlineData("house", 40, "HUD_RETAIN", "0", "HUD_ORDER_ALL", true)]
    [InlineData("house", 40, "HUD_RETAIN", "50", "HUD_ORDER_TOO_SMALL", false)]
    [InlineData("base", 50, "HUD_RETAIN", "50", "HUD_ORDER_TOO_SMALL", false)]
    [InlineData("house", 40, "HUD_NUMBER", "50", "HUD_ORDER_TOO_SMALL", false)]
    [InlineData("house", 40, "HUD_NUMBER", "HUD_FULL", "HUD_ORDER_FULL", true)]
    public void AStandingOrderDoesWhatTheHudSays(
        string kind,
        int room,
        string mode,
        string value,
        string said,
        bool marches
    )
    {
        Open(Borders);
        Become(Capital, kind, troops: room);
        Click("HUD_DEPLOY", mode, value);
        Assert.Equal(!marches, Game.Shows(GameDriver.Local("HUD_ORDER_IDLE", room)));
        Game.Drag([Capital, FreeHouse], beforeRelease: () => Game.Expect(GameDriver.Local(said, room)));
        Game.Play(2);
        Assert.Equal(marches, BigGameService.single.Units.Any(unit => unit.State.IsSelf));

        InMenu(Capital);
        Assert.Equal(!marches, Game.Shows(GameDriver.Local("HUD_ORDER_TOO_SMALL", room)));
        Become(House, "castle", troops: 1);
        Assert.False(State["orderIdle"].Flag);
    }

    [Fact]
    public void ADragBeginsRightAboveTheOrderBar()
    {
        Open(Borders);
        Click("HUD_DEPLOY");
        var (house, inView) = (House, Capital.GetPosition());
        var noteAboveTheBar = Game.PlaceOf("HUD_RETAIN").Y + 30;
        Game.RunUntil(
            () =>
            {
                inView.Z += 0.05f;
                Game.View.FreeCamera.SetPosition(inView);
                return Game.PlaceOf(Capital).Y < noteAboveTheBar;
            },
            "the capital at the order bar"
        );
        ExpectCommands((AutoMoreMove, () => Game.Drag(Game.PlaceOf(Capital), Game.PlaceOf(house))));
    }

    [Fact]
    public void ABuildingThatChangesHandsMovesNoRowUnderThePointer()
    {
        Open("challenge/4");
        var village = Game.Buildings.First(build => Game.OwnBuildings.All(own => own != build));
        var house = Game.OwnBuildings.First(build => build != Capital);
        var rebels = PlayerService
            .single.GetPlayerList()!
            .First(side => side.id != Player.id && side.buildList.Count > 0);
        var before = Game.PlaceOf("Fort");
        Game.MoveTo(before);
        Game.HandOver(house, rebels);
        Game.HandOver(village, Player);
        Game.Play(0.6f);
        Game.Screenshot("hud-lost-building");
        Assert.Equal(before, Game.PlaceOf("Fort"));
        Game.MoveTo(Game.PlaceOf("HUD_OVERVIEW"));
        Game.Run(0.5f);
        Assert.Equal(Game.OwnBuildings.Count(), State["buildList"].Count(row => row["listed"].Flag));
    }

    [Fact]
    public void CapturedBuildingsMoveNoRowOfTheList()
    {
        Open("challenge/4");
        Game.MoveTo(Game.PlaceOf("HUD_OVERVIEW"));
        var before = Game.PlaceOf("Fort");
        foreach (var build in Game.Buildings.Except([.. Game.OwnBuildings, Game.EnemyCapital]).Take(5).ToList())
        {
            Game.HandOver(build, Player);
            Game.Run(0.3f);
            Assert.Equal(before, Game.PlaceOf("Fort"));
        }
        Game.Screenshot("hud-captured-buildings");
    }

    [Fact]
    public void ARowOfTheListOpensItsBuildingAndMovesTheCameraOnlyIfItMust()
    {
        Open("challenge/3");
        Assert.All(Game.Buildings, build => Assert.True(Game.View.IsClearOfHud(build.GetPosition())));
        var camera = Game.View.FreeCamera;
        var opening = camera.GetPoint();
        Click("Camp");
        Assert.Equal(MathTools.ToString(Capital.Offset), State["menuBuild"]["id"].Text);
        Assert.Equal(opening, camera.GetPoint());

        Game.Press(Key.Escape);
        camera.SetPosition(Game.EnemyCapital.GetPosition());
        camera.SetProcess(1);
        Assert.False(Game.View.IsClearOfHud(Capital.GetPosition()));
        Click("Camp");
        Game.Run(1);
        Assert.True(Game.View.IsClearOfHud(Capital.GetPosition()));
    }

    [Fact]
    public void ABeatenCapitalRaisesAnAlarmUntilSomebodyIsSentThere()
    {
        Open(Borders);
        Set(Capital, troops: 0, isBeaten: false);
        Assert.False(Game.Shows("HUD_CAPITAL_BEATEN"));
        Set(Capital, troops: 0, isBeaten: true);
        Game.Play(10);
        Game.Expect("HUD_CAPITAL_BEATEN");
        Game.Screenshot("hud-capital-beaten");
        Game.Click("HUD_OVERVIEW");
        Game.Screenshot("hud-capital-beaten-overview");
        Assert.True(Capital.Panel!.RepairImage.IsShown);
        Game.Click("HUD_OVERVIEW");
        Set(House, troops: 30, isBeaten: false);
        Game.Drag([House, Capital]);
        Game.PlayUntil(() => !Game.Shows("HUD_CAPITAL_BEATEN"), "the new garrison", seconds: 60);

        void Set(BuildElement build, int troops, bool isBeaten) =>
            Change(rules =>
            {
                var data = rules.FindBuild(build.Offset)!;
                data.BattleProp.Health = troops;
                if (isBeaten)
                    rules.DamageBuild(null!, data);
                rules.UpdateBuild(data, null);
            });
    }

    [Fact]
    public void ABuildingInUproarSaysWhatThatMeans()
    {
        const int Whisper = 39;
        Open(Borders);
        var rival = Game.EnemyCapital.State.IdentityNumber;
        Change(rules => rules.ExecuteDirect(rival, Whisper, DefineType.BuildByte, House.State.Id));
        Game.Play(2);
        InMenu(House);
        Game.Screenshot("hud-uproar");
        Game.Expect("In uproar. It has no defence and can't produce or shoot.");
    }

    [Fact]
    public void ADamagedBuildingSaysHowItIsRepaired()
    {
        Open(Borders);
        Change(rules =>
        {
            var house = rules.FindBuild(House.Offset)!;
            house.BattleProp.Health = 0;
            rules.DamageBuild(null!, house);
        });
        Assert.Equal("house", BeatenInTheList());
        InMenu(House);
        Game.Expect("HUD_DAMAGED");
        Game.Screenshot("hud-damaged");

        Game.Drag([Capital, House]);
        Game.PlayUntil(() => House.State.Status == GameBuildStatus.Open, "the repair");
        InMenu(House);
        Assert.True(State["selfMenuShow"].Flag);
        Assert.False(Game.Shows("HUD_DAMAGED"));
        Assert.Equal("", BeatenInTheList());

        string BeatenInTheList() =>
            string.Join(' ', State["buildList"].Where(row => row["beaten"].Flag).Select(row => row["key"].Text));
    }

    [Fact]
    public void ExperienceRisesFromTheLevelBarAsOneSum()
    {
        Open(Borders);
        Change(rules =>
        {
            rules.AddExp(Player.id, 3, default);
            rules.AddExp(Player.id, 4, default);
        });
        Game.Expect("+7");
        Game.Run(0.3f);
        Game.Screenshot("hud-experience");
        Assert.InRange(
            Vector2.Distance(
                Game.PlaceOf("HUD_LEVEL_TIP"),
                Scenes.Find<GainHelper>()!.SceneObject.Position.AsVector2()
            ),
            0,
            80
        );
        Game.ExpectGone("+7");
    }

    [Fact]
    public void APartnerIsSupportedFromHisMenuAndHisGuestsMarchOn()
    {
        Open(Teams);
        var partner = Game.Neighbours(Capital).First(build => build.State.Relation == Relation.Partner);
        InMenu(partner);
        Game.Expect("友军");
        Assert.False(Game.Shows("HUD_ALL_ATTACK"));
        ExpectCommands((AllMove, () => Click("HUD_ALL_HELP")));
        Game.PlayUntil(() => partner.State.LocalGuestTroops > 0, "the guests", seconds: 60);
        ExpectCommands((MoreMove, () => Game.Drag([partner, Capital])));
        Assert.Contains(BigGameService.single.Units, unit => unit.State.IsSelf);
    }

    [Theory]
    [InlineData("challenge/8", "shipyard", "HUD_AERIAL", "Shipyard")]
    [InlineData("match/1/103", "hangar", "HUD_BLOCKADE", "Airship Works")]
    public void WarshipsAndAirshipsAreSentFromTheTargetsMenu(string map, string kind, string entry, string name)
    {
        Open(map);
        var workshops = Game.Buildings.FindAll(build => build.State.Key == kind);
        var (own, target) = (workshops[0], workshops[^1]);
        Game.HandOver(own, Player);
        Change(rules => rules.FindBuild(own.Offset)!.machineAutoType = GameBuild.MachineAutoType.Deploy);
        Change(rules => rules.FindBuild(own.Offset)!.build = true);
        InMenu(target, entry);
        Game.Expect(name);
        ExpectCommands((MoveMachines, () => Click("HUD_SEND_NOW")));
        Assert.Contains(BigGameService.single.Units, unit => unit.State.IsSelf);
    }

    [Fact]
    public void AimedWarshipsTellBeforeTheDropWhereTheyCannotSail()
    {
        Open("challenge/8");
        var yards = Game.Buildings.FindAll(build => build.State.Key == "shipyard");
        Game.HandOver(yards[0], Player);
        Game.Play(1);
        Game.Drag("Send Warships", yards[^1], beforeRelease: () => Assert.False(Game.Shows("无法航行")));
        Click("close");
        Game.Drag("Send Warships", Game.EnemyCapital, beforeRelease: () => Game.Expect("无法航行"));
    }

    [Fact]
    public void TheMenuAndTheListImproveBuildings()
    {
        Open(Borders);
        var house = House;
        ExpectCommands(
            (ChangeBuild, () => Improve("house", troops: 20, "flat", into: "flat")),
            (ChangeBuild, () => Improve("flat", troops: 35, "ground", into: "ground")),
            (ChangeBuild, () => Improve("flat", troops: 15, "guard", into: "guard")),
            (ChangeBuild, () => Improve("watch", troops: 25, "cannon", into: "cannon")),
            (ChangeBuild, () => Improve("guard", troops: 10, "house", into: "house")),
            (LevelUpBuild, () => Improve("train", troops: 10, "house", into: "house")),
            (LevelUpBuild, () => Improve("tower", troops: 15, "guard", into: "guard")),
            (PowerBuild, () => Improve("mansion", troops: 40, "power", into: "mansion"))
        );
        InMenu(house);
        Game.Expect("已达最高等级");
        ExpectCommands(
            (Repair, () => Improve("gate", troops: 10, "HUD_REPAIR", into: "gate")),
            (AllMove, () => InMenu(FreeHouse, "HUD_ALL_ATTACK"))
        );
        Assert.InRange(Capital.Data.BattleProp.Health, 0, 9);
        Game.SetTroops(Capital, 1);
        ExpectCommands((null, () => Click("HUD_UPGRADE_ALL")));
        Game.ExpectToast("HUD_NOTHING_TO_UPGRADE");

        Become(house, "house", troops: 20);
        ExpectCommands((ChangeBuild, () => Click("Lodging (20 troops) - Produces troops faster")));
        Assert.Equal("flat", house.State.Key);
        Become(house, "house", troops: 20);
        ExpectCommands((AutoUpgradeBuilds, () => Click("HUD_UPGRADE_ALL")));
        Assert.Equal("flat", house.State.Key);

        void Improve(string kind, int troops, string entry, string into)
        {
            Become(house, kind, troops);
            InMenu(house, entry);
            Game.PlayUntil(() => house.State.Key == into, into);
        }
    }

    [Fact]
    public void AGateWithWholeWallsTakesNothingForARepair()
    {
        Open(Borders);
        var gate = House;
        Become(gate, "gate", troops: 30);
        Change(rules =>
        {
            var walls = rules.FindBuild(gate.Offset)!.BattleProp;
            walls.ShieldHealth = walls.AllShieldHealth;
        });
        InMenu(gate);
        Game.Expect("禁止维修");
        Game.Screenshot("hud-gate-whole");
        ExpectCommands((Repair, () => Click("HUD_REPAIR")));
        Game.ExpectToast("禁止维修");
        Assert.Equal(30, gate.Data.BattleProp.Health);
    }

    [Fact]
    public void AnUpgradeThatCannotBePaidSaysWhyUntilTheTroopsAreThere()
    {
        Open(Borders);
        var raised = 0;
        Game.Page.On(HandleComponent.Event.BuildUp, () => raised++);
        Become(Capital, "camp", troops: 1);
        InMenu(Capital, "fort");
        Game.ExpectToast("兵力不足");
        Assert.Equal(0, raised);

        // What the upgrade brings can be read before it can be paid.
        Game.Play(3);
        InMenu(Capital);
        Game.Expect("Holds, produces and earns more, but has less defence");
        Game.PlayUntil(() => Capital.State.Health >= 30, "enough troops");
        Click("fort");
        Game.PlayUntil(() => raised == 1, "the upgrade");
    }

    [Fact]
    public void ACapturedAltarSaysWhatItDoesAndDoesIt()
    {
        Open("challenge/7");
        var altar = Game.Buildings.First(build => build.State.Family == BuildFamily.Altar);
        Game.LookAt(altar);
        Game.Run(0.3f);
        Game.Click(altar);
        Game.Expect("HUD_ALL_ATTACK");
        Game.HandOver(altar, Player);
        // Else it would send everybody against the player's own building.
        Game.ExpectGone("HUD_ALL_ATTACK");
        InMenu(altar);
        Game.Expect("HUD_OWN_ALTAR");
        Game.Screenshot("hud-own-altar");
        var before = Player.unitList.Count;
        Game.PlayUntil(() => Player.unitList.Count > before, "a wave of the player's", 40);
        var target = Game.Match.GameModule.GameLogicModule.FindBuild(Player.unitList[^1].MoveProp.Plan[^1])!;
        Assert.True(target.IsEnemy(Player.baseBuild!));
    }

    [Fact]
    public void AQuickSecondClickDoesNotBuyABuildingsNextUpgrade()
    {
        Open(Borders);
        Game.SetTroops(Capital, 500);
        Game.PlayUntil(() => OffersOfCapital().Count > 0, "the offer");
        var chip = Game.PlaceOf(OffersOfCapital()[0]["value"].Text);

        Game.Click(chip);
        Game.PlayUntil(
            () => Capital.State.Key == "fort" && OffersOfCapital().Count > 0,
            "the next offer",
            seconds: 0.4f
        );
        Game.Click(chip);
        Game.Play(1);
        Assert.Equal("fort", Capital.State.Key);

        Game.Click(chip);
        Game.PlayUntil(() => Capital.State.Key == "castle", "the next upgrade");

        Json OffersOfCapital() => State["buildList"].First(row => row["id"].Text == Capital.State.Id)["handle"];
    }

    [Fact]
    public void AClickThatWasMeantForTheFormerOfferBuysNothing()
    {
        Open(Borders);
        SetGold(200);
        Click("HUD_SHOP");
        var former = Offers();
        Click("HUD_REROLL");
        Game.PlayUntil(() => Offers() != former, "the new offer");
        ExpectCommands((null, () => Click(Offer(0))), (BuyItem, () => Click(Offer(0))));

        string Offers() => $"{State["refreshShopInfo"]["list"]}";
    }

    [Fact]
    public void GoldBuysItemsAndBadges()
    {
        const int Incite = 29;
        const int Cheer = 33;
        const int WallsBadge = 1;
        Open(Borders);
        SetGold(0);
        InMenu(Capital);
        Click("HUD_SHOP");
        Assert.False(State["selfMenuShow"].Flag, "the menu may cover the shop");
        ExpectCommands((BuyItem, () => Click(Offer(0))));
        Game.ExpectToast("金币不足");
        Assert.False(Game.Shows("HUD_BOUGHT"));

        SetGold(200);
        ExpectCommands((BuyItem, () => DoubleClick(Offer(0))), (SellItem, () => DoubleClick("sell")));
        Game.ExpectToast("出售成功");
        ExpectCommands(
            (PayRefreshShop, () => DoubleClick("HUD_REROLL")),
            (LevelUpShop, () => DoubleClick("HUD_SHOP_UPGRADE")),
            (null, () => Change(_ => Player.ChangeItem(2, WallsBadge))),
            (LevelUpItemByList, () => DoubleClick("upgradeItem")),
            (SellItem, () => Click("sell", "HUD_CLOSE")),
            (null, () => Change(_ => Player.ChangeItem(3, Cheer))),
            (null, () => Game.Drag(ItemName(Cheer), Game.EnemyCapital)),
            (null, () => Change(_ => Player.ChangeItem(4, Incite))),
            (null, () => Game.Drag(ItemName(Incite), Game.EnemyCapital)),
            (UseItem, () => Game.Drag(ItemName(Cheer), Capital))
        );
        Game.ExpectToast("对这种建筑不起作用");
        Assert.Equal(3, LastArguments[0]);
        Assert.Equal(2, State["refreshShopInfo"]["level"].Int);

        ExpectCommands(
            (null, () => InMenu(Capital, "HUD_BADGE")),
            (BuyItemToBuild, () => DoubleClick(ItemName(WallsBadge)))
        );
        Game.ExpectToast("购买成功");
        ExpectCommands(
            (LevelUpItemByBuild, () => InMenu(Capital, "HUD_BADGE_UPGRADE")),
            (null, () => InMenu(Capital, "HUD_BADGE_CHANGE"))
        );
        // Faster fire would do nothing in a capital.
        Assert.DoesNotContain(State["installBuyList"], badge => badge["category"].Text == "destroy");
        // The second level is traded in for 5, which is the whole price of the first.
        Assert.Equal(0, State["installBuyList"][0]["buy"].Int);
        Game.Screenshot("hud-badge-trade-in");
        ExpectCommands((RemoveItem, () => DoubleClick("HUD_BADGE_REMOVE")));
        Assert.Equal((0, 5), (Capital.State.ToolId, State["installBuyList"][0]["buy"].Int));
        ExpectCommands((SwitchItem, () => DoubleClick("HUD_BADGE_OWNED")));
        Assert.Equal(WallsBadge + 1, Capital.State.ToolId);
    }

    [Fact]
    public void ASkillIsOfferedAgainOnlyWhenTheMatchWouldTakeIt()
    {
        Open(Borders);
        ExpectCommands((null, () => Click(Skill)));
        Game.ExpectToast("HUD_DRAG_TO_MAP");
        ExpectCommands((null, () => Game.Drag(Skill, Game.EnemyCapital)));
        Game.ExpectToast("请拖到己方建筑上");
        // The HUD counts in whole seconds: this one has begun when the match takes the skill, and is not over.
        Game.PlayUntil(() => Engine.Stage.Clock.Time % 1 < 0.15f, "the beginning of a second");
        ExpectCommands((UseSkill, () => Game.Drag(Skill, Capital)), (null, () => Game.Drag(Skill, Capital)));
        Game.ExpectToast("技能还在冷却");

        var skill = State["skillList"][0];
        var readyAt = Player.baseBuild!.AbilityProp.DirectCoolMap[skill["id"].Int];
        Game.PlayUntil(() => Engine.Stage.Clock.Time >= skill["coolTimeEnd"].Int, "the cool-down", seconds: 70);
        Assert.InRange(Global.gameTime - readyAt, 0, 1600);
        Assert.False(Define.GetRefererData("direct", skill["id"].Text)["coolTimeEnd"].Int > 0);
    }

    [Theory]
    [InlineData("marshal", 1)]
    [InlineData("druid", 4)]
    public void ASkillThatTheMatchRefusesStaysReady(string commander, int id)
    {
        Open(Borders);
        Change(_ => Player.account.characterId = id);
        project.game.request.PlayerRequest.GetDirectList(skills => State["skillList"] = skills.Copy());
        Game.Page.RefreshUI();
        var house = House;

        // The house changes hands between the release and the frame that plays the command.
        Engine.Stage.Clock.Scale = 0;
        Game.Drag(Skill, house);
        Engine.Stage.Clock.Scale = 1;
        SetOwner(account: 0, identity: 0, group: 0);
        Game.ExpectToast("请拖到己方建筑上");
        Assert.Equal(0, State["skillList"][0]["coolTimeEnd"].Int);

        SetOwner(Player.id, Player.GetIdentity(), Player.GetGroup());
        ExpectCommands((UseSkill, () => Game.Drag(Skill, house)));
        Assert.True(State["skillList"][0]["coolTimeEnd"].Int > 0, $"the {commander}'s skill cools down");

        void SetOwner(int account, int identity, int group) =>
            Change(rules =>
            {
                var build = rules.FindBuild(house.Offset)!;
                build.IdProp.Account = account;
                build.MapProp.Identity = identity;
                build.MapProp.Group = group;
            });
    }

    [Fact]
    public void ALateAnswerLeavesTheNextAimAlone()
    {
        const int Cheer = 33;
        Open(Borders);
        Change(_ => Player.ChangeItem(0, Cheer));
        Engine.Stage.Clock.Scale = 0;
        Game.Drag(Skill, Capital);
        Game.Drag(ItemName(Cheer), Capital, beforeRelease: LetTheMatchAnswer);
        Assert.False(Game.Shows(ItemName(Cheer)));
        Game.Play(0.6f);
        Assert.Equal([UseSkill, UseItem], Game.Commands.Select(command => command.action));
        Assert.True(State["skillList"][0]["coolTimeEnd"].Int > 0);

        void LetTheMatchAnswer()
        {
            Engine.Stage.Clock.Scale = 1;
            Game.Play(0.6f);
        }
    }

    [Fact]
    public void EveryHandlerOfTheHudHasAControl()
    {
        // Other ways to what the overview's switch and the panel of machines do.
        string[] secondWays = ["changeMode click", "machineSelectHandle"];
        Open(Borders);
        var hudAlone = new BasePage();
        var handle = new HandleComponent(hudAlone, Game.Common);
        var unreached = HandlerCheck
            .Unreached(Game.Page)
            .Intersect(hudAlone.HandledActions.Select(handled => $"{handled.EventKey} {handled.Action}"));
        handle.OnDestroy();
        Assert.DoesNotContain(unreached, handler => !secondWays.Any(handler.StartsWith));
    }

    [Fact]
    public void EveryLevelOwesOneTalent()
    {
        Open(Borders);
        SetGold(10);
        GainLevels(2);
        Assert.False(Game.Shows("HUD_LEVEL_UP"));
        Click("HUD_CHOOSE_TALENT");
        ExpectCommands(
            (PayRefreshCard, () => Click("HUD_REROLL")),
            (SelectCard, () => DoubleClick(Talent)),
            (null, () => { }),
            (SelectCard, () => Click(Talent))
        );
        Assert.False(Game.Shows("HUD_LEVEL_UP"));
        Assert.Equal(2, State["selectCardList"].Sum(card => card["level"].Int));
        Assert.All(Define.GetRefererData("card"), row => Assert.Equal(0, row["level"].Int));

        Game.Common.SetSetting("levelUpShow", "now");
        GainLevels(1);
        ExpectCommands((SelectCard, () => Click(Talent)));
        Assert.False(Game.Shows("HUD_CHOOSE_TALENT"));
    }

    [Fact]
    public void ABuildingsMenuAndTheChoiceOfATalentCloseEachOther()
    {
        Open(Borders);
        GainLevels(1);
        Click("HUD_CHOOSE_TALENT");
        Game.Expect("HUD_LEVEL_UP");
        var offered = Offered();
        Game.Click(Capital);
        Game.Expect("HUD_BADGE");
        Assert.False(Game.Shows("HUD_LEVEL_UP"));

        // Others cost gold.
        Click("HUD_CHOOSE_TALENT");
        Game.Expect("HUD_LEVEL_UP");
        Assert.False(Game.Shows("HUD_BADGE"));
        Assert.Equal(offered, Offered());

        // A new level does not take an open menu away.
        Game.Common.SetSetting("levelUpShow", "now");
        Game.Click(Capital);
        GainLevels(1);
        Game.Expect("HUD_BADGE");
        Assert.False(Game.Shows("HUD_LEVEL_UP"));
        Game.Expect("HUD_CHOOSE_TALENT");

        // Nor does it cover the overview.
        Game.Press(Key.Escape);
        Click("HUD_CHOOSE_TALENT", "HUD_OVERVIEW");
        GainLevels(1);
        Assert.False(Game.Shows("HUD_LEVEL_UP"));
        Click("HUD_CHOOSE_TALENT");
        Game.Run(1);
        Game.Screenshot("hud-talent-overview");

        string[] Offered() => [.. State["refreshCardInfo"]["list"].Select(card => card["name"].Text)];
    }

    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 1)]
    public void ACatchUpLeavesAsManyTalentsOwedAsBefore(int levels, int taken)
    {
        Open(Borders);
        Game.IsInLockStep = true;
        PlayerService.single.GamePlayerModule!.OfferRandom.Reseed(1);
        var script = new ScriptedPlayer(Game) { MostTalents = taken };
        Game.PlayUntil(
            () =>
            {
                script.TakeTurn();
                Game.Play(2);
                return Player.level >= levels && Player.account.cardList.Count == taken;
            },
            "the levels"
        );
        var owed = Player.level - taken;
        Game.CatchUp();
        Game.Settle();

        Assert.Equal(taken, State["selectCardList"].Count);
        Assert.Equal(owed, State["selectCardNumber"].Int);
        Assert.Equal(owed > 0, Game.Shows("HUD_CHOOSE_TALENT"));
    }

    [Fact]
    public void ARoomsRulesTakeTheTalentsAndDealCards()
    {
        Open(
            "room/official/$1",
            prepare: () =>
            {
                var room = GameSingleManager.single.GetRoomInfo();
                room["mapInfo"]["data"]["mapConfig"] = Json.Object()
                    .With("cardDisabled", true)
                    .With("itemCardMode", true);
                GameSingleManager.single.SelectRoomInfo(room);
            }
        );
        GainLevels(1);
        Assert.False(Game.Shows("HUD_LEVEL_UP") || Game.Shows("HUD_SHOP"));

        const int Cheer = 33;
        SetGold(50);
        Player.account.itemList[0] = Cheer;
        Game.LookAt(Capital);
        Game.Run(0.3f);
        var gold = Player.gold;
        ExpectCommands((UseCard, () => Game.Drag(CardHandTests.PlaceOfCard(0), Game.PlaceOf(Capital))));
        Assert.True(Player.gold < gold);
    }

    [Fact]
    public void AHeroIsRecruitedSentCalledBackAndRevived()
    {
        Open(Borders);
        ExpectCommands((UnitRecruit, () => Click("HUD_HEROES", "HUD_RECRUIT_HERO", "HUD_RECRUIT")));
        Game.PlayUntil(() => State["selfInfo"]["heroNumber"].Int == 1, "the hero");
        Game.Expect("Sir Roland");
        ExpectCommands((null, () => Click("hero")), (UnitMove, () => Game.Drag("hero", Capital)));
        Game.ExpectToast("已经抵达");
        ExpectHeroIn(Capital, true);
        ExpectHeroIn(House, false);

        var tower = Game.Neighbours(House).Single(build => build != Capital);
        Game.Press(Game.PlaceOf("hero"));
        Game.MoveTo(Game.PlaceOf(Game.Neighbours(tower).Single(build => build != House)));
        Game.Expect($"{tower.State.Health} in the way");
        Game.Screenshot("hud-hero-way");
        Game.MoveTo(Game.PlaceOf("hero"));
        Game.Release();
        ExpectCommands(
            (UnitMove, () => Game.Drag("hero", House)),
            (null, () => Game.Drag("hero", FreeHouse)),
            (UnitRetreat, () => Click("撤退"))
        );
        Game.PlayUntil(() => Game.Shows("HUD_HERO_FREE"), "the hero's return");

        Change(_ => Player.heroUnit[0].BattleProp.Health = 1);
        Game.Drag("hero", Game.Buildings.Find(build => build.State.Family == "tower")!);
        Game.PlayUntil(() => Game.Shows("死亡"), "the hero's fall", seconds: 90);
        Click("HUD_BUILDINGS");
        Assert.Equal(1, State["fallenHeroes"].Int);
        Game.Screenshot("hud-hero-fallen");
        Click("HUD_HEROES");
        ExpectCommands((null, () => Game.Drag("hero", House)));
        Game.ExpectToast("英雄已倒下，要先复活");
        ExpectCommands((UnitRevive, () => Click("复活")));
        Assert.Equal(0, State["fallenHeroes"].Int);
        Game.Expect("HUD_HERO_REVIVING");
        Assert.Contains(Game.Texts, text => text is "30" or "29");
        Game.Screenshot("hud-hero-reviving");
        Assert.False(Game.Shows("复活"));
        Game.PlayUntil(() => Game.Shows("HUD_HERO_FREE"), "the hero's new life", seconds: 90);

        void ExpectHeroIn(BuildElement build, bool isInside)
        {
            InMenu(build);
            Assert.Equal(isInside, Game.Texts.Contains(GameDriver.Local("HUD_HERO_RESTS", "Sir Roland")));
            Assert.Equal(isInside, build.Panel!.hero.IsShown);
            // The menu covers the neighbours.
            Game.Press(Key.Escape);
            Game.Settle();
        }
    }

    [Fact]
    public void MiaAddsTroopsToTheBuildingsAroundHerAndTheNumberShows()
    {
        const int Mia = 4;
        Open(Borders);
        Change(_ => Player.account.heroMap = new() { [Mia] = new($"{Mia}|1|0|0|0|0|0|0") });
        Click("HUD_HEROES", "HUD_RECRUIT_HERO", "HUD_RECRUIT");
        Game.LookAt(Capital);
        Change(_ => Capital.Data.BattleProp.Health = 10);
        Game.PlayUntil(() => Game.Shows("+4"), "her healing");
        Game.Run(0.3f);
        Game.Screenshot("hud-healing");
    }

    [Fact]
    public void MachinesAreSentAimedAndGivenRules()
    {
        Open(Siege);
        var target = Game.EnemyCapital;
        ExpectCommands(
            (null, () => Game.Drag("Send Catapults", target)),
            (null, () => Click("Siege Works A", "HUD_SEND_NOW")),
            (SetMachinesTarget, () => Click("Siege Works A", "HUD_SET_TARGET")),
            (CancelMachineTarget, () => InMenu(target, "HUD_SIEGE", "HUD_CLEAR_TARGET")),
            (SetMachineAutoType, () => Click("nextRule"))
        );
        Game.Expect("HUD_RULE_RANDOM");
        ExpectCommands(
            (SetMachineAutoType, () => Click("previousRule")),
            (MoveMachines, () => Click("HUD_SEND_NOW")),
            (MoreMove, () => Game.Drag([Capital, House]))
        );

        var workshop = Game.OwnBuildings.Single(build => build.State.Family == BuildFamily.Machine);
        InMenu(target, "HUD_SIEGE");
        Assert.False(Game.Shows("HUD_CHOOSE_ALL"));
        Click("HUD_SHOP");
        Assert.False(Game.Shows("HUD_SET_TARGET"));
        Click("close");
        Become(House, "machine", troops: 20);
        InMenu(target, "HUD_SIEGE");
        var marker = Game
            .View.MachineMap.SceneObject.FindAll<MiniMapItem>()
            .Single(item => item.IsShown && item.element == workshop);
        Game.Click(marker.SceneObject.Position.AsVector2());
        ExpectCommands((SetMachinesTarget, () => Click("HUD_SET_TARGET")));

        Click("HUD_OVERVIEW");
        Game.Run(1.5f);
        Game.Click(Game.PlaceOf(target));
        Click("HUD_SIEGE");
        ExpectCommands(
            (SetMachinesTarget, () => Click("HUD_CHOOSE_ALL", "HUD_SET_TARGET")),
            (MoreMove, () => Game.Drag(Game.PlaceOf(Capital), Game.PlaceOf(House)))
        );
        Assert.Equal("table", State["showMode"].Text);
    }

    [Fact]
    public void TheOverviewCommandsGroups()
    {
        Open(Borders);
        var (capital, house, target) = (Capital, House, FreeHouse);
        Game.LookAt(capital, house, target);
        Click("HUD_GATHER", "HUD_OVERVIEW");
        Game.Run(1.5f);
        ExpectCommands(
            (MoreMove, () => Game.Drag(Game.PlaceOf(capital), Game.PlaceOf(house))),
            (null, () => Click("HUD_GROUPS")),
            (null, () => Game.Expect("HUD_GROUPS_HINT")),
            (null, () => Game.Expect("HUD_SHARE")),
            (null, () => Game.Click(Game.PlaceOf(capital))),
            (null, () => Game.Click(Game.PlaceOf(house))),
            (MoreMove, () => Command("HUD_GROUP_GO", target, LookAtRoads)),
            (AutoMoreMove, () => Command("HUD_GROUP_DEPLOY", target))
        );
        Assert.Equal(2, ((object?[])LastArguments[0]!).Length);
        ExpectCommands(
            (CancelAuto, () => Command("HUD_GROUP_CANCEL", house)),
            (CancelAuto, () => Click("HUD_GROUP_CANCEL")),
            (null, () => Click("HUD_GROUP_CANCEL")),
            (null, () => Click("group2")),
            (null, () => Command("HUD_GROUP_GO", target))
        );

        ExpectCommands(
            (UnitRecruit, () => Click("HUD_HEROES", "HUD_RECRUIT_HERO", "HUD_RECRUIT")),
            (UnitMove, () => Command("hero", house))
        );

        Click("HUD_VIEW", "HUD_LARGE", "HUD_COLOURS_RELATION");
        Assert.Equal((1f, "relation"), (Game.View.MiniMap.scale, State["showType"].Text));
        Click("HUD_OFF", "HUD_OVERVIEW");
        Game.Run(1.5f);
        Assert.Equal(2, Game.View.MiniMap.scale);
        Assert.False(Game.View.MiniMap.SceneObject.Active);
        Assert.False(Game.View.IsTable);

        void Command(string control, BuildElement on, Action? beforeRelease = null) =>
            Game.Drag(Game.PlaceOf(control), Game.PlaceOf(on), beforeRelease: beforeRelease);

        void LookAtRoads()
        {
            Game.Screenshot("hud-group-roads");
            var sources = Game.View.dragSelectNode.Roads.Select(road => road[0]);
            Assert.Equal([capital.Offset, house.Offset], sources);
        }
    }

    [Fact]
    public void TheNewsHaveTheColoursThatThePlayerHasChosen()
    {
        Open(Borders);
        Click("HUD_VIEW", "HUD_COLOURS_RELATION", "HUD_VIEW");
        var house = FreeHouse;
        Game.SetTroops(house, 0);
        Game.Drag([Capital, house]);
        Game.PlayUntil(() => house.State.IsSelf, "the capture");
        Game.Run(0.5f);
        Game.Screenshot("hud-news");
        var swatches = Scenes.FindAll<StyledBox>().FindAll(box => box.HasClass("hud-news-swatch"));
        Assert.Equal(
            [SideLook.Colour(Relation.Self), SideLook.Colour(Relation.None)],
            swatches.Select(box => box.SceneObject.Get<Image>()!.Colour)
        );

        Click("BATTLE_PAUSE", "BATTLE_RESTART", "BTN_CONFIRM");
        Game.WaitForScene("Single");
        Game.WaitForStart();
        Assert.Equal(("relation", ShowType.Relation), (State["showType"].Text, Global.showType));
    }

    [Fact]
    public void AHeroWhoVanishesWithoutAFightCanBeRevived()
    {
        Open(Borders);
        Click("HUD_HEROES", "HUD_RECRUIT_HERO", "HUD_RECRUIT");
        Game.Play(1);
        Change(rules => rules.DestroyUnit(Player.heroUnit[0]));
        Game.Expect("复活");
    }

    [Fact]
    public void ARowHasItsUpgradesInTheOrderOfTheMenu()
    {
        Open(Borders);
        Become(House, "flat", troops: 40);
        var row = State["buildList"].Single(row => row["id"].Text == MathTools.ToString(House.Offset));
        Assert.Equal(["mansion", "ground"], row["handle"].Select(upgrade => upgrade["key"].Text));
    }

    [Fact]
    public void EscapeDoesNotPauseWhenTheMenuThatItWasMeantForHasJustClosed()
    {
        Open(Borders);
        InMenu(Capital, "Fort");
        Game.Press(Key.Escape);
        Assert.False(Game.Page.state["stopShow"].Flag);
        Game.Run(1);
        Game.Press(Key.Escape);
        Assert.True(Game.Page.state["stopShow"].Flag);
    }

    [Fact]
    public void TheBuildingWhoseMenuIsOpenIsMarked()
    {
        Open(Borders);
        var (capital, enemy) = (Capital, Game.EnemyCapital);
        InMenu(capital);
        Assert.Equal((true, false), Marked());
        InMenu(enemy);
        Assert.Equal((false, true), Marked());
        Game.Press(Key.Escape);
        Game.Settle();
        Assert.Equal((false, false), Marked());

        (bool, bool) Marked() => (IsMarked(capital), IsMarked(enemy));
    }

    [Fact]
    public void ABuildingIsMarkedWhileThePointerIsOverItsRow()
    {
        Open("challenge/3");
        var (row, elsewhere) = (Game.PlaceOf("Camp"), Game.PlaceOf("HUD_OVERVIEW"));
        Game.MoveTo(row);
        Assert.Equal([Capital], Game.Buildings.Where(IsMarked));
        Game.Screenshot("hud-row-marks-building");
        Game.MoveTo(elsewhere);
        Assert.DoesNotContain(Game.Buildings, IsMarked);

        Game.Click(row);
        Game.MoveTo(elsewhere);
        Assert.True(IsMarked(Capital), "its menu is open");
        Game.Press(Key.Escape);
        Game.Settle();
        Assert.DoesNotContain(Game.Buildings, IsMarked);
    }

    [Fact]
    public void TheNewsOfTheLastCapitalDoesNotCoverTheResult()
    {
        Open(Borders);
        Game.HandOver(Game.EnemyCapital, Player);
        Game.PlayUntil(() => Game.Shows("胜利"), "the result");
        Assert.DoesNotContain(Game.Texts, text => text.Contains("has taken", StringComparison.Ordinal));
    }

    [Fact]
    public void ADoubleClickOpensATabAndALaterClickFoldsIt()
    {
        Open(Borders);
        DoubleClick("HUD_HEROES");
        Assert.Equal("unit", State["modeActionType"].Text);
        Game.Run(1);
        Click("HUD_HEROES");
        Assert.Equal("", State["modeActionType"].Text);
    }

    [Fact]
    public void EachPanelThatOpensClosesTheOthers()
    {
        Open(Siege);
        GainLevels(1);
        (string Shown, Action Open)[] panels =
        [
            ("shopShow", () => Click("HUD_SHOP")),
            ("selectCardSimpleShow", () => Click("HUD_CHOOSE_TALENT")),
            ("installBuyShow", () => InMenu(Capital, "HUD_BADGE")),
            ("buildSelectShow", () => InMenu(Game.EnemyCapital, "HUD_SIEGE")),
            ("selfMenuShow", () => InMenu(Capital)),
        ];
        foreach (var panel in panels.Concat(panels.Reverse()))
        {
            panel.Open();
            Game.Play(0.6f);
            Assert.Equal([panel.Shown], panels.Select(other => other.Shown).Where(shown => State[shown].Flag));
        }
    }

    [Fact]
    public void TheMarkOfALostBuildingGoesWhileThePointerIsStillOverItsRow()
    {
        Open(Borders);
        var house = House;
        Game.MoveTo(Game.PlaceOf(Define.GetRefererData("buildKey", house.State.Key)["name"].Text));
        Assert.Equal([house], Game.Buildings.Where(IsMarked));
        Game.HandOver(house, PlayerService.single.GetPlayerList()!.First(side => side.isPlayer && side != Player));
        Game.Play(0.6f);
        Assert.DoesNotContain(Game.Buildings, IsMarked);
    }

    private static bool IsMarked(BuildElement build) => build.BuildSkin!.selectRenderer!.SceneObject.IsShown;

    [Fact]
    public void TheOverviewOfTheLargestMapReachesEveryBuildingByItsNumber()
    {
        Open("challenge/12");
        Click("HUD_OVERVIEW");
        Game.Run(1.5f);
        var sea = new Vector2(350, 250);
        foreach (var build in Game.Buildings)
        {
            var pill = build.Panel!.rim!.SceneObject.Get<Engine.Canvases.RectNode>()!;
            Game.Click(pill.WorldPoint(new(0.2f, 0.3f)));
            Assert.Equal(MathTools.ToString(build.Offset), State["menuBuild"]["id"].Text);
            var menu = Game.Find("buildMenu").Bounds;
            Assert.True(ScreenContent.Window.Contains(menu), $"the menu at {menu} leaves the window");
            // The menu might cover the next one.
            Game.Click(sea);
        }

        var overview = Game.View.FreeCamera.process;
        for (var notch = 0; notch < 20; notch++)
            Game.Scroll(-1);
        Assert.Equal(overview, Game.View.FreeCamera.process, 0.01f);

        Game.Resize(960, 720);
        Game.Run(1.5f);
        Assert.All(Game.Buildings, build => Assert.InRange(Game.PlaceOf(build).X, 960 * 0.2f, 960));
    }

    private void Hold(BuildElement build, float seconds)
    {
        Game.LookAt(build);
        Game.Press(Game.PlaceOf(build));
        Game.MoveTo(Game.PlaceOf(build) + new Vector2(16, 0));
        Game.Run(seconds);
        Game.Release();
    }

    /// <summary>Both clicks come before the match has answered the first.</summary>
    private void DoubleClick(string text)
    {
        var place = Game.PlaceOf(text);
        Engine.Stage.Clock.Scale = 0;
        Game.Click(place);
        Game.Click(place);
        Engine.Stage.Clock.Scale = 1;
    }
}

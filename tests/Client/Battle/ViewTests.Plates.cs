namespace Hexmarch.Tests;

using System.Numerics;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;
using global::Game.Effects;
using global::Game.Elements;
using global::Game.Scripts.Overlay;
using global::Game.Scripts.Panel;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

// Plates, numbers and timers over buildings and troops.
public partial class ViewTests
{
    [Fact]
    public void AGatesPlateSaysWhenItsWallsAreDown()
    {
        Watch("match/103");
        SeeEverything();
        Run(0.3f);
        Match.IsHeld = true;
        var gate = View.Builds.First(build => build.State.Family == BuildFamily.Gate);
        var plate = gate.Panel!;
        Assert.Equal((false, true), (plate.gateOpen.IsShown, plate.gateClose.IsShown));

        gate.Data.BattleProp.ShieldHealth = 0;
        View.UpdateBuild(gate.Data, null);

        Assert.Equal((true, false), (plate.gateOpen.IsShown, plate.gateClose.IsShown));
    }

    [Fact]
    public void TroopPlatesLieUnderThoseOfBuildings()
    {
        Watch();
        SeeEverything();
        StepUntil(() => View.Units.Any(unit => unit.Panel is not null));

        var lowest = View.Builds.Where(build => build.Panel is not null).Min(build => build.Panel!.SceneObject.Index);
        Assert.All(
            View.Units.Where(unit => unit.Panel is not null),
            unit => Assert.True(unit.Panel!.SceneObject.Index < lowest)
        );
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ABuildingCallsForHelpWhileItsAttackersAreOnTheWay(bool showsTroops)
    {
        Watch();
        Global.StatusShow = showsTroops;
        SeeEverything();
        StepUntil(() => View.Builds.Any(IsWarning));
        var target = View.Builds.First(IsWarning);

        Assert.True(target.State.IsSelf);
        var attackers = View.Units.Where(unit => unit.Threatens(target.Offset));
        var sign = Assert.Single(target.Panel!.list.OfType<AlarmSign>());
        var number = showsTroops ? $"{attackers.Sum(unit => unit.State.Health)}" : "";
        Assert.Equal((number, !showsTroops), (sign.number.Content, sign.loner.SceneObject.Active));

        target.RaiseAlarm(attackers.First().State);
        Assert.Single(target.Panel.list.OfType<AlarmSign>());

        var hero = new UnitState(new() { UnitCategory = UnitState.Hero, BattleProp = { Health = 40 } });
        sign.Play(hero, troops: 0);
        Assert.Equal(("", true), (sign.number.Content, sign.loner.SceneObject.Active));

        Run(1);
        var place = PlateBounds.Of(sign.plate.SceneObject.Get<RectNode>()!);
        var gap = place.Min.Y - target.Panel.Bounds.Max.Y;
        Assert.True(
            gap is > 0 and < 30,
            $"The warning stands {gap} above its plate, where it seems to belong to another."
        );

        static bool IsWarning(BuildElement build) => build.Panel?.list.Exists(text => text is AlarmSign) == true;
    }

    [Fact]
    public void ABuildingCallsForHelpAsLongAsAHeroBesiegesIt()
    {
        Watch();
        SeeEverything();
        StepUntil(() => View.Units.Any(unit => unit.State.Relation == Relation.Enemy));
        var hero = View.Units.First(unit => unit.State.Relation == Relation.Enemy).Data;
        hero.UnitCategory = UnitState.Hero;
        var hit = new ChangeMessage
        {
            Origin = hero,
            Change = new() { value = 1 },
        };

        Assert.Equal((1, 1), (AlarmsAfterHit(), AlarmsAfterHit()));
        Match.Capital.Panel!.list.OfType<AlarmSign>().Single().Hide();
        Assert.Equal(0, AlarmsAfterHit());
        Run(13);
        Assert.Equal(1, AlarmsAfterHit());

        int AlarmsAfterHit()
        {
            Match.Capital.OnMessage(new() { Event = MessageEvent.Change, Content = hit });
            return Match.Capital.Panel!.list.OfType<AlarmSign>().Count();
        }
    }

    [Fact]
    public void ThePlayerHearsOnceThatTheCapitalCannotHold()
    {
        Watch();
        SeeEverything();
        var warnings = 0;
        View.OnCapitalInDanger += _ => warnings++;
        var enemy = Match.Logic.PlayerList.First(side => side.GetIdentity() != Match.Capital.State.IdentityNumber);
        enemy.baseBuild!.BattleProp.Health = 3000;
        Match.Logic.GoToMove(enemy.account, enemy.baseBuild, Match.Logic.FindBuild(Match.Capital.Offset)!, 3000, null);

        StepUntil(() => warnings > 0);
        var army = View.Units.First(unit => unit.Threatens(Match.Capital.Offset));
        Assert.True(army.State.Health > Match.Capital.State.Health);
        Match.Capital.RaiseAlarm(army.State);
        Assert.Equal(1, warnings);
    }

    [Theory]
    [InlineData(0.5f, true)]
    [InlineData(10, false)]
    public void BandsThatComeOneByOneAreNoDangerToACapitalThatIsLargerThanEach(float secondsApart, bool isWarned)
    {
        Watch();
        SeeEverything();
        Match.Core.GetModule<GameAiModule>()!.scripts.Clear();
        Match.Logic.UnitList.ToList().ForEach(Match.Logic.DestroyUnit);
        var warnings = 0;
        View.OnCapitalInDanger += _ => warnings++;
        var home = Match.Logic.FindBuild(Match.Capital.Offset)!;
        var enemy = Match.Logic.PlayerList.First(side => side.GetIdentity() != Match.Capital.State.IdentityNumber);
        // Nobody stops them on their way.
        foreach (var build in Match.Logic.BuildList.Where(build => build != home && build != enemy.baseBuild).ToList())
            Match.Logic.ChangeBuild(Match.Logic.MakeUnit(enemy.account, build.GetPosition(), 1, 1, 1, 1)!, build);
        StepUntil(() => Match.Capital.State.Health == Match.Capital.State.AllHealth);
        var men = Match.Capital.State.AllHealth * 2 / 3;
        for (var band = 0; band < 2; band++)
        {
            enemy.baseBuild!.BattleProp.Health = men;
            Match.Logic.GoToMove(enemy.account, enemy.baseBuild, home, men, null);
            Run(secondsApart);
        }

        StepUntil(() => View.Units.Any(unit => HexCube.Distance(unit.Offset, Match.Capital.Offset) < 2));
        Assert.Equal(isWarned, warnings > 0);
    }

    [Fact]
    public void AHeroThreatensABuildingOnlyUntilHeFalls()
    {
        const int Knight = 1;
        Watch();
        SeeEverything();
        var enemy = Match.Logic.PlayerList.First(side => side.GetIdentity() != Match.Capital.State.IdentityNumber);
        enemy.heroNumber = 1;
        enemy.account.heroMap[Knight] = new("1|1|0|0|0|0|0|0");
        Order(GameAction.UnitRecruit, Knight);
        var hero = enemy.heroUnit[0];
        Order(GameAction.UnitMove, hero.IdProp.Id, Match.Capital.Data.GetId());
        StepUntil(Threatens);

        Match.Logic.DestroyUnit(hero);
        Order(GameAction.UnitRevive, hero.IdProp.Id);
        StepUntil(() => hero.status == GameUnitStatus.Free);
        Run(1);
        Assert.False(Threatens());

        void Order(GameAction action, params object?[] data) =>
            Assert.Equal("", Match.Logic.HandleGameAction(new(enemy.id, action, data)));
        bool Threatens() =>
            View.Units.Any(unit => unit.State.Category == UnitState.Hero && unit.Threatens(Match.Capital.Offset));
    }

    [Fact]
    public void TroopsThatMarchCloseTogetherShowTheirOwnNumbers()
    {
        Watch();
        SeeEverything();
        Match.Core.GetModule<GameAiModule>()!.scripts.Clear();
        Match.Logic.UnitList.ToList().ForEach(Match.Logic.DestroyUnit);
        var home = Match.Logic.FindBuild(Match.Capital.Offset)!;
        var goal = View.Builds.First(build => RoadService.single.HasRoad(Match.Capital.Offset, build.Offset)).Data;
        March(90, secondsAfter: 3);
        March(5, secondsAfter: 0.4f);
        March(2, secondsAfter: 0.8f);

        var units = View.Units.Where(unit => unit.State.IsSelf).OrderByDescending(unit => unit.State.Health).ToList();
        var numbers = units.Where(unit => unit.Panel!.healthBody.Active).Select(unit => unit.Panel!.text.Content);
        Assert.Equal([90, 5, 2], units.Select(unit => unit.State.Health));
        Assert.Equal(["90", "5", "2"], numbers);

        void March(int troops, float secondsAfter)
        {
            home.BattleProp.Health = troops;
            Match.Logic.GoToMove((GameAccount)home.Account!, home, goal, troops, null);
            Run(secondsAfter);
        }
    }

    [Fact]
    public void TheTableViewShowsTheNumberOfTroopsInTheirPlace()
    {
        var unit = HoldAMarchingUnit(unit => FromNeighbour(unit).Length() > 2.5f);
        Eye.SetPosition(unit.GetRealPosition());
        Eye.SetProcess(5);
        Run(0.5f);

        Assert.True(Match.View.IsTable);
        Assert.Equal($"{unit.State.Health}", unit.Panel!.text.Content);
        var place = Eye.Camera.ToScreen(unit.GetRealPosition()) with { Z = 0 };
        Assert.True(Vector3.Distance(place, unit.Panel.text.SceneObject.Position) < 1);
    }

    [Fact]
    public void ATroopsNumberStaysClearOfThePlateOfTheBuildingThatItLeavesAndIsTiedToItsTroops()
    {
        var unit = HoldAMarchingUnit();
        var home = View.FindBuild(unit.State.Move.Positions[0])!;
        Eye.SetPosition(unit.GetRealPosition());
        Eye.SetProcess(7);
        Run(0.5f);

        Assert.True(Vector3.Distance(unit.GetRealPosition(), home.GetPosition()) < 0.5f);
        var apart = unit.Panel!.text.SceneObject.Position - home.Panel!.numText.SceneObject.Position;
        Assert.InRange(Math.Abs(apart.Y) / unit.Panel.SceneObject.Scale.Y, 30, 45);

        var leader = Assert.Single(unit.Panel.list.OfType<PlateLeader>());
        var army = MathTools.ToUIVector2(Eye.Camera.ToScreen(unit.GetRealPosition()));
        Assert.True(Vector2.Distance(army, leader.SceneObject.Get<RectNode>()!.WorldPoint(new(0.5f, 0))) < 1);
    }

    [Fact]
    public void ATroopsNumberStaysClearOfTheNameAboveABuilding()
    {
        var unit = HoldAMarchingUnit(unit => FromNeighbour(unit).Length() > 2.5f);
        Eye.SetPosition(unit.GetRealPosition());
        Run(1);
        var plate = unit.Panel!.Neighbour!.Panel!;
        plate.SetTargetName("The Old Fox");
        var name = plate.targetText.SceneObject;
        var number = unit.Panel.healthBody;

        plate.fullPoint += MathTools.ToUIVector2(number.Position - name.Position) / name.Scale.X;
        plate.FullShow();
        Assert.True(Overlap(number, name));
        Run(0.5f);

        Assert.False(Overlap(number, name));
    }

    [Fact]
    public void TroopsThatMeetDoNotCoverEachOthersNumbers()
    {
        static bool IsCounted(UnitElement unit) => unit.Panel is { healthBody.IsShown: true };
        static bool Meets(UnitElement unit, UnitElement other) =>
            other.State.IdentityNumber != unit.State.IdentityNumber
            && Vector3.Distance(unit.GetRealPosition(), other.GetRealPosition()) < 0.25f;
        static List<UnitElement> FindMeeting()
        {
            var counted = View.Units.Where(IsCounted).ToList();
            return counted.FindAll(unit => counted.Exists(other => Meets(unit, other)));
        }
        // Here a hero fights troops on the road for some seconds. Troops beat each other at first contact.
        Watch("match/102");
        SeeEverything();
        StepUntil(() => FindMeeting().Count == 2);
        Match.IsHeld = true;
        var pair = FindMeeting();
        Eye.SetPosition(pair[0].GetRealPosition());
        Run(0.15f);

        Assert.All(pair, unit => Assert.True(IsCounted(unit)));
        Assert.False(Overlap(pair[0].Panel!.healthBody, pair[1].Panel!.healthBody));
    }

    [Fact]
    public void FiguresOfBuildingsThatRiseTogetherCoverNeitherEachOtherNorANumber()
    {
        Watch("match/101");
        SeeEverything();
        Run(0.3f);
        var plates = View.Builds.Select(build => build.Panel!).ToList();
        foreach (var build in View.Builds)
            build.Panel!.ShowValue(build.KindName, build.GetValue());
        Run(0.1f);

        var lines = plates.Select(plate => plate.valueList!).Where(line => line.IsShown).ToList();
        Assert.NotEmpty(lines);
        foreach (var line in lines)
        {
            Assert.DoesNotContain(lines, other => other != line && Overlap(line.SceneObject, other.SceneObject));
            Assert.DoesNotContain(plates, plate => Overlap(line.SceneObject, plate.numText.SceneObject));
        }
    }

    [Fact]
    public void APlateSlidesOutFromUnderTheBarsOfTheHud()
    {
        Watch();
        Run(0.3f);
        var plate = Match.Capital.Panel!;
        var number = plate.numText.SceneObject;
        var before = number.Position;
        var bottom = before.Y - 10;

        OverlayService.single.Bars = (new(0, bottom), SystemInput.screenSize);
        Run(0.1f);
        Assert.InRange(number.Position.Y, bottom - 80, bottom - 5);

        // Also where it has slid below its building, it takes a drag.
        var foot = Eye.Camera.ToScreen(Match.Capital.GetPosition()).Y;
        OverlayService.single.Bars = (new(0, foot), SystemInput.screenSize);
        Run(0.1f);
        Assert.True(number.Position.Y < foot);
        Assert.True(plate.Covers(new(number.Position.X, number.Position.Y), Eye.Camera));

        OverlayService.single.Bars = (new(before.X + 200, bottom), SystemInput.screenSize);
        Run(0.1f);
        Assert.Equal(before, number.Position);
    }

    [Fact]
    public void TheTableViewMarksEverySkillAndItemThatASideUses()
    {
        Watch();
        Eye.SetProcess(5);
        Run(0.5f);
        Match.IsHeld = true;
        var manager = GameCoreManager.single;
        var skills = manager.GetAll<DirectDefine>().Where(direct => !string.IsNullOrEmpty(direct.Icon));
        var items = manager.GetAll<Tool>().Where(tool => tool.Type == "use");
        int[] used = [.. skills.Select(skill => skill.Id).Concat(items.Select(item => item.DirectId)).Distinct()];
        Assert.True(used.Length > 20);

        var enemy = View.Builds.First(build => build.State is { Relation: Relation.Enemy, Family: BuildFamily.Base });
        var target = Match.Logic.BuildList.First(build => build.IdProp.Id == Match.Capital.State.Id);
        // The computer player may have used its own skill already.
        ((GameBuild)enemy.Data).AbilityProp.DirectCoolMap.Clear();
        foreach (var id in used)
        {
            // All of them together could take a capital with an ordinary garrison.
            target.BattleProp.Health = 60;
            Match.Logic.ExecuteDirect(enemy.State.AccountId, id, DefineType.BuildByte, Match.Capital.State.Id);
        }

        var marks = Scenes.FindAll<UseMark>();
        Assert.Equal(used.Length, marks.Count);
        Assert.All(marks, mark => Assert.NotNull(mark.icon.Sprite));
        Run(3);
        Assert.Empty(Scenes.FindAll<UseMark>());
    }

    [Fact]
    public void ABuildingOfTheTableViewSaysBrieflyThatItIsFull()
    {
        Watch();
        Eye.SetProcess(5);
        Run(0.5f);
        var plate = Match.Capital.Panel!;
        var usual = Texts.Find;

        Texts.Find = key => key.EndsWith("(SHORT)") ? "Full!" : "";
        for (var army = 0; army < 3; army++)
            plate.SetText("超出兵力上限 自动派遣");
        Texts.Find = usual;

        var note = Assert.Single(plate.list.OfType<ContentText>());
        Assert.True(note.text!.IsShown);
        Run(4);
        Assert.Empty(plate.list);
    }

    [Fact]
    public void ACountdownOverAnUnnamedAreaSaysWhatItIsFor()
    {
        Watch("official/$9");
        SeeEverything();
        Run(0.3f);

        var geyser = Scenes.FindAll<AreaElement>().First(area => area.State.Area.Template?.Key == "geyser");

        Assert.Equal(Texts.Translate("areaTemplate.geyser"), geyser.Panel!.nameText.text.Content);

        var lava = Scenes.FindAll<AreaElement>().First(area => area.State.Area.Template?.Key == "lava");
        Assert.True(lava.AreaSkin.open, "An area that always burns is drawn as closed.");
    }

    [Fact]
    public void ATimerWithoutLengthIsFullAndOver()
    {
        HoldAMarchingUnit();
        var plate = Match.Capital.Panel!;

        plate.SetWaitTime((long)View.Clock.TimerTime, 0);

        Assert.Equal((1, false), (plate.waitTimeImage.FillAmount, plate.waitTimeBody.Active));
    }

    [Fact]
    public void LossesThatComeTogetherFloatUpAsOneNumber()
    {
        HoldAMarchingUnit();
        Run(2);
        var capital = Match.Capital;

        Lose(3);
        Lose(4);
        Run(0.6f);
        Lose(5);

        Assert.Equal(["-7", "-5"], capital.Panel!.list.Select(text => ((AnimText)text).text!.Content));

        void Lose(int troops)
        {
            var change = Change.Make();
            change.type = ChangeType.SubHealth;
            change.value = troops;
            change.specialList = [0];
            capital.OnMessage(
                new()
                {
                    Event = MessageEvent.Change,
                    Content = new ChangeMessage { Change = change },
                }
            );
        }
    }
}

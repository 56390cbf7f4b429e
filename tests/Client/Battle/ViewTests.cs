namespace Hexmarch.Tests;

using System.Numerics;
using global::Game;
using global::Core.Basics;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;
using global::Game.Effects;
using global::Game.Elements;
using global::Game.Scripts.Overlay;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

public class ViewTests : WithMatch
{
    private FreeCamera Eye => Match.View.FreeCamera;

    [Fact]
    public void EveryBuildingAndUnitOfTheTablesHasItsLook()
    {
        var tables = GameCoreManager.single;
        var builds = tables.GetAll<BuildDefine>().Select(row => $"Skins/Build/{row.ParentKey}-{row.Key}");
        var units = tables.GetAll<UnitDefine>().Select(row => $"Skins/UnitItem/{row.Key}");

        Assert.All(builds.Concat(units), name => Assert.NotNull(Templates.Find(name)));
    }

    [Fact]
    public void AnObjectWithoutATemplateIsLoggedOnceAndLeftOut()
    {
        Watch();
        var item = Match.Logic.MakeItem();
        item.MapProp.Key = "unheard-of";
        using var log = PlatformLog.Capture();

        View.CreateItem(item);
        View.UpdateItem(item, null);
        View.DestroyItem(item);
        Run(0.5f);

        Assert.Contains("Elements/Item/unheard-of", Assert.Single(log.Texts));
        Assert.Null(View.GetItem(item));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(4)]
    public void TroopsGlideAndNeverJump(int speed)
    {
        Watch();
        SeeEverything();
        StepUntil(() => View.Units.Count > 1);
        Stage.Clock.Scale = speed;
        Run(2);

        var before = new Dictionary<string, Vector3>();
        var moves = 0;
        var halts = 0;
        for (var frame = 0; frame < 3000; frame++)
        {
            Stage.Step(1 / 60f);
            foreach (var unit in View.Units.Where(unit => !unit.willDestroy))
            {
                var place = unit.GetRealPosition() with { Y = 0 };
                var isKnown = before.Remove(unit.State.Id, out var last);
                before[unit.State.Id] = place;
                if (!isKnown)
                    continue;

                var paces = Vector3.Distance(place, last) / (unit.GetMoveSpeed() * speed / 60);
                // A whole step of the match at once would be 12 paces at normal speed.
                Assert.True(paces < 7, $"unit {unit.State.Id} jumps by {paces} paces");
                if (paces > 0.3f)
                    moves++;
                else
                    halts++;
            }
        }

        // They stand while they set off, wait at a gate or fight. Moving in the steps of the match, they would mostly stand.
        Assert.True(moves > 4 * halts, $"{moves} moves, {halts} halts");
    }

    [Fact]
    public void ADeathWaitsForTheShotThatIsOnItsWay()
    {
        Watch();
        SeeEverything();
        StepUntil(() => View.Units.Any(unit => unit.State.Status == GameUnitStatus.Moving));
        Match.IsHeld = true;
        var victim = View.Units.First(unit => unit.State.Status == GameUnitStatus.Moving);
        victim.SignChange(Match.Capital, null!, 1);

        victim.OnMessage(new() { Event = MessageEvent.Die });
        View.DestroyUnit(victim.Data);
        Run(1);
        Assert.Contains(victim, View.Units);

        victim.SignChange(Match.Capital, null!, -1);
        Assert.DoesNotContain(victim, View.Units);
    }

    [Theory]
    [InlineData(0.4f, 0)]
    [InlineData(1.7f, 0)]
    [InlineData(1.7f, 45)]
    [InlineData(3, 100)]
    [InlineData(6, 200)]
    public void AllThatTheCameraSeesLiesInTheAreaOfShownElements(float zoom, float turn)
    {
        Watch();
        Eye.SetProcess(zoom);
        Eye.ChangeRound(turn);
        Run(0.1f);

        var (width, height) = Eye.Camera.PixelSize;
        foreach (var corner in (Vector2[])[new(0, 0), new(width, 0), new(0, height), new(width, height)])
        {
            var ray = Eye.Camera.ToRay(corner);
            var ground = ray.Origin - ray.Direction * (ray.Origin.Y / ray.Direction.Y);
            Assert.True(SystemInput.CheckInArea(ground), $"the corner {corner} shows {ground}");
        }
    }

    [Fact]
    public void TheCameraTravelsWhileTheMatchIsPausedAndStaysOverTheMap()
    {
        Watch();
        Stage.Clock.Scale = 0;
        var start = Eye.GetPoint();
        var goal = new Vector3(5, 0, 3);

        Eye.ToPosition(goal, zoom: 1);
        Run(0.15f);
        Assert.InRange(Vector3.Distance(SystemInput.center, goal), 0.5f, Vector3.Distance(start, goal) - 0.1f);
        Run(2);
        Assert.True(Vector3.Distance(SystemInput.center, goal) < 0.01f);
        Assert.Equal(1, Eye.GetProcess(), 3);

        Eye.SetPosition(new(900, 0, -900));
        Assert.True(Vector3.Distance(Eye.GetPoint(), new(Eye.maxWidth, 0, -Eye.maxHeight)) < 0.01f);
    }

    [Theory]
    [InlineData(60, 0, true, false)]
    [InlineData(3, 0, false, false)]
    [InlineData(0, 10, false, false)]
    [InlineData(0, 40, false, true)]
    public void TwoFingersZoomAndTurnOnlyWhenTheyMeanIt(int apart, int aside, bool zooms, bool turns)
    {
        Watch();
        var gestures = Match.View.ScreenHandle;
        gestures.scale = true;
        InputState.FingerDown(0, new(300, 300));
        InputState.FingerDown(1, new(500, 300));
        Controls.Step();
        gestures.HandleMobile();

        InputState.FingerMove(1, new(500 + apart, 300 + aside));
        Controls.Step();
        gestures.HandleMobile();
        InputState.LetGo();
        Controls.Step();
        Controls.Step();

        Assert.Equal((zooms, turns), (SystemInput.si > 0, SystemInput.sr != 0));
    }

    [Fact]
    public void ABuildingMadeFromABurningOneDoesNotBurn()
    {
        Watch();
        Match.IsHeld = true;
        var element = Match.Capital;
        var build = element.Data;
        bool Burns() => element.SceneObject.FindAll<DefaultEffect>().Exists(effect => effect.IsShown);
        var before = build.status;
        build.status = GameBuildStatus.Damage;
        View.UpdateBuild(build, null);
        Assert.True(Burns());

        View.DestroyBuild(build);
        Run(3, frame: 0.1f);
        build.status = before;
        View.CreateBuild(build);
        Run(0.1f);

        Assert.Same(element, Match.Capital);
        Assert.False(Burns());
    }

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
    public void ABuffWithoutARowIsSkipped()
    {
        var known = GameCoreManager.single.GetAll<BuffDefine>().First();
        var buffs = new SceneObject("unit").Add<BuffManager>();

        buffs.Init([new() { BuffId = 987654 }, new() { BuffId = known.Id }], null);

        Assert.Equal(1, buffs.GetBuffList().Count);
    }

    [Fact]
    public void AReplayRefusesCommands()
    {
        Watch();
        Run(2, frame: 0.2f);
        Watch(record: Match.Core.GameModule.RecordModule.GetData());
        var answers = new List<string>();

        PlayerService.single.HandleGameAction(default, [], answers.Add);

        Assert.Equal(["Not in play mode"], answers);
    }

    [Fact]
    public void TheFogFollowsWhoeverWatches()
    {
        Watch(fog: true);
        SeeEverything();
        Run(0.3f);
        var ours = Match.Capital;
        var theirs = View.Builds.Single(build => build.State is { Relation: Relation.Enemy, Family: "base" });
        var fog = Eye.FogOfWar!;
        Assert.True(fog.FogAt(ours.GetPosition()) < fog.FogAt(theirs.GetPosition()));
        Assert.Equal((true, false), (ours.IsView(), theirs.IsView()));

        Match.WatchFrom(Match.Logic.PlayerList.Single(side => side.GetIdentity() == theirs.State.IdentityNumber));
        Run(2);
        Assert.True(fog.FogAt(ours.GetPosition()) > fog.FogAt(theirs.GetPosition()));
        Assert.Equal((false, true), (ours.IsView(), theirs.IsView()));
    }

    [Fact]
    public void OurLandStaysClearOfFogWhileTheCameraIsAtTheFarEndOfALargeMap()
    {
        Watch("official/$12", fog: true);
        var home = Match.Capital.GetPosition();

        Eye.UpdateCenter(new Vector2(home.X, home.Z) * -4);
        Run(1);

        Assert.Equal(0, Eye.FogOfWar!.FogAt(home));
    }

    [Fact]
    public void RoadsAndSeaLanesGoWithTheirMap()
    {
        static int Lines() =>
            Scenes.FindAll<RoadShow>().Count(road => road.SceneObject.Name is "Base-roadRoad" or "Base-seaRoad");
        Watch("match/103");
        var own = Lines();

        Watch("match/102");
        Watch("match/103");

        Assert.NotEqual(0, own);
        Assert.Equal(own, Lines());
    }

    [Fact]
    public void TroopPlatesLieUnderThoseOfBuildings()
    {
        Watch();
        SeeEverything();
        StepUntil(() => View.Units.Any(unit => unit.Panel is not null));

        var lowest = View.Builds.Min(build => build.Panel!.SceneObject.Index);
        Assert.All(
            View.Units.Where(unit => unit.Panel is not null),
            unit => Assert.True(unit.Panel!.SceneObject.Index < lowest)
        );
    }

    [Fact]
    public void TheFogCoversAMapThatIsWiderThanItsUsualSquare()
    {
        Watch(fog: true);
        var farAway = new SceneObject("scout") { Position = new(-95, 0, 0) };
        farAway.Add<Fog.FogOfWar>();

        Eye.SetSize(new Vector2(200, 60));
        Eye.UpdateCenter(new(100, 0));
        Run(1);

        Assert.Equal(0, Eye.FogOfWar!.FogAt(farAway.Position));
        Assert.Equal(1, Eye.FogOfWar.FogAt(new(-70, 0, 0)));
    }

    [Fact]
    public void TheTableViewShowsTheNumberOfTroopsInTheirPlace()
    {
        var unit = HoldAMarchingUnit(unit => FromNeighbour(unit).Length() > 2.5f);
        Eye.SetPosition(unit.GetRealPosition());
        Eye.SetProcess(4);
        Run(0.5f);

        Assert.True(Match.View.IsTable);
        Assert.Equal($"{unit.State.Health}", unit.Panel!.text.Content);
        var place = Eye.Camera.ToScreen(unit.GetRealPosition()) with { Z = 0 };
        Assert.True(Vector3.Distance(place, unit.Panel.text.SceneObject.Position) < 1);
    }

    [Fact]
    public void ATroopsNumberStaysClearOfThePlateOfTheBuildingThatItLeaves()
    {
        var unit = HoldAMarchingUnit();
        var home = View.FindBuild(unit.State.Move.Positions[0])!;
        Eye.SetPosition(unit.GetRealPosition());
        Eye.SetProcess(7);
        Run(0.5f);

        Assert.True(Vector3.Distance(unit.GetRealPosition(), home.GetPosition()) < 0.5f);
        var apart = unit.Panel!.text.SceneObject.Position - home.Panel!.numText.SceneObject.Position;
        Assert.InRange(Math.Abs(apart.Y) / unit.Panel.SceneObject.Scale.Y, 30, 45);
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
            other != unit && Vector3.Distance(unit.GetRealPosition(), other.GetRealPosition()) < 0.25f;
        static List<UnitElement> FindMeeting()
        {
            var counted = View.Units.Where(IsCounted).ToList();
            return counted.FindAll(unit => counted.Exists(other => Meets(unit, other)));
        }
        Watch();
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
    public void TheDotsOfTroopsCanBeSeenOnTheMinimapOfTheLargestMap()
    {
        Watch("official/$12");
        StepUntil(() => View.Units.Any(unit => unit.ShowHealth()));

        var dot = View.Units.First(unit => unit.ShowHealth()).mapItem.SceneObject;

        Assert.InRange(dot.Scale.X * Match.View.MiniMap.ratio, 3.8f, 11);
    }

    [Fact]
    public void AVeryWideWindowSeesALimitedWidth()
    {
        Watch();
        var usual = Eye.GetOffsetX(10);
        var screen = SystemInput.screenSize;

        SystemInput.screenSize = new(6000, 1000);
        var wide = Eye.GetOffsetX(10);
        SystemInput.screenSize = screen;

        Assert.InRange(wide, usual, 100);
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
    public void ATowerShootsFromItsMuzzle()
    {
        var tower = Templates.Find("Skins/Build/tower-cannon")!.Get<TowerSkin>()!;

        Assert.NotNull(tower.muzzle);
        Assert.Same(tower.muzzle, ((CastSkin)tower).GetOrigin(new()));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ATornadoGivesBackWhatItCarries(bool isCutShort)
    {
        Watch();
        var home = new SceneObject("troop");
        var figure = new SceneObject("figure");
        figure.SetParent(home);
        var tornado = new SceneObject("tornado").Add<TornadoEffect>();
        tornado.rotation = tornado.SceneObject.Add<AnimationManagerHelper>();
        tornado.SetTarget(figure);
        tornado.OnStart("");
        Assert.Same(tornado.SceneObject, figure.Parent);

        if (isCutShort)
            tornado.Clear();
        else
            tornado.OnEnd("");

        Assert.Same(home, figure.Parent);
    }

    [Fact]
    public void AMaskRevealsItsCellsAroundTheViewersPlaceOnTheGround()
    {
        var drawer = new Fog.SoftwareFogDrawer();
        drawer.Initialise(new(new(32, 32), size: 32));
        drawer.Clear(byte.MaxValue);
        bool[] leftHalf = [.. Enumerable.Range(0, 9 * 9).Select(i => i % 9 < 4)];

        drawer.Draw(new(new(5, 0, -8), new(4)) { visibleCells = leftHalf });

        var row = drawer.GetValues().Slice(8 * 32, 32);
        Assert.Equal((0, 255), (row[20], row[22]));
    }

    [Fact]
    public void FiguresShowOnlyOnTheirKindOfRoad()
    {
        var skin = HoldAMarchingUnit().UnitSkin;

        skin.SetRoadType("sea");
        Assert.All(skin.objs, figure => Assert.False(figure.show));

        skin.SetRoadType("");
        Assert.All(skin.objs, figure => Assert.True(figure.show));
    }

    [Theory]
    [InlineData("slash", "Attack")]
    [InlineData("smash", "Attack")]
    [InlineData("fire", "Cast")]
    [InlineData("mend", "Cast")]
    [InlineData("seeker", "Attack")]
    [InlineData("ray", "Attack")]
    [InlineData("blades", "Attack")]
    public void AFigureMovesWithEverySkillOfTheHeroes(string effect, string motion)
    {
        var unit = HoldAMarchingUnit();

        Cast(unit, effect, Match.Capital);

        Assert.Equal(motion, unit.UnitSkin.Figure(0)!.animator!.Current);
    }

    [Fact]
    public void HealingShowsOnEveryTarget()
    {
        var healer = HoldAMarchingUnit();
        BuildElement[] healed = [.. View.Builds.Take(3)];

        Cast(healer, "mend", healed);

        Assert.All(
            healed,
            build => Assert.Contains(build.SceneObject.Children, child => child.Name == "Effects-Skill/mend")
        );
    }

    [Fact]
    public void ABuffSoundsWhenItBeginsAndNotWhenItsWearerComesIntoView()
    {
        var unit = HoldAMarchingUnit();
        var buff = GameCoreManager.single.GetAll<BuffDefine>().First(row => row.effect == "frost");
        BuffInfo[] buffs = [new() { BuffId = buff.Id }];
        bool Sounds() => unit.UnitSkin.Figure(0)!.SceneObject.Find<BuffEffect>()!.audio!.IsPlaying;

        unit.BuffManager.Init(buffs, unit.UnitSkin);
        Assert.False(Sounds());

        unit.BuffManager.Refresh([]);
        unit.BuffManager.Refresh(buffs);
        Assert.True(Sounds());
    }

    [Fact]
    public void ACheckEndsTheBuffsWhoseTimeIsOver()
    {
        HoldAMarchingUnit();
        var rows = GameCoreManager.single.GetAll<BuffDefine>().Where(row => row.effect?.Length > 0).ToList();
        int[] ends = [Global.gameTime - 1, 0, Global.gameTime + 1];
        var buffs = new SceneObject("unit").Add<BuffManager>();
        buffs.Init([.. ends.Select((end, i) => new BuffInfo { BuffId = rows[i].Id, Time = end })], null);

        buffs.Check();
        buffs.Check();

        Assert.Equal([rows[1].effect, rows[2].effect], buffs.GetBuffList().Select(buff => buff["key"].Text));
    }

    [Fact]
    public void FiguresWithoutHealthFallAndStandUpAgain()
    {
        var skin = HoldAMarchingUnit().UnitSkin;
        skin.RefreshItem("footman", 1);
        var figures = skin.objs.ToList();

        skin.UpdateHealth([5, 0]);
        Run(skin.hideTime + 0.1f);
        Assert.Equal([true, false, false], figures.Select(figure => figure.show));

        skin.UpdateHealth([5, 0, 2]);
        Assert.Equal([true, false, true], figures.Select(figure => figure.show));

        skin.Destroy();
        Assert.All(figures, figure => Assert.True(CacheService.single.Holds(figure.SceneObject)));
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

    private static bool Overlap(SceneObject one, SceneObject other)
    {
        var a = one.Get<RectNode>()!;
        var b = other.Get<RectNode>()!;
        var lowerLeft = Vector2.Max(a.WorldPoint(Vector2.Zero), b.WorldPoint(Vector2.Zero));
        var upperRight = Vector2.Min(a.WorldPoint(Vector2.One), b.WorldPoint(Vector2.One));
        return upperRight.X - lowerLeft.X > 1 && upperRight.Y - lowerLeft.Y > 1;
    }

    private static void Cast(UnitElement caster, string effect, params BuildElement[] targets)
    {
        var skill = GameCoreManager.single.GetAll<SkillDefine>().Single(row => row.effect == effect);
        var cast = new SkillMessage { SkillId = skill.Id };
        cast.PositionList.AddRange(targets.Select(target => target.Offset));
        cast.TargetList.AddRange(targets.Select(target => target.Data));
        caster.OnMessage(new() { Event = MessageEvent.Skill, Content = cast });
    }

    /// <summary>From the building that it leaves or nears.</summary>
    private static Vector3 FromNeighbour(UnitElement unit) =>
        unit.GetRealPosition() - (unit.Panel!.Neighbour?.GetPosition() ?? unit.GetRealPosition());

    private UnitElement HoldAMarchingUnit(Func<UnitElement, bool>? isWanted = null)
    {
        bool Marches(UnitElement unit) =>
            unit is { State.Status: GameUnitStatus.Moving, Panel: not null } && isWanted?.Invoke(unit) != false;
        Watch();
        SeeEverything();
        StepUntil(() => View.Units.Any(Marches));
        Match.IsHeld = true;
        return View.Units.First(Marches);
    }
}

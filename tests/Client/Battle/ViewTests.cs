namespace Hexmarch.Tests;

using System.Numerics;
using global::Game;
using global::Core.Basics;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;
using global::Game.Effects;
using global::Game.Elements;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

public partial class ViewTests : WithMatch
{
    private FreeCamera Eye => Match.View.FreeCamera;

    [Fact]
    public void EveryBuildingAndUnitOfTheTablesHasItsLook()
    {
        var tables = GameCoreManager.single;
        var builds = tables.GetAll<BuildDefine>().Select(row => $"Skins/Build/{row.ParentKey}-{row.Key}");
        var units = tables
            .GetAll<UnitDefine>()
            .SelectMany(row => row.Category == UnitState.Troops ? LooksOf(row.Key) : [row.Key])
            .Select(look => $"Skins/UnitItem/{look}");

        Assert.All(builds.Concat(units), name => Assert.NotNull(Templates.Find(name)));

        static string[] LooksOf(string troop) => [$"{troop}-1", $"{troop}-2", $"{troop}-3"];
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

    [Fact]
    public void AReportWithoutAPlaceInTheViewIsLogged()
    {
        Watch();
        var build = View.Builds.First(build => build.State.IdentityNumber == 0).Data;
        var area = Match.Logic.MakeArea();
        var (id, cell) = (build.IdProp.Id, build.GetPosition());
        var usual = LogTools.settings.error;
        LogTools.settings.error = true;
        using var log = PlatformLog.Capture();

        View.CreateBuild(build);
        View.DestroyBuild(build);
        View.DestroyBuild(build);
        View.UpdateBuild(build, null);
        View.DestroyArea(area);

        LogTools.settings.error = usual;
        Assert.Collection(
            log.Texts,
            line => Assert.Contains($"[BigGameService] Id->{id} {cell} CreateBuild is exist", line),
            line => Assert.Contains($"[BigGameService] Id->{id} {cell} DestroyBuild not exist", line),
            line => Assert.Contains($"[BigGameService] Id->{id} UpdateBuild not exist", line)
        );
    }

    [Fact]
    public void EveryTerritoryIsFilledWithItsOwnersColour()
    {
        // The capital's land has a long straight border.
        Watch("official/$2");
        Assert.All(
            Scenes.FindAll<MapAreaShow>(),
            area => Assert.True(area.mesh.Mesh is { Triangles.Count: > 0 }, $"at {area.text.SceneObject.Position}")
        );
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
    public void ATowersFiguresAreNumbersAndReadAsTexts()
    {
        Watch("match/104");
        SeeEverything();
        var tower = View.Builds.First(build => build.State.Family == BuildFamily.Tower);
        var attr = tower.State.Attr;
        Run(0.3f);

        var figures = tower.GetValue();

        Assert.Equal(["shoot", "time", "defense", "allHealth"], figures.Select(figure => figure["key"].Text));
        Assert.Equal(
            [$"{attr.Attack}", $"{attr.AttackSpeedResult / 1000f}s", $"{attr.Defense}", $"{tower.State.AllHealth}"],
            figures.Select(figure => figure["value"].Text)
        );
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

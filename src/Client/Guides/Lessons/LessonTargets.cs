namespace Game.Scripts.Helper;

using System.Numerics;
using Game.Defines;
using Game.Elements;
using Game.Managers;
using global::Core.Defines;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;
using project.core.component;

/// <summary>
/// Names the things on the map that a lesson's hints point at, as the match stands now, and brings them into sight.
/// A name that fits nothing is left out, so that its hint makes way for the next. The names: docs/guides.md.
/// </summary>
public sealed class LessonTargets : NodeHelper
{
    private const float RefreshSeconds = 0.2f;

    /// <summary>
    /// An attack needs this multiple of the defenders, because of walls and of production during the march.
    /// </summary>
    private const float Margin = 2;

    /// <summary>The part of the window's half width and half height that the HUD leaves free.</summary>
    private static readonly Vector2 FreeArea = new(0.55f, 0.42f);

    /// <summary>That area lies this far above the middle: a drag's cancel zone stands above the panel of standing orders.</summary>
    private const float FreeAreaLift = 0.15f;

    /// <summary>A lesson's land is small, and is seen from nearer than that of a battle.</summary>
    private const float NearestZoom = 1.7f;

    private double _nextRefresh;
    private bool _hasFramedBoard;

    public GuideTipHelper targets = null!;
    public GuideSpotlight spotlight = null!;

    /// <summary>The button that brings the hint's buildings back into sight.</summary>
    public Button showMe = null!;

    private static IEnumerable<BuildElement> Buildings => BigGameService.single.Builds;

    protected override void WhenStarted() =>
        showMe.clicked.Add(() => LookAt(spotlight.Stops.Where(stop => stop.Get<RectNode>() is null)));

    protected override void EachFrame()
    {
        if (Page is null || Stage.Clock.RealTime < _nextRefresh)
            return;
        _nextRefresh = Stage.Clock.RealTime + RefreshSeconds;
        NameTargets();
        if (Page.state["mapType"].Text != "Single")
            return;
        NameAims();
        if (_hasFramedBoard)
            return;
        _hasFramedBoard = true;
        LookAt(Buildings.Select(build => build.SceneObject));
    }

    private static bool IsOwn(BuildElement build) => build.State.Relation == Relation.Self;

    /// <summary>Also a free building: what the player can take.</summary>
    private static bool IsForeign(BuildElement build) => !build.State.IsOnLocalSide;

    /// <summary>Where the player's troops attack. Those that march to his own side do not count.</summary>
    private static BuildElement? AttackedBy(UnitElement unit) =>
        unit.State is { IsSelf: true, Move.Plan: [.., var goal] }
            ? Buildings.FirstOrDefault(build => build.Offset == goal && IsForeign(build))
            : null;

    private static IEnumerable<BuildElement> Neighbours(BuildElement? build) =>
        Buildings.Where(other =>
            build is not null && other != build && RoadService.single.HasRoad(build.Offset, other.Offset)
        );

    private static void LookAt(IEnumerable<SceneObject> things)
    {
        var places = things.Select(thing => thing.Position with { Y = 0 }).ToList();
        if (places.Count == 0 || Scenes.Find<FreeCamera>() is not { } camera)
            return;
        var middle = (places.Aggregate(Vector3.Min) + places.Aggregate(Vector3.Max)) / 2;
        var point = camera.GetPoint();
        var zoom = camera.process;

        // The camera tries one zoom after the other, and is back in its place before anything is drawn.
        var fitting = NearestZoom;
        var aim = middle;
        for (; fitting < camera.max; fitting += 0.1f)
        {
            camera.SetProcess(fitting);
            camera.SetPosition(middle);
            var belowMiddle = SystemInput.screenCenter * new Vector2(1, 1 - FreeAreaLift);
            aim = camera.Camera.ToRay(belowMiddle).MeetsGround() ?? middle;
            camera.SetPosition(aim);
            if (places.TrueForAll(place => IsInFreeArea(camera.Camera, place)))
                break;
        }
        camera.SetProcess(zoom);
        camera.SetPosition(point);
        camera.ToPosition(aim, fitting);
    }

    private static bool IsInFreeArea(Camera camera, Vector3 place)
    {
        var pixel = MathTools.ToUIVector2(camera.ToScreen(place));
        var fromMiddle = Vector2.Abs(pixel / SystemInput.screenCenter - new Vector2(1, 1 + FreeAreaLift));
        return fromMiddle.X < FreeArea.X && fromMiddle.Y < FreeArea.Y;
    }

    private void NameTargets()
    {
        var own = Buildings.Where(IsOwn).ToList();
        var capital = own.Find(build => build.State.Family == BuildFamily.Base);
        var strongest = own.MaxBy(build => build.State.Health);
        var front = own.SelectMany(Neighbours).Where(IsForeign);
        var weakest = front.MinBy(build => build.State.Health);
        Name("strongest", strongest);
        Name("nextTarget", weakest);

        var needed = weakest?.State.Health * Margin;
        var areAllFull = own.TrueForAll(build => build.State.Health >= build.State.AllHealth);
        var (attacker, weakTarget) = FindAttack(own);
        Name("attacker", attacker);
        Name("weakTarget", weakTarget);
        Name("hardTarget", own.Sum(build => build.State.Health) > needed || areAllFull ? weakest : null);
        Name("attacked", BigGameService.single.Units.Select(AttackedBy).FirstOrDefault(goal => goal is not null));

        var waypoint = Neighbours(capital).MinBy(build => IsOwn(build) ? 0 : 1);
        Name("waypoint", waypoint);
        Name("beyondWaypoint", Neighbours(waypoint).FirstOrDefault(build => build != capital));
        var beaten = FindBeaten(own);
        Name("beaten", beaten);
        Page!.state[GuideComponent.COMPONENT_KEY][GuideComponent.FAR_AHEAD] = beaten is not null;
        Name("upgradable", FindUpgradable());
        Name("upgraded", own.Find(build => build.Panel is { ShowsValue: true }));
    }

    private void NameAims()
    {
        var hud = Page!.state["handle"];
        var item = hud["selectItemList"].FirstOrDefault(slot => slot["held"].Flag)?["id"].Int ?? 0;
        Name("skillTarget", FindTarget(hud["skillList"][0]["id"].Int));
        Name("itemTarget", FindTarget(GameCoreManager.single.Get<Tool>(item)?.DirectId ?? 0));
    }

    /// <summary>
    /// The weakest neighbour that one own building can take alone, and that building. Where enemies are coming, the men are needed.
    /// </summary>
    private static (BuildElement? Attacker, BuildElement? Target) FindAttack(List<BuildElement> own) =>
        own.Where(build => !BigGameService.single.Units.Any(unit => unit.Threatens(build.Offset)))
            .SelectMany(attacker => Neighbours(attacker).Where(IsForeign).Select(target => (attacker, target)))
            .Where(attack => attack.target.ShowHealth())
            .Where(attack => attack.attacker.State.Health > attack.target.State.Health * Margin)
            .OrderBy(attack => attack.target.State.Health)
            .ThenByDescending(attack => attack.attacker.State.Health)
            .FirstOrDefault();

    /// <summary>A capital of the campaign that an all-out attack would take, for a player who has never made one.</summary>
    private static BuildElement? FindBeaten(List<BuildElement> own)
    {
        const float MoreThanEnemies = 1.5f;
        var isTaught = GameSingleManager.single.IsGuideDone(project.game.Global.AllOutGuide);
        if (isTaught || GameCoreManager.single.MapType != MapType.Challenge)
            return null;
        var troops = own.Sum(build => build.State.Health);
        var enemies = Buildings.Where(build => IsForeign(build) && build.State.Account is not null).ToList();
        if (troops < MoreThanEnemies * enemies.Sum(build => build.State.Health))
            return null;
        return enemies
            .Where(build =>
                build.State.Family == BuildFamily.Base && build.ShowHealth() && troops > TroopsToTake(build)
            )
            .MinBy(TroopsToTake);
    }

    /// <summary>The capital fills up while the attackers are on their way, and they do not arrive together.</summary>
    private static float TroopsToTake(BuildElement capital)
    {
        const int Reserves = 40;
        const float WhenScattered = 1.25f;
        var defenders = Math.Min(capital.State.Health + Reserves, capital.State.AllHealth);
        return WhenScattered * defenders * (100 + capital.State.Attr.Defense) / 100;
    }

    /// <summary>The HUD's list of buildings knows which of them can pay an upgrade.</summary>
    private BuildElement? FindUpgradable()
    {
        var row = Page!.state["handle"]["buildList"].FirstOrDefault(row => row["show"].Flag && row["handle"].Count > 0);
        return row is null ? null : BigGameService.single.FindBuild(row["id"].Text);
    }

    /// <summary>
    /// A target for a skill or an item: the nearest building on which it works now. Troops that join a full building are lost,
    /// so one with room comes first, and what harms enemies is rather shown on one than on a building that belongs to nobody.
    /// </summary>
    private static BuildElement? FindTarget(int directId)
    {
        if (GameCoreManager.single.GetDirect(directId) is not { } skill || Global.IdentityData is not { } player)
            return null;
        var isForPlace = skill.TargetMode == TargetModeDefine.Range;
        var home = Buildings.FirstOrDefault(build => IsOwn(build) && build.State.Family == BuildFamily.Base);
        var targets = Buildings
            .Where(build => isForPlace || skill.ValidTarget(build.GetDataType(), build.GetKey()))
            .Where(build => skill.ValidIdentity(player, build.GetIdentityData()))
            .OrderBy(build => IsOwn(build) && build.State.Health >= build.State.AllHealth)
            .ThenBy(build => build.State.Account is null)
            .ThenBy(build => home is null ? 0 : Vector3.Distance(build.GetPosition(), home.GetPosition()))
            .ToList();
        return targets.Find(Works) ?? targets.FirstOrDefault();

        bool Works(BuildElement build) =>
            PlayerService.single.RefuseAim(
                directId,
                isForPlace ? DefineType.NodeByte : DefineType.BuildByte,
                MathTools.ToVector2Byte(build.Offset)
            ) == "";
    }

    private void Name(string name, CoreElement? target)
    {
        if (target is null)
            targets.UnregisterItem(name);
        else
            targets.Register3DItem(name, target.SceneObject);
    }
}

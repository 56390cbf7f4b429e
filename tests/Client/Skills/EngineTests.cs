/*
 * Checks the engines that carry out a skill: when their changes reach the target, what they show
 * meanwhile, and whether objects, marks and entities are given back. Skill registers an engine
 * type as a skill plan, and Cast makes the engine, sets target and changes, and ignites it; Run
 * then moves time on to the moments worth checking. Kinds drives the tests that cover the engines
 * together. Most timing rests on one sum: four cells at speed 4 take one second.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Core.Defines;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv;

public class EngineTests : SceneTest
{
    /// <summary>Every engine, an effect that it can show, and whether it carries changes.</summary>
    private static readonly (Type Engine, string? Effect, bool Delivers)[] Kinds =
    [
        (typeof(ShootEngine), "arrow", true),
        (typeof(ThrowEngine), "ball", true),
        (typeof(AttackEngine), "fire", true),
        (typeof(WreckEngine), "boulder", true),
        (typeof(RayShootEngine), "arrow", false),
        (typeof(RayThrowEngine), "ball", false),
        (typeof(AutoEngine), "slash", true),
        (typeof(FallEngine), "stars", true),
        (typeof(ShootMultipleEngine), "arrow", true),
        (typeof(MultipleEngine), "smash", true),
        (typeof(MultipleShootEngine), "volley", true),
        (typeof(MultipleThrowEngine), "bomb", true),
        (typeof(MultipleAutoEngine), "fire", true),
        (typeof(MultipleSpitEngine), "fire", true),
        (typeof(AreaEngine), "smash", true),
        (typeof(GroupEngine), "flames", true),
        (typeof(BasicEngine), "sign", true),
        (typeof(DefaultEngine), "horn", true),
        (typeof(BuffEngine), "mend", true),
        (typeof(ComplexEngine), "testWarp", true),
        (typeof(LaserEngine), "testBeam", false),
        (typeof(BaseEngine), null, false),
    ];

    /// <summary>The rules count no flight for them.</summary>
    private static readonly Type[] _hitAfterTheirCastTime =
    [
        typeof(AutoEngine),
        typeof(MultipleAutoEngine),
        typeof(MultipleEngine),
        typeof(MultipleSpitEngine),
    ];

    private readonly Fighter _caster;
    private readonly Fighter _target;
    /// <summary>
    /// There are two, so that a lost, doubled or reordered delivery shows in the target's list. One
    /// full delivery adds 2 to its count.
    /// </summary>
    private readonly Change[] _changes = [Change.Make(), Change.Make()];

    public EngineTests()
    {
        _caster = MakeFighter();
        _target = MakeFighter(Fighter.Cell(4, 0));
    }

    /// <summary>
    /// What happens to a cast at 0.3 seconds, while it is under way. Lands leaves it alone, and
    /// EffectIsMissing is set up before the cast by asking for an effect name that does not exist.
    /// </summary>
    public enum Fate
    {
        Lands,
        TargetDies,
        CasterDies,
        Cancelled,
        EffectIsMissing,
        EngineIsDestroyed,
    }

    public static TheoryData<Fate> Fates => [.. Enum.GetValues<Fate>()];

    [Theory]
    [MemberData(nameof(Fates))]
    public void EveryEngineAppliesItsChangesOnceAndReturnsItsObjects(Fate fate)
    {
        // Reflection collects the concrete engines of the assembly, so a new engine fails here
        // until it has a row in Kinds.
        Assert.Equal(
            typeof(BaseEngine)
                .Assembly.GetTypes()
                .Where(type => type.IsAssignableTo(typeof(BaseEngine)) && !type.IsAbstract)
                .ToHashSet(),
            Kinds.Select(kind => kind.Engine).ToHashSet()
        );
        Assert.All(
            Kinds,
            kind =>
            {
                // Each engine gets fresh fighters, because the fate may recover them and because
                // the list of changes must start empty.
                var caster = MakeFighter();
                var target = MakeFighter(Fighter.Cell(4, 0));
                caster.figures = 3;
                var engine = CastLong(
                    kind.Engine,
                    fate == Fate.EffectIsMissing ? "madeUp" : kind.Effect,
                    caster,
                    target
                );
                Run(0.3f);
                Assert.True(engine.IsRunning);
                // The objects are collected while the cast runs, since afterwards the effects can
                // no longer be found in the scene. The engine's own object is among them, so a
                // length above 1 means that an effect is shown.
                var objects = Scenes
                    .FindAll<Effect>()
                    .Cast<Component>()
                    .Append(engine)
                    .Select(part => part.SceneObject)
                    .ToArray();
                Assert.Equal(fate != Fate.EffectIsMissing && kind.Effect is not null, objects.Length > 1);

                switch (fate)
                {
                    case Fate.TargetDies:
                        target.Recovery();
                        break;
                    case Fate.CasterDies:
                        caster.Recovery();
                        break;
                    case Fate.Cancelled:
                        engine.Cancel();
                        break;
                    case Fate.EngineIsDestroyed:
                        engine.SceneObject.Destroy();
                        break;
                }
                Run(3);

                // The fate makes no difference: a cast that was cancelled, lost its caster or had
                // no effect still delivers its changes exactly once, even to a target that was
                // recovered. Engines that carry none leave the list empty.
                Assert.Equal(kind.Delivers ? _changes : [], target.Changes);
                Assert.Equal(0, target.Marks);
                // An object must have been destroyed or be back in the pool; one that is neither
                // would be a leak.
                Assert.All(
                    objects,
                    obj => Assert.True(obj.IsGone || CacheService.single.Holds(obj), $"{obj} is not in the pool")
                );
                Assert.Empty(Scenes.FindAll<Effect>());
                Assert.Equal(0, World.RecordsOf<SkillData>().Count);
                // The fighters still in the scene account for the placements that remain, so the
                // engines and effects have left none behind.
                Assert.Equal(Scenes.FindAll<Fighter>().Count, World.RecordsOf<Placement>().Count);
            }
        );
    }

    [Fact]
    public void ASceneThatEndsInMidFlightLeavesNoEntityAndNoCall()
    {
        foreach (var kind in Kinds)
            CastLong(kind.Engine, kind.Effect, _caster, _target);
        Run(0.3f);
        EndScene();
        // Counted only after the scene has ended, so changes handed over during the closing are
        // accepted. What must not happen is a late call that adds more while time runs on.
        var changes = _target.Changes.Count;
        Run(3);
        Assert.Equal(0, World.Count);
        Assert.Equal(changes, _target.Changes.Count);
    }

    [Fact]
    public void AShotFollowsItsTargetAndItsObjectsServeTheNextCast()
    {
        var skill = Skill(typeof(ShootEngine), "arrow");
        var engine = Cast(skill);
        var arrow = Scenes.Find<MissileEffect>()!;
        // The target is moved while the arrow flies. At 0.98 seconds the arrow must be close to
        // its present position, with the mark still set and no change applied.
        Run(0.98f, () => _target.MoveTo(_target.GetPosition() + Vector3.UnitZ * 0.01f));
        Assert.Equal((0, 1), (_target.Changes.Count, _target.Marks));
        AssertNear(_target.GetPosition(), arrow.projectile!.Position, within: 0.2f);
        // This brings the time to 1.02 seconds, just past the one second of flight, which the
        // target's movement has not lengthened.
        Run(0.04f);
        Assert.Equal(_changes, _target.Changes);
        AssertNear(_target.GetPosition(), arrow.explosionParticle!.SceneObject.Position);
        Assert.True(arrow.explosionParticle.SceneObject.IsShown && arrow.explosionAudio!.IsPlaying);

        // A caster may still hold an engine that has ended.
        engine.Cancel();
        Assert.Equal(["Start", "End"], _caster.Heard);
        // The next cast must get the same engine and arrow back from the pool, not new ones.
        Assert.Same(engine, Cast(skill));
        Assert.Same(arrow, Scenes.Find<MissileEffect>());
    }

    [Fact]
    public void AShotDoesNotChaseTheTroopThatReusesItsDeadTarget()
    {
        Cast(Skill(typeof(ShootEngine), "arrow"));
        var arrow = Scenes.Find<MissileEffect>()!;
        _target.Recovery();
        Run(0.1f);
        // Confirms that the new fighter really is the recovered object at another place; without
        // that reuse the test would prove nothing. The arrow must still burst at the cell where
        // its target died.
        Assert.Same(_target, MakeFighter(new(-9, 0, 9)));
        Run(1);
        AssertNear(Fighter.Cell(4, 0), arrow.explosionParticle!.SceneObject.Position);
    }

    [Fact]
    public void AThrowArchesAndLandsWhenTheRulesLandIt()
    {
        var skill = Skill(typeof(ThrowEngine), "ball");
        Cast(skill);
        var ball = Scenes.Find<MissileEffect>()!.projectile!;
        Assert.InRange(_caster.Elevation, -60, -50);
        Run(0.52f);
        // Halfway through a throw of t = 1 second the ball is at its highest, g * t * t / 8 = 9.8
        // / 8 = 1.225 above the middle cell.
        AssertNear(Fighter.Cell(2, 0) + Vector3.UnitY * 9.8f / 8, ball.Position, within: 0.01f);
        // The time is now 0.98 seconds, shortly before the landing; the next step passes one
        // second.
        Run(0.46f);
        Assert.Empty(_target.Changes);
        Run(0.06f);
        Assert.Equal(_changes, _target.Changes);

        // With the target on the caster's own position there is no distance to aim over, and the
        // elevation must be 0.
        _target.MoveTo(_caster.GetPosition());
        Cast(skill);
        Assert.Equal(0, _caster.Elevation);
    }

    [Theory]
    [InlineData(typeof(ShootEngine), "arrow")]
    [InlineData(typeof(AutoEngine), "slash")]
    [InlineData(typeof(MultipleShootEngine), "volley")]
    [InlineData(typeof(ShootMultipleEngine), "arrow")]
    [InlineData(typeof(LaserEngine), "testBeam")]
    [InlineData(typeof(BuffEngine), "mend")]
    public void ACastWithoutATargetEndsAtTheIgnition(Type type, string effect)
    {
        var skill = Skill(type, effect);
        // With a cast time, a cast that had started would still be running at the check after the
        // ignition.
        skill.castTime = 0.1f;
        var engine = EngineService.single.MakeEngine(_caster, skill);
        // The engine for several targets gets an empty list, the others a list whose one entry is
        // null. The caster must then hear nothing, not even a start.
        engine.Set((Life?[])(type == typeof(ShootMultipleEngine) ? [] : [null])).Ignition(_caster);
        Assert.False(engine.IsRunning);
        Run(1);
        Assert.Empty(_caster.Heard!);
        Assert.Empty(Scenes.FindAll<Effect>());
    }

    [Fact]
    public void ShotsWithoutACountedFlightHitWhenTheCastTimeIsOver() =>
        Assert.All(
            _hitAfterTheirCastTime,
            type =>
            {
                // CastLong gives these engines a cast time of 0.5 seconds. Nothing may arrive at
                // 0.45 and everything must have arrived at 0.55, although the skill's speed would
                // allow for another second of flight.
                var target = MakeFighter(Fighter.Cell(4, 0));
                CastLong(type, "fire", _caster, target);
                Run(0.45f);
                Assert.Empty(target.Changes);
                Run(0.1f);
                Assert.Equal(_changes, target.Changes);
            }
        );

    [Fact]
    public void ACastThatIsCancelledBeforeItMarksGivesItsChangesAndReleasesNothing()
    {
        // With no figures on the target the changes arrive inside Cast, before any frame has run.
        // The count of marks must stay at 0 and not drop below it, as no mark was set.
        _target.figures = 0;
        Cast(Skill(typeof(MultipleShootEngine), "volley"));
        Assert.Equal(_changes, _target.Changes);
        Assert.Equal(0, _target.Marks);
    }

    [Theory]
    [InlineData(typeof(MultipleShootEngine), 1, 0, 3)]
    [InlineData(typeof(MultipleShootEngine), 9, 0, 3)]
    [InlineData(typeof(MultipleShootEngine), 1, 0.1f, 3)]
    [InlineData(typeof(MultipleAutoEngine), 2, 0, 6)]
    [InlineData(typeof(ShootMultipleEngine), 4, 0, 1)]
    [InlineData(typeof(ShootMultipleEngine), 1, 0.1f, 1)]
    [InlineData(typeof(AutoEngine), 0, 0, 0)]
    [InlineData(typeof(FallEngine), 0, 0.1f, 0)]
    [InlineData(typeof(FallEngine), 4, 0.1f, 4)]
    public void AVolleyFiresEachShotOnceAndEnds(Type type, int number, float interval, int shots)
    {
        // The caster has three figures. MultipleShootEngine fires one shot for each of them
        // whatever the number says, and MultipleAutoEngine multiplies the two, 2 * 3 = 6.
        // ShootMultipleEngine fires one for its single target, and FallEngine goes by the number
        // alone.
        var skill = Skill(type, "arrow");
        skill.number = number;
        skill.intervalTime = interval;
        _caster.figures = 3;
        var engine = Cast(skill);
        // At 0.6 seconds the longest volley, four shots 0.1 apart, has been fired and none has
        // gone yet, so the count is complete.
        Run(0.6f);
        Assert.Equal(shots, Scenes.FindAll<MissileEffect>().Count);
        Run(2);
        Assert.False(engine.IsRunning);
        Assert.Equal(0, _target.Marks);
        // Each falling shot carries all changes; the other volleys have one shot for each target's.
        Assert.Equal(type == typeof(FallEngine) && shots > 0 ? shots * 2 : 2, _target.Changes.Count);
    }

    [Fact]
    public void AVolleyWhoseShotsAreAllTakenOutOfTheAirIsOver()
    {
        var skill = Skill(typeof(FallEngine), "stars");
        skill.number = 2;
        var engine = (VolleyEngine)Cast(skill);
        Run(0.3f);
        // A negative index has no target, while an index beyond the two shots still gives the
        // target.
        Assert.Equal([null, _target, _target], new[] { -1, 0, 5 }.Select(engine.GetTarget));
        engine.DestroyEffect(1);
        // Destroying the same shot again must not count as the second one, or the volley would end
        // with shot 0 still in the air.
        engine.DestroyEffect(1);
        Assert.True(engine.IsRunning);
        engine.DestroyEffect(0);
        Assert.False(engine.IsRunning);
        // No shot landed, yet the changes arrive once, not once for each destroyed shot.
        Assert.Equal((2, 0), (_target.Changes.Count, _target.Marks));
    }

    [Fact]
    public void TheShotsOfDeadFiguresAreSkipped()
    {
        var skill = Skill(typeof(MultipleShootEngine), "arrow");
        skill.intervalTime = 0.2f;
        _caster.figures = 4;
        var engine = Cast(skill);
        // Shots are due at 0, 0.2, 0.4 and 0.6 seconds, so two are in the air when the figures
        // die, and the later two must be left out.
        Run(0.3f);
        _caster.figures = 0;
        Run(0.6f);
        Assert.Equal(2, Scenes.FindAll<MissileEffect>().Count);
        // At 1.3 seconds the second shot, fired at 0.2, has landed as well, and the skipped ones
        // must not keep the engine running.
        Run(0.4f);
        Assert.False(engine.IsRunning);
    }

    [Fact]
    public void AReadyCastGrowsUntilItIsConfirmedOrGivenUp()
    {
        var skill = Skill(typeof(ShootEngine), "fire");
        skill.castType = SkillCastType.Ready;
        skill.readyTime = 1;
        var engine = Cast(skill);
        Run(FrameTime);
        // Power has a floor: after one frame of a one-second preparation it is already 0.15. It
        // then follows the time, reaching 0.5 at half a second, and stops at 1.
        Assert.Equal(0.15f, engine.power);
        Run(0.48f);
        Assert.Equal(0.5f, Scenes.Find<BulletEffect>()!.projectileParticle!.SceneObject.Scale.X, 0.001f);
        Run(2);
        Assert.Equal(1, engine.power);
        // A cast given up while getting ready reports Stop and delivers nothing, unlike one that
        // is cancelled after its start.
        engine.Cancel();
        Assert.Equal(["Ready", "Stop"], _caster.Heard);
        Assert.Empty(_target.Changes);

        skill.readyTime = 0;
        engine = Cast(skill);
        // A preparation time of 0 must give full power at once and not a division by zero.
        engine.UpdatePower();
        Assert.Equal(1, engine.power);
        engine.Confirm();
        // The second confirmation must do nothing, so only one Start is heard for this cast.
        engine.Confirm();
        // An automatic caster confirms by itself: the cast below gets its Start without a call to
        // Confirm.
        _caster.auto = true;
        Cast(skill);
        Run(1.1f);
        Assert.Equal(["Ready", "Start", "Ready", "Start", "End", "End"], _caster.Heard![2..]);
    }

    [Theory]
    [InlineData(1.9f, 5, 2, "End")]
    [InlineData(0, 3, 0, "Cancel")]
    public void ASustainedCastTicksUntilItsTimeOrItsManaIsOver(float lasts, int ticks, int manaLeft, string ending)
    {
        var skill = Skill(typeof(AreaEngine), "flames");
        skill.castType = SkillCastType.Sustained;
        skill.intervalTime = 0.5f;
        skill.sustainedTime = lasts;
        _caster.mana = 3;
        Cast(skill);
        Run(4);
        // A tick delivers both changes, so five ticks make ten. With a sustained time of 0 only
        // the mana ends the cast, after three ticks, and the caster hears Cancel instead of End.
        Assert.Equal((ticks * 2, manaLeft, 0), (_target.Changes.Count, _caster.mana, _target.Marks));
        Assert.Equal(["Start", ending], _caster.Heard);
    }

    [Fact]
    public void ACastWithoutAFlightOrADurationEndsAtOnce()
    {
        EngineService.single.RegisterSkillPlans();
        var engine = Cast(new() { skillPlan = (int)SkillPlan.Basic });
        // IsType accepts the exact type only, so a derived engine would fail here.
        Assert.IsType<BaseEngine>(engine);
        Assert.False(engine.IsRunning);
    }

    [Fact]
    public void ARayShotPassesAFriendAndBurstsOnTheFirstEnemy()
    {
        World.Add(new CastColliderSystem(World));
        // One body stands at x = 1 with identity 0, the other at x = 2 with identity 2. The shot
        // must pass the first and burst on the surface of the second, at 2 - 0.2 = 1.8, before it
        // gets to its target.
        foreach (var (x, identity) in new[] { (1, 0), (2, 2) })
        {
            var body = MakeFighter(new(x, 0, 0)).entity;
            World.Set(body, new SolidRecord(SolidShape.Sphere(0.2f)));
            World.Set(body, new EntityData { identity = identity });
        }
        var engine = Cast(Skill(typeof(RayShootEngine), "arrow"));
        var arrow = Scenes.Find<MissileEffect>()!;
        Run(0.6f);
        Assert.False(engine.IsRunning);
        AssertNear(new(1.8f, 0, 0), arrow.explosionParticle!.SceneObject.Position, within: 0.01f);
    }

    [Fact]
    public void BuffsComeOffInAnyOrderAndAreWornOnceHoweverOftenTheyAreOpened()
    {
        var wearer = Templates.Find("models/troops/footman")!.Clone();
        var model = wearer.Find<Model>()!;
        var own = model.Materials;
        var frost = ObjectService.single.MakeEffect("Buff/frost", wearer)!.Get<BuffEffect>()!;
        var growth = ObjectService.single.MakeEffect("Buff/testGrowth", wearer)!.Get<BuffEffect>()!;
        // Both buffs are opened twice in turn, yet each may add its material and its growth only
        // once.
        foreach (var buff in new[] { frost, growth, frost, growth })
            buff.Open(wearer);
        Assert.Equal([.. own, frost.material, growth.material], model.Materials);
        Assert.Equal(new(2), wearer.LocalScale);

        // Frost was put on first and comes off first, so closing must take out its own material
        // and leave the other buff's.
        frost.Close();
        Assert.Equal([.. own, growth.material], model.Materials);
        growth.Close();
        Assert.Equal(own, model.Materials);
        Assert.Equal(Vector3.One, wearer.LocalScale);
    }

    /// <summary>A skill that this engine shows. It takes a second to the target, four cells away.</summary>
    private static SkillDefine Skill(Type engine, string? effect)
    {
        // The row in Kinds serves as both skill id and plan number, which keeps the engines' plans
        // apart. The plan must be registered before MakeEngine is asked for it.
        var id = Array.FindIndex(Kinds, kind => kind.Engine == engine);
        EngineService.single.RegisterSkillPlan(id, engine);
        return new()
        {
            Id = id,
            skillPlan = id,
            effect = effect,
            speed = 4,
            number = 1,
            distance = 1,
            range = 1,
        };
    }

    /// <summary>A cast that is under way after 0.3 seconds, whatever its engine.</summary>
    private BaseEngine CastLong(Type engine, string? effect, Fighter caster, Fighter target)
    {
        var skill = Skill(engine, effect);
        // Engines that hit at the end of the cast time need one longer than 0.3 seconds; the
        // others have cast by 0.2 and are then in flight or sustained.
        skill.castTime = _hitAfterTheirCastTime.Contains(engine) ? 0.5f : 0.2f;
        var flies = engine.IsAssignableTo(typeof(ProjectileEngine)) || engine.IsAssignableTo(typeof(VolleyEngine));
        // Engines that send out shots last by their flight, so only the rest get a second of
        // duration.
        skill.sustainedTime = flies ? 0 : 1;
        return Cast(skill, caster, target);
    }

    private BaseEngine Cast(SkillDefine skill) => Cast(skill, _caster, _target);

    private BaseEngine Cast(SkillDefine skill, Fighter caster, Fighter target)
    {
        var engine = EngineService.single.MakeEngine(caster, skill);
        // Target and changes must be set before the ignition, which may already deliver them or
        // end the cast.
        engine.Set(target).Set(new LifeChange(target, _changes)).Ignition(caster);
        return engine;
    }
}

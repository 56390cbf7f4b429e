/*
 * Checks the entity systems that move, turn, hold and hit-test things, and the ballistics used to
 * aim throws. Most tests build entities from small records with the helpers at the end, let the
 * world run for a known time, and compare place or facing with a value worked out by hand. Several
 * cases share one run, so each is an entity of its own with a name that a failure can show.
 * Systems that only some tests need are added to the world by those tests before it runs.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv;

public class EntitySystemTests : SceneTest
{
    [Fact]
    public void EachTrailIsWhereItsFormulaPutsIt()
    {
        // After one second the shot at speed 3 is at x 3, and the flight of 4 units in two seconds
        // is half way at 2. The flat throw has gone 2 across and fallen 9.8 / 2 = 4.9. The curve
        // is at half its time, where the weights 1/4, 1/2 and 1/4 of start, middle (0, 4, 0) and
        // goal give (1, 2, 0). A flight whose time is over or zero is at its goal.
        var goal = new Vector3(4, 0, 0);
        (string Name, Entity Entity, Vector3 AfterASecond)[] trails =
        [
            ("shoot", Fly(new CastShootTrailData(0, default, Vector3.UnitX, 3, 0.1f, 0)), new(3, 0, 0)),
            ("target", Fly(new CastTargetTrailData(0, default, goal, 0.1f, 2)), new(2, 0, 0)),
            ("target, over", Fly(new CastTargetTrailData(0, default, goal, 0.1f, 0.5f)), goal),
            ("target, no time", Fly(new CastTargetTrailData(0, default, goal, 0.1f, 0)), goal),
            ("flat throw", Fly(new CastThrowTrailData(0, default, Vector3.UnitX, 2, 0, -9.8f, 0.1f)), new(2, -4.9f, 0)),
            ("curve", Fly(new CastAutoTrailData(0, default, new(0, 4, 0), goal, 2, 0.1f)), new(1, 2, 0)),
            ("curve, no time", Fly(new CastAutoTrailData(0, default, new(0, 4, 0), goal, 0, 0.1f)), goal),
        ];
        Run(1);
        Assert.All(trails, trail => AssertNear(trail.AfterASecond, PlaceOf(trail.Entity).Position));
        // The trail in flight faces the way it goes, while the one that ended after half a second
        // has no rotation.
        AssertNear(Vector3.UnitX, Facing(trails[1].Entity));
        Assert.Equal(Quaternion.Identity, PlaceOf(trails[2].Entity).Rotation);
    }

    [Fact]
    public void EachKindOfMoveEndsWhereItShould()
    {
        // The goal is one unit away, so a speed reads as the share of the way covered in a second.
        // A speed of 7 must not overshoot. The leg by speed covers 2 of its distance of 4, half
        // the way. The leg by time waits 500 of the 1000 milliseconds and moves for 500 of 2000, a
        // quarter. The leg of no length must give the goal and not an undefined position.
        var goal = new Vector3(1, 0, 0);
        var target = Place(goal);
        // The mover that follows this target stops at its edge, 0.25 short of the centre, which
        // gives 0.75.
        World.Set(target, new EntityData { radius = 0.25f });
        (string Name, Entity Entity, Vector3 AfterASecond)[] movers =
        [
            ("on its way", Mover(MoveStatus.Position, new() { position = goal, speed = 0.5f }), goal / 2),
            ("arrived", Mover(MoveStatus.Position, new() { position = goal, speed = 7 }), goal),
            ("touching", Mover(MoveStatus.Target, new() { target = target, speed = 7 }), goal * 0.75f),
            (
                "at its limit",
                Mover(
                    MoveStatus.Direction,
                    new()
                    {
                        direction = goal,
                        limitPosition = goal,
                        speed = 3,
                    }
                ),
                goal
            ),
            ("teleported", Mover(MoveStatus.Teleport, new() { position = goal }), goal),
            (
                "leg by speed",
                Mover(
                    MoveStatus.Line,
                    new()
                    {
                        end = goal,
                        speed = 2,
                        distance = 4,
                    }
                ),
                goal / 2
            ),
            (
                "leg by time",
                Mover(
                    MoveStatus.Line,
                    new()
                    {
                        end = goal,
                        time = 2000,
                        waitTime = 500,
                    }
                ),
                goal / 4
            ),
            (
                "leg of no length",
                Mover(
                    MoveStatus.Turn,
                    new()
                    {
                        start = goal,
                        middle = goal,
                        end = goal,
                    }
                ),
                goal
            ),
            ("stopped", Mover(MoveStatus.Stop, new() { position = goal, speed = 7 }), default),
        ];
        Run(1);
        Assert.All(movers, mover => AssertNear(mover.AfterASecond, PlaceOf(mover.Entity).Position));

        World.Destroy(target);
        Run(2 * FrameTime);
        // Index 2 is the mover that touched the target. With the target gone it gives up its order
        // instead of keeping a dead entity.
        Assert.Equal(MoveStatus.None, World.Get<MoveStatusData>(movers[2].Entity).status);
    }

    [Fact]
    public void EachKindOfLookTurnsAtItsSpeed()
    {
        // Speeds are in radians per second. Half a quarter turn leaves the first looker between Z
        // and X, and twice a quarter turn brings the spinning one to face backwards. A speed of 9
        // is more than the half turn of about 3.14, so those lookers arrive within the second.
        const float QuarterTurn = MathF.PI / 2;
        var target = Place(-Vector3.UnitX);
        // The target stands at -X but faces +X, so looking at it and copying its rotation give
        // opposite results.
        World.Set(target, PlaceOf(target) with { Rotation = Vectors.LookRotation(Vector3.UnitX) });
        (string Name, Entity Entity, Vector3 FacingAfterASecond)[] lookers =
        [
            (
                "half way",
                Looker(LookStatus.Angle, new() { angle = 90, speed = QuarterTurn / 2 }),
                new Vector3(1, 0, 1).Normalised()
            ),
            ("no speed", Looker(LookStatus.Direction, new() { direction = Vector3.UnitX }), Vector3.UnitZ),
            ("target", Looker(LookStatus.Target, new() { target = target, speed = 9 }), -Vector3.UnitX),
            ("own place", Looker(LookStatus.Position, new() { speed = 9 }), Vector3.UnitZ),
            ("copy", Looker(LookStatus.Sync, new() { target = target, speed = 9 }), Vector3.UnitX),
            ("copy of nobody", Looker(LookStatus.Sync, new() { speed = 9 }), Vector3.UnitZ),
            ("forward", Looker(LookStatus.ForWard, new() { current = Vector3.UnitX, speed = 9 }), -Vector3.UnitX),
            (
                "spin",
                Looker(LookStatus.Rotate, new() { direction = Vector3.UnitX, speed = 2 * QuarterTurn }),
                -Vector3.UnitZ
            ),
        ];
        Run(1);
        // The wider tolerance allows for the error that builds up when a turn is made in many
        // small steps.
        Assert.All(lookers, looker => AssertNear(looker.FacingAfterASecond, Facing(looker.Entity), within: 0.01f));
    }

    [Fact]
    public void AFreezeEndsByItsTimeAndAGateHoldsWhomItTouches()
    {
        // The gate needs the hit test to find whom it touches, and the later move system to act on
        // what was found.
        World.Add(new CastColliderSystem(World));
        World.Add(new MoveSystemLater(World), EntityStep.Presentation);
        var walker = Mover(MoveStatus.Position, new() { position = new(9, 0, 0), speed = 1 });
        World.Set(walker, new EntityData());
        World.Set(walker, new SolidRecord(SolidShape.Sphere(0.1f)));
        // The walker is frozen for about the first of the two seconds, so at speed 1 it covers one
        // unit.
        World.Set(walker, new ActionFrozenData(0.99));
        Run(2);
        AssertNear(Vector3.UnitX, PlaceOf(walker).Position);

        var gate = World.Create();
        // The closed gate lies around x 1 and keeps the walker there for a second. Once opened, it
        // lets the walker go on to x 2 in the next.
        foreach (var (close, x) in new[] { (true, 1), (false, 2) })
        {
            World.Set(gate, new MoveHoldData(close, CastColliderData.Sphere, 1));
            World.Set(gate, new CastColliderData(CastColliderData.Sphere, Vector3.UnitX, Vector3.UnitX, 1));
            Run(1);
            // The tolerance leaves room for the frame in which the gate takes hold or lets go.
            AssertNear(new(x, 0, 0), PlaceOf(walker).Position, within: 0.03f);
        }
    }

    [Fact]
    public void HitTestsAreAnsweredOnceAndOnlyARealRayTellsItsVictim()
    {
        // The balls have a radius of 0.5, so the near one begins at x 1.5 and the far one at 3.5.
        // A box of size 2.8 reaches only 1.4 from the origin and touches none. A sphere of radius
        // 2.8 touches the near one alone.
        World.Add(new CastColliderSystem(World));
        var near = Ball(new(2, 0, 0));
        var far = Ball(new(4, 0, 0));
        var end = new Vector3(9, 0, 0);
        var ray = Ask(new CastRayData(default, end, multiple: false, isScan: false));
        var scan = Ask(new CastRayData(default, end, multiple: true, isScan: true));
        var miss = Ask(new CastRayData(default, -end, multiple: false, isScan: false));
        var box = Ask(new CastColliderData(CastColliderData.Box, default, default, 2.8f));
        var sphere = Ask(new CastColliderData(CastColliderData.Sphere, default, default, 2.8f));
        Run(FrameTime);

        Assert.Equal(near, World.Get<RayHitData>(ray).entity);
        // The point is on the ball's surface, 2 - 0.5, and not at its centre.
        AssertNear(new(1.5f, 0, 0), World.Get<RayHitData>(ray).point);
        Assert.Equal([near, far], World.Get<Buffer<RayHitsData>>(scan).Items.Select(hit => hit.entity));
        // A miss leaves no hit record at all, so a reader must ask whether there is one.
        Assert.False(World.Has<RayHitData>(miss));
        Assert.Equal((0, 1), (World.Get<HitData>(box).length, World.Get<HitData>(sphere).length));
        // The scan met this ball too, but only the ray is noted on the victim. The far ball was
        // met by the scan alone and gets no note.
        Assert.Equal(ray, Assert.Single(World.Get<Buffer<BeRayHitsData>>(near).Items).entity);
        Assert.False(World.Has<Buffer<BeRayHitsData>>(far));
        Run(FrameTime);
        // The note lasts for one frame; whoever reacts to a hit must read it before the next.
        Assert.False(World.Has<Buffer<BeRayHitsData>>(near));
    }

    [Fact]
    public void EveryWayToAimAThrowEndsOnTheTarget()
    {
        // The target is 6 and 8 away on the ground, which makes 10 across, and 1 higher.
        var start = new Vector3(1, 1, 1);
        var target = new Vector3(7, 2, 9);
        var direction = Ballistics.Horizontal(target - start);
        var timed = Ballistics.GetAngleAndForceWithTime(start, target, 2);
        // The pair holds the angle first and the force second. GetPositionAtTime takes the force
        // before the angle, while CanHitTarget below takes the angle first.
        AssertNear(target, Ballistics.GetPositionAtTime(start, direction, timed[1], timed[0], 2), within: 0.01f);

        var angles = Ballistics.GetAngle(start, target, force: 12)!;
        // A force of 12 reaches the target by two angles, a steep and a flat one, and GetForce
        // must lead back to 12 from both.
        Assert.True(angles[0] > angles[1], "the steep arc comes first");
        Assert.All(angles, angle => Assert.Equal(12, Ballistics.GetForce(start, target, angle), 0.01f));
        // A force of 5 is too weak for any angle, which is told by null and not by an empty array.
        Assert.Null(Ballistics.GetAngle(start, target, force: 5));

        var line = new SceneObject("line").Add<Ribbon>();
        Ballistics.TrajectoryProjection(start, target - start, timed[1], timed[0], 6, 0.5f, line);
        AssertNear(target, line.Points[^1], within: 0.01f);

        // A solid at the target itself does not count as an obstacle. The same sphere moved onto a
        // point of the path does.
        var wall = new SceneObject("wall") { Position = target }.Add<Solid>();
        wall.shape = SolidShape.Sphere(1);
        Assert.True(CanHit());
        wall.SceneObject.Position = line.Points[3];
        Assert.False(CanHit());

        // Reads the wall's place anew at each call, so the two calls differ only by where the wall
        // stands.
        bool CanHit() => Ballistics.CanHitTarget(start, direction, target, timed[0], timed[1], 40, 0.1f, uint.MaxValue);
    }

    private static Placement PlaceOf(Entity entity) => World.Get<Placement>(entity);

    /// <summary>
    /// An entity without rotation faces Z, which is why lookers that must not turn are expected
    /// there.
    /// </summary>
    private static Vector3 Facing(Entity entity) => Vector3.Transform(Vector3.UnitZ, PlaceOf(entity).Rotation);

    private static Entity Place(Vector3 position) =>
        With(World.Create(), new Placement(position, 0, Quaternion.Identity));

    private static Entity Ball(Vector3 position) => With(Place(position), new SolidRecord(SolidShape.Sphere(0.5f)));

    private static Entity Ask<T>(T request)
        where T : struct => With(World.Create(), request);

    /// <summary>
    /// Trails start at the origin and also need a NextTranslation record beside their own data.
    /// </summary>
    private static Entity Fly<T>(T trail)
        where T : struct => With(With(Place(default), new NextTranslation()), trail);

    private static Entity Mover(MoveStatus status, MoveData move) =>
        With(With(Place(default), new MoveStatusData(status)), move);

    private static Entity Looker(LookStatus status, LookData look) =>
        With(With(Place(default), new LookStatusData(status)), look);

    /// <summary>
    /// Returns the entity so that calls can be nested, each adding one record.
    /// </summary>
    private static Entity With<T>(Entity entity, T record)
        where T : struct
    {
        World.Set(entity, record);
        return entity;
    }
}

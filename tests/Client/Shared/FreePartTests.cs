/*
 * Checks the parts that move, turn, aim or search without following a path of cells: free walking,
 * agents, turrets, finders, touch and lanes. Each test adds one or more parts to the scene object
 * of a common fighter, gives an order, lets frames pass with Run and then looks at the place, the
 * facing or the notices. The test class is itself the listener of the walking and touching parts
 * and writes their calls into one list, whose order is compared. Some parts need their OnUpdate or
 * Check handed to Run, while others go on with the stage's frames alone.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Core;
using global::Core.Basics;
using Hexmarch.Engine.Entities;
using Kiv;

/// <summary>The parts that do not walk from cell to cell.</summary>
public class FreePartTests : SceneTest, MovePart.Notice, TouchPart.Notice
{
    private readonly List<string> _heard = [];
    private readonly Fighter _self;
    private readonly IDisposable _ground = Floors.Show(new(), Floors.Box(new(-5, 0, -5), new(5, 0, 5)));

    /// <summary>
    /// The fighter has to be made here and not in a field initializer: those run before the
    /// constructor of SceneTest, which adds the template that MakeFighter needs.
    /// </summary>
    public FreePartTests() => _self = MakeFighter();

    public override void Dispose()
    {
        _ground.Dispose();
        base.Dispose();
    }

    [Fact]
    public void AFreeWalkerSaysWhenItsGoalIsOutOfReach()
    {
        var part = _self.SceneObject.Add<MovePart>();
        part.Init(_self);
        part.Set(this);
        part.MovePosition(new(3, 0, 0));
        Run(4, part.OnUpdate);
        Assert.Equal(["arrived"], _heard);
        // The floor ends at x = 5, so 50 cannot be reached. The walker has to report that and stay
        // near 3, where the first walk ended.
        part.MovePosition(new(50, 0, 0));
        Run(1, part.OnUpdate);
        Assert.Equal(["arrived", "failed"], _heard);
        Errors.Expect("move position error");
        AssertNear(new(3, 0, 0), _self.GetPosition(), within: 0.1f);
    }

    [Fact]
    public void AFreeWalkerCatchesUpWithAMovingTargetAndGivesUpOnADeadOne()
    {
        var part = _self.SceneObject.Add<MovePart>();
        part.Init(_self);
        part.Set(this);
        var target = MakeFighter(new(2, 0, 0));
        part.MoveTarget(target);
        Run(1, part.OnUpdate);
        // The target moves while it is being followed, so the arrival below only counts at the new
        // place.
        target.MoveTo(new(1, 0, 2));
        Run(4, part.OnUpdate);
        Assert.Equal(["arrived"], _heard);
        Assert.Equal(0.5f, Vector3.Distance(_self.GetPosition(), target.GetPosition()), 0.03f);
        var facing = Vector3.Transform(Vector3.UnitZ, _self.GetRotation());
        AssertNear((target.GetPosition() - _self.GetPosition()).Normalised(), facing, within: 0.01f);

        target.MoveTo(new(4, 0, 4));
        part.MoveTarget(target);
        // The target is taken away after the order but before the first update, so the failure
        // comes from its absence and not from the way to it.
        target.Recovery();
        Run(0.2f, part.OnUpdate);
        Assert.Equal(["arrived", "failed"], _heard);
        Errors.Expect("move target error");
        var stopped = _self.GetPosition();
        Run(1, part.OnUpdate);
        Assert.Equal(stopped, _self.GetPosition());
    }

    [Fact]
    public void ATargetIsFollowedInAStraightLineAlsoWhereThereIsNoGround()
    {
        var part = _self.SceneObject.Add<MovePart>();
        part.Init(_self);
        Assert.False(part.IsNear(Vector3.Zero, Vector3.UnitX));
        var target = MakeFighter(new(7, 0, 0));
        part.SetTarget(target);
        // The same two points get another answer with another target. With the target at x = 7 the
        // second point is nearer to it than the first (6 against 7); with the target at -7 it is
        // farther away (8 against 7).
        Assert.True(part.IsNear(Vector3.Zero, Vector3.UnitX));
        Run(1, part.OnUpdate);
        target.MoveTo(new(-7, 0, 0));
        Assert.False(part.IsNear(Vector3.Zero, Vector3.UnitX));
        Run(20, part.OnUpdate);
        AssertNear(target.GetPosition(), _self.GetPosition(), within: 0.5f);
        Assert.Empty(_heard);
    }

    [Fact]
    public void WhoLooksAtSomethingByItselfIsNotTurnedByHand()
    {
        var part = _self.SceneObject.Add<MovePart>();
        part.Init(_self);
        part.LookDirection(Vector3.UnitX);
        // No callback is passed, so the turning must come from the stage's own frames.
        Run(1);
        AssertNear(Vector3.UnitX, Forward());
        part.LookPosition(-Vector3.UnitZ);
        // LookPosition is still in force, so this order must have no effect and the fighter keeps
        // facing -Z.
        part.LookDirection(Vector3.UnitX);
        Run(1);
        AssertNear(-Vector3.UnitZ, Forward());

        part.LookLock();
        part.CancelLook();
        // CancelLook has ended the looking by itself, so only the lock can hold this turn back.
        // The same order works after the unlock, where 90 degrees turn +Z into +X.
        part.LookAngle(90);
        Run(1);
        AssertNear(-Vector3.UnitZ, Forward());
        part.LookUnLock();
        part.LookAngle(90);
        Run(1);
        AssertNear(Vector3.UnitX, Forward());

        Vector3 Forward() => Vector3.Transform(Vector3.UnitZ, _self.GetRotation());
    }

    [Theory]
    [InlineData("held")]
    [InlineData("frozen")]
    [InlineData("stopped")]
    public void AWalkerGoesOnWhenItIsReleased(string how)
    {
        var part = _self.SceneObject.Add<MovePart>();
        part.Init(_self);
        part.Set(this);
        part.MovePosition(new(2, 0, 0));
        Run(0.5f, part.OnUpdate);
        if (how == "held")
            part.Hold();
        else if (how == "frozen")
            part.Frozen(60);
        else
            part.Stop();
        // One frame passes before the place is noted, so that a last step after the halt is not
        // taken for walking on.
        Run(FrameTime);
        var place = _self.GetPosition();
        Run(1);
        Assert.Equal(place, _self.GetPosition());
        if (how == "held")
            part.Pass();
        else
            part.Resume();
        // A hold is ended by Pass, the other two halts by Resume. The old goal is not given again,
        // so the part must have kept it.
        Run(3, part.OnUpdate);
        Assert.Equal(["arrived"], _heard);
    }

    [Fact]
    public void ATweenedMoveEndsOnItsPoint()
    {
        var part = _self.SceneObject.Add<MovePart>();
        part.Init(_self);
        part.MoveTo(new(0, 1, 3), EaseType.easeOutBack, 0.5f);
        Assert.True(part.IsMoving());
        // This easing shoots past its goal before it settles, so the place is only compared after
        // the whole 0.5 seconds, with 0.1 to spare.
        Run(0.6f);
        Assert.False(part.IsMoving());
        AssertNear(new(0, 1, 3), _self.GetPosition());
    }

    [Fact]
    public void AnAgentWalksToAPointAndRidesAlongOnAVehicle()
    {
        var part = _self.SceneObject.Add<AgentPart>();
        part.Init(_self);
        part.MovePosition(new(2, 0, 0));
        Run(3);
        Assert.False(part.IsMoving());
        AssertNear(new(2, 0, 0), _self.GetPosition(), within: 0.1f);
        AssertNear(Vector3.UnitX, _self.SceneObject.Forward);

        var before = _self.GetPosition();
        var raft = MakeFighter(new(2, 0, 0));
        part.SetVehicle(raft);
        // The raft makes 50 steps of 0.02, which is 1 along Z. Run calls back after the stage has
        // stepped, so the rider may be one step behind, and the tolerance of 0.03 leaves room for
        // that.
        Run(1, () => raft.MoveTo(raft.GetPosition() + Vector3.UnitZ * 0.02f));
        AssertNear(before + Vector3.UnitZ, _self.GetPosition(), within: 0.03f);
    }

    [Fact]
    public void ATurretAimsAndReturnsToItsBodyWhenTheTargetIsLost()
    {
        var turret = new Turret(_self, MakeFighter());
        var part = _self.SceneObject.Add<AimPart>();
        part.Init(turret);
        part.Target(MakeFighter(Vector3.UnitX), () => _heard.Add("on"), () => _heard.Add("lost"));
        // A quarter turn is about 1.57 radians and takes about 0.79 seconds at a speed of 2. So
        // nothing may be heard after 0.7 seconds, and "on" must have come by 0.9.
        Run(0.7f, part.OnUpdate);
        Assert.Empty(_heard);
        Run(0.2f, part.OnUpdate);
        Assert.Equal(["on"], _heard);

        var fleeing = MakeFighter(-Vector3.UnitZ);
        // No callbacks are passed this time, so the "lost" below comes from the one given with the
        // first target.
        part.Target(fleeing);
        fleeing.Recovery();
        Run(0.1f, part.OnUpdate);
        Assert.Equal(["on", "lost"], _heard);
        part.Recovery();
        Run(1, part.OnUpdate);
        Assert.True(part.IsFollow());
        Assert.Equal(0, Vectors.Angle(_self.GetRotation(), turret.GetAimRotation()));
    }

    [Fact]
    public void QueriesAreAnsweredByTheNextFrame()
    {
        World.Add(new CastColliderSystem(World));
        var ahead = Solid(MakeFighter(new(0, 0, 1)));
        Solid(MakeFighter(new(0, 0, -1)));
        Solid(MakeFighter(new(0, 0, 5)));
        var rock = World.Create();
        World.Set(rock, new Placement(Vector3.UnitX, 0, Quaternion.Identity));
        World.Set(rock, new SolidRecord(SolidShape.Sphere(0.2f)));
        World.Set(rock, new UnknowData(1, 0.2f, type: 7));
        var finder = _self.SceneObject.Add<FindPart>();
        finder.Init(_self);

        Assert.Empty(finder.FindElement(radius: 2, angle: 90));
        Run(FrameTime);
        // This call names no angle, yet the fighter behind is missing, because the result answers
        // the earlier question with its 90 degrees. The third fighter, at distance 5, is outside
        // the radius, and the rock is no element.
        Assert.Equal([ahead], finder.FindElement(radius: 2));
        Run(FrameTime);
        Assert.Equal(7, Assert.Single(finder.FindObject(radius: 2)).GetBaseType());
        finder.Stop();
        Assert.Empty(finder.FindObject(radius: 2));

        var feeler = _self.SceneObject.Add<TouchPart>();
        feeler.Init(_self);
        feeler.Set(this);
        ahead.MoveTo(new(0, 0.6f, 0));
        Run(2 * FrameTime, feeler.Check);
        Assert.Equal([$"touches {ahead.GetIndex()}"], _heard);
    }

    [Fact]
    public void ALaneTroopIsFollowedAtItsSpeedAndTurnsTheShortWay()
    {
        var lanes = new LaneMoveModule();
        var troop = new LaneTroop();
        var lane = troop.LaneMoveProp!;
        var part = _self.SceneObject.Add<LaneMovePart>();
        part.Init(_self, lanes);
        part.StartLane(troop);
        lane.Moving = true;
        lane.Position = new(-3000, 0);
        lane.Velocity = new(-1000, 100);
        // 1000 lane units make one unit of the scene. At 1000 a second along X, half a second
        // covers 0.5 of the 3 units to go, and the velocity (-1000, 100) points to 174.3 degrees.
        part.TickFrame(troop, 0.5f);
        AssertNear(new(-0.5f, 0, 0), part.GetVisualPosition());
        Assert.Equal(174.3f, part.GetFacing(), 0.1f);

        // The new direction is 185.7 degrees, or -174.3. The short way there leads up through 180,
        // while the long way would take the angle down below 174 and out of the range.
        lane.Velocity = new(-1000, -100);
        part.TickFrame(troop, 0.05f);
        Assert.InRange(part.GetFacing(), 175, 185);
    }

    void MovePart.Notice.StopWithError() => _heard.Add("failed");

    void MovePart.Notice.StopWithSuccess() => _heard.Add("arrived");

    void TouchPart.Notice.Touch(RealObject element) => _heard.Add($"touches {element.GetIndex()}");

    bool TouchPart.Notice.Filter(RealObject element) => true;

    /// <summary>
    /// Hands the same fighter back, so that a call can wrap MakeFighter and still give the result
    /// to a variable.
    /// </summary>
    private static Fighter Solid(Fighter fighter)
    {
        World.Set(fighter.entity, new SolidRecord(SolidShape.Sphere(0.2f)));
        return fighter;
    }

    private sealed class LaneTroop : Unit, ILaneUnit
    {
        public LaneMoveProp? LaneMoveProp { get; set; } = new();
    }

    /// <summary>
    /// Reads place and rotation from the body but writes only to the head, so aiming does not turn
    /// the body.
    /// </summary>
    private sealed class Turret(Fighter body, Fighter head) : Aim
    {
        public float GetAimRotateSpeed() => 2;

        public Entity GetAimEntity() => head.entity;

        public Entity GetEntity() => body.entity;

        public Vector3 GetPosition() => body.GetPosition();

        public Quaternion GetRotation() => body.GetRotation();

        public Vector3 GetAimPosition() => head.GetPosition();

        public Quaternion GetAimRotation() => head.GetRotation();

        public void SetAimPosition(Vector3 point) => head.SetPosition(point);

        public void SetAimRotation(Quaternion rotation) => head.SetRotation(rotation);
    }
}

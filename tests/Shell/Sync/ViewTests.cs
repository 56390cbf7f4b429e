/*
 * Checks how the sync views carry motion, rotation, animation and velocities from one copy of an
 * object to another. The theories at the top call the smoothing rules directly with made-up
 * network data. The other view tests build two scene objects with matching components, pass one
 * view's values to the other through Carry, and read the receiving side. Entities come from
 * OwnAndOtherEntity, which joins the static SyncService in offline mode, so Dispose has to leave
 * it again after each test.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using Kiv.Halvex.Scripts;
using static Kiv.Halvex.Scripts.AnimatorView;

public sealed class ViewTests : ShellTest
{
    /// <summary>
    /// Each step lasts 0.1 s and starts at the origin. FixedSpeed covers 0.3, stops at a target
    /// only 0.2 away, and jumps the whole way when the target is 5 away. SynchronizeValues moves by
    /// the sent speed, so 8 gives 0.8 and 0 leaves the object where it is, while Lerp covers 0.3 of
    /// the distance, 0.6 of 2.
    /// </summary>
    [Theory]
    [InlineData(PositionParam.FixedSpeed, 2, 0, 0.3f)]
    [InlineData(PositionParam.FixedSpeed, 0.2f, 0, 0.2f)]
    [InlineData(PositionParam.FixedSpeed, 5, 0, 5)]
    [InlineData(PositionParam.SynchronizeValues, 2, 0, 0)]
    [InlineData(PositionParam.SynchronizeValues, 2, 8, 0.8f)]
    [InlineData(PositionParam.Lerp, 2, 0, 0.6f)]
    [InlineData(PositionParam.EstimatedSpeed, 2, 0, 2)]
    public void AStepTowardsTheNetworkPosition(PositionParam mode, float target, float sentSpeed, float reached)
    {
        var rule = TransformWrap.GetPosition(new() { positionParam = mode });
        var data = new SyncPositionData { m_NetworkPosition = new(target, 0, 0), m_SynchronizedSpeed = sentSpeed };
        Assert.Equal(reached, rule.Update(data, [], Vector3.Zero, new(0.1f, 0, 100, 0)).X, tolerance: 1e-5f);
    }

    /// <summary>
    /// The time to run ahead is the age of the last position plus the ping: 80 + 20 ms is 0.1 s,
    /// which gives 0.3 at fixed speed. At 381 ms the news is too old and nothing is added. A last
    /// step of 0 gives no direction, so the object stays put.
    /// </summary>
    [Theory]
    [InlineData(ExtrapolatedParam.FixedSpeed, 2, 80, 0.3f)]
    [InlineData(ExtrapolatedParam.FixedSpeed, 2, 381, 0)]
    [InlineData(ExtrapolatedParam.FixedSpeed, 0, 80, 0)]
    [InlineData(ExtrapolatedParam.EstimateSpeed, 0.5f, 30, 2.5f)]
    public void AnObjectRunsAheadWhileItsNewsIsFresh(ExtrapolatedParam mode, float lastStep, int age, float ahead)
    {
        var rule = TransformWrap.GetPosition(new() { extrapolatedParam = mode }).extrapolated;
        var stored = new PositionBuffer[2];
        var data = new ExtrapolatedData();
        // The older position has to be stored first, because the difference between the two is the
        // last step that sets the direction.
        data.DeserializePosition(stored, new(1, 0, 0), now: 900);
        data.DeserializePosition(stored, new(1 + lastStep, 0, 0), now: 1000);
        var times = new SmoothingTimes(0.1f, PingTime: 20, FrameInterval: 100, 1000 + age);
        Assert.Equal(ahead, data.GetPosition(rule, stored, speed: 0, times).X, tolerance: 1e-5f);
    }

    /// <summary>
    /// FixedSpeed turns 180 degrees a second, so 18 in 0.1 s, and a sent turn speed of 50 gives 5.
    /// Unlike for positions, a sent speed of 0 does not hold the object still: the whole quarter
    /// turn is made at once.
    /// </summary>
    [Theory]
    [InlineData(RotationParam.FixedSpeed, 0, 18)]
    [InlineData(RotationParam.SynchronizeValues, 50, 5)]
    [InlineData(RotationParam.SynchronizeValues, 0, 90)]
    public void AStepTowardsTheNetworkRotation(RotationParam mode, float sentSpeed, float degrees)
    {
        var quarter = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI / 2);
        var data = new SyncRotationData { m_NetworkRotation = quarter, m_SynchronizedTurnSpeed = sentSpeed };
        var turned = new SyncRotationParam(mode, 180).Update(data, Quaternion.Identity, 0.1f);
        Assert.Equal(degrees, Vectors.Angle(Quaternion.Identity, turned), tolerance: 0.05f);
    }

    [Fact]
    public void AnAnimatorsSamplesArePlayedOneAFrameAndATriggerIsRaisedOnce()
    {
        var (own, other) = OwnAndOtherEntity();
        var (sender, sent) = Animated(own, SynchronizeType.Continuous);
        // Speed is Disabled on the receiver and is still played below, so the sender's setting
        // decides and not the receiver's own.
        var (receiver, shown) = Animated(other, SynchronizeType.Disabled);
        Assert.Equal("[01020101 0 -1 0 0 False]", Recorder.Show(Carry(sender, receiver)));

        sent.SetLayerWeight(0, 0.5f);
        sent.SetInteger("Pose", 3);
        foreach (var speed in new[] { 1f, 2f, 3f })
        {
            sent.SetFloat("Speed", speed);
            // The trigger is up for only the middle one of three frames between two sends, so the
            // view has to sample each frame and remember it, or the next message would miss it.
            sent.SetBool("Jump", speed == 2);
            Run(seconds: 0.02f);
        }
        // The three speeds travel as samples 1 2 3, followed by the latest discrete values 0.5 and
        // 3 and the remembered trigger.
        Assert.Equal("[3 1 1 2 3 0.5 3 True]", Recorder.Show(Carry(sender, receiver)));
        Assert.Equal((0.5f, 3, 1), (shown.GetLayerWeight(0), shown.GetInteger("Pose"), shown.Triggers));
        // One sample is used up per frame. The fourth frame finds none left and keeps the last
        // speed, 3.
        Assert.Equal([1, 2, 3, 3], Enumerable.Range(0, 4).Select(_ => SpeedAfterAFrame()));
        Carry(sender, receiver);
        // The second message brings no new trigger, so the count stays at 1. Root motion starts on
        // in both puppets and ends up off on the receiving one.
        Assert.Equal((1, true, false), (shown.Triggers, sent.AppliesRootMotion, shown.AppliesRootMotion));

        float SpeedAfterAFrame()
        {
            Run(seconds: 0.02f);
            return shown.GetFloat("Speed");
        }
    }

    [Fact]
    public void AFigureRunsAndStrikesWhenTheAgentsFigureDoes()
    {
        var (own, other) = OwnAndOtherEntity();
        var (sender, driven) = Figure(own);
        var (receiver, shown) = Figure(other);
        Assert.Equal("Idle", MotionAfterASend());

        driven.SetFlag("run", true);
        Assert.Equal("Run", MotionAfterASend());
        driven.Raise("attack");
        Assert.Equal("Attack", MotionAfterASend());
        driven.SetFlag("run", false);
        Assert.Equal("Idle", MotionAfterASend());

        // After a hand-over, the blow that was received is not sent back.
        object[] handOver = [(byte)AssignType.Agent, new object[] { other.Id }, "anna"];
        // The local player is named anna in OwnAndOtherEntity, so this gives the receiver's entity
        // to the local side and lets its view send.
        SyncService.Listener.OnAcceptSync((byte)SyncEvent.Assign, handOver);
        Run();
        Carry(receiver, sender);
        Assert.Equal("Idle", driven.Current);

        string MotionAfterASend()
        {
            Run(frames: 2);
            Carry(sender, receiver);
            return shown.Current;
        }

        static (AnimatorView, AnimationPlayer) Figure(NetworkEsse esse)
        {
            var player = esse.syncSceneObject!.Add<AnimationPlayer>();
            player.Motions =
            [
                new() { Name = "Idle" },
                new() { Name = "Run", When = "run" },
                new() { Name = "Attack", When = "attack" },
            ];
            player.Play("Idle");
            var view = player.SceneObject.Add<AnimatorView>();
            view.Bind(esse);
            view.SetParameterSynchronized("run", ParameterType.Bool, SynchronizeType.Discrete);
            view.SetParameterSynchronized("attack", ParameterType.Trigger, SynchronizeType.Discrete);
            return (view, player);
        }
    }

    [Fact]
    public void AnObjectWithSeveralComponentsOfAClassIsFoundOnce()
    {
        var thrown = new SceneObject("thrown");
        thrown.Add<RigidBody>();
        thrown.Add<RigidBody>();
        _ = new SceneObject("empty");
        Assert.Equal([thrown], SyncService.FindSceneObjects<RigidBody>());
    }

    [Fact]
    public void TheVelocitiesOfARigidBodyAreCopied()
    {
        var thrown = new SceneObject("thrown").Add<RigidBody>();
        var shown = new SceneObject("shown").Add<RigidBody>();
        thrown.velocity = new(1, 2, 3);
        thrown.angularVelocity = new(4, 5, 6);

        Carry(thrown.SceneObject.Add<RigidbodyView>(), shown.SceneObject.Add<RigidbodyView>());

        Assert.Equal((new Vector3(1, 2, 3), new Vector3(4, 5, 6)), (shown.velocity, shown.angularVelocity));
    }

    /// <summary>
    /// A velocity left out of the selection stays at its initial 0 on the receiver, though the
    /// sender has both set.
    /// </summary>
    [Theory]
    [InlineData(RigidBodyParam.All, 2, 3)]
    [InlineData(RigidBodyParam.OnlyVelocity, 2, 0)]
    [InlineData(RigidBodyParam.OnlyAngularVelocity, 0, 3)]
    public void TheChosenVelocitiesOfABodyAreCopied(RigidBodyParam which, float speed, float spin)
    {
        var (sender, receiver) = (WithBody(), WithBody());
        sender.SceneObject.Get<Puck>()!.Velocity = new(2, 2);
        sender.SceneObject.Get<Puck>()!.AngularVelocity = 3;
        Carry(sender, receiver);
        var puck = receiver.SceneObject.Get<Puck>()!;
        Assert.Equal((new Vector2(speed), spin), (puck.Velocity, puck.AngularVelocity));

        Rigidbody2DView WithBody()
        {
            var view = new SceneObject("puck").Add<Puck>().SceneObject.Add<Rigidbody2DView>();
            view.rigidBodyParam = which;
            return view;
        }
    }

    public override void Dispose()
    {
        // SyncService is static, so an area left open here would reach into the next test. Tests
        // that never join run this too, so the call must also work without an area.
        SyncService.Leave(force: true);
        base.Dispose();
    }

    /// <summary>Sends a view's values over the wire format to another, and returns them.</summary>
    private static object?[] Carry(GameObservable sender, GameObservable receiver)
    {
        var writer = new StreamWriter(byte.MaxValue);
        sender.Send(writer, default);
        // Encoding and decoding gives the receiver values as they come off the wire, rather than
        // the sender's own objects.
        var values = Wire.Require<object?[]>(Wire.Encode(NetworkEsse.SerializeStream(writer.ToArray())));
        receiver.Receive(new(values), default);
        return values;
    }

    /// <summary>Two entities of an offline area; another player drives the second.</summary>
    private static (NetworkEsse, NetworkEsse) OwnAndOtherEntity()
    {
        var field = new Field();
        var players = new GamePlayerFactory(() => new(true, "anna"));
        players.OnJoin("ben");
        SyncService.Join(players, online: false, null);
        SyncService.StartInit(field);
        SyncService.SwitchArea("home", SyncMode.Single, vision: 0);
        SyncService.Instance(Field.Plain, 0, Vector3.Zero);
        SyncService.Instance(Field.Plain, 0, Vector3.Zero);
        // The markers follow the order of the two Instance calls. Only the second entity is handed
        // over, by giving the event straight to the listener as if it had come from the network.
        var (own, other) = (field.Markers[0].Esse, field.Markers[1].Esse);
        object[] handOver = [(byte)AssignType.Agent, new object[] { other.Id }, "ben"];
        SyncService.Listener.OnAcceptSync((byte)SyncEvent.Assign, handOver);
        return (own, other);
    }

    /// <summary>
    /// The values in a message carry no parameter names, as the expected strings above show, so
    /// both ends must register the same parameters in the same order.
    /// </summary>
    private static (AnimatorView, Puppet) Animated(NetworkEsse esse, SynchronizeType speed)
    {
        var puppet = esse.syncSceneObject!.Add<Puppet>();
        var view = puppet.SceneObject.Add<AnimatorView>();
        view.Bind(esse);
        view.SetLayerSynchronized(0, SynchronizeType.Discrete);
        view.SetParameterSynchronized("Speed", ParameterType.Float, speed);
        view.SetParameterSynchronized("Pose", ParameterType.Int, SynchronizeType.Discrete);
        view.SetParameterSynchronized("Jump", ParameterType.Trigger, SynchronizeType.Discrete);
        return (view, puppet);
    }

    private sealed class Puck : Component, PhysicsBody<Vector2, float>
    {
        public Vector2 Velocity { get; set; }
        public float AngularVelocity { get; set; }
    }

    /// <summary>
    /// Acts as the animator by keeping every kind of value as a float in one dictionary. Anything
    /// not set reads as 0 or false, and a layer's weight is stored under its number as text, so a
    /// parameter named "0" would share the entry of layer 0.
    /// </summary>
    private sealed class Puppet : Component, ParameterAnimator
    {
        private readonly Dictionary<string, float> _values = [];

        public int Triggers { get; private set; }
        public bool AppliesRootMotion { get; set; } = true;

        public float GetLayerWeight(int layer) => GetFloat($"{layer}");

        public void SetLayerWeight(int layer, float weight) => SetFloat($"{layer}", weight);

        public float GetFloat(string name) => _values.GetValueOrDefault(name);

        public void SetFloat(string name, float value) => _values[name] = value;

        public int GetInteger(string name) => (int)GetFloat(name);

        public void SetInteger(string name, int value) => SetFloat(name, value);

        public bool GetBool(string name) => GetFloat(name) != 0;

        public void SetBool(string name, bool value) => SetFloat(name, value ? 1 : 0);

        /// <summary>
        /// Counts raises under any name, so that a test can tell one raise from a repeated one.
        /// SetBool leaves the count alone.
        /// </summary>
        public void SetTrigger(string name) => Triggers++;
    }
}

namespace Kiv.Halvex.Logic;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

[Flags]
public enum RigidBodyParam : byte
{
    Off = 0,
    OnlyVelocity = 1,
    OnlyAngularVelocity = 2,
    All = OnlyVelocity | OnlyAngularVelocity,
}

/// <summary>A component that moves its object by velocities.</summary>
public interface PhysicsBody<TVelocity, TAngular>
{
    TVelocity Velocity { get; set; }
    TAngular AngularVelocity { get; set; }
}

/// <summary>Copies the velocities of the body on its object from the agent to the others, without smoothing.</summary>
public abstract class BodyView<TVelocity, TAngular> : Component, GameObservable
{
    /// <summary>Every client must use the same.</summary>
    public RigidBodyParam rigidBodyParam = RigidBodyParam.All;

    private PhysicsBody<TVelocity, TAngular> Body =>
        field ??=
            FindBody()
            ?? throw new InvalidOperationException($"{SceneObject.Name} has no body for its {GetType().Name}");

    public void Send(StreamWriter writer, MessageInfo info)
    {
        if (rigidBodyParam.HasFlag(RigidBodyParam.OnlyVelocity))
            writer.SendNext(Body.Velocity);
        if (rigidBodyParam.HasFlag(RigidBodyParam.OnlyAngularVelocity))
            writer.SendNext(Body.AngularVelocity);
    }

    public void Receive(StreamReader reader, MessageInfo info)
    {
        if (rigidBodyParam.HasFlag(RigidBodyParam.OnlyVelocity))
            Body.Velocity = reader.ReceiveNext<TVelocity>();
        if (rigidBodyParam.HasFlag(RigidBodyParam.OnlyAngularVelocity))
            Body.AngularVelocity = reader.ReceiveNext<TAngular>();
    }

    protected virtual PhysicsBody<TVelocity, TAngular>? FindBody() =>
        SceneObject.Get<PhysicsBody<TVelocity, TAngular>>();
}

/// <summary>For a <see cref="RigidBody"/>, or a body of the game's own.</summary>
public sealed class RigidbodyView : BodyView<Vector3, Vector3>
{
    protected override PhysicsBody<Vector3, Vector3>? FindBody() =>
        SceneObject.Get<RigidBody>() is { } body ? new EngineBody(body) : base.FindBody();

    private sealed class EngineBody(RigidBody body) : PhysicsBody<Vector3, Vector3>
    {
        public Vector3 Velocity
        {
            get => body.velocity;
            set => body.velocity = value;
        }

        public Vector3 AngularVelocity
        {
            get => body.angularVelocity;
            set => body.angularVelocity = value;
        }
    }
}

public sealed class Rigidbody2DView : BodyView<Vector2, float>;

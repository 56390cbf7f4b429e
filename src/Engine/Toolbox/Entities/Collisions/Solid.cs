namespace Hexmarch.Engine.Entities;

using System.Numerics;

/// <summary>A collider: makes a scene object something that ray casts and sweeps hit, while it is shown.</summary>
public class Solid : Component
{
    internal static readonly List<Solid> Shown = [];

    public SolidShape shape;

    protected override void WhenShown() => Shown.Add(this);

    protected override void WhenHidden() => Shown.Remove(this);
}

/// <summary>The same for an entity, which needs a <see cref="Placement"/> too; its scale makes no difference.</summary>
public record struct SolidRecord(SolidShape Shape, int Layer = 0);

/// <summary>The movement of a body as others report it. Nothing here moves by itself.</summary>
public class RigidBody : Component
{
    public bool isKinematic;
    public bool usesGravity;
    public Vector3 velocity;

    /// <summary>Radians per second about each axis.</summary>
    public Vector3 angularVelocity;
}

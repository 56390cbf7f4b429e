/*
 * Holds the collider, body and movement values of a scene object, read by position from one table
 * row. The constructor copies the sixteen columns into public fields, and ToShape turns the
 * collider kind and its sizes into a SolidShape for collision tests. ToObject and ToString list
 * the values for inspection only, so their output cannot be fed back to the constructor.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Entities;

/// <summary>
/// The row stores these as numbers, so the order is part of the data format: 1 is Box and 3 is
/// Capsule. A new kind belongs at the end.
/// </summary>
public enum ObjectCollider : byte
{
    Empty,
    Box,
    Sphere,
    Capsule,
}

/// <summary>The physical shape of a scene object and how fast it moves and turns.</summary>
public sealed class BaseInfo
{
    public float height;
    public float scale;
    public ObjectCollider collider;
    public float radius;
    public float sizeX;
    public float sizeY;
    public float sizeZ;
    public float centerX;
    public float centerY;
    public float centerZ;
    public bool trigger;
    public bool rigidbody;
    public bool gravity;
    public bool kinematic;
    public float speed;
    public float rotate;

    /// <summary>Without a row everything is 0 or false.</summary>
    public BaseInfo(object?[]? data = null)
    {
        // The fields keep their defaults, so the collider is Empty and ToShape gives the default
        // shape.
        if (data is null)
            return;
        var row = new TableRow(data);
        height = row.Float(0);
        scale = row.Float(1);
        // The cast checks no range. A number without a name is kept, and ToShape treats it like
        // Empty.
        collider = (ObjectCollider)row.Byte(2);
        radius = row.Float(3);
        sizeX = row.Float(4);
        sizeY = row.Float(5);
        sizeZ = row.Float(6);
        centerX = row.Float(7);
        centerY = row.Float(8);
        centerZ = row.Float(9);
        trigger = row.Bool(10);
        rigidbody = row.Bool(11);
        gravity = row.Bool(12);
        kinematic = row.Bool(13);
        speed = row.Float(14);
        rotate = row.Float(15);
    }

    /// <summary>
    /// Sizes are passed on without the scale. A capsule is given by the two ends of its axis, from
    /// the origin up to the height, so the centre fields play no part in it.
    /// </summary>
    public SolidShape ToShape() =>
        collider switch
        {
            ObjectCollider.Box => SolidShape.Box(new(sizeX, sizeY, sizeZ), new(centerX, centerY, centerZ)),
            ObjectCollider.Sphere => SolidShape.Sphere(radius, new(centerX, centerY, centerZ)),
            ObjectCollider.Capsule => SolidShape.Capsule(Vector3.Zero, new(0, height, 0), radius),
            _ => default,
        };

    /// <summary>For inspection: not the order of the row, and without the scale.</summary>
    public object?[] ToObject() =>
        [
            collider,
            radius,
            height,
            sizeX,
            sizeY,
            sizeZ,
            centerX,
            centerY,
            centerZ,
            trigger,
            rigidbody,
            gravity,
            kinematic,
            speed,
            rotate,
        ];

    public override string ToString() =>
        $"BaseInfo: collider->{collider} radius->{radius} height->{height} sizeX->{sizeX} sizeY->{sizeY} sizeZ->{sizeZ} "
        + $"centerX->{centerX} centerY->{centerY} centerZ->{centerZ} trigger->{trigger} rigidbody->{rigidbody} "
        + $"gravity->{gravity} kinematic->{kinematic} speed->{speed} rotate->{rotate}";
}

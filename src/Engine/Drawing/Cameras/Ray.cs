namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>An origin and a unit direction.</summary>
public readonly record struct Ray(Vector3 Origin, Vector3 Direction)
{
    public Vector3 At(float distance) => Origin + Direction * distance;

    /// <summary>
    /// Where it meets the plane through <paramref name="point"/>; none when it runs along it or away from it.
    /// </summary>
    public Vector3? Meets(Vector3 point, Vector3 normal)
    {
        var slope = Vector3.Dot(Direction, normal);
        if (MathF.Abs(slope) < 1e-6f)
            return null;
        var distance = Vector3.Dot(point - Origin, normal) / slope;
        return distance < 0 ? null : At(distance);
    }

    /// <summary>Where it meets level ground of this height.</summary>
    public Vector3? MeetsGround(float height = 0) => Meets(new(0, height, 0), Vector3.UnitY);
}

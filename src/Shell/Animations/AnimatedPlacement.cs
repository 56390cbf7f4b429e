namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>What the animations of positions and rotations share.</summary>
internal static class AnimatedPlacement
{
    public static void SetPosition(SceneObject animated, Vector3 position, bool local)
    {
        if (local)
            animated.LocalPosition = position;
        else
            animated.Position = position;
    }

    public static void SetAngles(SceneObject animated, Vector3 angles, bool local)
    {
        if (local)
            animated.LocalAngles = angles;
        else
            animated.Angles = angles;
    }

    /// <summary>
    /// A random point on a piece of a ring around the centre, in the plane of the screen. Angles are in degrees.
    /// </summary>
    public static Vector3 RandomAround(Vector3 centre, float minRadius, float maxRadius, float angle, float offsetAngle)
    {
        var radius = MathTools.Lerp(minRadius, maxRadius, Random.Shared.NextSingle());
        var degrees = Random.Shared.NextSingle() * angle + offsetAngle;
        var (sin, cos) = MathF.SinCos(degrees * Vectors.ToRadians);
        return new(centre.X + cos * radius, centre.Y + sin * radius, 0);
    }
}

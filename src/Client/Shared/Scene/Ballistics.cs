namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>
/// The arcs of thrown things. Angles are elevations in degrees, force is the launch speed, and gravity is negative;
/// without a gravity of its own a call uses the earth's. An impossible arc gives NaN.
/// </summary>
public static partial class Ballistics
{
    private const float EarthGravity = -9.81f;

    /// <summary>The direction is a horizontal unit vector.</summary>
    public static Vector3 GetPositionAtTime(
        Vector3 startingPosition,
        Vector3 dir,
        float force,
        float angle,
        float time,
        float? customYGravity = null
    )
    {
        var (sin, cos) = MathF.SinCos(angle * Vectors.ToRadians);
        var height = force * sin * time + time * time * Gravity(customYGravity) * 0.5f;
        return startingPosition + dir * (force * cos * time) + Vector3.UnitY * height;
    }

    public static float GetForce(Vector3 startPos, Vector3 targetPos, float angle, float? customYGravity = null)
    {
        var (distance, rise) = Apart(startPos, targetPos);
        var tangent = MathF.Tan(angle * Vectors.ToRadians);
        var pull = -Gravity(customYGravity) * distance * distance * (1 + tangent * tangent);
        return MathF.Sqrt(pull / (2 * (distance * tangent - rise)));
    }

    /// <summary>The angle and the force of the arc that reaches the target after so many seconds.</summary>
    public static float[] GetAngleAndForceWithTime(
        Vector3 startPos,
        Vector3 targetPos,
        float time,
        float? customYGravity = null
    )
    {
        var (distance, rise) = Apart(startPos, targetPos);
        var upward = rise / time - Gravity(customYGravity) * 0.5f * time;
        var angle = MathF.Atan(upward / (distance / time)) * Vectors.ToDegrees;
        return [angle, GetForce(startPos, targetPos, angle, customYGravity)];
    }

    /// <summary>The direction on the ground; zero for one that points straight up or down.</summary>
    public static Vector3 Horizontal(Vector3 direction) => (direction with { Y = 0 }).Normalised();

    private static float Gravity(float? custom) => custom ?? EarthGravity;

    private static (float Distance, float Rise) Apart(Vector3 start, Vector3 target) =>
        (MathTools.ToVector2(target - start).Length(), target.Y - start.Y);
}

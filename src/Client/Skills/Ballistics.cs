namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>
/// The arcs of thrown things. Angles are elevations in degrees, force is the launch speed, and gravity is negative;
/// without a gravity of its own a call uses <see cref="Collisions.Gravity"/>. An impossible arc gives NaN.
/// </summary>
public static class Ballistics
{
    private const float ProbeRadius = 0.5f;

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

    /// <summary>
    /// The steep and the flat angle at which this force reaches the target; null when it is out of reach.
    /// </summary>
    public static float[]? GetAngle(Vector3 startingPos, Vector3 targetPos, float force, float? customYGravity = null)
    {
        var (distance, rise) = Apart(startingPos, targetPos);
        var fall = distance * distance * Gravity(customYGravity);
        var tangents = EquationSolve(fall, force * force * 2 * distance, fall - force * force * 2 * rise);
        return tangents is null
            ? null
            : Array.ConvertAll(tangents, static tangent => MathF.Atan(tangent) * Vectors.ToDegrees);
    }

    /// <summary>The roots of a x² + b x + c; null when there are none.</summary>
    public static float[]? EquationSolve(float a, float b, float c)
    {
        var discriminant = b * b - 4 * a * c;
        if (discriminant < 0)
            return null;
        if (float.IsNaN(discriminant))
            return [0, 0];
        var root = MathF.Sqrt(discriminant);
        return [(-b - root) / (2 * a), (root - b) / (2 * a)];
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

    /// <summary>
    /// Draws the arc into a line, a point every so many seconds. The first two points are both the start.
    /// </summary>
    public static void TrajectoryProjection(
        Vector3 startingPos,
        Vector3 direction,
        float force,
        float angle,
        int pointQuantity,
        float spaceBetweenPoint,
        Ribbon line,
        float? customYGravity = null
    )
    {
        var points = new Vector3[Math.Max(pointQuantity, 0)];
        for (var i = 0; i < points.Length; i++)
        {
            var time = Math.Max(i - 1, 0) * spaceBetweenPoint;
            points[i] = GetPositionAtTime(startingPos, Horizontal(direction), force, angle, time, customYGravity);
        }
        line.SetPoints(points.AsSpan());
    }

    /// <summary>
    /// Whether no solid object of these layers stands in the arc's way. One that stands on the target is no obstacle.
    /// </summary>
    public static bool CanHitTarget(
        Vector3 startPos,
        Vector3 direction,
        Vector3 targetPos,
        float angle,
        float force,
        float pointQuantity,
        float pointSpace,
        uint layer,
        float? customYGravity = null
    )
    {
        var collisions = new Collisions(ObjectService.EntityWorld);
        var before = startPos;
        for (var i = 0; i < pointQuantity; i++)
        {
            var point = GetPositionAtTime(
                startPos,
                Horizontal(direction),
                force,
                angle,
                i * pointSpace,
                customYGravity
            );
            if (Vector3.Distance(before, targetPos) <= Vector3.Distance(before, point))
                return true;
            var isTouched = collisions.Cast(SolidShape.Sphere(ProbeRadius), before, point, out var hit, layer);
            if (isTouched && hit.SceneObject.Exists() && !hit.SceneObject.Position.IsNear(targetPos))
                return false;
            before = point;
        }
        return true;
    }

    /// <summary>The direction on the ground; zero for one that points straight up or down.</summary>
    public static Vector3 Horizontal(Vector3 direction) => (direction with { Y = 0 }).Normalised();

    private static float Gravity(float? custom) => custom ?? Collisions.Gravity.Y;

    private static (float Distance, float Rise) Apart(Vector3 start, Vector3 target) =>
        (MathTools.ToVector2(target - start).Length(), target.Y - start.Y);
}

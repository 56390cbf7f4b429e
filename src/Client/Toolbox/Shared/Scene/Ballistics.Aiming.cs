namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

// Aiming by force instead of by time, drawing the whole arc, and what stands in its way.
public static partial class Ballistics
{
    private const float ProbeRadius = 0.5f;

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
}

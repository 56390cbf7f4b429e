namespace Hexmarch;

using System.Numerics;

/// <summary>
/// Vector and quaternion helpers for the view: x is right, y up, z away from the viewer; angles are degrees, and a
/// positive yaw turns +z towards +x. Not deterministic: the simulation must not use them.
/// </summary>
public static class Vectors
{
    public const float ToRadians = MathF.PI / 180;
    public const float ToDegrees = 180 / MathF.PI;

    /// <summary>A vector shorter than this counts as zero.</summary>
    private const float Epsilon = 1e-5f;

    /// <summary>The unit vector; zero for a vector too short to have a direction.</summary>
    public static Vector2 Normalised(this Vector2 v) =>
        v.Length() is > Epsilon and var length ? v / length : Vector2.Zero;

    public static Vector3 Normalised(this Vector3 v) =>
        v.Length() is > Epsilon and var length ? v / length : Vector3.Zero;

    public static bool IsNear(this Vector3 a, Vector3 b) => (a - b).LengthSquared() < Epsilon * Epsilon;

    /// <summary>The rotation that turns +z into this direction without roll; identity for a zero vector.</summary>
    public static Quaternion LookRotation(Vector3 direction)
    {
        direction = direction.Normalised();
        if (direction == Vector3.Zero)
            return Quaternion.Identity;
        return Quaternion.CreateFromYawPitchRoll(
            MathF.Atan2(direction.X, direction.Z),
            -MathF.Asin(Math.Clamp(direction.Y, -1, 1)),
            0
        );
    }

    /// <summary>The shortest rotation from one direction to another; identity if either is zero.</summary>
    public static Quaternion FromToRotation(Vector3 from, Vector3 to)
    {
        var axis = Vector3.Cross(from, to).Normalised();
        // Opposite directions leave the axis open: any perpendicular one will do.
        if (axis == Vector3.Zero)
            axis = Vector3.Transform(Vector3.UnitX, LookRotation(from));
        return Quaternion.CreateFromAxisAngle(axis, Angle(from, to) * ToRadians);
    }

    public static float MoveTowards(float from, float to, float step) =>
        MathF.Abs(to - from) <= step ? to : from + MathF.Sign(to - from) * step;

    public static Vector3 MoveTowards(Vector3 from, Vector3 to, float step)
    {
        var offset = to - from;
        var length = offset.Length();
        return length <= step || length == 0 ? to : from + offset / length * step;
    }

    /// <summary>Rotates towards the target by at most this many degrees.</summary>
    public static Quaternion RotateTowards(Quaternion from, Quaternion to, float degrees)
    {
        var between = Angle(from, to);
        return between == 0 ? to : Quaternion.Slerp(from, to, Math.Min(1, degrees / between));
    }

    /// <summary>The difference of two headings the short way round, from -180 to 180.</summary>
    public static float ShortestAngle(float from, float to)
    {
        var difference = (to - from) % 360;
        if (difference > 180)
            return difference - 360;
        if (difference < -180)
            return difference + 360;
        return difference;
    }

    public static float Angle(Quaternion a, Quaternion b)
    {
        var dot = Math.Min(MathF.Abs(Quaternion.Dot(a, b)), 1);
        return dot > 1 - 1e-6f ? 0 : MathF.Acos(dot) * 2 * ToDegrees;
    }

    public static float Angle(Vector3 from, Vector3 to)
    {
        var lengths = MathF.Sqrt(from.LengthSquared() * to.LengthSquared());
        return lengths < 1e-15f ? 0 : MathF.Acos(Math.Clamp(Vector3.Dot(from, to) / lengths, -1, 1)) * ToDegrees;
    }

    /// <summary>Positive where a rotation about the axis by that angle turns one into the other.</summary>
    public static float SignedAngle(Vector3 from, Vector3 to, Vector3 axis) =>
        Angle(from, to) * (Vector3.Dot(axis, Vector3.Cross(from, to)) < 0 ? -1 : 1);

    /// <summary>
    /// Follows a target like a critically damped spring; takes about <paramref name="seconds"/> to arrive.
    /// </summary>
    public static Vector3 SmoothDamp(Vector3 from, Vector3 to, ref Vector3 velocity, float seconds, float delta)
    {
        if (delta <= 0)
            return from;
        var omega = 2 / Math.Max(seconds, 0.0001f);
        var x = omega * delta;
        var decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
        var change = from - to;
        var pull = (velocity + omega * change) * delta;
        var next = to + (change + pull) * decay;
        if (Vector3.Dot(to - from, next - to) > 0)
        {
            velocity = Vector3.Zero;
            return to;
        }
        velocity = (velocity - omega * pull) * decay;
        return next;
    }

    public static float SmoothDamp(float from, float to, ref float velocity, float seconds, float delta)
    {
        var speed = new Vector3(velocity, 0, 0);
        var next = SmoothDamp(new Vector3(from, 0, 0), new Vector3(to, 0, 0), ref speed, seconds, delta).X;
        velocity = speed.X;
        return next;
    }
}

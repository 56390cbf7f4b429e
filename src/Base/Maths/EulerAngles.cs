namespace Hexmarch;

using System.Numerics;

/// <summary>
/// Rotations as three angles in degrees, applied about z, then x, then y. A positive y (a yaw) turns +z towards +x.
/// </summary>
public static class EulerAngles
{
    private const double Degrees = 180 / Math.PI;

    public static Quaternion ToRotation(Vector3 angles) =>
        Quaternion.CreateFromYawPitchRoll(
            (float)(angles.Y / Degrees),
            (float)(angles.X / Degrees),
            (float)(angles.Z / Degrees)
        );

    /// <summary>The angles of a rotation, 0 to 360.</summary>
    public static Vector3 Of(Quaternion rotation)
    {
        double x = rotation.X;
        double y = rotation.Y;
        double z = rotation.Z;
        double w = rotation.W;
        var sinX = 2 * (w * x - y * z) / (x * x + y * y + z * z + w * w);
        // Gimbal lock: looking straight up or down, yaw and roll share one axis, so all of it counts as yaw.
        if (Math.Abs(sinX) > 0.999999)
            return new(Snap(Math.CopySign(90, sinX)), Snap(2 * Math.Atan2(y, w) * Degrees), 0);
        return new(
            Snap(Math.Asin(sinX) * Degrees),
            Snap(Math.Atan2(2 * (w * y + x * z), w * w + z * z - x * x - y * y) * Degrees),
            Snap(Math.Atan2(2 * (w * z + x * y), w * w + y * y - x * x - z * z) * Degrees)
        );
    }

    /// <summary>Wraps an angle into the range from 0 up to, but not including, 360.</summary>
    public static float Round(double degrees)
    {
        degrees %= 360;
        if (degrees < 0)
            degrees += 360;
        var angle = (float)degrees;
        return angle >= 360 ? 0 : angle;
    }

    // A quaternion is accurate to about 0.00001 degrees; an angle set as 60 must not come back as 59.99999.
    private static float Snap(double degrees) => Round(Math.Round(degrees, 4));
}

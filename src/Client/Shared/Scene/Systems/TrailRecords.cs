namespace Kiv;

using System.Numerics;

/// <summary>
/// The path of a projectile. Its place is worked out from its clock alone, so a long frame costs no accuracy.
/// </summary>
public interface ITrail
{
    /// <summary>Seconds flown.</summary>
    float time { get; set; }

    /// <summary>How many seconds the projectile looks ahead to find its rotation.</summary>
    float nextTime { get; }

    Vector3 At(float seconds);
}

/// <summary>Where a trail will be after its look-ahead time.</summary>
public record struct NextTranslation(Vector3 Value);

/// <summary>A straight line without an end.</summary>
public record struct CastShootTrailData(
    float time,
    Vector3 origin,
    Vector3 direction,
    float speed,
    float nextTime,
    float totalTime
) : ITrail
{
    public readonly Vector3 At(float seconds) => origin + direction * speed * seconds;
}

/// <summary>A straight line that ends on the target, which may be moved meanwhile.</summary>
public record struct CastTargetTrailData(float time, Vector3 origin, Vector3 target, float nextTime, float totalTime)
    : ITrail
{
    public readonly Vector3 At(float seconds) =>
        seconds >= totalTime ? target : MathTools.Lerp(origin, target, Math.Max(seconds / totalTime, 0));
}

/// <summary>A ballistic arc without an end. The angle is the elevation in degrees; gravity is negative.</summary>
public record struct CastThrowTrailData(
    float time,
    Vector3 origin,
    Vector3 direction,
    float speed,
    float angle,
    float gravity,
    float nextTime
) : ITrail
{
    public readonly Vector3 At(float seconds) =>
        Ballistics.GetPositionAtTime(origin, direction, speed, angle, seconds, gravity);
}

/// <summary>A curve that leaves towards the launch point and bends to the target, and runs on beyond it.</summary>
public record struct CastAutoTrailData(
    float time,
    Vector3 origin,
    Vector3 launch,
    Vector3 target,
    float totalTime,
    float nextTime
) : ITrail
{
    public readonly Vector3 At(float seconds) =>
        totalTime > 0 ? MathTools.SBLP(origin, launch, target, seconds / totalTime) : target;
}

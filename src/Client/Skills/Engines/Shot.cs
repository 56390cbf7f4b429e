namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>
/// One projectile of a cast. <see cref="CastTrailSystem"/> flies the entity of its effect, and the shot moves the
/// effect after it. A shot without an effect only keeps the time.
/// </summary>
public sealed class Shot
{
    private const float Gravity = -9.8f;

    /// <summary>How many seconds a projectile looks ahead to find its rotation.</summary>
    private const float NextTime = 0.1f;

    private Life? _followed;
    private Entity _followedEntity;
    private SceneObject? _followedPoint;
    private Quaternion _rotation;

    public LaunchEffect? effect { get; set; }

    /// <summary>Where it is to land.</summary>
    public Vector3 target { get; set; }

    /// <summary>Seconds flown.</summary>
    public float time { get; private set; }
    public float totalTime { get; private set; }
    public bool shooting { get; private set; }

    public Entity entity => effect?.GetEntity() ?? Entity.Null;
    public Vector3 Position => World.TryGet(entity, out Placement placement) ? placement.Position : target;

    /// <summary>Whether its time is over. It is asked once for each frame, after <see cref="Advance"/>.</summary>
    public bool HasLanded => time > totalTime || totalTime <= 0;

    private static EntityWorld World => ObjectService.EntityWorld;

    /// <summary>The elevation in degrees and the speed of an arc; flat for one without a time or a distance.</summary>
    public static (float Angle, float Speed) Arc(Vector3 start, Vector3 end, float seconds)
    {
        var arc = Ballistics.GetAngleAndForceWithTime(start, end, seconds, Gravity);
        return float.IsFinite(arc[0]) && float.IsFinite(arc[1]) ? (arc[0], arc[1]) : (0, 0);
    }

    /// <summary>Aims at a point of the target and stays on it for as long as the target lives.</summary>
    public void Follow(Life life, SceneObject point)
    {
        _followed = life;
        _followedEntity = life.GetEntity();
        _followedPoint = point;
        target = point.Position;
    }

    /// <summary>Flies straight to the target.</summary>
    public void Shoot(Vector3 start, Quaternion rotation, float seconds) =>
        Fly(start, rotation, seconds, new CastTargetTrailData(0, start, target, NextTime, seconds));

    /// <summary>Flies straight through the target and beyond.</summary>
    public void ShootPast(SceneObject muzzle, float speed, float seconds)
    {
        var start = muzzle.Position;
        Fly(
            start,
            muzzle.Rotation,
            seconds,
            new CastShootTrailData(0, start, (target - start).Normalised(), speed, NextTime, 0)
        );
    }

    /// <summary>Flies along the direction, in the arc that reaches the target's distance in the given time.</summary>
    public void Throw(SceneObject muzzle, Vector3 direction, float seconds)
    {
        var start = muzzle.Position;
        var (angle, speed) = Arc(start, target, seconds);
        Fly(
            start,
            muzzle.Rotation,
            seconds,
            new CastThrowTrailData(0, start, direction, speed, angle, Gravity, NextTime)
        );
    }

    /// <summary>Leaves the muzzle towards a point at the given distance ahead, then curves to the target.</summary>
    public void Curve(SceneObject muzzle, float ahead, float seconds)
    {
        var start = muzzle.Position;
        Fly(
            start,
            muzzle.Rotation,
            seconds,
            new CastAutoTrailData(0, start, start + muzzle.Forward * ahead, target, seconds, NextTime)
        );
    }

    /// <summary>Starts the clock and the effect, without a flight.</summary>
    public void Start(Vector3 start, Quaternion rotation, float seconds)
    {
        time = 0;
        totalTime = seconds;
        shooting = true;
        _rotation = rotation;
        effect?.Launch(start, rotation);
    }

    /// <summary>One frame: counts the time, keeps the trail on a followed target and moves the effect.</summary>
    public void Advance()
    {
        time += Stage.Clock.Delta;
        FollowTarget();
        if (!World.TryGet(entity, out Placement placement))
            return;
        // At the end of a trail there is nothing ahead to look at.
        if (World.Get<NextTranslation>(entity).Value != placement.Position)
            _rotation = placement.Rotation;
        effect?.Move(placement.Position, _rotation);
    }

    /// <summary>Shows the impact upright on the target.</summary>
    public void Land() => effect?.Hit(new(target, Vector3.UnitY));

    /// <summary>Takes its records off the effect's entity and returns the effect to the pool.</summary>
    public void Clear()
    {
        World.Remove<Placement>(entity);
        World.Remove<CastShootTrailData>(entity);
        World.Remove<CastTargetTrailData>(entity);
        World.Remove<CastThrowTrailData>(entity);
        World.Remove<CastAutoTrailData>(entity);
        World.Remove<CastRayData>(entity);
        World.Remove<RayHitData>(entity);
        effect?.Clear();
        effect = null;
        shooting = false;
        _followed = null;
    }

    private void Fly<T>(Vector3 start, Quaternion rotation, float seconds, in T trail)
        where T : struct, ITrail
    {
        World.Set(entity, new Placement(start, 0, rotation));
        World.Set(entity, new NextTranslation(start));
        World.Set(entity, trail);
        Start(start, rotation, seconds);
    }

    private void FollowTarget()
    {
        // A dead target's objects are pooled and may already show another troop somewhere else.
        if (_followed?.IsExist() != true || _followed.GetEntity() != _followedEntity)
            return;
        if (_followedPoint is not { IsShown: true })
            return;
        target = _followedPoint.Position;
        if (World.TryGet(entity, out CastTargetTrailData line))
            World.Set(entity, line with { target = target });
        if (World.TryGet(entity, out CastAutoTrailData curve))
            World.Set(entity, curve with { target = target });
    }
}

namespace Kiv;

/// <summary>
/// A projectile that tests its way for collisions and bursts on the first that counts. It carries no changes. In a
/// world without a <see cref="CastColliderSystem"/> it meets nothing and ends by its time.
/// </summary>
public abstract class RayEngine : ProjectileEngine
{
    private RayHitData? _hit;

    protected override bool sign => false;

    /// <summary>Seconds that it flies on after it should have arrived.</summary>
    protected virtual float ExtraTime => 0;

    protected abstract bool StopsAt(EntityType met);
    protected abstract void OnCollision(RayHitData hit, EntityType met);

    protected override void OnInit() => _hit = null;

    protected override void Fly()
    {
        // The burst comes a frame after the collision, so that the systems see what the collision asked for.
        if (_hit is { } hit)
        {
            Shot.effect?.Hit(hit);
            Stop();
        }
        else if (!TestCollision() && Shot.time > Shot.totalTime + ExtraTime)
        {
            Stop();
        }
    }

    private bool TestCollision()
    {
        if (World.TryGet(Shot.entity, out RayHitData hit))
        {
            World.Remove<RayHitData>(Shot.entity);
            var met = CheckEntity(hit.entity);
            if (StopsAt(met))
            {
                _hit = hit;
                OnCollision(hit, met);
                return true;
            }
        }
        if (World.TryGet(Shot.entity, out NextTranslation ahead))
            World.Set(Shot.entity, new CastRayData(Shot.Position, ahead.Value, multiple: false, isScan: false));
        return false;
    }
}

namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// A muzzle flash, a projectile and an explosion. Flash and explosion are detached from the effect's object on
/// creation: they must keep playing after the effect has returned to the pool.
/// </summary>
public abstract class ProjectileEffect : EntityEffect, PowerLaunchEffect
{
    public Particles? explosionParticle;
    public Particles? projectileParticle;
    public Particles? muzzleParticle;
    public SoundSource? explosionAudio;
    public SoundSource? muzzleAudio;

    /// <summary>The scale that the template gives the projectile.</summary>
    private Vector3 _fullScale;

    /// <summary>The projectile's visible object.</summary>
    protected abstract SceneObject? Body { get; }

    public void Ready(Vector3 position, Quaternion rotation)
    {
        ShowBody(position, rotation);
        Size(0);
    }

    public void Size(float size) => Body?.LocalScale = _fullScale * size;

    public void Move(Vector3 position) => Body?.Position = position;

    public void Move(Vector3 position, Quaternion rotation)
    {
        Move(position);
        Body?.Rotation = rotation;
    }

    public void Launch(Vector3 position, Quaternion rotation)
    {
        Burst(muzzleParticle, position, rotation);
        muzzleAudio?.PlayAt(position);
        ShowBody(position, rotation);
    }

    public void Hit(RayHitData hit)
    {
        Burst(explosionParticle, hit.point, Vectors.FromToRotation(Vector3.UnitY, hit.normal));
        explosionAudio?.PlayAt(hit.point);
    }

    public virtual void Clear()
    {
        projectileParticle?.Stop();
        Body?.Active = false;
        Size(1);
        ObjectService.single.DestroyObj(SceneObject);
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        _fullScale = Body?.LocalScale ?? Vector3.One;
        Body?.Active = false;
        explosionParticle?.SceneObject.SetParent(null);
        muzzleParticle?.SceneObject.SetParent(null);
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        explosionParticle?.SceneObject.Destroy();
        muzzleParticle?.SceneObject.Destroy();
    }

    private void ShowBody(Vector3 position, Quaternion rotation)
    {
        Move(position, rotation);
        Body?.Active = true;
        projectileParticle?.Play();
    }

    private static void Burst(Particles? particles, Vector3 position, Quaternion rotation)
    {
        if (particles is null)
            return;
        particles.SceneObject.Position = position;
        particles.SceneObject.Rotation = rotation;
        particles.SceneObject.Active = true;
        // The effect may be in use again while its last burst still plays.
        particles.Stop();
        particles.Play();
    }
}

namespace Kiv;

using Hexmarch.Engine;

/// <summary>A projectile that is made of particles, such as a fireball.</summary>
public class BulletEffect : ProjectileEffect
{
    protected override SceneObject? Body => projectileParticle?.SceneObject;
}

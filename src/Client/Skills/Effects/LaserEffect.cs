/*
 * Draws a beam between two points. Show activates the effect's object, Fire places and starts the
 * parts, and Hide switches them off and gives the object back.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>A beam with a glow at both ends.</summary>
public class LaserEffect : Component, BaseEffect
{
    public Particles? explosionParticle;
    public Ribbon? projectile;
    public Particles? muzzleParticle;

    public Entity GetEntity() => Entity.Null;

    public void Show() => SceneObject.Active = true;

    public void Fire(SceneObject start, Vector3 end)
    {
        // The points are fixed here, so a moving start needs another Fire.
        projectile?.SetPoints(start.Position, end);
        explosionParticle?.SceneObject.Position = end;
        muzzleParticle?.SceneObject.Position = start.Position;
        muzzleParticle?.SceneObject.Rotation = Vectors.LookRotation(start.Forward);
        // Activated only once placed, so that no part appears at its former position.
        SetPartsActive(true);
        muzzleParticle?.Play();
        explosionParticle?.Play();
    }

    public void Hide()
    {
        // Show does not touch the parts, so they stay off until the next Fire.
        SetPartsActive(false);
        ObjectService.single.DestroyObj(SceneObject);
    }

    private void SetPartsActive(bool active)
    {
        projectile?.SceneObject.Active = active;
        explosionParticle?.SceneObject.Active = active;
        muzzleParticle?.SceneObject.Active = active;
    }
}

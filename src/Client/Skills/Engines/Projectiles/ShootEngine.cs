/*
 * Aims at the target's hit point, then flies straight at it for a time fixed at launch, even if
 * the target moves.
 */
namespace Kiv;

using Hexmarch.Engine;

/// <summary>A straight shot that follows its target, like a tower's arrow.</summary>
public class ShootEngine : ProjectileEngine
{
    protected override void OnIgnition()
    {
        if (GetTarget() is not { } target || GetHit() is not { } point)
        {
            // As sign is true, cancelling here still gives the targets their changes.
            Cancel();
            return;
        }
        Shot.Follow(target, point);
        var muzzle = GetOrigin();
        var pivot = muzzle.Parent ?? muzzle;
        Caster.GetCastObject()?.SetAngle(MathTools.GetVAngle(pivot.Position, Shot.target));
        LookAt(Shot.target);
    }

    protected override void Launch(SceneObject muzzle) =>
        Shot.Shoot(muzzle.Position, muzzle.Rotation, CalcGridTime(muzzle.Position, Shot.target, skill.speed));

    protected override void Fly()
    {
        // Equality lands too, unlike in HasLanded: 0.5 of 0.5 seconds is enough.
        if (Shot.time >= Shot.totalTime)
            Land();
    }
}

/*
 * Gives each shot a figure of the target to follow, then sends it on a curve from the caster's
 * muzzle when VolleyEngine launches it.
 */
namespace Kiv;

/// <summary>The skill's number of missiles curve after the target. Every one of them carries all changes.</summary>
public class AutoEngine : VolleyEngine
{
    protected override int ShotCount => skill.number;
    protected override float CastDelay => 0;
    protected override bool NeedsShooters => false;

    protected override bool Aim()
    {
        if (GetTarget() is not { } target)
            return false;
        LookAtTarget();
        // At least 1, so the modulo below cannot divide by zero. With 3 figures, shots 0 to 4 go
        // to figures 0, 1, 2, 0, 1.
        var figures = Math.Max(target.GetNumber(), 1);
        for (var i = 0; i < ShotCount; i++)
            GetItem(i).Follow(target, GetHit(i % figures) ?? target.GetSceneObject());
        return true;
    }

    protected override void Launch(int index, Shot shot, int shooter)
    {
        var muzzle = GetOrigin();
        shot.effect = MakeEffect<LaunchEffect>();
        shot.Curve(muzzle, skill.distance, CalcHomingTime(muzzle.Position, shot.target));
    }

    protected override void Land(int index, Shot shot)
    {
        shot.Land();
        HitTargets();
    }
}

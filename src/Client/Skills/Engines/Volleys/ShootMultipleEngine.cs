/*
 * Gives each target one shot and launches the whole volley in a single cast, from one muzzle.
 */
namespace Kiv;

/// <summary>One muzzle shoots at every target at once.</summary>
public class ShootMultipleEngine : VolleyEngine
{
    protected override int ShotCount => Targets.Count;
    protected override bool NeedsShooters => false;

    protected override bool Aim()
    {
        // Shot i belongs to target i, and OnIgnition has made one for each before it calls Aim.
        for (var i = 0; i < Targets.Count; i++)
            GetItem(i).target = GetTarget(i)?.GetSceneObject().Position ?? GetPosition();
        return true;
    }

    protected override void Cast() => CastAtOnce();

    protected override void Launch(int index, Shot shot, int shooter)
    {
        var muzzle = GetOrigin();
        shot.effect = MakeEffect<LaunchEffect>();
        shot.Shoot(muzzle.Position, muzzle.Rotation, CalcGridTime(muzzle.Position, shot.target, skill.speed));
    }
}

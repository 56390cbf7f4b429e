namespace Kiv;

/// <summary>
/// Every figure of the caster sprays from its muzzle; after the skill's cast time a figure of the target is hit.
/// </summary>
public class MultipleSpitEngine : VolleyEngine
{
    protected override int ShotCount => GetNumber();
    protected override float CastDelay => 0;

    protected override bool Aim()
    {
        LookAtTarget();
        return AimAtFigures(figure => GetTarget()?.GetObject(figure)?.GetSceneObject());
    }

    protected override void Launch(int index, Shot shot, int shooter)
    {
        var muzzle = GetOrigin(shooter);
        shot.effect = MakeEffect<LaunchEffect>();
        shot.Start(muzzle.Position, muzzle.Rotation, skill.castTime);
    }
}

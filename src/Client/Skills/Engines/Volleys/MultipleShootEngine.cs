namespace Kiv;

/// <summary>Every figure of the caster shoots straight at a figure of the target.</summary>
public class MultipleShootEngine : VolleyEngine
{
    protected override int ShotCount => GetNumber();

    protected override bool Aim() => AimAtFigures(GetHit);

    protected override void Launch(int index, Shot shot, int shooter)
    {
        Caster.GetCastObject(shooter)?.LookAt(shot.target);
        var muzzle = GetOrigin(shooter);
        shot.effect = MakeEffect<LaunchEffect>();
        shot.Shoot(muzzle.Position, muzzle.Rotation, CalcGridTime(muzzle.Position, shot.target, skill.speed));
    }
}

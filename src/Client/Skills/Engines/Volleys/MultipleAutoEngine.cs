namespace Kiv;

/// <summary>
/// Every figure of the caster fires the skill's number of missiles, which curve to the figures of the target.
/// </summary>
public class MultipleAutoEngine : VolleyEngine
{
    protected override int ShotCount => skill.number * GetNumber();
    protected override float CastDelay => 0;

    protected override bool Aim()
    {
        LookAtTarget();
        return AimAtFigures(GetHit);
    }

    protected override void Launch(int index, Shot shot, int shooter)
    {
        var muzzle = GetOrigin(shooter);
        shot.effect = MakeEffect<LaunchEffect>();
        shot.Curve(muzzle, skill.distance, CalcHomingTime(muzzle.Position, shot.target));
    }
}

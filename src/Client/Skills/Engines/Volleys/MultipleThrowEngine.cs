namespace Kiv;

/// <summary>Every figure of the caster throws at one position, in the direction of its muzzle.</summary>
public class MultipleThrowEngine : VolleyEngine
{
    protected override int ShotCount => GetNumber();

    protected override bool Aim()
    {
        LookAt(GetPosition());
        return true;
    }

    protected override void Launch(int index, Shot shot, int shooter)
    {
        var muzzle = GetOrigin(shooter);
        shot.effect = MakeEffect<LaunchEffect>();
        shot.target = GetPosition();
        shot.Throw(muzzle, muzzle.Forward, CalcGridTime(muzzle.Position, shot.target, skill.speed));
    }
}

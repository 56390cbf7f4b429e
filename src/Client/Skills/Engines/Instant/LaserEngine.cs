namespace Kiv;

/// <summary>
/// A beam from the muzzle to where the target stands at the ignition. It names its target and carries no changes.
/// </summary>
public class LaserEngine : BaseEngine
{
    private LaserEffect? _laserEffect;

    protected override void OnInitEffect() => _laserEffect = MakeEffect<LaserEffect>();

    protected override void OnIgnition()
    {
        if (GetTarget() is not { } target || GetHit() is not { } point)
        {
            Cancel();
            return;
        }
        _laserEffect?.Show();
        _laserEffect?.Fire(GetOrigin(), point.Position);
        LookAt(target.GetPosition());
    }

    protected override void Cast()
    {
        if (GetTarget() is { } target)
            CastTarget(target);
    }

    protected override void OnDestroyEffect()
    {
        _laserEffect?.Hide();
        _laserEffect = null;
    }
}

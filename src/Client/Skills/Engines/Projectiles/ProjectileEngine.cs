namespace Kiv;

using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>
/// An engine that flies one projectile from the caster's muzzle and gives the targets their changes where it lands.
/// </summary>
public abstract class ProjectileEngine : BaseEngine
{
    private bool _readying;

    protected Shot Shot { get; } = new();
    protected override bool sign => true;
    protected override bool EndsByItself => true;

    /// <summary>The projectile's scale in the muzzle during the ready phase; null hides it.</summary>
    protected virtual float? ReadySize => power;

    /// <summary>The power of a ready cast goes on rising after the launch.</summary>
    protected virtual bool GrowsInFlight => false;

    protected abstract void Launch(SceneObject muzzle);

    /// <summary>Called in every frame of the flight.</summary>
    protected virtual void Fly()
    {
        if (Shot.HasLanded)
            Land();
    }

    protected void Land()
    {
        Log("Hit");
        Shot.Land();
        HitTargets();
        Stop();
    }

    protected override void OnInitEffect()
    {
        Shot.effect = MakeEffect<LaunchEffect>();
        _readying = skill.castType == SkillCastType.Ready && ReadySize is not null;
        if (!_readying)
            return;
        var muzzle = GetOrigin();
        (Shot.effect as PowerLaunchEffect)?.Ready(muzzle.Position, muzzle.Rotation);
    }

    protected sealed override void Cast()
    {
        Log("Cast");
        _readying &= GrowsInFlight;
        Launch(GetOrigin());
    }

    protected override void OnDestroyEffect()
    {
        _readying = false;
        Shot.Clear();
    }

    protected override void EachFrame()
    {
        if (_readying)
            GrowInMuzzle();
        if (!Shot.shooting)
            return;
        Shot.Advance();
        Fly();
    }

    private void GrowInMuzzle()
    {
        UpdatePower();
        var muzzle = GetOrigin();
        (Shot.effect as PowerLaunchEffect)?.Size(ReadySize ?? 1);
        Shot.effect?.Move(muzzle.Position, muzzle.Rotation);
    }
}

namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>
/// The skill's number of shots come down scattered over its range. Every one of them carries all changes. The skill's
/// angle seeds the scatter, so a skill always falls in the same pattern.
/// </summary>
public class FallEngine : VolleyEngine
{
    /// <summary>The share of the range that shots scatter over.</summary>
    private const float Scatter = 0.8f;

    private SeededRandom _random = null!;

    protected override int ShotCount => skill.number;
    protected override bool NeedsShooters => false;

    protected override void OnInit() => _random = new(skill.angle);

    protected override bool Aim() => true;

    protected override void Launch(int index, Shot shot, int shooter)
    {
        var offset = RandomP(skill.range);
        var muzzle = GetOrigin(shooter);
        var start = muzzle.Position + offset;
        shot.effect = MakeEffect<LaunchEffect>();
        shot.target = GetPosition() + offset;
        shot.Shoot(start, muzzle.Rotation, CalcGridTime(start, shot.target, skill.speed));
    }

    protected override void Land(int index, Shot shot)
    {
        shot.Land();
        HitTargets();
    }

    private Vector3 RandomP(float range)
    {
        var x = _random.Next(-100, 100) / 100f;
        var z = _random.Next(-100, 100) / 100f;
        return new Vector3(x, 0, z) * Scatter * range;
    }
}

/*
 * Lobs the projectile at a place, in a flight time counted at the ignition and kept for the
 * launch.
 */
namespace Kiv;

using Hexmarch.Engine;

/// <summary>An arc to a place, like a cannonball's.</summary>
public class ThrowEngine : ProjectileEngine
{
    private float _totalTime;

    protected override bool GrowsInFlight => true;

    protected override void OnIgnition()
    {
        Shot.target = GetPosition();
        var start = GetOrigin().Position;
        _totalTime = CalcGridTime(start, Shot.target, skill.speed);
        Caster.GetCastObject()?.SetAngle(-Shot.Arc(start, Shot.target, _totalTime).Angle);
        LookAt(Shot.target);
    }

    protected override void Launch(SceneObject muzzle)
    {
        // Without a set position, this finds a target that has moved since the ignition; Throw
        // then solves the arc again for the unchanged time.
        Shot.target = GetPosition();
        Shot.Throw(muzzle, Ballistics.Horizontal(Shot.target - muzzle.Position), _totalTime);
    }
}

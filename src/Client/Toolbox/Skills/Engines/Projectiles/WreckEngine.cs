/*
 * Tilts the caster's cast object to the angle of the shot's arc, at ignition for Ready skills and
 * again at launch, and lets Fly land the shot by time.
 */
namespace Kiv;

using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>A heavy throw in the muzzle's direction. It sinks in a little before it explodes.</summary>
public class WreckEngine : ProjectileEngine
{
    private const float SinkTime = 0.15f;

    protected override bool GrowsInFlight => true;

    protected override void OnIgnition()
    {
        if (skill.castType == SkillCastType.Ready)
            Elevate(GetOrigin());
    }

    protected override void Launch(SceneObject muzzle)
    {
        Shot.target = GetPosition();
        Shot.Throw(muzzle, muzzle.Forward, CalcLineTime(muzzle.Position, Shot.target));
        Elevate(muzzle);
    }

    protected override void Fly()
    {
        // With a totalTime of 1, the shot lands on the first call where time exceeds 1.15.
        if (Shot.time > Shot.totalTime + SinkTime)
            Land();
    }

    private void Elevate(SceneObject muzzle)
    {
        var seconds = CalcLineTime(muzzle.Position, GetPosition());
        Caster.GetCastObject()?.SetAngle(Shot.Arc(muzzle.Position, GetPosition(), seconds).Angle);
    }
}

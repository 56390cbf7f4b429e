namespace Kiv;

using Hexmarch.Engine;

/// <summary>
/// A straight shot that the first enemy or the ground stops. Without a target it flies straight ahead.
/// </summary>
public class RayShootEngine : RayEngine
{
    protected override float? ReadySize => power + 1;

    protected override void Launch(SceneObject muzzle)
    {
        Shot.target = GetHit()?.Position ?? muzzle.Position + Caster.GetSceneObject().Forward * skill.distance;
        Shot.ShootPast(muzzle, skill.speed, CalcLineTime(muzzle.Position, Shot.target));
    }

    protected override bool StopsAt(EntityType met) => met.enemy || met.terrain;

    protected override void OnCollision(RayHitData hit, EntityType met)
    {
        if (skill.range > 0)
            CastTarget(hit.point);
        else if (met.enemy)
            CastTarget(hit.entity);
    }
}

namespace Kiv;

using Hexmarch.Engine;

/// <summary>A throw in the muzzle's direction, stopped by the ground or a shield.</summary>
public class RayThrowEngine : RayEngine
{
    protected override float? ReadySize => null;
    protected override float ExtraTime => 0.5f;

    protected override void Launch(SceneObject muzzle)
    {
        Shot.target = GetPosition();
        Shot.Throw(muzzle, muzzle.Forward, CalcLineTime(muzzle.Position, Shot.target));
    }

    protected override bool StopsAt(EntityType met) => met.terrain || met.shield;

    protected override void OnCollision(RayHitData hit, EntityType met) => CastTarget(hit.point);
}

namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// A straight shot to where the target was, at a speed in world units. The impact is shown on the target.
/// </summary>
public class AttackEngine : ProjectileEngine
{
    private Vector3 HitPoint => GetHit()?.Position ?? GetPosition();

    protected override void Launch(SceneObject muzzle)
    {
        Shot.target = HitPoint;
        Shot.Shoot(muzzle.Position, muzzle.Rotation, CalcLineTime(muzzle.Position, Shot.target));
    }

    protected override void Fly()
    {
        if (!Shot.HasLanded)
            return;
        if (GetTarget()?.IsExist() == true)
            Shot.target = HitPoint;
        Land();
    }
}

namespace Kiv;

using Hexmarch.Engine;

/// <summary>A projectile that is a model with trails, such as an arrow.</summary>
public class MissileEffect : ProjectileEffect
{
    public SceneObject? projectile;
    public Trail[] trails = [];

    protected override SceneObject? Body => projectile;

    public void ClearTrails()
    {
        foreach (var trail in trails)
            trail.Clear();
    }

    public override void Clear()
    {
        ClearTrails();
        base.Clear();
    }
}

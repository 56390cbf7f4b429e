/*
 * Places an effect at the muzzle, turned the way the muzzle points. On ignition it turns towards
 * the target's current position, or cancels when there is no target.
 */
namespace Kiv;

using Hexmarch;

/// <summary>An effect out of the caster's muzzle.</summary>
public class BasicEngine : InstantEngine
{
    protected override void OnInitEffect()
    {
        var muzzle = GetOrigin();
        Log("OnInitEffect", "{0} {1}", muzzle.Position, muzzle.Forward);
        AddEffect()?.Move(muzzle.Position, Vectors.LookRotation(muzzle.Forward));
    }

    protected override void OnIgnition()
    {
        if (GetTarget() is { } target)
            LookAt(target.GetPosition());
        else
            Cancel();
    }
}

/*
 * Starts one timed shot per caster figure and shows an effect beside it; the shot's landing, not
 * the effect, triggers the hit and clears that effect.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// One effect for each of the caster's figures, as in a melee. Each hits after the skill's cast time.
/// </summary>
public class MultipleEngine : VolleyEngine
{
    private readonly Dictionary<int, DefaultEffect> _effects = [];

    protected override int ShotCount => GetNumber();
    protected override float CastDelay => 0;

    protected override bool Aim()
    {
        LookAtTarget();
        return AimAtFigures(GetHit);
    }

    protected override void Launch(int index, Shot shot, int shooter)
    {
        shot.Start(SceneObject.Position, Quaternion.Identity, skill.castTime);
        // The shot has already started, so without an effect it still lands and hits.
        if (MakeEffect<DefaultEffect>() is not { } effect)
            return;
        _effects[index] = effect;
        effect.Show();
    }

    protected override void Land(int index, Shot shot)
    {
        if (_effects.Remove(index, out var effect))
            effect.Clear();
        HitTarget(index);
    }

    protected override void OnDestroyEffect()
    {
        base.OnDestroyEffect();
        // Land removes its own effect, so these belong to shots that never landed.
        foreach (var effect in _effects.Values)
            effect.Clear();
        _effects.Clear();
    }
}

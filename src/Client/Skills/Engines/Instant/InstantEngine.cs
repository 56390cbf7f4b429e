namespace Kiv;

using Hexmarch.Engine;

/// <summary>
/// An engine without a flight. It places its effects at the ignition, shows them and gives the targets their changes at
/// the cast, and takes the effects away when the skill's time is over.
/// </summary>
public abstract class InstantEngine : BaseEngine
{
    private readonly List<DefaultEffect> _effects = [];

    protected override bool sign => true;

    /// <summary>A new effect below the parent, or below the engine; null for a skill that shows nothing.</summary>
    protected DefaultEffect? AddEffect(SceneObject? parent = null)
    {
        var effect = MakeEffect<DefaultEffect>(parent);
        if (effect is not null)
            _effects.Add(effect);
        return effect;
    }

    protected override void Cast()
    {
        Log("Cast");
        foreach (var effect in _effects)
            effect.Show();
        HitTargets();
    }

    protected override void OnDestroyEffect()
    {
        foreach (var effect in _effects)
        {
            effect.Hide();
            effect.Clear();
        }
        _effects.Clear();
    }
}

namespace Kiv;

using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>The buff effects that run on one model.</summary>
internal sealed class WornBuffs
{
    private Dictionary<BuffDefine, BuffEffect>? _effects;

    public void Add(BuffDefine buff, SceneObject model, bool isNew)
    {
        if (string.IsNullOrEmpty(buff.effect) || _effects?.ContainsKey(buff) == true)
            return;
        if (ObjectService.single.MakeEffect($"Buff/{buff.effect}", model)?.Get<BuffEffect>() is not { } effect)
            return;
        (_effects ??= []).Add(buff, effect);
        // The effect has its own size, whatever that of the model.
        effect.SceneObject.LocalScale /= model.LocalScale;
        if (isNew)
            effect.Open(model);
        else
            effect.OpenSilently(model);
    }

    public void Remove(BuffDefine buff)
    {
        if (_effects?.Remove(buff, out var effect) == true)
            effect.Close();
    }

    /// <summary>Hiding a model stops its particles: this starts them again.</summary>
    public void Refresh(SceneObject model)
    {
        if (_effects is null)
            return;
        foreach (var effect in _effects.Values)
            effect.Open(model);
    }

    public void Clear()
    {
        if (_effects is null)
            return;
        foreach (var effect in _effects.Values)
            effect.Close();
        _effects.Clear();
    }
}

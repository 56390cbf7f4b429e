namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>Shows a buff while it lasts. It may add a material to the target and scale it, and undoes both.</summary>
public class BuffEffect : Component, SwitchEffect
{
    public Particles? particle;
    public AnimationManagerHelper? manager;
    public SoundSource? audio;

    /// <summary>Drawn over the target's own materials.</summary>
    public Material? material;

    /// <summary>Both 0 and 1 leave the target's scale unchanged.</summary>
    public float scaleMultiplier;

    private readonly List<MeshRenderer> _materialTargets = [];
    private SceneObject? _scaled;
    private bool _isOpen;

    public Entity GetEntity() => Entity.Null;

    public void Open()
    {
        particle?.Play();
        manager?.Forward();
        // Skins open their buffs again whenever they come back into view.
        if (!_isOpen)
            audio?.PlayAt(SceneObject.Position);
        _isOpen = true;
    }

    public void Open(SceneObject origin)
    {
        Undo();
        Open();
        if (material is not null)
            Coat(origin);
        if (scaleMultiplier is <= 0 or 1)
            return;
        _scaled = origin;
        origin.LocalScale *= scaleMultiplier;
    }

    /// <summary>For a buff that began while the target was not visible.</summary>
    public void OpenSilently(SceneObject origin)
    {
        _isOpen = true;
        Open(origin);
    }

    public void Close()
    {
        _isOpen = false;
        particle?.Stop();
        manager?.Backward();
        Undo();
        ObjectService.single.DestroyObj(SceneObject);
    }

    private void Coat(SceneObject wearer)
    {
        wearer.FindAll(_materialTargets);
        _materialTargets.RemoveAll(static renderer => renderer.SceneObject.FindAbove<Effect>() is not null);
        foreach (var renderer in _materialTargets)
            renderer.Materials = [.. renderer.Materials, material];
    }

    // Buffs end in any order, so each removes its own material and scale factor, not the latest ones.
    private void Undo()
    {
        foreach (var renderer in _materialTargets)
        {
            var materials = renderer.Materials;
            var own = Array.LastIndexOf(materials, material);
            if (own >= 0 && !renderer.IsGone)
                renderer.Materials = [.. materials[..own], .. materials[(own + 1)..]];
        }
        _materialTargets.Clear();
        _scaled?.LocalScale /= scaleMultiplier;
        _scaled = null;
    }
}

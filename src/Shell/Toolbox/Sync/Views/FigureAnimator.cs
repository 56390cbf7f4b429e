namespace Kiv.Halvex.Scripts;

using Hexmarch.Engine;

/// <summary>
/// An <see cref="AnimationPlayer"/> as an <see cref="AnimatorView"/> sees it: flags are its booleans, and raised flags its
/// triggers. A figure plays one motion at a time on the spot, so there are no layers to weigh and no root motion.
/// </summary>
internal sealed class FigureAnimator : ParameterAnimator
{
    private readonly AnimationPlayer _player;

    /// <summary>The player keeps no raised flag, so it stays here until the view has read it.</summary>
    private readonly HashSet<string> _raised = [];

    private FigureAnimator(AnimationPlayer player)
    {
        _player = player;
        player.Raised += flag => _raised.Add(flag);
    }

    public bool AppliesRootMotion
    {
        get => false;
        set { }
    }

    public static FigureAnimator? Of(SceneObject figure) =>
        figure.Get<AnimationPlayer>() is { } player ? new(player) : null;

    public float GetLayerWeight(int layer) => layer == 0 ? 1 : 0;

    public void SetLayerWeight(int layer, float weight) { }

    public float GetFloat(string name) => _player.GetNumber(name);

    public void SetFloat(string name, float value) => _player.SetNumber(name, value);

    public int GetInteger(string name) => (int)_player.GetNumber(name);

    public void SetInteger(string name, int value) => _player.SetNumber(name, value);

    public bool GetBool(string name) => _raised.Remove(name) || _player.GetFlag(name);

    public void SetBool(string name, bool value) => _player.SetFlag(name, value);

    public void SetTrigger(string name)
    {
        _player.Raise(name);
        // It came from the agent, and must not go out again when this client takes over.
        _raised.Remove(name);
    }
}

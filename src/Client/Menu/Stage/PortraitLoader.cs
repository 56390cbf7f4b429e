namespace Game.Spaces;

using Hexmarch.Engine;

/// <summary>Has the portraits decoded when the menu opens, so that no page has to decode eight on its click.</summary>
public sealed class PortraitLoader : Component
{
    /// <summary>A portrait on a card, as a part of the window's height.</summary>
    private const float CardSize = 0.25f;

    private Queue<string> _names = [];

    protected override void WhenStarted() =>
        _names = new(Resources.NamesOf<Texture>().Where(name => name.Contains("icons/Portrait/")));

    protected override void EachFrame()
    {
        if (Stage.IsSeen && _names.TryDequeue(out var name))
            (Resources.Load<Texture>(name) as Photo)?.Prepare(new(GameWindow.Size.Y * CardSize));
    }
}

namespace Game.Spaces;

using Hexmarch.Engine;

/// <summary>Decodes one portrait a frame when the menu opens, so that no page has to decode eight on its click.</summary>
public sealed class PortraitLoader : Component
{
    private Queue<string> _names = [];

    protected override void WhenStarted() =>
        _names = new(Resources.NamesOf<Texture>().Where(name => name.Contains("icons/Portrait/")));

    protected override void EachFrame()
    {
        if (Stage.IsSeen && _names.TryDequeue(out var name))
        {
            Resources.Load<Texture>(name);
        }
    }
}

namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>
/// What a page's sidebar and its tabs share: entries with a key, a label and a badge, of which one is selected.
/// </summary>
public abstract class PageSelector(string selectedClass) : Element
{
    /// <summary>The player has selected the entry of this key.</summary>
    public Action<string>? OnSelect { get; set; }

    private protected List<Entry> Entries { get; } = [];

    /// <summary>Marks the entry without calling <see cref="OnSelect"/>. An unknown key clears the selection.</summary>
    public void Select(string key) => Entries.ForEach(entry => entry.Element.SetClass(selectedClass, entry.Key == key));

    public void SetBadge(string key, bool visible) =>
        Entries.FindLast(entry => entry.Key == key)?.Badge.IsDisplayed = visible;

    /// <summary>Completes the element with its label and its badge, and makes it selectable.</summary>
    private protected GameLabel AddEntry(Element element, string key, string text, bool localize, string labelClass)
    {
        var label = localize ? new GameLabel(text, localize: true) : new GameLabel(text);
        element.Append(label, $"{labelClass} game-label-title");
        var badge = element.Append(new Element { IsDisplayed = false }, "page-badge");
        element.OnClick(() =>
        {
            Select(key);
            OnSelect?.Invoke(key);
        });
        Entries.Add(new Entry(key, element, label, badge));
        return label;
    }

    private protected sealed record Entry(string Key, Element Element, GameLabel Label, Element Badge);
}

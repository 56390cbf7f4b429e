namespace project.core.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>
/// Keeps pages, the announcement bar, veils, dialogs and toasts in that order from the bottom up, by reordering
/// siblings. Within a layer, the element that was shown last is on top.
/// </summary>
public static class OverlayManager
{
    public const int LayerPage = 10;
    public const int LayerAnnouncement = 20;

    /// <summary>Masks over the whole screen, and the report of a battle. What a dialog asks can always be answered.</summary>
    public const int LayerVeil = 25;
    public const int LayerDialog = 30;
    public const int LayerToast = 40;

    /// <summary>The shown elements, lowest first.</summary>
    private static readonly List<Entry> _list = [];

    // An entry would keep the closed scene's whole document tree in memory.
    static OverlayManager() => Scenes.Closed += static () => _list.RemoveAll(entry => entry.Element.Panel is null);

    public static void Show(Element element, int layer)
    {
        _list.RemoveAll(entry => entry.Element == element);
        var highestBelow = _list.FindLastIndex(entry => entry.Layer <= layer);
        _list.Insert(highestBelow + 1, new Entry(element, layer));
        Apply();
    }

    public static void Hide(Element element)
    {
        _list.RemoveAll(entry => entry.Element == element);
        Apply();
    }

    private static void Apply()
    {
        // An element may be shown before it is added to a tree: it keeps its entry until it has been attached once.
        _list.RemoveAll(entry => entry.WasAttached && entry.Element.Panel is null);
        foreach (var entry in _list.Where(entry => entry.Element.Panel is not null))
        {
            entry.WasAttached = true;
            entry.Element.BringToFront();
        }
    }

    private sealed record Entry(Element Element, int Layer)
    {
        public bool WasAttached { get; set; }
    }
}

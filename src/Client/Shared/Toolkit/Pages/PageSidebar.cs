namespace project.core.view;

/// <summary>The column of sections at the left of a page.</summary>
public sealed class PageSidebar : PageSelector
{
    public PageSidebar()
        : base("sidebar-item--selected") => AddClass("page-sidebar");

    public void AddItem(string key, string label, string iconClass, bool localize = true)
    {
        var item = this.Append($"sidebar-item sidebar-item--{key}");
        item.Append("sidebar-item-slider");
        item.Append($"sidebar-item-icon {iconClass}");
        AddEntry(item, key, label, localize, "sidebar-item-text");
    }

    /// <summary>Fits the labels of the entries that are there now.</summary>
    public void SetAutoFit(int fitWidth, int maxFontSize) =>
        Entries.ForEach(entry => entry.Label.SetAutoFit(fitWidth, maxFontSize));
}

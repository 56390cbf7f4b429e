namespace project.core.view;

/// <summary>A row of tabs.</summary>
public sealed class PageTabs : PageSelector
{
    private int _fitWidth;
    private int _maxFontSize;

    public PageTabs()
        : base("page-tab--selected") => AddClass("page-tabs");

    /// <summary>Fits the labels of the tabs that are added from now on.</summary>
    public void SetAutoFit(int fitWidth, int maxFontSize)
    {
        _fitWidth = fitWidth;
        _maxFontSize = maxFontSize;
    }

    public void SetTabs(IEnumerable<(string Key, string Label)> tabs, bool localize = true)
    {
        Clear();
        Entries.Clear();
        foreach (var (key, label) in tabs)
            AddTab(key, label, localize);
    }

    public void AddTab(string key, string label, bool localize = true)
    {
        var text = AddEntry(this.Append("page-tab"), key, label, localize, "page-tab-text");
        if (_fitWidth > 0 && _maxFontSize > 0)
            text.SetAutoFit(_fitWidth, _maxFontSize);
    }

    /// <summary>Shows a literal text on the tab.</summary>
    public void UpdateTabLabel(string key, string label) => Entries.Find(entry => entry.Key == key)?.Label.text = label;
}

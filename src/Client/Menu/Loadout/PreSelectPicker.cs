namespace project.game.view;

using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <param name="Id">what the picker reports for it</param>
/// <param name="Name">a key or a ready text, like the description</param>
/// <param name="Icon">a picture of the picker's folder of icons</param>
public sealed record PreSelectPickerItem(int Id, string Name, string Icon)
{
    public string Description { get; init; } = "";
    public string ItemClass { get; init; } = "";

    /// <summary>As [type, id, amount] entries; none when the player owns it. Only what is owned can be picked.</summary>
    public object?[]? Price { get; init; }
}

/// <summary>What the two pickers of the loadout share: a dialog with a grid of entries.</summary>
public abstract class PreSelectPicker : DialogView
{
    private readonly string _iconFolder;
    private readonly Element _grid;

    protected PreSelectPicker(string iconFolder)
    {
        _iconFolder = iconFolder;
        AddClass("dialog-overlay preselect-picker");
        Frame = BuildFrame();
        Frame.OnDismiss(Hide);
        Frame.Panel.AddClass("preselect-picker-panel");
        Frame.Body.AddClass("preselect-picker-body");
        _grid = Frame.Body.Append(new ScrollView(), "preselect-picker-scroll").Append("preselect-picker-grid");
    }

    protected DialogFrame Frame { get; }

    protected abstract void OnEntryClick(PreSelectPickerItem item);

    protected void Open(string titleKey)
    {
        Frame.Title.locKey = titleKey;
        ViewTools.Play(SoundType.Show);
        ShowDialog();
    }

    protected void ShowEntries(List<PreSelectPickerItem> items, int selectedId)
    {
        _grid.Clear();
        foreach (var item in items)
        {
            var entry = _grid.Append($"preselect-picker-item {item.ItemClass}");
            entry.SetClass("preselect-picker-item--selected", item.Id == selectedId);
            entry.SetClass("preselect-picker-item--locked", item.Price is not null);
            var visual = entry.Append("preselect-picker-item-visual");
            visual.Append(new IconView(), "preselect-picker-item-icon").Load(_iconFolder, item.Icon);
            visual.Append("preselect-picker-item-check");
            entry.Append(new GameLabel(item.Name), "preselect-picker-item-name");
            if (item.Price is not null)
                entry.Append(new Cost()).SetConsumes(item.Price);
            entry.OnClick(SoundType.Click, () => OnEntryClick(item));
        }
    }
}

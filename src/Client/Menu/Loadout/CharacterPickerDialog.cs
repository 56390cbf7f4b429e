namespace project.game.view;

using project.core.view;

/// <summary>The choice of a commander. A click on one that the player owns reports it and closes the dialog.</summary>
public sealed class CharacterPickerDialog : PreSelectPicker
{
    private Action<int>? _onPick;

    public CharacterPickerDialog()
        : base("Portrait") => AddClass("preselect-picker--characters");

    public void Show(string titleKey, List<PreSelectPickerItem> items, int currentId, Action<int>? onPick)
    {
        _onPick = onPick;
        ShowEntries(items, currentId);
        Open(titleKey);
    }

    public override void Hide()
    {
        _onPick = null;
        base.Hide();
    }

    protected override void OnEntryClick(PreSelectPickerItem item)
    {
        if (item.Price is not null)
        {
            Toast.Info("LOADOUT_NOT_RECRUITED");
            return;
        }
        _onPick?.Invoke(item.Id);
        Hide();
    }
}

namespace project.game.view;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.page;

/// <summary>The view of the battle and replay scenes: it owns their dialogs.</summary>
public sealed class SingleView : Component
{
    private EventListDialog? _eventListDialog;
    private SettingDialog? _settingDialog;

    private Element Root => SceneObject.Get<Document>()!.Root!;

    /// <summary>The map's events, to be read and found but not edited.</summary>
    public void ShowEventListDialog(Json eventList, Action<string> onLocate, IReadOnlySet<int>? completedIds)
    {
        var dialog = _eventListDialog ??= Root.Append(new EventListDialog { NameOfSide = NameOfSide });
        dialog.Show(eventList, null, null, null, null, isGlobal: true, HideAndLocate, completedIds);

        // The dialog covers the place that the camera goes to.
        void HideAndLocate(string cell)
        {
            dialog.Hide();
            onLocate(cell);
        }
    }

    private static string NameOfSide(int side)
    {
        if (side == Game.Global.identity)
            return ViewTools.L("EVENT_BINDLING_SELF");
        var player = PlayerService.single.GetPlayerList()?.Find(player => player.id == side);
        return player is null ? EventDialogVM.NameOfSide(side) : EndReason.NameOf(player);
    }

    public void ShowSettingDialog(
        IEnumerable<SettingItem> settings,
        Action<string, bool>? onBoolChanged,
        Action<string, string>? onStringChanged,
        Action? onClose
    ) => (_settingDialog ??= Root.Append(new SettingDialog())).Show(settings, onBoolChanged, onStringChanged, onClose);
}

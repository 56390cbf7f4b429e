namespace project.game.view;

using Hexmarch;
using project.core.view;

// The waiting screen of the queue, and the dialogs of zones and rooms.
public sealed partial class MainView
{
    public void ShowMatchWait(Action? onCancel) => Ensure<MatchWait>().Show(onCancel);

    public void HideMatchWait() => Existing<MatchWait>()?.Hide();

    public void UpdateMatchStatus(int status, int queueCount, long waitTime) =>
        Existing<MatchWait>()?.UpdateStatus(status, queueCount, waitTime);

    public void ShowNetwork(Json networkList, int selectedIndex, Action<int>? onConfirm) =>
        Ensure<NetworkDialog>().Show(networkList, selectedIndex, onConfirm);

    public void ShowRoomSetting(
        string? currentName,
        string? currentPassword,
        bool isAnonymous,
        Action<string, string, bool>? onConfirm
    ) => Ensure<RoomSettingDialog>().Show(currentName, currentPassword, isAnonymous, onConfirm);
}

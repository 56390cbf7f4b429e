namespace project.game.page;

using Kiv;
using project.core.view;

/// <summary>The home screen's own controls. Its tiles open pages, and each page answers its tile itself.</summary>
public sealed class Home : MenuPart
{
    /// <summary>The pages are shown at all; the player has no account.</summary>
    [StateKey]
    private const string GAME_UI = "gameUI",
        OFFLINE = "offline";

    [EventKey]
    private const string NEEDS_SERVER = "needsServer",
        SHOW_PRE_SELECT_PAGE = "showPreSelectPage";

    public Home(Menu menu)
        : base(menu)
    {
        State[GAME_UI] = true;
        State[OFFLINE] = IsOffline;
        Page.Receive(MainPage.Message.ShowUI, () => Set(GAME_UI, true));
        Page.Receive(MainPage.Message.HideUI, () => Set(GAME_UI, false));
        Page.OnClick(NEEDS_SERVER, () => Toast.Info("MENU_NEEDS_SERVER"));
        // A room offers it too, and shows the others what has been chosen.
        Page.OnClick(SHOW_PRE_SELECT_PAGE, () => View?.ShowPreSelect(onClose: PlayerRoom.ChangePlayer));
    }

    protected internal override void OnProfileChange() => State[OFFLINE] = IsOffline;
}

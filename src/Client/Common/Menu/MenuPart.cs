namespace project.game.page;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.core.component;
using project.core.view;
using project.game.component;
using project.game.view;

/// <summary>
/// A part of the main menu: a page, or a dialog or data that pages share. It is made anew for each visit of the menu,
/// declares the keys that its template names, and binds its own controls.
/// </summary>
public abstract partial class MenuPart(Menu menu)
{
    /// <summary>The chosen row of the list on top: its place, and the row itself.</summary>
    [StateKey]
    protected const string CHOOSE_INDEX = "chooseIndex",
        CHOSEN_ENTRY = "chosenEntry";

    /// <summary>In a row of a map table: the file that the map's picture is taken from.</summary>
    [StateKey]
    protected const string MAP_FILE = "mapFile";

    protected Menu Menu { get; } = menu;
    protected BasePage Page => Menu.Page;

    /// <summary>What the menu's templates show.</summary>
    protected Json State => Page.state;

    /// <summary>None while the scene has no document view.</summary>
    protected static MainView? View => ViewRoot.Get<MainView>();

    protected CommonComponent Common => Menu.Main.Common;
    protected RankComponent Rank => Menu.Main.Rank;
    protected GuideComponent Guide => Menu.Main.Guide;

    /// <summary>The player has left the menu. A server that hangs may answer after that.</summary>
    protected bool IsGone => Page.rootPage != Menu.Main;

    /// <summary>The player has no account, so nothing may ask a server.</summary>
    protected static bool IsOffline => !Auth.IsLogin();

    /// <summary>The profile was read or has changed. Every part that shows some of it reads it again.</summary>
    protected internal virtual void OnProfileChange() { }

    /// <summary>The player leaves the menu for this scene.</summary>
    protected internal virtual void OnJump(string scene) { }

    /// <summary>Changes one member of the state and shows it.</summary>
    protected void Set(string key, Json value) => Page.Set(key, value);

    protected void Unset(string key)
    {
        State.Remove(key);
        Page.RefreshUI();
    }

    protected void ChooseEntry(string listKey, int index)
    {
        State[CHOOSE_INDEX] = index;
        Set(CHOSEN_ENTRY, State[listKey][index]);
    }
}

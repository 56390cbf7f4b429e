namespace project.game.page;

using Kiv;
using project.core.view;
using project.game.view;

/// <summary>
/// The pages of the main menu. They lie on one another: the last one opened is shown, going back shows the one below
/// it, and below all of them is the home screen.
/// </summary>
public sealed class Menu
{
    public const string BattleScene = "Single";
    public const string EditorScene = "Create";
    public const string MakerScene = "Make";
    public const string ReplayScene = "Record";
    public const string CastleScene = "Castle";

    /// <summary>No page is open.</summary>
    [StateKey]
    private const string MAIN_PAGE = "mainPage";

    private readonly MenuPart[] _parts;
    private readonly List<MenuPage> _open = [];

    /// <param name="makeParts">Called once. Each part binds its own controls.</param>
    public Menu(MainPage main, Func<Menu, MenuPart[]> makeParts)
    {
        Main = main;
        _parts = makeParts(this);
        Page.state[MAIN_PAGE] = true;
    }

    public MainPage Main { get; }
    public BasePage Page => Main.Page;

    /// <summary>The page that is shown; none at home.</summary>
    public MenuPage? Top => _open.LastOrDefault();

    public IEnumerable<MenuPage> Pages => _parts.OfType<MenuPage>();

    public T Get<T>()
        where T : MenuPart => _parts.OfType<T>().Single();

    public void Open<T>()
        where T : MenuPage => Get<T>().Open();

    /// <summary>Puts a page on top, wherever it lay.</summary>
    public void Open(MenuPage page)
    {
        var before = Top;
        _open.Remove(page);
        _open.Add(page);
        ShowTop(before, isOpened: true);
    }

    /// <summary>Opens a page by its flag in the state. False when there is none.</summary>
    public bool Open(string flag)
    {
        var page = Pages.FirstOrDefault(page => page.Flag == flag);
        page?.Open();
        return page is not null;
    }

    /// <summary>Whether the page is shown, or another one covers it.</summary>
    public bool IsOpen<T>()
        where T : MenuPage => _open.OfType<T>().Any();

    public void Back() => Top?.Leave();

    /// <summary>Closes a page and what was opened on it.</summary>
    public void Close(MenuPage page)
    {
        var index = _open.IndexOf(page);
        if (index < 0)
            return;
        var before = Top;
        _open.RemoveRange(index, _open.Count - index);
        ShowTop(before, isOpened: false);
    }

    /// <summary>Closes the documents and dialogs that lie above all pages.</summary>
    public void CloseAbove()
    {
        Main.Common.CloseAllPanels();
        ViewRoot.Get<MainView>()?.CloseAll();
        Page.RefreshUI();
    }

    /// <inheritdoc cref="MenuPart.OnProfileChange"/>
    public void ShowProfile()
    {
        foreach (var part in _parts)
            part.OnProfileChange();
        Page.RefreshUI();
    }

    /// <summary>Leaves the menu behind the loading view.</summary>
    public void JumpTo(string scene)
    {
        foreach (var part in _parts)
            part.OnJump(scene);
        // The periodic upload ends with the menu.
        Main.Common.SyncUserDataNow();
        Main.Common.ReadyJump();
        Page.Trigger(SystemEvent.JumpScene, scene);
    }

    private void ShowTop(MenuPage? before, bool isOpened)
    {
        if (before is not null && before != Top)
        {
            Page.state[before.Flag] = false;
            before.OnHide();
        }
        Page.state[MAIN_PAGE] = Top is null;
        if (Top is { } top && (isOpened || top != before))
        {
            Page.state[top.Flag] = true;
            top.OnShow();
        }
        PlaceAnnouncements();
        Page.RefreshUI();
    }

    /// <summary>On the home screen, the bar of announcements leaves the buttons free.</summary>
    public void PlaceAnnouncements()
    {
        var view = ViewRoot.Get<MainView>();
        if (Top is null)
            view?.SetAnnouncementToDefaultMode();
        else
            view?.SetAnnouncementToPageMode();
    }
}

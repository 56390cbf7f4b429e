namespace project.game.page;

using Kiv;

/// <summary>A page of the main menu. Its template shows itself while the page's flag in the state is set.</summary>
public abstract class MenuPage : MenuPart
{
    /// <param name="flag">the member of the state that the page's template has in "show"</param>
    /// <param name="eventKey">the event key of the template's page; none for a page without a back button</param>
    /// <param name="back">what the back button raises</param>
    protected MenuPage(Menu menu, string flag, string? eventKey, UIEvent back = UIEvent.Close)
        : base(menu)
    {
        Flag = flag;
        if (eventKey is not null)
            Page.OnEvent(eventKey, back, Leave);
    }

    public string Flag { get; }

    public virtual void Open() => Menu.Open(this);

    public virtual void Leave() => Menu.Close(this);

    /// <summary>The page comes to the top: it was opened, or what lay on it has closed.</summary>
    protected internal virtual void OnShow() { }

    /// <summary>The page has closed, or another one covers it.</summary>
    protected internal virtual void OnHide() { }
}

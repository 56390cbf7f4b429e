namespace project.game.page;

using Kiv;

/// <summary>All commanders, those to be recruited too.</summary>
public sealed class CommanderListPage : MenuPage
{
    [StateKey]
    private const string UNIT_LIST_PAGE = "unitListPage";

    [EventKey]
    private const string SHOW_UNIT_LIST_PAGE = "showUnitListPage";

    public CommanderListPage(Menu menu)
        : base(menu, UNIT_LIST_PAGE, SHOW_UNIT_LIST_PAGE)
    {
        Page.OnClick(SHOW_UNIT_LIST_PAGE, Open);
        Page.OnClick(SHOW_UNIT_LIST_PAGE, (int index) => Menu.Get<CommanderPage>().Open(index));
    }
}

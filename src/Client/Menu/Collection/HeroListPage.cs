namespace project.game.page;

using Hexmarch;
using Kiv;
using project.game.request;

public sealed class HeroListPage : MenuPage
{
    [StateKey]
    private const string HERO_LIST_PAGE = "heroListPage",
        HERO_LIST = "heroList";

    [EventKey]
    private const string SHOW_HERO_LIST_PAGE = "showHeroListPage";

    public HeroListPage(Menu menu)
        : base(menu, HERO_LIST_PAGE, SHOW_HERO_LIST_PAGE)
    {
        Page.OnClick(SHOW_HERO_LIST_PAGE, Open);
        Page.OnClick(SHOW_HERO_LIST_PAGE, (int index) => Menu.Get<HeroPage>().Open(index));
    }

    /// <summary>The player's heroes, read from the profile again.</summary>
    public Json LoadHeroes()
    {
        GameRequest.Heros(heroes => State[HERO_LIST] = heroes);
        return State[HERO_LIST];
    }

    protected internal override void OnShow() => LoadHeroes();
}

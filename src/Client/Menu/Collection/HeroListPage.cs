namespace project.game.page;

using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

public sealed class HeroListPage : MenuPage
{
    [StateKey]
    private const string HERO_LIST_PAGE = "heroListPage",
        HERO_LIST = "heroList";

    /// <summary>How many free tricks wait to be taken: of all heroes, and in a hero's row.</summary>
    [StateKey]
    private const string FREE_TRICKS = "freeTricks";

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
        var heroes = State[HERO_LIST];
        foreach (var hero in heroes)
            hero[FREE_TRICKS] = HeroPage.SlotsByLevel.Count(slot => UserHeroInfo.OffersFreeTrick(hero, slot));
        State[FREE_TRICKS] = heroes.Sum(hero => hero[FREE_TRICKS].Int);
        return heroes;
    }

    protected internal override void OnProfileChange() => LoadHeroes();

    protected internal override void OnShow() => LoadHeroes();
}

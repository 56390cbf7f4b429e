namespace project.game.page;

// The one place that knows all pages of the menu.
public sealed partial class MainPage
{
    private static MenuPart[] PartsOf(Menu menu) =>
        [
            new PlayerData(menu),
            new Home(menu),
            new News(menu),
            new Lessons(menu),
            new Handbook(menu),
            new Replays(menu),
            new CastleEntry(menu),
            new MakerTools(menu),
            new Rewards(menu),
            new Ranks(menu),
            new MapRanks(menu),
            new MatchModes(menu),
            new UnlockTrack(menu),
            new DiamondShop(menu),
            new SkinOffer(menu),
            new CommanderListPage(menu),
            new CommanderPage(menu),
            new HeroListPage(menu),
            new HeroPage(menu),
            new BuildingPage(menu),
            new SinglePlayerPage(menu),
            new CampaignMaps(menu),
            new CampaignWon(menu),
            new EndlessMaps(menu),
            new FriendsPage(menu),
            new PlayerName(menu),
            new PartyPanel(menu),
            new RankedQueue(menu),
            new RoomListPage(menu),
            new NewRoomPage(menu),
            new RoomPage(menu),
            new RoomAi(menu),
            new WorkshopPage(menu),
            new WorkshopLists(menu),
            new WorkshopDetail(menu),
            new OwnMaps(menu),
            new Publishing(menu),
            new AuthorPage(menu),
            new MenuConnection(menu),
            new ReturnToBattle(menu),
        ];
}

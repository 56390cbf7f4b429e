namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.game.component;

/// <summary>
/// The end of the campaign: what the player has achieved, and what there is to play next. It opens once by itself, after the
/// victory on the last map, and then from the campaign's page.
/// </summary>
public sealed class CampaignWon : MenuPart
{
    [EventKey, StateKey]
    private const string CAMPAIGN_WON = "campaignWon";

    /// <summary>The first is set once the campaign is won.</summary>
    [StateKey]
    private const string IS_CAMPAIGN_WON = "isCampaignWon",
        CAMPAIGN_MAPS = "campaignMaps",
        CAMPAIGN_STARS = "campaignStars",
        CAMPAIGN_ALL_STARS = "campaignAllStars",
        CAMPAIGN_TIME = "campaignTime";

    private const string Harder = "harder",
        Challenges = "challenges",
        Rooms = "rooms";

    public CampaignWon(Menu menu)
        : base(menu)
    {
        Page.OnClick(CAMPAIGN_WON, OpenIfWon);
        Page.OnEvent(CAMPAIGN_WON, UIEvent.Close, () => Set(CAMPAIGN_WON, false));
        Page.OnEvent(CAMPAIGN_WON, UIEvent.Select, (string next) => Go(next));
    }

    public void OpenIfWon() => Set(CAMPAIGN_WON, State[IS_CAMPAIGN_WON]);

    /// <param name="maps">the rows of the campaign's list</param>
    public void Read(List<Json> maps)
    {
        State[IS_CAMPAIGN_WON] = maps.TrueForAll(map => map["finish"].Flag);
        State[CAMPAIGN_MAPS] = maps.Count;
        State[CAMPAIGN_STARS] = maps.Sum(map => map[CampaignMaps.DIFFICULTIES_WON].Int);
        State[CAMPAIGN_ALL_STARS] = maps.Count * AiModes.Count;
        State[CAMPAIGN_TIME] = RankComponent.TimeText(maps.Sum(map => map["time"].Int));
    }

    private void Go(string next)
    {
        Set(CAMPAIGN_WON, false);
        switch (next)
        {
            case Harder:
                Menu.Get<CampaignMaps>().ShowNextStar();
                break;
            case Challenges:
                Menu.Get<SinglePlayerPage>().Open(MapTypes.Endless);
                break;
            case Rooms:
                Menu.Open<RoomListPage>();
                break;
        }
    }
}

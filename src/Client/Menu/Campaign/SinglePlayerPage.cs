namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.game.request;

/// <summary>
/// The page of what is played alone, with two tabs: the campaign, which the state calls "mapPage", and the endless
/// maps, which it calls "challengePage".
/// </summary>
public sealed class SinglePlayerPage : MenuPage
{
    [StateKey]
    private const string SINGLE_PAGE = "singlePage",
        SINGLE_TYPE = "singleType",
        MAP_PAGE = "mapPage",
        CHALLENGE_PAGE = "challengePage",
        DIFFICULTY_SHOW = "difficultyShow";

    [EventKey]
    private const string SHOW_SINGLE_PAGE = "showSinglePage",
        DIFFICULTY = "difficulty";

    public SinglePlayerPage(Menu menu)
        : base(menu, SINGLE_PAGE, SHOW_SINGLE_PAGE, back: UIEvent.Back)
    {
        Page.OnClick(SHOW_SINGLE_PAGE, (string tab) => Open(tab));
        Page.OnEvent(SHOW_SINGLE_PAGE, UIEvent.Switch, (string tab) => Open(tab));

        Page.OnClick(DIFFICULTY, () => Set(DIFFICULTY_SHOW, true));
        Page.OnEvent(DIFFICULTY, UIEvent.Close, () => Set(DIFFICULTY_SHOW, false));
        Page.OnEvent(DIFFICULTY, UIEvent.Switch, () => SelectDifficulty(Difficulty == 0 ? 1 : 0));
        Page.OnEvent(DIFFICULTY, UIEvent.Select, (int difficulty) => SelectDifficulty(difficulty));
        Page.OnEvent(DIFFICULTY, UIEvent.Add, () => SelectDifficulty(Difficulty + 1));
        Page.OnEvent(DIFFICULTY, UIEvent.Reduce, () => SelectDifficulty(Math.Max(Difficulty - 1, 0)));
    }

    private int Difficulty => Common.GetUser()["extend"]["difficulty"].Int;

    /// <summary>Opens the tab that was open last.</summary>
    public override void Open() => Open("");

    /// <param name="tab">the type of its maps; empty for the tab that was open last</param>
    public void Open(string tab)
    {
        if (tab == "")
            tab = State[SINGLE_TYPE].Exists ? State[SINGLE_TYPE].Text : MapTypes.Challenge;
        ShowTab(tab);
        if (tab == MapTypes.Challenge)
            Menu.Get<CampaignMaps>().ShowNext();
        else if (tab == MapTypes.Endless)
            Menu.Get<EndlessMaps>().ShowLast();
    }

    public void ShowTab(string tab)
    {
        State[SINGLE_TYPE] = tab;
        State[MAP_PAGE] = tab == MapTypes.Challenge;
        State[CHALLENGE_PAGE] = tab == MapTypes.Endless;
        Menu.Open(this);
    }

    public static Json WithMapFile(Json row) => row.With(MAP_FILE, Game.Global.OfficialMapWithId(row["mapId"].Text));

    private void SelectDifficulty(int difficulty) =>
        GameRequest.SelectDifficulty(difficulty, _ => Common.RefreshData(null));
}

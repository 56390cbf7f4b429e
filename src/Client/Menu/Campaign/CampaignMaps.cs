namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.define;
using project.game.request;

/// <summary>The campaign: each map opens the next, and each difficulty of a map the next harder one.</summary>
public sealed class CampaignMaps : MenuPart
{
    /// <summary>The maps; the one that is shown beside them; the next one to win.</summary>
    [StateKey]
    private const string CHALLENGE_LIST = "challengeList",
        CHALLENGE_MAP = "challengeMap",
        CURRENT_CHALLENGE_INFO = "CURRENT_CHALLENGE_INFO";

    /// <summary>In a map's row: its best times as texts, that of the hardest difficulty won, and the map that opens it.</summary>
    [StateKey]
    private const string TIME_TEXT = "timeText",
        HARD_TIME_TEXT = "htimeText",
        HELL_TIME_TEXT = "etimeText",
        WON_TIME_TEXT = "wonTimeText",
        OPENED_BY = "openedBy";

    /// <summary>In a map's row: its stars.</summary>
    [StateKey]
    public const string DIFFICULTIES_WON = "difficultiesWon";

    [EventKey]
    private const string SHOW_MAP_PAGE = "showMapPage";

    private const int NoMap = -1;

    public CampaignMaps(Menu menu)
        : base(menu)
    {
        State[CHALLENGE_LIST] = Json.List();
        Page.OnClick(SHOW_MAP_PAGE, () => Menu.Get<SinglePlayerPage>().Open(MapTypes.Challenge));
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Click, (int index) => Choose(State[CHALLENGE_LIST][index], index));
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Switch, (string mode) => ChooseMode(mode));
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Close, () => Unset(CHALLENGE_MAP));
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Start, StartChosen);
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Create, EditChosen);
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Back, () => Menu.Get<SinglePlayerPage>().Leave());
    }

    public Json Chosen => State[CHALLENGE_MAP];

    /// <summary>Builds the list anew.</summary>
    /// <param name="id">the map to choose; -1 for none</param>
    /// <param name="mode">the difficulty to choose on it; none for the hardest one that is won</param>
    public void RefreshChallenge(int id, string? mode) =>
        GameRequest.ChallengeMaps(results =>
        {
            var maps = Define.LoadData(ChallengeMapData.type, ChallengeMapData.fields);
            for (var index = 0; index < maps.Count; index++)
            {
                var map = maps[index];
                Fill(map, maps[index - 1], results[map["id"].Text]);
                if (map["id"].Int != id)
                    continue;
                if (!string.IsNullOrEmpty(mode))
                    map["aiMode"] = mode;
                Choose(map, index);
            }
            Menu.Get<CampaignWon>().Read([.. maps]);
            Set(CHALLENGE_LIST, maps);
        });

    /// <summary>Selects the map of the last battle again, or the one that its victory has just opened.</summary>
    public void ShowAfterBattle(int id, string mode)
    {
        if (!GameSingleManager.single.TakeOpenedMap())
        {
            RefreshChallenge(id, mode);
            return;
        }
        ShowNext();
        Menu.Get<CampaignWon>().OpenIfWon();
    }

    /// <summary>Selects the first map that is not won yet, or the last map.</summary>
    public void ShowNext()
    {
        RefreshChallenge(NoMap, mode: null);
        var maps = State[CHALLENGE_LIST].ToList();
        var index = maps.FindIndex(map => map["id"].Int == State[CURRENT_CHALLENGE_INFO]["id"].Int);
        if (index >= 0)
            Choose(maps[index], index);
    }

    /// <summary>Selects the first map with the fewest stars, on the difficulty that it lacks.</summary>
    public void ShowNextStar()
    {
        var map = State[CHALLENGE_LIST].MinBy(map => map[DIFFICULTIES_WON].Int)!;
        RefreshChallenge(map["id"].Int, map[DIFFICULTIES_WON].Int > 1 ? AiModes.Hell : AiModes.Hard);
    }

    public void StartCurrent() => Start(State[CURRENT_CHALLENGE_INFO]);

    protected internal override void OnProfileChange()
    {
        var won = Common.GetUser()["extend"]["challengeNo"].Int;
        var next = Define.GetRefererData(ChallengeMapData.type, $"{won + 1}");
        var current = next.Exists ? next : Define.GetRefererData(ChallengeMapData.type, $"{won}");
        State[CURRENT_CHALLENGE_INFO] = current.Exists ? SinglePlayerPage.WithMapFile(current.Copy()) : Json.Null;
    }

    private void Fill(Json map, Json previous, Json result)
    {
        SinglePlayerPage.WithMapFile(map);
        map["finish"] = result.Exists;
        map["open"] = result.Exists || !previous.Exists || previous["finish"].Flag || Common.IsDebug();
        map["select"] = false;
        map["time"] = result["time"].Int;
        map["htime"] = result["htime"].Int;
        map["etime"] = result["etime"].Int;
        map[TIME_TEXT] = RankComponent.TimeText(map["time"]);
        map[HARD_TIME_TEXT] = RankComponent.TimeText(map["htime"]);
        map[HELL_TIME_TEXT] = RankComponent.TimeText(map["etime"]);
        map[OPENED_BY] = previous["name"].Text;
        map[DIFFICULTIES_WON] = AiModes.StarsOf(result);
        if (map["time"].Int > 0)
            MarkWon(AiModes.Easy, TIME_TEXT);
        if (map["htime"].Int > 0)
            MarkWon(AiModes.Hard, HARD_TIME_TEXT);
        if (map["etime"].Int > 0)
            MarkWon(AiModes.Hell, HELL_TIME_TEXT);

        void MarkWon(string mode, string time)
        {
            map["aiModeFinish"] = mode;
            map["aiMode"] = mode;
            map[WON_TIME_TEXT] = map[time];
        }
    }

    private void Choose(Json map, int index)
    {
        State[CHOOSE_INDEX] = index;
        Set(CHALLENGE_MAP, map);
    }

    private void ChooseMode(string mode)
    {
        var refusal = GameSingleManager.single.LockOf(Chosen["id"].Int, mode);
        if (refusal != "" && !Common.IsDebug())
        {
            Toast.Info(refusal);
            return;
        }
        Chosen["aiMode"] = mode;
        Page.RefreshUI();
    }

    private void StartChosen()
    {
        if (Chosen["open"].Flag)
            Start(Chosen);
    }

    private void Start(Json map) =>
        GameRequest.SelectChallengeMap(map["id"].Int, map["aiMode"].Text, _ => Menu.JumpTo(Menu.BattleScene));

    private void EditChosen() => GameRequest.SelectChallengeMap(Chosen["id"].Int, _ => Menu.JumpTo(Menu.EditorScene));
}

namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.define;
using project.game.request;

/// <summary>The endless maps, which are played for the best time or the highest score.</summary>
public sealed class EndlessMaps : MenuPart
{
    /// <summary>The maps, and the one that is shown beside them.</summary>
    [StateKey]
    private const string ENDLESS_LIST = "endlessList",
        ENDLESS_MAP = "endlessMap",
        TZ_MAP_TYPE = "tzMapType";

    /// <summary>In a map's row: the player's best as a text, empty without one.</summary>
    [StateKey]
    private const string BEST_TEXT = "bestText";

    [EventKey]
    private const string SHOW_CHALLENGE_PAGE = "showChallengePage";

    /// <summary>In the device's store: the hint about these maps was confirmed.</summary>
    private const string HintKey = "first-challenge";
    private const int NoMap = -1;

    public EndlessMaps(Menu menu)
        : base(menu)
    {
        Page.OnClick(SHOW_CHALLENGE_PAGE, () => Menu.Get<SinglePlayerPage>().Open(MapTypes.Endless));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Click, (int index) => SelectEndlessMap(State[ENDLESS_LIST][index]));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Close, () => Unset(ENDLESS_MAP));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Start, () => OpenChosen(Menu.BattleScene));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Create, () => OpenChosen(Menu.EditorScene));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Back, () => Menu.Get<SinglePlayerPage>().Leave());
    }

    public Json Chosen => State[ENDLESS_MAP];

    /// <summary>Builds the list anew.</summary>
    /// <param name="id">the map to choose; -1 for none</param>
    public void RefreshEndless(int id) =>
        GameRequest.EndlessMaps(results =>
        {
            var maps = Define.LoadData(EndlessMapData.type, EndlessMapData.fields);
            foreach (var map in maps)
            {
                Fill(map, results[map["id"].Text]);
                if (map["id"].Int == id)
                    SelectEndlessMap(map);
            }
            Set(ENDLESS_LIST, maps);
        });

    /// <summary>Selects the map that was shown last, or the first one.</summary>
    public void ShowLast()
    {
        RefreshEndless(NoMap);
        Rank.ClearRankCache();
        var maps = State[ENDLESS_LIST];
        var chosen = maps.FirstOrDefault(map => map["id"].Int == Chosen["id"].Int, maps[0]);
        if (chosen.Exists)
            SelectEndlessMap(chosen);
        if (!CacheTools.GetVal(HintKey, false, player: false))
            ConfirmDialog.Alert("挑战提示标题", "挑战提示描述", ConfirmHint);
    }

    public void SelectEndlessMap(Json map)
    {
        Menu.Get<MapRanks>().ShowCurrentPeriod(map);
        State[TZ_MAP_TYPE] = map["type"];
        Set(ENDLESS_MAP, map);
    }

    private static void ConfirmHint() => CacheTools.SetVal(HintKey, true, player: false);

    private void OpenChosen(string scene) => GameRequest.SelectEndlessMap(Chosen["id"].Int, _ => Menu.JumpTo(scene));

    private static void Fill(Json map, Json result)
    {
        SinglePlayerPage.WithMapFile(map);
        map["result"] = result.Exists ? result : Json.Object();
        var best = result[MapRanks.CurrentPeriod];
        var isScore = map["type"].Text == "score" && best.Int > 0;
        map[BEST_TEXT] = isScore ? $"{best.Int}" : RankComponent.TimeText(best);
    }
}

namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

// The endless maps, which are played for the best time or the highest score.
public sealed partial class MainPage
{
    /// <summary>In an endless map's row: the player's best as a text, empty without one.</summary>
    [StateKey]
    private const string BEST_TEXT = "bestText";

    /// <summary>In the device's store: the hint about these maps was confirmed.</summary>
    private const string EndlessHintKey = "first-challenge";
    private const string CurrentPeriod = "1";

    /// <summary>Builds the list anew.</summary>
    /// <param name="id">the map to choose; -1 for none</param>
    public void RefreshEndless(int id) =>
        GameRequest.EndlessMaps(results =>
        {
            var maps = Define.LoadData(EndlessMapData.type, EndlessMapData.fields);
            foreach (var map in maps)
            {
                FillEndlessMap(map, results[map["id"].Text]);
                if (map["id"].Int == id)
                    SelectEndlessMap(map);
            }
            Set(ENDLESS_LIST, maps);
        });

    public void SelectEndlessMap(Json map)
    {
        state[TZ_RANK_HISTORY] = CurrentPeriod;
        state[TZ_MAP_TYPE] = map["type"];
        state[TZ_RANK_TYPE] = map["type"];
        map["version"] = CurrentPeriod;
        Set(ENDLESS_MAP, map);
    }

    private void InitEndlessEvents()
    {
        Page.OnClick(SHOW_CHALLENGE_PAGE, () => OpenSinglePage(EndlessType));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Click, (int index) => SelectEndlessMap(state[ENDLESS_LIST][index]));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Close, () => Unset(ENDLESS_MAP));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Start, () => OpenEndlessMap(BattleScene));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Create, () => OpenEndlessMap(EditorScene));
        Page.OnEvent(SHOW_CHALLENGE_PAGE, UIEvent.Back, CloseSinglePage);
    }

    private void OnEndlessOpened()
    {
        Rank.ClearRankCache();
        var maps = state[ENDLESS_LIST];
        var chosen = maps.FirstOrDefault(map => map["id"].Int == state[ENDLESS_MAP]["id"].Int, maps[0]);
        if (chosen.Exists)
            SelectEndlessMap(chosen);
        if (!CacheTools.GetVal(EndlessHintKey, false, player: false))
        {
            ConfirmDialog.Alert(
                "挑战提示标题",
                "挑战提示描述",
                () => CacheTools.SetVal(EndlessHintKey, true, player: false)
            );
        }
    }

    private void OpenEndlessMap(string scene) =>
        GameRequest.SelectEndlessMap(state[ENDLESS_MAP]["id"].Int, _ => JumpTo(scene));

    private static void FillEndlessMap(Json map, Json result)
    {
        WithMapFile(map);
        map["result"] = result.Exists ? result : Json.Object();
        var best = result[CurrentPeriod];
        var isScore = map["type"].Text == "score" && best.Int > 0;
        map[BEST_TEXT] = isScore ? $"{best.Int}" : TimeText(best);
    }
}

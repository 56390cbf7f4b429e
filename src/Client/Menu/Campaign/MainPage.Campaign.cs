namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

// The campaign: each map opens the next, and each difficulty of a map the next harder one.
public sealed partial class MainPage
{
    /// <summary>In a campaign map's row: its best times as texts, and the name of the map that opens it.</summary>
    [StateKey]
    private const string TIME_TEXT = "timeText",
        HARD_TIME_TEXT = "htimeText",
        HELL_TIME_TEXT = "etimeText",
        DIFFICULTIES_WON = "difficultiesWon",
        OPENED_BY = "openedBy";

    private const string Hard = "hard";
    private const string Hell = "hell";

    private Json ChosenCampaignMap => state[CHALLENGE_MAP];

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
                FillCampaignMap(map, maps[index - 1], results[map["id"].Text]);
                if (map["id"].Int != id)
                    continue;
                if (!string.IsNullOrEmpty(mode))
                    map["aiMode"] = mode;
                ChooseCampaignMap(map, index);
            }
            Set(CHALLENGE_LIST, maps);
        });

    private void InitCampaignEvents()
    {
        Page.OnClick(SHOW_MAP_PAGE, () => OpenSinglePage(CampaignType));
        Page.OnEvent(
            SHOW_MAP_PAGE,
            UIEvent.Click,
            (int index) => ChooseCampaignMap(state[CHALLENGE_LIST][index], index)
        );
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Switch, (string mode) => ChooseCampaignMode(mode));
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Close, () => Unset(CHALLENGE_MAP));
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Start, StartChosenCampaignMap);
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Create, EditCampaignMap);
        Page.OnEvent(SHOW_MAP_PAGE, UIEvent.Back, CloseSinglePage);
    }

    private void FillCampaignMap(Json map, Json previous, Json result)
    {
        WithMapFile(map);
        map["finish"] = result.Exists;
        map["open"] = result.Exists || !previous.Exists || previous["finish"].Flag || Common.IsDebug();
        map["select"] = false;
        map["time"] = result["time"].Int;
        map["htime"] = result["htime"].Int;
        map["etime"] = result["etime"].Int;
        map[TIME_TEXT] = TimeText(map["time"]);
        map[HARD_TIME_TEXT] = TimeText(map["htime"]);
        map[HELL_TIME_TEXT] = TimeText(map["etime"]);
        map[OPENED_BY] = previous["name"].Text;
        map[DIFFICULTIES_WON] = result.Exists ? 1 : 0;
        if (map["htime"].Int > 0)
            MarkWon(Hard, difficulties: 2);
        if (map["etime"].Int > 0)
            MarkWon(Hell, difficulties: 3);

        void MarkWon(string mode, int difficulties)
        {
            map["aiModeFinish"] = mode;
            map["aiMode"] = mode;
            map[DIFFICULTIES_WON] = difficulties;
        }
    }

    /// <summary>Selects the first map that is not won yet, or the last map.</summary>
    private void SelectNextCampaignMap()
    {
        var maps = state[CHALLENGE_LIST].ToList();
        var index = maps.FindIndex(map => map["id"].Int == state[CURRENT_CHALLENGE_INFO]["id"].Int);
        if (index >= 0)
            ChooseCampaignMap(maps[index], index);
    }

    private void ChooseCampaignMap(Json map, int index)
    {
        state[CHOOSE_INDEX] = index;
        Set(CHALLENGE_MAP, map);
    }

    private void ChooseCampaignMode(string mode)
    {
        var refusal = mode switch
        {
            Hard when !ChosenCampaignMap["finish"].Flag => "需要通关普通难度",
            Hell when ChosenCampaignMap["htime"].Int == 0 => "需要通关困难难度",
            _ => "",
        };
        if (refusal != "" && !Common.IsDebug())
        {
            Toast.Info(refusal);
            return;
        }
        ChosenCampaignMap["aiMode"] = mode;
        Page.RefreshUI();
    }

    private void StartChosenCampaignMap()
    {
        if (ChosenCampaignMap["open"].Flag)
            StartCampaignMap(ChosenCampaignMap);
    }

    private void StartCampaignMap(Json map) =>
        GameRequest.SelectChallengeMap(map["id"].Int, map["aiMode"].Text, _ => JumpTo(BattleScene));

    private void EditCampaignMap() =>
        GameRequest.SelectChallengeMap(ChosenCampaignMap["id"].Int, _ => JumpTo(EditorScene));
}

namespace project.game.page;

using Hexmarch;
using Kiv;

// The leaderboard of the chosen campaign map or endless map.
public sealed partial class MainPage
{
    /// <summary>The dialog is open; its answer has not come yet; its rows; and a row's result as a text.</summary>
    [StateKey]
    private const string MAP_RANK_SHOW = "mapRankShow",
        MAP_RANK_LOADING = "mapRankLoading",
        MAP_RANK_LIST = "mapRankList",
        RESULT_TEXT = "resultText";

    private const string PreviousPeriod = Kiv.LeanCloud.LeanCloud.LastSeason;

    /// <summary>The kind of an endless map's board that ranks by the handicap.</summary>
    private const string HandicapBoard = "diff";

    private bool _mapRankIsByTime;

    private void InitMapRankEvents()
    {
        Page.OnEvent(RANK_HISTORY, UIEvent.Switch, (string period) => ShowCampaignRanks(period));
        Page.OnEvent(RANK_TYPE, UIEvent.Switch, (string kind) => ShowEndlessRanks(kind));
        Page.OnEvent(RANK_TYPE, UIEvent.Close, () => Set(MAP_RANK_SHOW, false));
    }

    private void ShowCampaignRanks(string period)
    {
        state[TZ_RANK_HISTORY] = period;
        ChosenCampaignMap["version"] = period;
        var key = ChosenCampaignMap["rankKey"].Text;

        // Both periods are cached under the map's one key.
        Rank.ClearRankCache(key);
        if (period == CurrentPeriod)
        {
            OpenMapRanks(key, isByTime: true);
            Rank.GetRank(key);
        }
        else if (period == PreviousPeriod)
        {
            OpenMapRanks(key, isByTime: true);
            Rank.GetHistoryRank(key, period);
        }
    }

    private void ShowEndlessRanks(string kind)
    {
        state[TZ_RANK_TYPE] = kind;
        var key = state[ENDLESS_MAP][kind == HandicapBoard ? "rankDiffKey" : "rankKey"].Text;
        OpenMapRanks(key, isByTime: kind == "time");
        Rank.GetRank(key);
    }

    /// <summary>Shows what is cached of the board until the answer comes.</summary>
    private void OpenMapRanks(string key, bool isByTime)
    {
        _mapRankIsByTime = isByTime;
        state[MAP_RANK_SHOW] = true;
        Rank.SetCurrentRankKey(key);
        RefreshMapRanks();
        state[MAP_RANK_LOADING] = state[MAP_RANK_LIST].Count == 0;
    }

    private void RefreshMapRanks()
    {
        if (!state[MAP_RANK_SHOW].Flag)
            return;
        state[MAP_RANK_LOADING] = false;
        Set(MAP_RANK_LIST, RanksWithResults(_mapRankIsByTime));
    }

    /// <summary>The rows of the present board, each with its result as a text.</summary>
    private Json RanksWithResults(bool isByTime)
    {
        return Json.List(Rank.CurrentRankList.Select(WithResultText));

        Json WithResultText(Json row) =>
            row.Copy().With(RESULT_TEXT, isByTime ? TimeText(row["score"]) : $"{row["score"].Int}");
    }
}

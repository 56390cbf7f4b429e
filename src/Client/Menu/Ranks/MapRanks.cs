namespace project.game.page;

using Hexmarch;
using Kiv;
using project.game.component;

/// <summary>The leaderboard of the chosen campaign map or endless map.</summary>
public sealed class MapRanks : MenuPart
{
    public const string CurrentPeriod = "1";

    /// <summary>The chosen tab of the board: its season for a campaign map, what ranks for an endless one.</summary>
    [StateKey]
    private const string TZ_RANK_HISTORY = "tzRankHistory",
        TZ_RANK_TYPE = "tzRankType";

    /// <summary>The dialog is open; its answer has not come yet; and its rows.</summary>
    [StateKey]
    private const string MAP_RANK_SHOW = "mapRankShow",
        MAP_RANK_LOADING = "mapRankLoading",
        MAP_RANK_LIST = "mapRankList";

    [EventKey]
    private const string RANK_HISTORY = "rankHistory",
        RANK_TYPE = "rankType";

    private const string PreviousPeriod = Kiv.LeanCloud.LeanCloud.LastSeason;

    /// <summary>The kind of an endless map's board that ranks by the handicap.</summary>
    private const string HandicapBoard = "diff";

    private bool _isByTime;

    public MapRanks(Menu menu)
        : base(menu)
    {
        Page.OnEvent(RANK_HISTORY, UIEvent.Switch, (string period) => ShowCampaignRanks(period));
        Page.OnEvent(RANK_TYPE, UIEvent.Switch, (string kind) => ShowEndlessRanks(kind));
        Page.OnEvent(RANK_TYPE, UIEvent.Close, () => Set(MAP_RANK_SHOW, false));
        Rank.OnRankDataUpdated += Refresh;
    }

    /// <summary>The board of an endless map starts with what the map is played for.</summary>
    public void ShowCurrentPeriod(Json endlessMap)
    {
        State[TZ_RANK_HISTORY] = CurrentPeriod;
        State[TZ_RANK_TYPE] = endlessMap["type"];
        endlessMap["version"] = CurrentPeriod;
    }

    private void ShowCampaignRanks(string period)
    {
        State[TZ_RANK_HISTORY] = period;
        var map = Menu.Get<CampaignMaps>().Chosen;
        map["version"] = period;
        var key = map["rankKey"].Text;
        if (period == CurrentPeriod)
        {
            Open(key, isByTime: true);
            Rank.GetRank(key);
        }
        else if (period == PreviousPeriod)
        {
            Open(RankComponent.KeyOf(key, period), isByTime: true);
            Rank.GetHistoryRank(key, period);
        }
    }

    private void ShowEndlessRanks(string kind)
    {
        State[TZ_RANK_TYPE] = kind;
        var key = Menu.Get<EndlessMaps>().Chosen[kind == HandicapBoard ? "rankDiffKey" : "rankKey"].Text;
        Open(key, isByTime: kind == "time");
        Rank.GetRank(key);
    }

    /// <summary>Shows what is cached of a board until the answer comes.</summary>
    private void Open(string key, bool isByTime)
    {
        _isByTime = isByTime;
        State[MAP_RANK_SHOW] = true;
        Rank.SetCurrentRankKey(key);
        Refresh();
        State[MAP_RANK_LOADING] = State[MAP_RANK_LIST].Count == 0;
    }

    private void Refresh()
    {
        if (!State[MAP_RANK_SHOW].Flag)
            return;
        State[MAP_RANK_LOADING] = false;
        Set(MAP_RANK_LIST, Rank.RanksWithResults(_isByTime));
    }
}

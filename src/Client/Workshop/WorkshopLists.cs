namespace project.game.page;

using Hexmarch;
using Hexmarch.Backend;
using Kiv;
using project.core.view;
using project.game.request;

/// <summary>
/// The workshop's lists of other players' maps and authors. They are fetched once in a visit of the menu, and the last
/// ones shown are stored on the device.
/// </summary>
public sealed class WorkshopLists : MenuPart
{
    /// <summary>In a map's row: the labels of its tags.</summary>
    [StateKey]
    public const string TAG_NAMES = "tagNames";

    /// <summary>For the state key of each list: whether it is empty because it could not be loaded.</summary>
    [StateKey]
    private const string FAILED_LISTS = "failedLists";

    [StateKey]
    private const string WORKSHOP_STAGE_TYPE = "workShopStageType",
        WORKSHOP_STAGE_LIST = "workShopStageList",
        WORKSHOP_BATTLE_TYPE = "workShopBattleType",
        WORKSHOP_BATTLE_LIST = "workShowBattleList",
        MY_COLLECT_LIST = "myCollectList",
        MY_FOLLOW_LIST = "myFollowList",
        WORKSHOP_SELECT_TAGS = "workShopSelectTags",
        WORKSHOP_SELECT_TYPE = "workShopSelectType",
        WORKSHOP_SEARCH_KEYWORD = "workShopSearchKeyword";

    private const string FeaturedKind = "featured",
        RecommendKind = "recommend",
        SearchKind = "search";

    public const string AnyMapType = "all";
    private const string AnyCategory = "all";
    private const int ExtremeTag = 10;

    private readonly Dictionary<string, Json> stageListTmp = [];
    private readonly Dictionary<string, Json> battleListTmp = [];
    private bool collectUpdate;
    private bool followUpdate;

    public WorkshopLists(Menu menu)
        : base(menu) => State[WORKSHOP_SELECT_TYPE] = AnyMapType;

    public static void RefreshHall() => MapRequest.GetHallList(_ => { });

    /// <summary>The next visit of the followed authors fetches them again.</summary>
    public void ForgetAuthors() => followUpdate = false;

    /// <summary>The player's published maps have changed, and may stand in any list.</summary>
    public void ForgetAll()
    {
        stageListTmp.Clear();
        battleListTmp.Clear();
        collectUpdate = false;
        followUpdate = false;
    }

    /// <summary>Fetches one kind of list. An unknown kind is not answered.</summary>
    public void RefreshList(string category, string listType, string type, Action<Json> cb)
    {
        if (ListRequest(category, listType, type == AnyMapType ? "" : type) is not { } request)
            return;
        WhileCovered<Json>(
            request,
            maps => cb(OrMissing(WorkshopMaps.WithTagNames(WorkshopMaps.FilterByVersion(maps))))
        );
    }

    /// <param name="force">fetches the list even if it is cached</param>
    /// <param name="type">the kind of list; null keeps the one that is shown</param>
    public void RefreshStage(bool force, string? type)
    {
        var kind = type ?? TextOr(WORKSHOP_STAGE_TYPE, FeaturedKind);
        Set(WORKSHOP_STAGE_TYPE, kind);
        if (!force && Cached(stageListTmp, kind) is { } cached)
            ShowStages(kind, cached);
        else
            RefreshList(WorkshopPage.StageTab, kind, State[WORKSHOP_SELECT_TYPE].Text, maps => ShowStages(kind, maps));
    }

    /// <inheritdoc cref="RefreshStage"/>
    public void RefreshBattle(bool force, string? type)
    {
        var kind = type ?? TextOr(WORKSHOP_BATTLE_TYPE, RecommendKind);
        Set(WORKSHOP_BATTLE_TYPE, kind);
        if (!force && Cached(battleListTmp, kind) is { } cached)
            ShowBattles(kind, cached);
        else
            RefreshList(WorkshopPage.BattleTab, kind, "", maps => ShowBattles(kind, maps));
    }

    public void RefreshCollect(bool force)
    {
        if (collectUpdate && !force)
            return;
        WhileCovered<Json>(
            answer => MapRequest.GetCollectList(AnyCategory, "", answer),
            maps =>
            {
                collectUpdate = !MapRequest.HasListFailed;
                ShowAndStore(MY_COLLECT_LIST, WorkshopStore.CollectList, OrMissing(WorkshopMaps.WithTagNames(maps)));
                WorkshopStore.Write(WorkshopStore.Tab, WorkshopPage.CollectTab);
            }
        );
    }

    public void RefreshFollow(bool force)
    {
        if (followUpdate && !force)
            return;
        WhileCovered<Json>(
            MapRequest.FollowAuthorList,
            authors =>
            {
                followUpdate = !MapRequest.HasListFailed;
                ShowAndStore(MY_FOLLOW_LIST, WorkshopStore.FollowList, OrMissing(authors));
                WorkshopStore.Write(WorkshopStore.Tab, WorkshopPage.FollowTab);
            }
        );
    }

    /// <summary>Searches for the open tab. The other one may show results for another keyword, and fetches them again.</summary>
    public void Search(string keyword)
    {
        State[WORKSHOP_SEARCH_KEYWORD] = keyword;
        stageListTmp.Remove(SearchKind);
        battleListTmp.Remove(SearchKind);
        Menu.Get<WorkshopPage>().LoadTab(force: true, SearchKind);
    }

    public void FilterType(string type)
    {
        State[WORKSHOP_SELECT_TYPE] = type;
        RefreshFiltered();
    }

    public void FilterTags(Json tags)
    {
        State[WORKSHOP_SELECT_TAGS] = tags;
        RefreshFiltered();
    }

    /// <summary>Shows the list that is stored for a tab.</summary>
    public void LoadList(string tab)
    {
        Action? load = tab switch
        {
            WorkshopPage.StageTab => LoadStage,
            WorkshopPage.BattleTab => LoadBattle,
            WorkshopPage.CollectTab => LoadCollect,
            WorkshopPage.FollowTab => LoadFollow,
            _ => null,
        };
        load?.Invoke();
    }

    /// <summary>The list of maps that a tab shows.</summary>
    public Json MapsOf(string tab) =>
        tab switch
        {
            WorkshopPage.StageTab => State[WORKSHOP_STAGE_LIST],
            WorkshopPage.BattleTab => State[WORKSHOP_BATTLE_LIST],
            WorkshopPage.CollectTab => State[MY_COLLECT_LIST],
            WorkshopPage.MyTab => State[OwnMaps.MY_ONLINE_LIST],
            _ => Json.Missing,
        };

    /// <summary>The list that has just come, or none when it could not be loaded.</summary>
    public static Json OrMissing(Json list) => MapRequest.HasListFailed ? Json.Missing : list;

    /// <param name="value">missing when it could not be loaded</param>
    public void ShowAndStore(string stateKey, string storeKey, Json value)
    {
        State.ObjectAt(FAILED_LISTS)[stateKey] = !value.Exists;
        Set(stateKey, value.Exists ? value : Json.List());
        WorkshopStore.Write(storeKey, State[stateKey].ToString());
    }

    /// <summary>Shows a stored list. If it is empty, the open tab is fetched instead.</summary>
    public void Restore(string storeKey, Action<Json> show)
    {
        if (WorkshopStore.List(storeKey) is { Count: > 0 } list)
            show(list);
        else
            Menu.Get<WorkshopPage>().LoadTab(force: false, kind: null);
    }

    /// <summary>
    /// Covers the menu until the backend has answered. A player who does not want to wait for it makes the request fail.
    /// </summary>
    public void WhileCovered<T>(Action<Action<T>> request, Action<T> answer, string text = "加载中")
    {
        Common.LoadingStart(text, PendingRequests.GiveUp);
        request(result =>
        {
            Common.LoadingEnd();
            answer(result);
        });
    }

    /// <summary>A map has a record in each list that it was fetched with.</summary>
    public void ChangeKnownMaps(string no, Action<Json> change) =>
        ChangeKnownRecords(record => record["map_no"].Text == no, change);

    /// <summary>Changes records of maps and of the open author, on the screen and where they are stored.</summary>
    public void ChangeKnownRecords(Func<Json, bool> matches, Action<Json> change)
    {
        (string StateKey, string StoreKey)[] shown =
        [
            (WORKSHOP_STAGE_LIST, WorkshopStore.StageList),
            (WORKSHOP_BATTLE_LIST, WorkshopStore.BattleList),
            (MY_COLLECT_LIST, WorkshopStore.CollectList),
            (OwnMaps.MY_ONLINE_LIST, WorkshopStore.PublishedList),
            (WorkshopDetail.WORKSHOP_MAP_INFO, WorkshopStore.ChosenMap),
            (AuthorPage.USER_DETAIL, WorkshopStore.Author),
        ];
        var authorsMaps = State[AuthorPage.USER_DETAIL]["list"];
        foreach (var maps in stageListTmp.Values.Concat(battleListTmp.Values).Append(authorsMaps))
            ChangeAll(maps);
        foreach (var (stateKey, storeKey) in shown.Where(keys => State[keys.StateKey].Count > 0))
        {
            var value = State[stateKey];
            ChangeAll(value.IsList ? value : [value]);
            ShowAndStore(stateKey, storeKey, value);
        }

        void ChangeAll(IEnumerable<Json> records) => records.Where(matches).ToList().ForEach(change);
    }

    private void LoadStage() =>
        Restore(
            WorkshopStore.StageList,
            maps =>
            {
                State[WORKSHOP_SELECT_TYPE] = WorkshopStore.Text(WorkshopStore.MapType, AnyMapType);
                ShowStages(WorkshopStore.Text(WorkshopStore.StageKind, FeaturedKind), maps);
            }
        );

    private void LoadBattle() =>
        Restore(
            WorkshopStore.BattleList,
            maps => ShowBattles(WorkshopStore.Text(WorkshopStore.BattleKind, FeaturedKind), maps)
        );

    private void LoadCollect() => Restore(WorkshopStore.CollectList, maps => Set(MY_COLLECT_LIST, maps));

    private void LoadFollow() => Restore(WorkshopStore.FollowList, authors => Set(MY_FOLLOW_LIST, authors));

    /// <summary>The other cached lists were fetched with the former filter.</summary>
    private void RefreshFiltered()
    {
        stageListTmp.Clear();
        RefreshStage(true, null);
    }

    private Action<Action<Json>>? ListRequest(string category, string kind, string type)
    {
        var tags = Json.List(State[WORKSHOP_SELECT_TAGS]);
        var keyword = TextOr(WORKSHOP_SEARCH_KEYWORD, "");
        return kind switch
        {
            "new" => answer => MapRequest.GetCustomListByNew(category, type, tags, answer),
            "hot" => answer => MapRequest.GetCustomListByHot(category, type, tags, answer),
            RecommendKind => answer => MapRequest.GetCustomListByRecommend(category, type, tags, answer),
            "extreme" => answer => MapRequest.GetCustomListByTag(category, type, Json.List([ExtremeTag]), answer),
            "high_quality" or "potential" or "popular" or FeaturedKind or "fresh" or "daily" => answer =>
                MapRequest.GetCustomListByType(kind, category, type, answer),
            // Whoever has got a map's number from a friend does not know its kind. Only a room needs a map of one kind.
            SearchKind => answer =>
                MapRequest.SearchCustomList(
                    keyword,
                    category == WorkshopPage.StageTab ? AnyCategory : category,
                    type,
                    answer
                ),
            _ => null,
        };
    }

    /// <summary>An empty list never counts as cached.</summary>
    private static Json? Cached(Dictionary<string, Json> cache, string kind) =>
        cache.GetValueOrDefault(kind) is { Count: > 0 } maps ? maps : null;

    private void ShowStages(string kind, Json maps)
    {
        stageListTmp[kind] = maps;
        State[WORKSHOP_STAGE_TYPE] = kind;
        ShowAndStore(WORKSHOP_STAGE_LIST, WorkshopStore.StageList, maps);
        WorkshopStore.Write(WorkshopStore.StageKind, kind);
        WorkshopStore.Write(WorkshopStore.MapType, State[WORKSHOP_SELECT_TYPE].Text);
        WorkshopStore.Write(WorkshopStore.Tab, WorkshopPage.StageTab);
    }

    private void ShowBattles(string kind, Json maps)
    {
        battleListTmp[kind] = maps;
        State[WORKSHOP_BATTLE_TYPE] = kind;
        ShowAndStore(WORKSHOP_BATTLE_LIST, WorkshopStore.BattleList, maps);
        WorkshopStore.Write(WorkshopStore.BattleKind, kind);
        WorkshopStore.Write(WorkshopStore.Tab, WorkshopPage.BattleTab);
    }

    private string TextOr(string key, string fallback) => State[key].Exists ? State[key].Text : fallback;
}

namespace project.game.page;

using Hexmarch;
using Kiv;
using project.game.request;

// The workshop's lists. They are fetched once in a visit of the menu, and the last ones shown are stored on the device,
// so that the player comes back to them from a battle or the editor.
public sealed partial class MainPage
{
    /// <summary>In a map's row: the labels of its tags.</summary>
    [StateKey]
    private const string TAG_NAMES = "tagNames";

    /// <summary>For the state key of each list: whether it is empty because it could not be loaded.</summary>
    [StateKey]
    private const string FAILED_LISTS = "failedLists";

    private const string FeaturedKind = "featured",
        RecommendKind = "recommend",
        SearchKind = "search",
        LocalKind = "local";

    private const string AnyMapType = "all";
    private const int ExtremeTag = 10;

    private readonly Dictionary<string, Json> stageListTmp = [];
    private readonly Dictionary<string, Json> battleListTmp = [];
    private bool collectUpdate;
    private bool followUpdate;
    private bool myUpdate;

    private static bool HasListFailed => MapRequest.Instance.HasListFailed;

    /// <summary>The maps that this version of the game can play.</summary>
    public static Json FilterByVersion(Json arr) => Json.List(arr.Where(IsPlayable));

    public static void RefreshHall() => MapRequest.GetHallList(_ => { });

    /// <summary>The next visit of the collected, followed and published lists fetches them again.</summary>
    public void NeedRefresh() => collectUpdate = followUpdate = myUpdate = false;

    /// <summary>Fetches one kind of list. An unknown kind is not answered.</summary>
    public void RefreshList(string category, string listType, string type, Action<Json> cb)
    {
        if (ListRequest(category, listType, type == AnyMapType ? "" : type) is { } request)
            WhileLoading(request, maps => cb(WithTagNames(FilterByVersion(maps))));
    }

    /// <param name="force">fetches the list even if it is cached</param>
    /// <param name="type">the kind of list; null keeps the one that is shown</param>
    public void RefreshStage(bool force, string? type)
    {
        var kind = type ?? TextOr(WORKSHOP_STAGE_TYPE, FeaturedKind);
        if (kind != SearchKind)
            state[WORKSHOP_SEARCH_KEYWORD] = "";
        Set(WORKSHOP_STAGE_TYPE, kind);
        if (!force && Cached(stageListTmp, kind) is { } cached)
        {
            ShowStages(kind, cached);
            return;
        }
        RefreshList(
            StageTab,
            kind,
            state[WORKSHOP_SELECT_TYPE].Text,
            maps =>
            {
                ShowStages(kind, maps);
                NoteFailure(WORKSHOP_STAGE_LIST);
            }
        );
    }

    /// <inheritdoc cref="RefreshStage"/>
    public void RefreshBattle(bool force, string? type)
    {
        var kind = type ?? TextOr(WORKSHOP_BATTLE_TYPE, RecommendKind);
        Set(WORKSHOP_BATTLE_TYPE, kind);
        if (!force && Cached(battleListTmp, kind) is { } cached)
        {
            ShowBattles(kind, cached);
            return;
        }
        RefreshList(
            BattleTab,
            kind,
            "",
            maps =>
            {
                ShowBattles(kind, maps);
                NoteFailure(WORKSHOP_BATTLE_LIST);
            }
        );
    }

    public void RefreshCollect(bool force)
    {
        if (collectUpdate && !force)
            return;
        WhileLoading<Json>(
            answer => MapRequest.GetCollectList(AnyMapType, "", answer),
            maps =>
            {
                collectUpdate = !HasListFailed;
                ShowAndStore(MY_COLLECT_LIST, Stored.CollectList, WithTagNames(maps));
                NoteFailure(MY_COLLECT_LIST);
                Stored.Write(Stored.Tab, CollectTab);
            }
        );
    }

    public void RefreshFollow(bool force)
    {
        if (followUpdate && !force)
            return;
        WhileLoading<Json>(
            MapRequest.FollowAuthorList,
            authors =>
            {
                followUpdate = !HasListFailed;
                ShowAndStore(MY_FOLLOW_LIST, Stored.FollowList, authors);
                NoteFailure(MY_FOLLOW_LIST);
                Stored.Write(Stored.Tab, FollowTab);
            }
        );
    }

    /// <param name="force">fetches the published maps even if they are known</param>
    /// <param name="type">"local" or "online"; null keeps the one that is shown</param>
    public void RefreshMy(bool force, string? type)
    {
        Set(WORKSHOP_MY_TYPE, type ?? TextOr(WORKSHOP_MY_TYPE, LocalKind));
        RefreshLocalMaps();
        if (IsOffline || (myUpdate && !force))
            return;
        MapRequest.GetMyList(
            AnyMapType,
            "",
            maps =>
            {
                myUpdate = maps.Count > 0;
                ShowPublished(WithTagNames(maps));
                NoteFailure(MY_ONLINE_LIST);
            }
        );
    }

    /// <summary>Opens the workshop on the list that the player saw last.</summary>
    public void LoadList()
    {
        var tab = Stored.Text(Stored.Tab, StageTab);
        state[WORKSHOP_PAGE] = true;
        Set(WORKSHOP_TYPE, tab);
        Action? load = tab switch
        {
            StageTab => LoadStage,
            BattleTab => LoadBattle,
            CollectTab => LoadCollect,
            FollowTab => LoadFollow,
            _ => null,
        };
        load?.Invoke();
    }

    public void LoadStage() =>
        Restore(
            Stored.StageList,
            maps =>
            {
                state[WORKSHOP_SELECT_TYPE] = Stored.Text(Stored.MapType, AnyMapType);
                ShowStages(Stored.Text(Stored.StageKind, FeaturedKind), maps);
            }
        );

    public void LoadBattle() =>
        Restore(Stored.BattleList, maps => ShowBattles(Stored.Text(Stored.BattleKind, FeaturedKind), maps));

    public void LoadCollect() => Restore(Stored.CollectList, maps => Set(MY_COLLECT_LIST, maps));

    public void LoadFollow() => Restore(Stored.FollowList, authors => Set(MY_FOLLOW_LIST, authors));

    /// <summary>Opens the workshop on the player's own maps.</summary>
    public void LoadMy()
    {
        state[WORKSHOP_PAGE] = true;
        state[WORKSHOP_TYPE] = MyTab;
        state[WORKSHOP_MY_TYPE] = LocalKind;
        RefreshLocalMaps();
        // What is stored belongs to the account that last used this device.
        if (!IsOffline)
            Restore(Stored.PublishedList, ShowPublished);
    }

    private Action<Action<Json>>? ListRequest(string category, string kind, string type)
    {
        var tags = Json.List(state[WORKSHOP_SELECT_TAGS]);
        var keyword = TextOr(WORKSHOP_SEARCH_KEYWORD, "");
        return kind switch
        {
            "new" => answer => MapRequest.GetCustomListByNew(category, type, tags, answer),
            "hot" => answer => MapRequest.GetCustomListByHot(category, type, tags, answer),
            RecommendKind => answer => MapRequest.GetCustomListByRecommend(category, type, tags, answer),
            "extreme" => answer => MapRequest.GetCustomListByTag(category, type, Json.List([ExtremeTag]), answer),
            "high_quality" or "potential" or "popular" or FeaturedKind or "fresh" or "daily" => answer =>
                MapRequest.GetCustomListByType(kind, category, type, answer),
            SearchKind => answer => MapRequest.SearchCustomList(keyword, category, type, answer),
            _ => null,
        };
    }

    /// <summary>A failed request answers with an empty list, so an empty list never counts as cached.</summary>
    private static Json? Cached(Dictionary<string, Json> cache, string kind) =>
        cache.GetValueOrDefault(kind) is { Count: > 0 } maps ? maps : null;

    private void ShowStages(string kind, Json maps)
    {
        stageListTmp[kind] = maps;
        state[WORKSHOP_STAGE_TYPE] = kind;
        ShowAndStore(WORKSHOP_STAGE_LIST, Stored.StageList, maps);
        Stored.Write(Stored.StageKind, kind);
        Stored.Write(Stored.MapType, state[WORKSHOP_SELECT_TYPE].Text);
        Stored.Write(Stored.Tab, StageTab);
    }

    private void ShowBattles(string kind, Json maps)
    {
        battleListTmp[kind] = maps;
        state[WORKSHOP_BATTLE_TYPE] = kind;
        ShowAndStore(WORKSHOP_BATTLE_LIST, Stored.BattleList, maps);
        Stored.Write(Stored.BattleKind, kind);
        Stored.Write(Stored.Tab, BattleTab);
    }

    private void ShowPublished(Json maps)
    {
        state[WORKSHOP_MY_NUMBER] = maps.Count;
        ShowAndStore(MY_ONLINE_LIST, Stored.PublishedList, maps);
    }

    private void ShowAndStore(string stateKey, string storeKey, Json value)
    {
        state.ObjectAt(FAILED_LISTS)[stateKey] = false;
        Set(stateKey, value);
        Stored.Write(storeKey, value.ToString());
    }

    private void NoteFailure(string stateKey)
    {
        state.ObjectAt(FAILED_LISTS)[stateKey] = HasListFailed;
        Page.RefreshUI();
    }

    /// <summary>Shows a stored list. If it is empty, the open tab is fetched instead.</summary>
    private void Restore(string storeKey, Action<Json> show)
    {
        if (CacheTools.GetArrVal(storeKey, "[]", player: false) is { Count: > 0 } list)
        {
            show(list);
            return;
        }
        LoadWorkshopTab(force: false, kind: null);
    }

    private void WhileLoading<T>(Action<Action<T>> request, Action<T> answer, string text = "加载中")
    {
        Common.LoadingStart(text);
        request(result =>
        {
            Common.LoadingEnd();
            answer(result);
        });
    }

    private string TextOr(string key, string fallback) => state[key].Exists ? state[key].Text : fallback;

    /// <summary>
    /// The version comes from another client and may be any text. An invalid one counts as not playable.
    /// </summary>
    private static bool IsPlayable(Json map)
    {
        if (map["app_version"] is not { Exists: true, Text: { Length: > 0 } version })
            return true;
        var isVersion = version.Split('.').All(part => int.TryParse(part, out _));
        return isVersion && MathTools.CompareVersion(version, GameCenter.GetVersion());
    }

    private static Json WithTagNames(Json maps)
    {
        foreach (var map in maps.Where(map => map.IsObject))
        {
            var tags = map["tags"].Select(id => MapTagTools.Get(id.Text)).Where(tag => tag.show);
            map[TAG_NAMES] = Json.List(tags.Select(tag => (Json)tag.label).DistinctBy(label => label.Text));
        }
        return maps;
    }

    /// <summary>What the workshop keeps in the device's store.</summary>
    private static class Stored
    {
        public const string Tab = "GetCustomType";
        public const string StageList = "GetStageList";
        public const string StageKind = "GetStageType";
        public const string MapType = "GetMapType";
        public const string BattleList = "GetBattleList";
        public const string BattleKind = "GetBattleType";
        public const string CollectList = "GetCollectList";
        public const string FollowList = "GetFollowList";
        public const string PublishedList = "GetOnlineList";
        public const string ChosenMap = "GetCustomInfo";
        public const string Author = "GetUserDetail";

        public static string Text(string key, string fallback) => CacheTools.GetVal(key, fallback, player: false);

        public static void Write(string key, string text) => CacheTools.SetVal(key, text, player: false);
    }
}

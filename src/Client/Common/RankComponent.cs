namespace project.game.component;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.core.component;
using project.core.define;

/// <summary>One line of a leaderboard.</summary>
public static class RankPlayerInfo
{
    public const string UI_KEY = "RankPlayerInfo";
    public const string UI_LABEL = "地图排行信息";

    public static readonly FieldList fields = new();
    public static readonly Field NickName = fields.String("nickName", "名称");
    public static readonly Field Score = fields.Timestamp("score", "分数");
    public static readonly Field Rank = fields.Int("rank", "排名");
    public static readonly Field Title = fields.Int("title", "称号");
    public static readonly Field TitleRef = fields
        .Struct("titleRef", "称号信息", TitleData.fields)
        .Row(TitleData.type, Title);
    public static readonly Field UserId = fields.String("userId", "用户Id");
    public static readonly Field Avatar = fields.String("avatar", "头像");
}

/// <summary>
/// Shows one leaderboard at a time, and holds the player's trophies. Every board that has arrived is cached for the
/// scene, so a second visit shows it at once while a fresh copy is on its way.
/// </summary>
public sealed class RankComponent : NodeComponent
{
    public const string COMPONENT_KEY = "rank";
    public const string TROPHY_TOTAL_KEY = "trophy_total";
    public const string TROPHY_MAP_PREFIX = "trophy_map_";
    public const string TROPHY_CHAR_PREFIX = "trophy_char_";

    [StateKey]
    private const string RANK_KEY = "rankKey",
        LIST_RANK = "listRank",
        FAILED = "failed",
        PLAYER_RANK = "playerRank",
        PLAYER_VALUE = "playerValue",
        TROPHY_TOTAL = "trophyTotal",
        TROPHY_MAPS = "trophyMaps",
        TROPHY_CHARACTERS = "trophyCharacters";

    /// <summary>In a row: its result as a text.</summary>
    [StateKey]
    private const string RESULT_TEXT = "resultText";

    private const string BoardWait = "rankBoardWait",
        TrophyWait = "rankTrophyWait";

    private const float BoardWaitSeconds = 10,
        TrophyWaitSeconds = 3;

    private readonly BasePage _page;
    private readonly CommonComponent _common;
    private readonly Json _state = Json.Object().With("listMap", Json.Object()).With("playerMap", Json.Object());
    private readonly Dictionary<string, Json> listMap = [];
    private readonly Dictionary<string, (int Rank, int Value)> playerMap = [];
    private Action<bool>? _onTrophies;

    public RankComponent(BasePage page, CommonComponent common)
    {
        _page = page;
        _common = common;
        page.RegisterComponent(this, _state);
    }

    /// <summary>The present board has arrived, or the player's place on it after that.</summary>
    public event Action? OnRankDataUpdated;

    public event Action? OnTrophiesUpdated;

    /// <summary>The present board was refused, or is overdue. A late answer still arrives.</summary>
    public event Action? OnBoardFailed;

    public string CurrentRankKey => _state[RANK_KEY].Text;
    public Json CurrentRankList => _state[LIST_RANK].IsList ? _state[LIST_RANK] : Json.List();
    public int CurrentPlayerRank => _state[PLAYER_RANK].Int;
    public int CurrentPlayerValue => _state[PLAYER_VALUE].Int;

    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(RankComponent), COMPONENT_KEY);
        Define.AddRef(RankPlayerInfo.UI_KEY, RankPlayerInfo.UI_LABEL, RankPlayerInfo.fields);
    }

    public static string BuildTrophyKey(string? mapId, string? characterId) =>
        (string.IsNullOrEmpty(mapId), string.IsNullOrEmpty(characterId)) switch
        {
            (false, false) => $"{TROPHY_MAP_PREFIX}{mapId}_char_{characterId}",
            (false, true) => TROPHY_MAP_PREFIX + mapId,
            (true, false) => TROPHY_CHAR_PREFIX + characterId,
            _ => TROPHY_TOTAL_KEY,
        };

    /// <summary>The key of a board here: its identity, and an earlier season's version.</summary>
    public static string KeyOf(string identity, string version) => version == "" ? identity : $"{identity}@{version}";

    /// <summary>Completes the rows in place.</summary>
    public static Json RefreshRankList(Json? list) =>
        list is { IsList: true }
            ? Define.List(list, (Json row) => Define.Refresh(RankPlayerInfo.fields, row))
            : Json.List();

    /// <summary>Empty for a map that was never won.</summary>
    public static string TimeText(Json milliseconds) =>
        milliseconds.Int > 0 ? DateTools.GetEasyFormatTime(milliseconds.Int / 1000) : "";

    /// <summary>The rows of the present board, each with its result as a text.</summary>
    public Json RanksWithResults(bool isByTime)
    {
        return Json.List(CurrentRankList.Select(WithResultText));

        Json WithResultText(Json row) =>
            row.Copy().With(RESULT_TEXT, isByTime ? TimeText(row["score"]) : $"{row["score"].Int}");
    }

    public string GetKey() => COMPONENT_KEY;

    public void OnInit()
    {
        _page.Receive(SystemMessage.SceneNumberLeaderboard, (Json answer) => OnOwnRank(answer));
        _page.Receive(SystemMessage.SceneListLeaderboard, (Json answer) => OnList(answer));
        _page.Receive(SystemMessage.SceneHistoryLeaderboard, (Json answer) => OnList(answer));
    }

    /// <summary>Trophies may arrive after the scene has ended.</summary>
    public void OnDestroy()
    {
        OnRankDataUpdated = null;
        OnTrophiesUpdated = null;
        OnBoardFailed = null;
        _onTrophies = null;
    }

    /// <summary>Asks for a board. The answer has the player's own place too.</summary>
    public void GetRank(string key)
    {
        // A server that is down takes long to fail, and a request without a login is never answered.
        _page.Every(BoardWait, BoardWaitSeconds, FailBoard);
        _page.Trigger(SystemEvent.SceneListLeaderboard, key);
    }

    public void GetPlayerRank(string key) => _page.Trigger(SystemEvent.SceneNumberLeaderboard, key);

    public void GetHistoryRank(string key, string version)
    {
        _page.Every(BoardWait, BoardWaitSeconds, FailBoard);
        _page.Trigger(
            SystemEvent.SceneHistoryLeaderboard,
            Json.Object().With("identity", key).With("version", version)
        );
    }

    public void AddSort(string key, int value)
    {
        if (value != 0 && !_common.IsTest())
            _page.Trigger(SystemEvent.SceneUpdateLeaderboard, Json.Object().With("identity", key).With("value", value));
    }

    /// <summary>Shows what is cached of a board. <see cref="GetRank"/> brings a fresh copy.</summary>
    public void SetCurrentRankKey(string key)
    {
        var list = listMap.GetValueOrDefault(key);
        var own = list is null ? default : playerMap.GetValueOrDefault(key);
        _state[RANK_KEY] = key;
        _state[FAILED] = false;
        _state[LIST_RANK] = list ?? Json.List();
        _state[PLAYER_RANK] = own.Rank;
        _state[PLAYER_VALUE] = own.Value;
        _page.RefreshUI();
    }

    public void GetTrophyRank(string? mapId, string? characterId)
    {
        var key = BuildTrophyKey(mapId, characterId);
        SetCurrentRankKey(key);
        GetRank(key);
    }

    public void GetTrophyPlayerRank(string? mapId, string? characterId) =>
        GetPlayerRank(BuildTrophyKey(mapId, characterId));

    /// <param name="key">None for all boards.</param>
    public void ClearRankCache(string? key = null)
    {
        if (string.IsNullOrEmpty(key))
        {
            listMap.Clear();
            playerMap.Clear();
            return;
        }
        listMap.Remove(key);
        playerMap.Remove(key);
    }

    /// <param name="onDone">Called once with whether the trophies arrived in time. A later call replaces it.</param>
    public void LoadTrophy(Action<bool>? onDone = null)
    {
        if (onDone is not null)
        {
            _onTrophies = onDone;
            _page.Every(TrophyWait, TrophyWaitSeconds, () => EndTrophyWait(areFresh: false));
        }
        Trophy.All(OnTrophies);
    }

    public int GetTotalTrophy() => _state[TROPHY_TOTAL]["value"].Int;

    public int GetTotalTrophyRank() => _state[TROPHY_TOTAL]["rank"].Int;

    public int GetMapTrophy(int mapId) => FindTrophies(TROPHY_MAPS, "map_id", mapId);

    public int GetCharacterTrophy(int characterId) => FindTrophies(TROPHY_CHARACTERS, "character_id", characterId);

    private int FindTrophies(string list, string idKey, int id) =>
        _state[list].FirstOrDefault(entry => entry[idKey].Int == id)?["value"].Int ?? 0;

    private void OnTrophies(Json total, Json maps, Json characters)
    {
        _state[TROPHY_TOTAL] = total;
        _state[TROPHY_MAPS] = maps;
        _state[TROPHY_CHARACTERS] = characters;
        _page.RefreshUI();
        OnTrophiesUpdated?.Invoke();
        EndTrophyWait(areFresh: true);
    }

    private void EndTrophyWait(bool areFresh)
    {
        _page.CancelRound(TrophyWait);
        var onDone = _onTrophies;
        _onTrophies = null;
        onDone?.Invoke(areFresh);
    }

    private void FailBoard()
    {
        _page.CancelRound(BoardWait);
        _state[FAILED] = true;
        _page.RefreshUI();
        OnBoardFailed?.Invoke();
    }

    private static string KeyOf(Json answer) => KeyOf(answer["identity"].Text, answer["version"].Text);

    private void OnOwnRank(Json answer)
    {
        var key = KeyOf(answer);
        var rank = Math.Max(0, answer["result"].Int);
        var value = answer["value"].Int;
        if (key != "")
            playerMap[key] = (rank, value);
        if (key != "" && key != CurrentRankKey)
            return;
        _state[PLAYER_RANK] = rank;
        _state[PLAYER_VALUE] = value;
        RaiseDataUpdated();
    }

    private void OnList(Json answer)
    {
        var key = KeyOf(answer);
        var isPresent = key == CurrentRankKey;
        if (answer[FAILED].Flag)
        {
            if (isPresent)
                FailBoard();
            return;
        }
        var list = RefreshRankList(answer["result"]);
        listMap[key] = list;
        if (!isPresent)
            return;
        _page.CancelRound(BoardWait);
        _state[FAILED] = false;
        _state[LIST_RANK] = list;
        RaiseDataUpdated();
    }

    private void RaiseDataUpdated()
    {
        _page.RefreshUI();
        if (listMap.ContainsKey(CurrentRankKey))
            OnRankDataUpdated?.Invoke();
    }
}

namespace Kiv.LeanCloud;

using Hexmarch;
using Hexmarch.Backend;

/// <summary>
/// Scores and rankings at LeanCloud. An entry of a ranking has "score", "userId", "rank" (from 1) and "nickName". Only
/// earlier seasons can be read without a login: the other operations then do not call back. Main thread only.
/// </summary>
public static class Leaderboard
{
    private const int FullListLength = 100;

    /// <summary>Current rankings by statistic name.</summary>
    public static readonly Dictionary<string, Json> ListCache = [];

    /// <summary>Rankings of earlier seasons by "VERSION:NAME".</summary>
    public static readonly Dictionary<string, Json> HistoryCache = [];

    /// <summary>The callback hears whether the service took the score.</summary>
    public static void Update(string identity, int value, Action<bool> callback)
    {
        if (!Auth.IsLogin())
            return;
        var name = NameOf(identity);
        // A score that only ties with the last of a full list does not enter it.
        if (ListCache.TryGetValue(name, out var list) && !IsLastOfFullList(list, value))
            ListCache.Remove(name);
        LogTools.Log("update leaderboard: {0} {1}", [name, value]);
        Submit([Statistic(identity, value)], callback);
    }

    /// <param name="all">Objects with "identity" and "value".</param>
    public static void BatchUpdate(Json all, Action<bool> callback)
    {
        if (!Auth.IsLogin())
            return;
        LogTools.Log("batch update leaderboard");
        Submit([.. all.Select(score => Statistic(score["identity"].Text, score["value"]))], callback);
    }

    public static void List(string identity, int limit, Action<Json> callback)
    {
        if (!Auth.IsLogin())
            return;
        var name = NameOf(identity);
        LogTools.Log("list leaderboard: {0} {1}", [name, limit]);
        Read(ListCache, name, () => Fetch(name, limit, Api.BaseHeader()), callback);
    }

    public static void History(string version, string identity, int limit, Action<Json> callback)
    {
        var name = NameOf(identity);
        LogTools.Log("history leaderboard: {0} {1}", [name, limit]);
        Read(HistoryCache, $"{version}:{name}", () => Fetch(name, limit, Api.HistoryHeader(version)), callback);
    }

    /// <summary>The user's rank in a ranking that was read before; -1 when they are not listed.</summary>
    public static void Number(string identity, Action<int> callback)
    {
        if (Auth.IsLogin() && ListCache.TryGetValue(NameOf(identity), out var list))
            callback(OwnRank(list));
    }

    /// <inheritdoc cref="Number"/>
    public static void HistoryNumber(string version, string identity, Action<int> callback)
    {
        if (HistoryCache.TryGetValue($"{version}:{NameOf(identity)}", out var list))
            callback(OwnRank(list));
    }

    private static void Submit(Json[] statistics, Action<bool> callback) =>
        ProjectUpdateManager.single.Queue.Enqueue(async () => callback(await TrySubmit(Json.List(statistics))));

    private static async Task<bool> TrySubmit(Json statistics)
    {
        try
        {
            return Api.IsSuccess(
                await Api.Post("/leaderboard/users/self/statistics", statistics, Auth.SessionHeader())
            );
        }
        catch (HttpRequestException error)
        {
            PlatformLog.Error(error, "the scores were not sent");
            return false;
        }
    }

    /// <summary>A read that fails is logged by the task queue. It does not call back and caches nothing.</summary>
    private static void Read(Dictionary<string, Json> cache, string key, Func<Task<Json>> fetch, Action<Json> callback)
    {
        if (cache.TryGetValue(key, out var cached))
            callback(cached);
        else
            ProjectUpdateManager.single.Queue.Enqueue(async () => callback(cache[key] = await fetch()));
    }

    private static async Task<Json> Fetch(string name, int limit, Json header)
    {
        const string UserKeys = "nickName,avatar";
        var query = Json.Object()
            .With("selectKeys", UserKeys)
            .With("includeKeys", UserKeys)
            .With("maxResultsCount", limit)
            .With("startPosition", "0");
        var reply = await Api.Get($"/leaderboard/leaderboards/user/{UrlPath.Segment(name)}/ranks", query, header);
        if (!reply["results"].IsList)
            throw new InvalidDataException($"the ranking \"{name}\" was refused: {reply}");
        return Json.List(reply["results"].Select(ToEntry));
    }

    private static Json ToEntry(Json result)
    {
        var user = result["user"];
        var nickName = user["nickName"].IsObject ? user["nickName"]["name"] : user["nickName"];
        return Json.Object()
            .With("score", result["statisticValue"])
            .With("userId", user["objectId"].Text)
            .With("rank", result["rank"].Int + 1)
            .With("nickName", ForeignText.Clean(nickName.Text, ForeignText.LongestName));
    }

    /// <summary>Without a login of this service the player is known by the id of the game's account.</summary>
    private static int OwnRank(Json list)
    {
        var id = Auth.ObjectId != "" ? Auth.ObjectId : Ashwyrm.Auth.UserId;
        var own = list.FirstOrDefault(entry => entry["userId"].Text == id);
        return string.IsNullOrEmpty(id) || own is null ? -1 : own["rank"].Int;
    }

    private static bool IsLastOfFullList(Json list, int value) =>
        list.Count >= FullListLength && list[list.Count - 1]["score"].Int == value;

    private static Json Statistic(string identity, Json value) =>
        Json.Object().With("statisticName", NameOf(identity)).With("statisticValue", value);

    private static string NameOf(string identity) => identity.Replace('-', '_');
}

/*
 * Sends what a room host reports or asks: its token, the start of a ranked match and the match's
 * results. Each request builds a JSON body, logs a summary and posts it with the manager's
 * headers. ReadAnswer judges the replies and turns a failure into a logged null. Unlike the
 * general Get and Post of Manager, these pass a failure on to the callback, as null for the token
 * and false for the trophies.
 */
namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Backend;

/// <summary>A player of a ranked match and the character played.</summary>
public readonly record struct TrophyPlayer(string OpenId, int CharacterId);

/// <summary>A player's final rank and change of trophies.</summary>
/// <param name="HasQuit">Left, or surrendered before anybody could beat this player.</param>
public readonly record struct TrophyResult(string OpenId, int Rank, int Delta, bool HasQuit = false);

// What a room host asks of the manager. Each request calls back exactly once.
public static partial class Manager
{
    public static IEnumerator ClientServerToken(Action<string?> callback)
    {
        // Without a namespace nothing is sent; the caller gets null as after a failed request.
        if (settings.clientServerNamespace.Length == 0)
        {
            PlatformLog.Error(
                "[Manager.ClientServerToken] clientServerNamespace is not configured in ManagerSettings."
            );
            callback(null);
            yield break;
        }
        yield return ClientServerToken(settings.clientServerNamespace, callback);
    }

    /// <summary>Fetches the token with which a room host identifies itself to the centre; null on failure.</summary>
    public static IEnumerator ClientServerToken(string ns, Action<string?> callback)
    {
        var body = Json.Object().With("namespace", ns).With("csVersion", settings.csVersion);
        var url = Url(settings.clientServerTokenUrl);
        LogTools.Process(
            "[Manager.ClientServerToken] 请求Token: url={0}, namespace={1}, csVersion={2}, env={3}",
            [url, ns, settings.csVersion, Env]
        );
        // The success flag can be ignored, because ReadAnswer checks the response's error itself.
        yield return HttpTools.Post(
            url,
            body.ToString(),
            Headers(),
            (_, response) => callback(ReadHostToken(response))
        );
    }

    public static IEnumerator TrophyBegin(
        string roomId,
        int mapId,
        string zipId,
        IReadOnlyList<TrophyPlayer>? players,
        Action<bool>? callback
    )
    {
        // The players are read when the routine starts, not when it is made, so the list must stay
        // unchanged until then. Null is sent as an empty list.
        var list = Json.List(
            (players ?? []).Select(player =>
                Json.Object().With("open_id", player.OpenId).With("character_id", player.CharacterId)
            )
        );
        var url = Url(settings.trophyBeginUrl);
        LogTools.Process(
            "[Manager.TrophyBegin] 请求: url={0}, room_id={1}, map_id={2}, zip_id={3}, players={4}",
            [url, roomId, mapId, zipId, list.Count]
        );
        yield return ReportTrophies(
            "[Manager.TrophyBegin]",
            url,
            TrophyMatch(roomId, mapId, zipId).With("players", list),
            callback
        );
    }

    public static IEnumerator TrophyEnd(
        string roomId,
        int mapId,
        string zipId,
        IReadOnlyList<TrophyResult>? results,
        Action<bool>? callback
    )
    {
        // As in TrophyBegin, the list is read at the start of the routine and null becomes an
        // empty one. Each result carries has_quit, also when it is false.
        var list = Json.List(
            (results ?? []).Select(result =>
                Json.Object()
                    .With("open_id", result.OpenId)
                    .With("rank", result.Rank)
                    .With("delta", result.Delta)
                    .With("has_quit", result.HasQuit)
            )
        );
        var url = Url(settings.trophyEndUrl);
        LogTools.Process("[Manager.TrophyEnd] 请求: url={0}, room_id={1}, results={2}", [url, roomId, list.Count]);
        yield return ReportTrophies(
            "[Manager.TrophyEnd]",
            url,
            TrophyMatch(roomId, mapId, zipId).With("results", list),
            callback
        );
    }

    /// <summary>
    /// Gives null for a transport error, for a status other than success, and for a successful
    /// answer without a result.
    /// </summary>
    private static string? ReadHostToken(WebCall response)
    {
        if (ReadAnswer("[Manager.ClientServerToken]", response) is not { } answer)
            return null;
        // Tested before Text is read, since the text of a JSON null is not empty and would pass
        // for a token.
        if (!answer["result"].Exists)
        {
            LogTools.Error("[Manager.ClientServerToken] 服务端返回 result 为空");
            return null;
        }
        // Only the fact is logged, not the token, as a host identifies itself with it.
        LogTools.Process("[Manager.ClientServerToken] Token获取成功");
        return answer["result"].Text;
    }

    /// <summary>
    /// The members that both reports share, so that the start and the end name the match in the
    /// same way.
    /// </summary>
    private static Json TrophyMatch(string roomId, int mapId, string zipId) =>
        Json.Object().With("room_id", roomId).With("map_id", mapId).With("zip_id", zipId);

    private static IEnumerator ReportTrophies(string tag, string url, Json body, Action<bool>? callback) =>
        HttpTools.Post(
            url,
            body.ToString(),
            Headers(),
            (succeeded, response) =>
            {
                // This only decides whether the reply is logged. What the caller hears depends on
                // ReadAnswer: a reply that arrives but reports a failure is logged here and still
                // gives false.
                if (succeeded)
                    LogTools.Process("{0} 响应: {1}", [tag, response.Text]);
                var answer = ReadAnswer(tag, response);
                callback?.Invoke(answer is not null);
            }
        );

    /// <summary>The answer when it reports success; otherwise the failure is logged.</summary>
    private static Json? ReadAnswer(string tag, WebCall response)
    {
        // Comes first, so that a call that failed on the way is logged with its URL and error, and
        // not as an error of the server.
        if (response.Error.Length > 0)
        {
            LogTools.Error("{0} 请求失败: url={1}, error={2}", [tag, response.Url, response.Error]);
            return null;
        }

        // A body that is no JSON object becomes an empty object, so IsSuccess judges it by a
        // missing status and nothing is thrown here for unreadable text.
        var answer = JsonReading.ParseObject(response.Text);
        if (!IsSuccess(answer))
        {
            LogTools.Error("{0} 服务端错误: {1}", [tag, answer]);
            return null;
        }
        return answer;
    }
}

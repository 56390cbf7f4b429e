namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Backend;
using Kiv.Ashwyrm;

/// <summary>
/// The client of the manager service, and the game's zip and map files. Requests are routines that the caller starts on
/// the main thread. <see cref="Get"/>, <see cref="Post"/> and what is built on them do not call back after a failure.
/// </summary>
public static partial class Manager
{
    private static string? _env;
    private static string? _domain;

    /// <summary>Loaded on first use. Replacing them starts afresh, with their environment and domain.</summary>
    public static ManagerSettings settings
    {
        get
        {
            if (field is null)
            {
                field = LoadSettings();
                LogTools.Process(
                    "[Manager] startup: Env={0}, Domain={1}, BatchMode={2}",
                    [Env, Domain, Machine.Headless]
                );
            }
            return field;
        }
        set
        {
            field = value;
            _env = null;
            _domain = null;
            dataVersion = 0;
        }
    }

    public static string Env => _env ??= settings.GetEnv();

    /// <summary>Host and port of the service.</summary>
    public static string Domain => _domain ??= settings.GetDomain();

    /// <summary>The version of the last data package that this run has downloaded.</summary>
    public static int dataVersion { get; private set; }

    public static ManagerSettings LoadSettings() => BuiltIn.Load<ManagerSettings>(nameof(ManagerSettings)) ?? new();

    public static void SetDomain(string domain) => _domain = domain;

    /// <summary>Calls back with the "result" of a successful answer.</summary>
    public static IEnumerator Get(string url, Json? data, Action<Json> result)
    {
        var query = data?.Members.ToDictionary(member => member.Key, member => member.Value.Text);
        return HttpTools.Get(
            url,
            query,
            Headers(),
            (succeeded, response) =>
            {
                if (succeeded)
                    PlatformLog.Info($"url{url}:{response.Text}");
                if (!succeeded || response.Bytes.Length == 0)
                {
                    PlatformLog.Error($"url {url} fail");
                    return;
                }

                var answer = JsonReading.ParseObject(response.Text);
                if (!IsSuccess(answer))
                {
                    PlatformLog.Error(answer.ToString());
                    return;
                }
                result(answer["result"]);
            }
        );
    }

    /// <summary>Calls back with the "result" of a successful answer.</summary>
    public static IEnumerator Post(string url, Json data, Action<Json> result) =>
        HttpTools.Post(
            url,
            data.ToString(),
            Headers(),
            (succeeded, response) =>
            {
                var answer = JsonReading.ParseObject(response.Text);
                if (succeeded && IsSuccess(answer))
                    result(answer["result"]);
            }
        );

    public static IEnumerator Download(string url, Action<byte[]> result) =>
        HttpTools.Get(
            url,
            null,
            Headers(),
            (succeeded, response) =>
            {
                if (succeeded)
                    result(response.Bytes);
            }
        );

    public static IEnumerator GetRoom(string userId, Action<string> result) =>
        Post(
            Url(settings.roomUrl),
            Json.Object().With("userId", userId).With("mapId", settings.roomMap),
            room => result(room.ToString())
        );

    public static IEnumerator SearchUser(string keyword, int number, int page, Action<Json?> result)
    {
        var query = Json.Object().With("keyword", keyword).With("number", number).With("page", page);
        return Get(Url(settings.userUrl), query, users => result(users.IsList ? users : null));
    }

    /// <summary>Reads a stored record, such as a workshop map from the database "user_map".</summary>
    public static IEnumerator DBGet(string db, string id, Action<Json> result) =>
        Get(
            Url($"/system/db/{UrlPath.Segment(db)}/{UrlPath.Segment(id)}"),
            null,
            record => result(record.ObjectOrEmpty())
        );

    public static IEnumerator GetVersion(Action<int> callback)
    {
        var url = Url(settings.dataVersionUrl);
        PlatformLog.Info($"[Manager] GetVersion: {url}");
        yield return Get(url, null, version => callback(version.Int));
    }

    public static IEnumerator DownloadData(IEnumerable<string> data, bool manager, Action<byte[]> callback)
    {
        var query = string.Concat(data.Select(element => $"data={Uri.EscapeDataString(element)}&"));
        var url = $"{Url(settings.dataUrl)}?{query}{(manager ? "manager=1&" : "")}";
        PlatformLog.Info($"[Manager] DownloadData: {url}");
        yield return Download(
            url,
            bytes =>
            {
                if (bytes.Length > 0)
                    callback(bytes);
            }
        );
    }

    /// <summary>
    /// Downloads the data package when the service has a newer one, and hands out its files. Always ends with
    /// <paramref name="finish"/>.
    /// </summary>
    public static IEnumerator DownloadData(Action<string, byte[]> callback, Action? finish)
    {
        var current = 0;
        yield return GetVersion(version => current = version);

        var wasRead = false;
        if (dataVersion < current)
        {
            yield return DownloadData(
                [],
                manager: false,
                package => wasRead = TryReadZip(package, EntryReader(callback))
            );
        }
        finish?.Invoke();
        // A failed download must not count as held, or it would never be tried again.
        if (wasRead)
            dataVersion = current;
    }

    /// <summary>The address of a path of the service.</summary>
    public static string Url(string path) => $"http://{Domain}{path}";

    private static bool IsSuccess(Json answer) => answer["status"].Int == Api.SuccessStatus;

    private static Dictionary<string, string> Headers()
    {
        var headers = HttpTools.JsonHeaders();
        headers["token"] = settings.authToken;
        return headers;
    }
}

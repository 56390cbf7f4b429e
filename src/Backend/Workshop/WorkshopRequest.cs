namespace Hexmarch.Backend;

using Kiv.Ashwyrm;

/// <summary>Queues a request with the login token. It starts on the main thread, and its reply is read there.</summary>
internal static class WorkshopRequest
{
    /// <summary>The most letters of what players write.</summary>
    private static readonly Dictionary<string, int> LettersOf = new()
    {
        ["nickName"] = ForeignText.LongestName,
        ["name"] = ForeignText.LongestTitle,
        ["title"] = ForeignText.LongestTitle,
        ["desc"] = ForeignText.LongestDescription,
    };

    public static void Send(Method method, string url, Json? fields, string? logLine, Action<Json> read) =>
        Api.Queue(
            () =>
            {
                if (logLine is not null)
                    PlatformLog.Info(logLine);
                return Api.Request(method, url, fields, Auth.TokenHeader());
            },
            read
        );

    public static void GetObject(string url, Json? fields, string? logLine, Action<Json, string>? callback) =>
        Send(
            Method.Get,
            url,
            fields,
            logLine,
            reply =>
            {
                CleanTexts(reply);
                Api.AutoResult(reply, callback);
            }
        );

    /// <summary>A request whose result is a success flag.</summary>
    public static void Change(Method method, string url, Json fields, string logLine, Action<bool, string>? callback) =>
        Send(method, url, fields, logLine, reply => Api.AutoFlagResult(reply, callback));

    /// <summary>
    /// Not every server limits what players write, and a name of a thousand lines would push all others off the page.
    /// </summary>
    private static void CleanTexts(Json record)
    {
        foreach (var (key, value) in record.Members.ToList())
        {
            if (value.IsText && LettersOf.TryGetValue(key, out var letters))
                record[key] = ForeignText.Clean(value.Text, letters);
        }
        foreach (var inner in record)
            CleanTexts(inner);
    }
}

namespace Hexmarch.Backend;

using Kiv.Ashwyrm;

/// <summary>Queues a request with the login token. It starts on the main thread, and its reply is read there.</summary>
internal static class WorkshopRequest
{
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
        Send(Method.Get, url, fields, logLine, reply => Api.AutoResult(reply, callback));

    /// <summary>A request whose result is a success flag.</summary>
    public static void Change(Method method, string url, Json fields, string logLine, Action<bool, string>? callback) =>
        Send(method, url, fields, logLine, reply => Api.AutoFlagResult(reply, callback));
}

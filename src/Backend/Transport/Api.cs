namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;
using HeaderMap = Dictionary<string, string>;

public enum Method
{
    Get,
    Post,
    Put,
    Delete,
}

/// <summary>
/// The transport of every call to the account backend. A request never fails: it completes, on any thread, with the
/// backend's envelope {status, message, result}, or with one of its own when there is no reply.
/// </summary>
public static partial class Api
{
    public const int SuccessStatus = 200;

    private const int FormatErrorStatus = 591;
    private const int TimeOutStatus = 592;

    public static Task<Json> Get(string url, Json? data, HeaderMap? header) => Request(Method.Get, url, data, header);

    public static Task<Json> Post(string url, Json? data, HeaderMap? header) => Request(Method.Post, url, data, header);

    public static Task<Json> Put(string url, Json? data, HeaderMap? header) => Request(Method.Put, url, data, header);

    public static Task<Json> Delete(string url, Json? data, HeaderMap? header) =>
        Request(Method.Delete, url, data, header);

    /// <summary><paramref name="url"/> is the path below the API address.</summary>
    public static async Task<Json> Request(Method method, string url, Json? data, HeaderMap? header)
    {
        if (!Enum.IsDefined(method))
            return Envelope(FormatErrorStatus, "FORMAT_ERROR");
        if (!Ashwyrm.HasServer)
            return TimedOut();

        try
        {
            return await SendWithRetry(
                    HttpMethod.Parse(method.ToString()),
                    url,
                    Snapshot(method, data),
                    WithRequestId(method, header)
                )
                .ConfigureAwait(false);
        }
        catch (Exception)
        {
            // The failure has been logged where it happened.
            return TimedOut();
        }
    }

    /// <summary>The error text of a reply. It is empty only for status 200.</summary>
    public static string GetError(Json? response)
    {
        response ??= Json.Missing;
        var status = response["status"];
        if (status.Int == SuccessStatus)
            return "";
        if (response["message"].TextOrEmpty() is { Length: > 0 } message)
            return message;
        return status.Exists ? $"status {status.Text}" : "empty response";
    }

    /// <summary>Calls back with the result as an object and the error text; the object is empty on error.</summary>
    public static void AutoResult(Json? response, Action<Json, string>? callback) =>
        callback?.Invoke(ResultOf(response).ObjectOrEmpty(), GetError(response));

    /// <summary>Calls back with the result as a list and the error text; the list is empty on error.</summary>
    public static void AutoListResult(Json? response, Action<Json, string>? callback) =>
        callback?.Invoke(ResultOf(response).ListOrEmpty(), GetError(response));

    /// <summary>Calls back with the result as a flag and the error text; the flag is false on error.</summary>
    public static void AutoFlagResult(Json? response, Action<bool, string>? callback) =>
        callback?.Invoke(ResultOf(response).Flag, GetError(response));

    /// <summary>Starts the request on the main thread when its turn comes, and reads the reply there.</summary>
    internal static void Queue(Func<Task<Json>> send, Action<Json> read) =>
        BackendHost.Required.Enqueue(async () => read(await send()));

    /// <summary>Reads the reply of a request that is already under way on the main thread.</summary>
    internal static void Deliver(Task<Json> request, Action<Json> read) => Queue(() => request, read);

    /// <summary>
    /// Posts a report that nobody waits for. A failure is only logged, after <paramref name="description"/>.
    /// </summary>
    internal static void Report(string url, Json body, string description) =>
        Deliver(
            Post(url, body, Auth.TokenHeader()),
            reply =>
            {
                if (GetError(reply) is { Length: > 0 } error)
                    PlatformLog.Warning($"{description} 失败: {error}");
            }
        );

    private static Json ResultOf(Json? response) => GetError(response).Length == 0 ? response!["result"] : Json.Missing;

    /// <summary>Retries run on worker threads, while the caller may go on changing its tree.</summary>
    private static Json? Snapshot(Method method, Json? data)
    {
        try
        {
            return data is null or { IsMissing: true } ? null : Json.Parse(data.ToString());
        }
        catch (InvalidOperationException error)
        {
            PlatformLog.Error(error, "[Api] The data of a request cannot be written as JSON");
            if (method != Method.Post)
                throw;
            return Json.Object();
        }
    }

    private static Json TimedOut() => Envelope(TimeOutStatus, "TIME_OUT");

    private static Json Envelope(int status, string message) =>
        Json.Object().With("status", status).With("message", message).With("result", "");
}

/*
 * Shapes GET and POST requests and sends them through IESend, which adds the shared cookies, waits
 * for the call, keeps the cookies of a good reply and calls back. The Get and Post methods differ
 * only in how they make the URL, body and headers. The Wrap methods go through them too, with
 * Unwrap between the reply and the caller.
 */
namespace Kiv;

using System.Collections;
using System.Net;
using System.Text;
using Hexmarch;
using Hexmarch.Backend;
using TextMap = IReadOnlyDictionary<string, string>;

/// <summary>
/// Plain HTTP for the manager client and object storage. Every operation returns a routine that does nothing until it
/// is started; its callback runs on the main thread.
/// </summary>
public sealed class HttpTools
{
    public static readonly CookieJar cookieJar = new();

    private const string ContentTypeHeader = "Content-type";
    private static readonly HttpTools _instance = new();

    private HttpTools() { }

    public static HttpTools GetInstance() => _instance;

    /// <summary>The URL must carry no query of its own when there is data.</summary>
    public static IEnumerator Get(string url, TextMap? data, TextMap? headers, Action<bool, WebCall>? callback)
    {
        // Values are encoded, a space as a plus sign: page = "a b" gives "?page=a+b". Null or
        // empty data leaves the URL unchanged.
        if (data is { Count: > 0 })
            url += "?" + string.Join('&', data.Select(pair => $"{pair.Key}={WebUtility.UrlEncode(pair.Value)}"));
        return IESend(url, null, Copy(headers), callback);
    }

    public static IEnumerator Post(string url, TextMap data, TextMap? headers, Action<bool, WebCall>? callback)
    {
        var form = new WebForm();
        foreach (var (name, value) in data)
            form.AddField(name, value);
        return Post(url, form, headers, callback);
    }

    /// <summary>The form's content type replaces the caller's.</summary>
    public static IEnumerator Post(string url, WebForm form, TextMap? headers, Action<bool, WebCall>? callback)
    {
        var allHeaders = Copy(headers);
        // The copy ignores case, so this replaces a caller's "content-type" instead of adding a
        // second one.
        allHeaders[ContentTypeHeader] = WebForm.ContentType;
        return IESend(url, form.Body, allHeaders, callback);
    }

    public static IEnumerator Post(string url, string data, TextMap? headers, Action<bool, WebCall>? callback) =>
        Post(url, Encoding.UTF8.GetBytes(data), headers, callback);

    public static IEnumerator Post(string url, byte[] data, TextMap? headers, Action<bool, WebCall>? callback) =>
        IESend(url, data, Copy(headers), callback);

    // These unwrap the reply envelope: the callback gets (success, result, message).

    public static IEnumerator WrapGet(string url, TextMap? data, Action<bool, Json?, string> callback) =>
        Get(url, data, JsonHeaders(), Unwrap(callback));

    /// <summary>
    /// The JSON content type does not survive: Post puts the form's in its place, which matches the
    /// body.
    /// </summary>
    public static IEnumerator WrapPost(string url, TextMap data, Action<bool, Json?, string> callback) =>
        Post(url, data, JsonHeaders(), Unwrap(callback));

    public static IEnumerator WrapPostForm(string url, WebForm form, Action<bool, Json?, string> callback) =>
        Post(url, form, null, Unwrap(callback));

    internal static Dictionary<string, string> JsonHeaders() => new() { [ContentTypeHeader] = "application/json" };

    private static IEnumerator IESend(
        string url,
        byte[]? body,
        Dictionary<string, string> headers,
        Action<bool, WebCall>? callback
    )
    {
        // Runs when the routine starts, not when it is made, so cookies stored in between are
        // sent. Add throws when the caller's headers already hold a Cookie.
        headers.Add("Cookie", cookieJar.Generate(url));
        var call = new WebCall(url)
        {
            Method = body is null ? "GET" : "POST",
            Body = body,
            Headers = headers,
        };
        // Kept for the whole request: GiveUp swaps the source, so a token read after the wait
        // would be a new one that is not cancelled.
        var givenUp = PendingRequests.Token;
        using (givenUp.Register(call.Stop))
            yield return call;

        // A request that was given up is not logged as an error, but still calls back as failed.
        var succeeded = call.Error.Length == 0;
        if (succeeded)
            cookieJar.Parse(call);
        else if (!givenUp.IsCancellationRequested)
            PlatformLog.Error($"[HttpTools] Request failed: url={url}, error={call.Error}");

        callback?.Invoke(succeeded, call);
    }

    /// <summary>
    /// A transport error is reported before anything in the body; an empty error text means
    /// success. A result that is no object, such as a list, is handed over as null although success
    /// is true.
    /// </summary>
    private static Action<bool, WebCall> Unwrap(Action<bool, Json?, string> callback) =>
        (succeeded, response) =>
        {
            var reply = JsonReading.ParseObject(response.Text);
            var error = succeeded ? Ashwyrm.Api.GetError(reply) : response.Error;
            if (error.Length > 0)
            {
                callback(false, null, error);
                return;
            }
            callback(true, reply["result"].IsObject ? reply["result"] : null, "success");
        };

    private static Dictionary<string, string> Copy(TextMap? headers) =>
        new(headers ?? new Dictionary<string, string>(), StringComparer.OrdinalIgnoreCase);
}

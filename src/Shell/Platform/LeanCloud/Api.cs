namespace Kiv.LeanCloud;

using System.Net;
using System.Text;
using Hexmarch;

/// <summary>
/// REST requests to LeanCloud. Building the headers also chooses the application, so build them right before the request.
/// An error status with a JSON body is a reply; no connection or any other body is an exception. Main thread only.
/// </summary>
public static class Api
{
    private const string StatusMember = "response";
    private const float TimeoutSeconds = 30;

    private static string API_BASE_URL = "";

    public static Json BaseHeader() =>
        Choose(LeanCloud.settings.ApiDomain, LeanCloud.settings.AppId, LeanCloud.settings.AppKey);

    /// <summary>The headers of an earlier season's application.</summary>
    public static Json HistoryHeader(string version) =>
        LeanCloud.FindSeason(version) is { } app
            ? Choose(app.ApiDomain, app.AppId, app.AppKey)
            : throw new KeyNotFoundException($"LeanCloudSettings has no application for the season \"{version}\"");

    public static Task<Json> Get(string path, Json? query, Json header)
    {
        LogTools.Log($"Get {path} {query?.ToString() ?? "empty"}");
        var pairs = (query ?? Json.Missing).Members.Select(pair => $"{pair.Key}={pair.Value.Text}&");
        return Send(new($"{API_BASE_URL}{path}?{string.Concat(pairs)}") { Timeout = TimeoutSeconds }, header);
    }

    public static Task<Json> Post(string path, Json? body, Json header) => SendBody("Post", path, body, header);

    public static Task<Json> Put(string path, Json? body, Json header) => SendBody("Put", path, body, header);

    /// <summary>The reply, with the name of its HTTP status in the member "response".</summary>
    public static async Task<Json> Send(WebCall request, Json header)
    {
        foreach (var (name, value) in header.Members)
        {
            LogTools.Log("Header " + name);
            request.Headers[name] = value.Text;
        }
        await request.Finished;
        if (!Json.TryParse(request.Text, out var reply) || !reply.IsObject)
        {
            var cause = request.Error == "" ? "the reply is no JSON object" : request.Error;
            throw new HttpRequestException($"{request.Url}: {cause}");
        }
        reply[StatusMember] = ((HttpStatusCode)request.Status).ToString();

        var logged = reply.Copy();
        logged.Remove("sessionToken");
        LogTools.Log("Result: {0}", [logged.ToString()]);
        return reply;
    }

    internal static HttpStatusCode StatusOf(Json reply) => Enum.Parse<HttpStatusCode>(reply[StatusMember].Text);

    internal static bool IsSuccess(Json reply) => (int)StatusOf(reply) is >= 200 and < 300;

    private static Json Choose(string domain, string appId, string appKey)
    {
        API_BASE_URL = domain + "/1.1";
        return Json.Object().With("X-LC-Id", appId).With("X-LC-Key", appKey);
    }

    private static Task<Json> SendBody(string verb, string path, Json? body, Json header)
    {
        var text = body?.ToString();
        LogTools.Log($"{verb} {path} {text ?? "empty"}");
        var request = new WebCall(API_BASE_URL + path)
        {
            Method = verb.ToUpperInvariant(),
            Body = Encoding.UTF8.GetBytes(text ?? ""),
            Headers = { ["Content-Type"] = "application/json" },
            Timeout = TimeoutSeconds,
        };
        return Send(request, header);
    }
}

namespace Kiv.Ashwyrm;

using System.Diagnostics.CodeAnalysis;
using System.Net;
using System.Text;
using Hexmarch;
using Hexmarch.Backend;
using HeaderMap = Dictionary<string, string>;

// One exchange over the ordinary HTTP route, which finds the backend by its configured address.
public static partial class Api
{
    private const int TimeoutSeconds = 30;

    private static HttpClient client;

    static Api() => InitializeHttpClient();

    /// <summary>Makes the client that all requests share.</summary>
    [MemberNotNull(nameof(client))]
    public static void InitializeHttpClient() =>
        // Without a jar of its own, which would send the cookies of earlier accounts: CookieHeader has the latest.
        client = new HttpClient(WebCall.NewConnections(DecompressionMethods.None))
        {
            Timeout = TimeSpan.FromSeconds(TimeoutSeconds),
        };

    /// <summary>
    /// Writes an object's members as a query. A list repeats its key, and every pair ends with an ampersand.
    /// </summary>
    public static string BuildQueryUrl(string url, Json? data)
    {
        if (data is not { IsObject: true, Count: > 0 })
            return url;

        var query = new StringBuilder();
        foreach (var (key, member) in data.Members)
        {
            IEnumerable<Json> values = member.IsList ? member : new[] { member };
            foreach (var value in values)
                query.Append($"{Uri.EscapeDataString(key)}={Uri.EscapeDataString(value.Text)}&");
        }
        return $"{url}?{query}";
    }

    /// <summary>Fails when the exchange fails. An HTTP error status is no failure: the envelope decides.</summary>
    private static async Task<Json> Send(HttpMethod method, string requestUrl, string? body, HeaderMap? header)
    {
        using var request = new HttpRequestMessage(method, requestUrl);
        if (method != HttpMethod.Get)
            request.Content = new StringContent(body ?? "", Encoding.UTF8, "application/json");
        foreach (var (name, value) in header ?? [])
            request.Headers.TryAddWithoutValidation(name, value);

        using var response = await client.SendAsync(request).ConfigureAwait(false);
        var bytes = await response.Content.ReadAsByteArrayAsync().ConfigureAwait(false);
        if (response.Headers.TryGetValues("Set-Cookie", out var fields))
            KeepCookies(fields);
        return JsonReading.ParseObject(Encoding.UTF8.GetString(bytes)).With("response", response.StatusCode.ToString());
    }
}

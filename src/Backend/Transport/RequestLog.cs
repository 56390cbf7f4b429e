namespace Hexmarch.Backend;

using Kiv;

/// <summary>The debug log of backend requests. No credential reaches it.</summary>
internal static class RequestLog
{
    private const string Mask = "***";

    /// <summary>
    /// The device's id was once all that a guest logged in with, and "content" holds a whole platform record with its
    /// tokens.
    /// </summary>
    private static readonly HashSet<string> _secretMembers =
    [
        "password",
        "token",
        "accessToken",
        "code",
        PlayerCode.Key,
        "device_id",
        "content",
        "purchase_token",
        "ad_token",
    ];

    public static void Request(HttpMethod method, string url, int attempt, int attempts, string address, Json? data)
    {
        if (LogTools.debug)
        {
            var text = data is null ? "<null>" : Masked(data).ToString();
            LogTools.Log(
                "[Api] Request {0} {1} attempt={2}/{3} ip={4} data={5}",
                [method, url, attempt, attempts, address, text]
            );
        }
    }

    public static void Response(HttpMethod method, string url, Json reply)
    {
        if (LogTools.debug)
        {
            // The whole result of an account request may be a token.
            var text = url.StartsWith("/auth/", StringComparison.Ordinal) ? Mask : Masked(reply).ToString();
            LogTools.Log("[Api] Response {0} {1} {2}", [method, url, text]);
        }
    }

    /// <summary>A copy in which every secret, at any depth, is replaced.</summary>
    public static Json Masked(Json node)
    {
        if (node.IsList)
            return Json.List(node.Select(Masked));
        if (!node.IsObject)
            return node;

        var copy = Json.Object();
        foreach (var (key, value) in node.Members)
            copy[key] = _secretMembers.Contains(key) ? Mask : Masked(value);
        return copy;
    }
}

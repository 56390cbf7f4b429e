namespace Kiv.Ashwyrm;

using System.Security.Cryptography;
using System.Text;
using HeaderMap = Dictionary<string, string>;

// The signature and the login cookies.
public static partial class Api
{
    private const string chars = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    private const int NoiseLength = 32;
    private const string CookieKey = "Cookie";

    /// <summary>
    /// All attempts of a request carry one id, so that the backend can give its first answer again instead of acting a
    /// second time.
    /// </summary>
    public const string RequestIdHeader = "request-id";

    /// <summary>The "name=value" pairs of the latest reply that set any. Replaced as a whole, never changed.</summary>
    internal static volatile string[]? cookies;

    /// <summary>The headers "noise" and "sign". The application key and secret are signed but never sent.</summary>
    public static HeaderMap BaseHeader()
    {
        var noise = Generate(NoiseLength);
        return new() { ["noise"] = noise, ["sign"] = Sign(Ashwyrm.settings.AppKey, Ashwyrm.settings.AppSecret, noise) };
    }

    /// <summary>The base headers with the login cookies.</summary>
    public static HeaderMap CookieHeader()
    {
        var header = BaseHeader();
        if (cookies is not { } pairs)
            return header;

        header[CookieKey] = string.Join("; ", pairs);
        return header;
    }

    public static string Generate(int length) => RandomNumberGenerator.GetString(chars, length);

    /// <summary>The value of the header "sign" that goes with this noise.</summary>
    public static string Sign(string appKey, string appSecret, string noise) =>
        SignSha1(
            new Dictionary<string, string?>
            {
                ["app_key"] = appKey,
                ["secret"] = appSecret,
                ["noise"] = noise,
            }
        );

    public static string GetSignContent(IReadOnlyDictionary<string, string?> map)
    {
        var signed = map.Where(entry => entry.Value is not null && entry.Key != "sign");
        var ordered = signed.OrderBy(entry => entry.Key, StringComparer.Ordinal);
        return string.Join('&', ordered.Select(entry => $"{entry.Key}={entry.Value}"));
    }

    public static string SignSha1(IReadOnlyDictionary<string, string?> map) =>
        Convert.ToHexStringLower(SHA1.HashData(Encoding.UTF8.GetBytes(GetSignContent(map))));

    public static string Md5(string text) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(text)));

    private static void KeepCookies(IEnumerable<string> setCookieFields) =>
        cookies = [.. setCookieFields.Select(cookie => cookie.Split(';')[0])];

    private static HeaderMap? WithRequestId(Method method, HeaderMap? header) =>
        method == Method.Get ? header : new(header ?? []) { [RequestIdHeader] = Generate(NoiseLength) };
}

namespace Kiv;

using System.Net;
using Hexmarch;

/// <summary>
/// The cookies of <see cref="HttpTools"/>. A cookie replaces an earlier one of the same name, path and domain.
/// </summary>
public sealed class CookieJar
{
    private const string SetCookie = "SET-COOKIE";

    private readonly CookieContainer _cookies = new();

    public void Set(string name, string value, string path, string domain) =>
        _cookies.Add(new Cookie(name, value, path, domain));

    /// <summary>The value of the Cookie header for this URL; empty when there is none.</summary>
    public string Generate(string url) =>
        Uri.TryCreate(url, UriKind.Absolute, out var uri) ? _cookies.GetCookieHeader(uri) : "";

    /// <summary>Stores the cookies that a response sets, for the whole host. Their attributes are ignored.</summary>
    public void Parse(WebCall response)
    {
        foreach (var line in response.RawHeaders.Split(["\r\n", "\n"], StringSplitOptions.RemoveEmptyEntries))
        {
            if (line.Split(':', 2, StringSplitOptions.TrimEntries) is not [var header, var text])
                continue;
            if (!header.Equals(SetCookie, StringComparison.OrdinalIgnoreCase))
                continue;
            var pair = text.Split(';', StringSplitOptions.RemoveEmptyEntries).FirstOrDefault("");
            if (pair.Split('=', StringSplitOptions.RemoveEmptyEntries) is [var name, var value])
                TrySet(name, value, new Uri(response.Url).Host);
        }
    }

    private void TrySet(string name, string value, string host)
    {
        try
        {
            Set(name, value, "/", host);
        }
        catch (CookieException error)
        {
            PlatformLog.Warning($"[HttpTools] The cookie {name} of {host} is malformed: {error.GetType().Name}");
        }
    }
}

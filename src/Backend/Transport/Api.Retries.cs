/*
 * Carries one backend request through up to GetMaxRetries attempts and returns the first envelope
 * that arrives. Within an attempt the direct IP route goes first, and an empty text from it hands
 * over to the shared HttpClient. After a failed attempt the loop marks an address in the router,
 * waits and has the latencies measured again, so that the next attempt chooses anew. Request
 * starts the loop and turns whatever it throws into a TIME_OUT envelope.
 */
namespace Kiv.Ashwyrm;

using System.Globalization;
using System.Runtime.ExceptionServices;
using Hexmarch;
using Hexmarch.Backend;
using Kiv.Network.IpRouting;
using HeaderMap = Dictionary<string, string>;

// The retry loop. Each attempt tries a measured IP address first and falls back to the ordinary route.
public static partial class Api
{
    private const int DefaultPort = 80;

    private static IpRouterManager Router => IpRouterManager.Default;

    /// <summary>
    /// Gives the router the backend's addresses, each "host" or "host:port", and starts to measure them.
    /// </summary>
    public static void AddIps(IEnumerable<string> ips)
    {
        foreach (var entry in ips)
        {
            // Only an entry with exactly one colon and a number after it is split: "host:8080"
            // gives port 8080. A bare "host" gets port 80, and so does an IPv6 address, whose
            // several colons keep it whole.
            if (
                entry.Split(':') is [var host, var digits]
                && int.TryParse(digits, CultureInfo.InvariantCulture, out var port)
            )
            {
                Router.AddIp(host, port);
            }
            else
            {
                Router.AddIp(entry, DefaultPort);
            }
        }
        InitializeDefaultIps();
    }

    public static void InitializeDefaultIps() => Router.InitializeDefaultIps();

    private static async Task<Json> SendWithRetry(HttpMethod method, string url, Json? data, HeaderMap? header)
    {
        var givenUp = PendingRequests.Token;
        Exception? lastException = null;
        for (var attempt = 1; attempt <= Router.GetMaxRetries(); attempt++)
        {
            // After a cancellation the filter does not catch, so the exception leaves the loop
            // with no further attempt.
            try
            {
                // Cancelling the token ends the wait, not the exchange behind it. An envelope with
                // an error status also returns here and is not retried.
                return await Attempt(attempt, method, url, data, header).WaitAsync(givenUp).ConfigureAwait(false);
            }
            catch (Exception error) when (!givenUp.IsCancellationRequested)
            {
                lastException = error;
                PlatformLog.Error(error, $"[Api] {method} {url} failed");
                LogTools.Log("Request attempt {0} failed: {1}", [attempt, error.Message]);
            }

            if (Router.GetBestIp() is { } failed)
                Router.MarkIpFailed(failed.ip, failed.port);
            if (attempt < Router.GetMaxRetries())
            {
                // The wait grows with the attempt: a delay of 500 ms and three attempts give 500,
                // then 1000 ms, and none after the last.
                await Task.Delay(Router.GetRetryDelayMs() * attempt, givenUp).ConfigureAwait(false);
                await Router.CheckAllLatencyAsync().WaitAsync(givenUp).ConfigureAwait(false);
            }
        }

        LogTools.Error("All {0} attempts failed. Last error: {1}", [Router.GetMaxRetries(), lastException?.Message]);
        if (lastException is not null)
            ExceptionDispatchInfo.Throw(lastException);
        // Reached only when the router allows no attempt, as there is then no exception to pass
        // on.
        throw new HttpRequestException("All retry attempts failed");
    }

    private static async Task<Json> Attempt(int attempt, HttpMethod method, string url, Json? data, HeaderMap? header)
    {
        var isGet = method == HttpMethod.Get;
        var fullUrl = Ashwyrm.settings.GetApiUrl() + url;
        // GET carries its data in the address, where {"page": 2} becomes "?page=2&"; the other
        // methods send it as a JSON body.
        var requestUrl = isGet ? BuildQueryUrl(fullUrl, data) : fullUrl;
        var body = isGet ? null : data?.ToString();
        var bestIp = Router.GetBestIp();
        RequestLog.Request(method, url, attempt, Router.GetMaxRetries(), bestIp?.GetRequestIp() ?? "", data);

        var directText = await SendWithIpRouting(requestUrl, bestIp, method, body, header).ConfigureAwait(false);
        var reply =
            directText.Length > 0
                ? JsonReading.ParseObject(directText)
                : await SendWithFallback(method, requestUrl, body, header).ConfigureAwait(false);

        if (bestIp is not null && Router.GetBestIp() is { } current)
            Router.ResetIpStatus(current.ip, current.port);
        RequestLog.Response(method, url, reply);
        return reply;
    }

    /// <summary>Empty when there is no IPv4 address to try, or it gave no answer.</summary>
    private static async Task<string> SendWithIpRouting(
        string requestUrl,
        IpRouter.IpInfo? target,
        HttpMethod method,
        string? body,
        HeaderMap? header
    )
    {
        if (target is null || target.ip.Contains(':'))
            return "";

        // An error must not end the attempt here: the empty text gives the ordinary route its
        // turn. KeepCookies goes along so that a direct reply renews the cookies too.
        try
        {
            return await TrueIpRouterClient
                .SendRequest(requestUrl, target.ip, target.port, method.Method, body, header, KeepCookies)
                .ConfigureAwait(false);
        }
        catch (Exception error)
        {
            LogTools.Error("IP routing failed: " + error.Message);
            return "";
        }
    }

    private static async Task<Json> SendWithFallback(
        HttpMethod method,
        string requestUrl,
        string? body,
        HeaderMap? header
    )
    {
        try
        {
            return await Send(method, requestUrl, body, header).ConfigureAwait(false);
        }
        catch (Exception error)
        {
            LogTools.Error("HttpClient fallback also failed: " + error.Message);
            // Passed on so that SendWithRetry counts the attempt as failed.
            throw;
        }
    }
}

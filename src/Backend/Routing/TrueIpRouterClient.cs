namespace Kiv.Ashwyrm;

using System.Net;
using System.Net.Http.Headers;
using System.Net.Sockets;
using System.Text;

/// <summary>
/// Sends a request to a chosen IP address without a name look-up. The Host header, the TLS server name and the name that the
/// certificate must carry all come from the URL.
/// </summary>
public static class TrueIpRouterClient
{
    private static readonly HttpRequestOptionsKey<DnsEndPoint> Target = new("target");

    /// <summary>Each request has a connection of its own, since the next one may go to another address.</summary>
    private static readonly HttpClient _client = new(
        new SocketsHttpHandler
        {
            AllowAutoRedirect = false,
            ConnectCallback = Connect,
            ConnectTimeout = TimeSpan.FromSeconds(5),
            PooledConnectionLifetime = TimeSpan.Zero,
            UseCookies = false,
            UseProxy = false,
        }
    )
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    internal static TimeSpan TotalTimeout { get; set; } = TimeSpan.FromSeconds(15);

    /// <summary>Returns the body of the answer, whatever its HTTP status. Fails when the answer is incomplete.</summary>
    /// <param name="takeCookies">Gets the answer's Set-Cookie fields, if it has any.</param>
    public static async Task<string> SendRequest(
        string originalUrl,
        string targetIp,
        int targetPort,
        string method,
        string? data,
        IReadOnlyDictionary<string, string>? headers,
        Action<IEnumerable<string>>? takeCookies = null
    )
    {
        using var request = new HttpRequestMessage(new(method), originalUrl);
        request.Options.Set(Target, new(targetIp, targetPort));
        request.Headers.Host = request.RequestUri!.Host;
        request.Headers.ConnectionClose = true;
        foreach (var (name, value) in headers ?? new Dictionary<string, string>())
            request.Headers.TryAddWithoutValidation(name, value);
        if (!string.IsNullOrEmpty(data))
            request.Content = new StringContent(data, Encoding.UTF8, new MediaTypeHeaderValue("application/json"));

        using var timeout = new CancellationTokenSource(TotalTimeout);
        try
        {
            using var response = await _client.SendAsync(request, timeout.Token).ConfigureAwait(false);
            if (response.Headers.TryGetValues("Set-Cookie", out var cookies))
                takeCookies?.Invoke(cookies);
            // As UTF-8, whatever charset the answer claims.
            return Encoding.UTF8.GetString(await response.Content.ReadAsByteArrayAsync().ConfigureAwait(false));
        }
        catch (OperationCanceledException error)
        {
            throw new TimeoutException($"{targetIp}:{targetPort} did not answer in time", error);
        }
    }

    private static async ValueTask<Stream> Connect(SocketsHttpConnectionContext context, CancellationToken cancel)
    {
        context.InitialRequestMessage.Options.TryGetValue(Target, out var target);
        var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await socket.ConnectAsync(target!, cancel).ConfigureAwait(false);
            return new NetworkStream(socket, ownsSocket: true);
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}

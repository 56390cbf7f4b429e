namespace Hexmarch;

using System.Net;
using System.Net.Http.Headers;
using System.Text;

/// <summary>
/// One HTTP request. A routine yields it and resumes when the response has arrived or the request has failed. The
/// transfer runs off the main thread. There is no cookie jar: the caller sets cookies as headers.
/// </summary>
public sealed class WebCall(string url) : Wait
{
    /// <summary>A page of pictures shares a few. A server takes only so many from one address, which may be a whole house's.</summary>
    private const int MostConnections = 6;

    /// <summary>
    /// A connection may be dead without a sign: the machine has changed to its Wi-Fi, a VPN has come up, or the router has started
    /// again. A request on it would wait in vain.
    /// </summary>
    private static readonly TimeSpan LongestRest = TimeSpan.FromSeconds(2);

    private static readonly HttpClient _client = new(NewConnections(DecompressionMethods.All))
    {
        Timeout = System.Threading.Timeout.InfiniteTimeSpan,
    };

    private readonly CancellationTokenSource _cancellation = new();
    private Task? _sending;

    public string Url => url;
    public string Method { get; init; } = "GET";
    public byte[]? Body { get; init; }
    public Dictionary<string, string> Headers { get; init; } = [];

    /// <summary>The timeout of the whole request in seconds; 0 for none.</summary>
    public float Timeout { get; init; }

    /// <summary>
    /// Sends the request on first use and completes when it is done. A failure sets <see cref="Error"/> and does not
    /// throw.
    /// </summary>
    public Task Finished => _sending ??= Task.Run(Exchange);
    public bool IsDone => _sending is { IsCompleted: true };

    /// <summary>The download progress, 0 to 1.</summary>
    public float Progress { get; private set; }

    /// <summary>0 when no server answered.</summary>
    public int Status { get; private set; }

    /// <summary>The reason for a failure (connection, timeout or HTTP status); empty on success.</summary>
    public string Error { get; private set; } = "";

    /// <summary>The response body, also for an error status.</summary>
    public byte[] Bytes { get; private set; } = [];
    public string Text => Encoding.UTF8.GetString(Bytes);

    /// <summary>The response headers as lines "Name: value"; a repeated header has one line for each value.</summary>
    public string RawHeaders { get; private set; } = "";

    /// <summary>The connections of one client. It has no cookie jar.</summary>
    public static SocketsHttpHandler NewConnections(DecompressionMethods unpacks) =>
        new()
        {
            UseCookies = false,
            AutomaticDecompression = unpacks,
            MaxConnectionsPerServer = MostConnections,
            PooledConnectionIdleTimeout = LongestRest,
        };

    /// <summary>Cancels the request, which then ends with an error.</summary>
    public void Stop() => _cancellation.Cancel();

    public override void Begin(GameClock clock) => _ = Finished;

    public override bool IsOver(GameClock clock) => IsDone;

    private async Task Exchange()
    {
        if (Timeout > 0)
            _cancellation.CancelAfter(TimeSpan.FromSeconds(Timeout));
        try
        {
            using var request = MakeRequest();
            using var response = await _client.SendAsync(
                request,
                HttpCompletionOption.ResponseHeadersRead,
                _cancellation.Token
            );
            Status = (int)response.StatusCode;
            RawHeaders = Lines(response.Headers) + Lines(response.Content.Headers);
            Bytes = await Receive(response.Content);
            if (!response.IsSuccessStatusCode)
                Error = $"HTTP {Status} {response.ReasonPhrase}";
        }
        catch (OperationCanceledException)
        {
            Error = "the request took too long or was stopped";
        }
        catch (Exception e)
            when (e
                    is HttpRequestException
                        or IOException
                        or InvalidDataException
                        or UriFormatException
                        or InvalidOperationException
                        or FormatException
                        or NotSupportedException
            )
        {
            Error = e.Message;
        }
    }

    private HttpRequestMessage MakeRequest()
    {
        var request = new HttpRequestMessage(new(Method), url);
        if (Body is not null)
            request.Content = new ByteArrayContent(Body);
        foreach (var (name, value) in Headers)
        {
            // Content headers, such as Content-Type, must be added to the content.
            if (!request.Headers.TryAddWithoutValidation(name, value))
            {
                request.Content ??= new ByteArrayContent([]);
                request.Content.Headers.TryAddWithoutValidation(name, value);
            }
        }
        return request;
    }

    private async Task<byte[]> Receive(HttpContent content)
    {
        var bytes = new MemoryStream();
        var buffer = new byte[64 * 1024];
        await using var stream = await content.ReadAsStreamAsync(_cancellation.Token);
        while (await stream.ReadAsync(buffer, _cancellation.Token) is > 0 and var count)
        {
            bytes.Write(buffer, 0, count);
            if (content.Headers.ContentLength is > 0 and var length)
                Progress = Math.Min(1, (float)bytes.Length / length);
        }
        Progress = 1;
        return bytes.ToArray();
    }

    private static string Lines(HttpHeaders headers) =>
        string.Concat(headers.SelectMany(header => header.Value.Select(value => $"{header.Key}: {value}\r\n")));
}

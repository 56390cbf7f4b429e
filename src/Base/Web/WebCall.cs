namespace Hexmarch;

using System.Net.Http.Headers;
using System.Text;

/// <summary>
/// One HTTP request. A routine yields it and goes on when the answer is there or has failed; sending and receiving happen
/// beside the main thread. Cookies are the caller's own headers.
/// </summary>
public sealed class WebCall(string url) : Wait
{
    private static readonly HttpClient _client = new(
        new SocketsHttpHandler { UseCookies = false, AutomaticDecompression = System.Net.DecompressionMethods.All }
    )
    {
        Timeout = System.Threading.Timeout.InfiniteTimeSpan,
    };

    private readonly CancellationTokenSource _stop = new();
    private Task? _sending;

    public string Url => url;
    public string Method { get; init; } = "GET";
    public byte[]? Body { get; init; }
    public Dictionary<string, string> Headers { get; init; } = [];

    /// <summary>Seconds for the whole request; 0 for as long as it takes.</summary>
    public float Timeout { get; init; }

    /// <summary>Sends the request, unless that has happened, and ends when it is done; an error is no exception.</summary>
    public Task Finished => _sending ??= Task.Run(Exchange);
    public bool IsDone => _sending is { IsCompleted: true };

    /// <summary>How much of the answer is here, 0 to 1.</summary>
    public float Progress { get; private set; }

    /// <summary>0 when no server answered.</summary>
    public int Status { get; private set; }

    /// <summary>Why there is no good answer: the connection failed, it took too long, or the status says so. Else empty.</summary>
    public string Error { get; private set; } = "";

    /// <summary>The answer's body, also that of an error status.</summary>
    public byte[] Bytes { get; private set; } = [];
    public string Text => Encoding.UTF8.GetString(Bytes);

    /// <summary>The answer's headers as lines "Name: value"; one that came several times stands there several times.</summary>
    public string RawHeaders { get; private set; } = "";

    /// <summary>Gives up; the request then ends with an error.</summary>
    public void Stop() => _stop.Cancel();

    public override void Begin(GameClock clock) => _ = Finished;

    public override bool IsOver(GameClock clock) => IsDone;

    private async Task Exchange()
    {
        if (Timeout > 0)
            _stop.CancelAfter(TimeSpan.FromSeconds(Timeout));
        try
        {
            using var request = MakeRequest();
            using var answer = await _client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, _stop.Token);
            Status = (int)answer.StatusCode;
            RawHeaders = Lines(answer.Headers) + Lines(answer.Content.Headers);
            Bytes = await Receive(answer.Content);
            if (!answer.IsSuccessStatusCode)
                Error = $"HTTP {Status} {answer.ReasonPhrase}";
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
            // Headers of the body, such as its type, have a place of their own.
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
        var part = new byte[64 * 1024];
        await using var stream = await content.ReadAsStreamAsync(_stop.Token);
        while (await stream.ReadAsync(part, _stop.Token) is > 0 and var count)
        {
            bytes.Write(part, 0, count);
            if (content.Headers.ContentLength is > 0 and var length)
                Progress = Math.Min(1, (float)bytes.Length / length);
        }
        Progress = 1;
        return bytes.ToArray();
    }

    private static string Lines(HttpHeaders headers) =>
        string.Concat(headers.SelectMany(header => header.Value.Select(value => $"{header.Key}: {value}\r\n")));
}

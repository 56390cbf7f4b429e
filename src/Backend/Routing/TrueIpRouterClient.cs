namespace Kiv.Ashwyrm;

using System.Globalization;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography.X509Certificates;
using System.Text;

/// <summary>
/// Sends one HTTP/1.1 request to a chosen IP address without a name look-up. The Host header, the TLS server name and
/// the name that the certificate must carry all come from the URL.
/// </summary>
public static class TrueIpRouterClient
{
    private const string LineEnd = "\r\n";
    private const int ReadBlockSize = 8192;

    internal static TimeSpan ConnectTimeout { get; set; } = TimeSpan.FromSeconds(5);
    internal static TimeSpan TotalTimeout { get; set; } = TimeSpan.FromSeconds(15);

    /// <summary>
    /// Returns the body of the answer, whatever its HTTP status. Fails with the error of the step that failed.
    /// </summary>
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
        var url = new Uri(originalUrl, UriKind.Absolute);
        var request = Encoding.UTF8.GetBytes(BuildHttpRequest(method, url.PathAndQuery, url.Host, data, headers));
        using var total = new CancellationTokenSource(TotalTimeout);
        using var connecting = CancellationTokenSource.CreateLinkedTokenSource(total.Token);
        connecting.CancelAfter(ConnectTimeout);
        using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        try
        {
            await socket.ConnectAsync(targetIp, targetPort, connecting.Token).ConfigureAwait(false);
            using var stream = await OpenStream(socket, url, total.Token).ConfigureAwait(false);
            await stream.WriteAsync(request, total.Token).ConfigureAwait(false);
            return ReadBody(await ReadAllBytes(stream, total.Token).ConfigureAwait(false), takeCookies);
        }
        catch (OperationCanceledException error)
        {
            throw new TimeoutException($"{targetIp}:{targetPort} did not answer in time", error);
        }
    }

    private static async Task<Stream> OpenStream(Socket socket, Uri url, CancellationToken cancel)
    {
        var plain = new NetworkStream(socket, ownsSocket: false);
        if (url.Scheme != Uri.UriSchemeHttps)
            return plain;

        var secure = new SslStream(plain, leaveInnerStreamOpen: false, ValidateServerCertificate);
        try
        {
            var options = new SslClientAuthenticationOptions { TargetHost = url.Host };
            await secure.AuthenticateAsClientAsync(options, cancel).ConfigureAwait(false);
            return secure;
        }
        catch
        {
            secure.Dispose();
            throw;
        }
    }

    private static bool ValidateServerCertificate(
        object sender,
        X509Certificate? certificate,
        X509Chain? chain,
        SslPolicyErrors errors
    ) => errors == SslPolicyErrors.None;

    private static string BuildHttpRequest(
        string method,
        string path,
        string host,
        string? data,
        IReadOnlyDictionary<string, string>? headers
    )
    {
        List<string> lines = [$"{method} {path} HTTP/1.1", $"Host: {host}"];
        lines.AddRange(headers?.Select(header => $"{header.Key}: {header.Value}") ?? []);
        if (!string.IsNullOrEmpty(data))
        {
            lines.Add($"Content-Length: {Encoding.UTF8.GetByteCount(data)}");
            lines.Add("Content-Type: application/json");
        }
        lines.Add("Connection: close");
        return string.Join(LineEnd, lines) + LineEnd + LineEnd + data;
    }

    private static async Task<byte[]> ReadAllBytes(Stream stream, CancellationToken cancel)
    {
        var bytes = new MemoryStream();
        await stream.CopyToAsync(bytes, ReadBlockSize, cancel).ConfigureAwait(false);
        return bytes.ToArray();
    }

    private static string ReadBody(ReadOnlySpan<byte> answer, Action<IEnumerable<string>>? takeCookies)
    {
        var separator = "\r\n\r\n"u8;
        var headerLength = answer.IndexOf(separator);
        if (headerLength < 0)
            return Encoding.UTF8.GetString(answer);

        var header = Encoding.UTF8.GetString(answer[..headerLength]);
        if (ValuesOf("Set-Cookie:", header) is [_, ..] cookies)
            takeCookies?.Invoke(cookies);
        var body = answer[(headerLength + separator.Length)..];
        var isChunked = header.Contains("Transfer-Encoding: chunked", StringComparison.OrdinalIgnoreCase);
        return isChunked ? DecodeChunkedBody(body) : Encoding.UTF8.GetString(body);
    }

    private static List<string> ValuesOf(string field, string header) =>
        header
            .Split(LineEnd)
            .Where(line => line.StartsWith(field, StringComparison.OrdinalIgnoreCase))
            .Select(line => line[field.Length..].Trim())
            .ToList();

    /// <summary>Stops at the first chunk that is incomplete or has no readable size.</summary>
    private static string DecodeChunkedBody(ReadOnlySpan<byte> bodyBytes)
    {
        var output = new MemoryStream();
        var position = 0;
        while (FindCRLF(bodyBytes, position) is >= 0 and var lineEnd)
        {
            var sizeText = Encoding.ASCII.GetString(bodyBytes[position..lineEnd]).Split(';')[0];
            var start = lineEnd + LineEnd.Length;
            var hasSize = int.TryParse(sizeText, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var size);
            if (!hasSize || size <= 0 || size > bodyBytes.Length - start)
                break;
            output.Write(bodyBytes.Slice(start, size));
            position = start + size + LineEnd.Length;
        }
        return Encoding.UTF8.GetString(output.ToArray());
    }

    private static int FindCRLF(ReadOnlySpan<byte> data, int offset)
    {
        var index = offset < data.Length ? data[offset..].IndexOf("\r\n"u8) : -1;
        return index < 0 ? -1 : offset + index;
    }
}

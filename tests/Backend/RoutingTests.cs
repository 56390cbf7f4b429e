namespace Hexmarch.Tests;

using System.Net;
using System.Net.NetworkInformation;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using Kiv.Ashwyrm;
using Kiv.Network.IpRouting;

public sealed class RoutingTests : IDisposable
{
    private const string Chunked = "HTTP/1.1 200 OK\r\ntransfer-encoding: CHUNKED\r\n\r\n";

    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);

    public RoutingTests() => _listener.Start();

    private int Port => ((IPEndPoint)_listener.LocalEndpoint).Port;

    public void Dispose() => _listener.Dispose();

    [Fact]
    public async Task TheAddressInUseIsKeptUntilItFailsThreeTimesInARowThenTheFastestTakesOver()
    {
        var latencies = new Dictionary<string, float>
        {
            ["first"] = 90,
            ["slow"] = 50,
            ["fast"] = 10,
        };
        var router = new IpRouter(
            (host, _) =>
                Task.FromResult(
                    latencies.TryGetValue(host, out var ms) ? new Echo(IPStatus.Success, ms) : new(IPStatus.TimedOut)
                )
        );
        foreach (var host in (string[])["first", "slow", "fast", "first"])
            router.AddIp(host, 80);
        Assert.Equal(3, router.GetAllIpStatus().Count);
        Assert.Equal("first:80", router.GetBestIp()?.GetRequestIp());
        await router.CheckAllLatencyAsync();

        router.MarkIpFailed("first", 80);
        router.ResetIpStatus("first", 80);
        router.MarkIpFailed("first", 80);
        router.MarkIpFailed("first", 80);
        Assert.Equal("first", router.GetBestIp()?.ip);
        router.MarkIpFailed("first", 80);
        Assert.Equal("fast", router.GetBestIp()?.ip);

        latencies.Clear();
        await router.CheckAllLatencyAsync();
        Assert.Null(router.GetBestIp());
        latencies["slow"] = 50;
        await router.CheckAllLatencyAsync();
        Assert.Equal("slow", router.GetBestIp()?.ip);
    }

    [Fact]
    public async Task OnlyOneLatencyCheckRunsAtATime()
    {
        var echo = new TaskCompletionSource<Echo>();
        var router = new IpRouter((_, _) => echo.Task);
        router.AddIp("host", 80);

        var running = router.CheckAllLatencyAsync();

        Assert.True(router.CheckAllLatencyAsync().IsCompleted);
        Assert.False(running.IsCompleted);
        echo.SetResult(new(IPStatus.Success));
        await running;
    }

    [Theory]
    [InlineData("HTTP/1.1 500 Oops\r\n\r\n{\"a\":\"é\"}", "{\"a\":\"é\"}")]
    [InlineData(Chunked + "3\r\nabc\r\n2;x=y\r\né\r\nA\r\n0123456789\r\n0\r\nTrailer: x\r\n\r\n", "abcé0123456789")]
    [InlineData("HTTP/1.1 200 OK\r\ntransfer-encoding:chunked\r\n\r\n1\r\na\r\n0\r\n\r\n", "a")]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nabc", null)]
    [InlineData(Chunked + "3\r\nabc\r\n5\r\nde", null)]
    [InlineData(Chunked + "3\r\nabc", null)]
    [InlineData("no header block", null)]
    [InlineData("", null)]
    public async Task TheDirectClientReturnsTheBodyUnlessTheAnswerBreaksOff(string answer, string? body)
    {
        string[] expected =
        [
            "POST /a/b?x=1 HTTP/1.1",
            "Connection: close",
            "Content-Length: 2",
            "Content-Type: application/json",
            "Host: backend.invalid",
            "noise: n",
        ];
        var headers = new Dictionary<string, string> { ["noise"] = "n" };
        var sending = TrueIpRouterClient.SendRequest(
            "http://backend.invalid:8443/a/b?x=1",
            "127.0.0.1",
            Port,
            "POST",
            "é",
            headers
        );

        using (var peer = await _listener.AcceptTcpClientAsync())
        {
            var request = new byte[expected.Sum(line => line.Length + 2) + 2 + 2];
            await peer.GetStream().ReadExactlyAsync(request);
            string[] lines = Encoding.UTF8.GetString(request).Split("\r\n");
            Assert.Equal(expected, lines[..1].Concat(lines[1..^2].Order()));
            Assert.Equal(["", "é"], lines[^2..]);
            await peer.GetStream().WriteAsync(Encoding.UTF8.GetBytes(answer));
        }

        if (body is null)
            await Assert.ThrowsAsync<HttpRequestException>(() => sending);
        else
            Assert.Equal(body, await sending);
    }

    [Fact]
    public async Task TheDirectClientNamesTheUrlsHostAndRefusesAnUntrustedCertificate()
    {
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        using var certificate = new CertificateRequest(
            "CN=backend.invalid",
            key,
            HashAlgorithmName.SHA256
        ).CreateSelfSigned(DateTimeOffset.Now.AddDays(-1), DateTimeOffset.Now.AddDays(1));
        var sending = TrueIpRouterClient.SendRequest("HTTPS://backend.invalid/", "127.0.0.1", Port, "GET", null, null);

        using var peer = await _listener.AcceptTcpClientAsync();
        using var tls = new SslStream(peer.GetStream());
        // Whether the server's half of the handshake notices the refusal depends on the TLS version.
        await Record.ExceptionAsync(() => tls.AuthenticateAsServerAsync(certificate));

        var refusal = await Assert.ThrowsAsync<HttpRequestException>(() => sending);
        Assert.IsType<AuthenticationException>(refusal.InnerException);
        Assert.Equal("backend.invalid", tls.TargetHostName);
    }
}

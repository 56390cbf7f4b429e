namespace Hexmarch.Tests;

using System.Text;
using Hexmarch.Servers;
using Kiv;
using Microsoft.AspNetCore.Http;

public sealed class ZoneTests : BackendTest
{
    private const string DeadAddress = "127.0.0.1:1";

    [Fact]
    public void TheNearerOfTwoZonesIsChosenFromTheEncryptedLists()
    {
        // The far one opens only after the near one, however loaded the machine is.
        var nearOpened = new TaskCompletionSource();
        using var near = Centre("near", () => Task.CompletedTask, nearOpened);
        using var far = Centre(
            "far",
            async () =>
            {
                await nearOpened.Task;
                await Task.Delay(300);
            }
        );
        Zones = [new("dead", DeadAddress), new("far", far.Address), new("near", near.Address)];
        Restart();

        var zones = QueryAll();

        Assert.Equal(
            [("near", true), ("far", true), ("dead", false)],
            zones.Select(zone => (zone.zoneId, zone.isAvailable))
        );
        Assert.Equal(-1, zones[2].bestLatency);
        Assert.Equal(["quarn"], zones[0].namespaces);
        Assert.StartsWith("/store/zone/_merged/hSalennlmWrwCJfSUvSLUR3pqfTWqM0T?t=", Seen[0].Target);

        ZoneLatencyService.ApplyZoneMapping("ws://centre.invalid", zones[0]);
        Assert.Equal(
            $"wss://{near.Address}/vorlan.socket",
            ZoneLatencyService.GetMappedUri(new("wss://centre.invalid:8/x"))?.ToString()
        );
        Assert.Null(ZoneLatencyService.GetMappedUri(new("ws://other.invalid")));
        Assert.Null(ZoneLatencyService.ApplyZoneMapping("ws://centre.invalid", zones[2]));
        ZoneLatencyService.RemoveMapping("ws://centre.invalid/path");
        Assert.Null(ZoneLatencyService.GetMappedUri(new("ws://centre.invalid")));
    }

    [Fact]
    public void ARoomHostWithAnotherEnvironmentFindsThisServerToo()
    {
        Manager.settings = new() { env = GameEnv.Test };
        ZoneLatencyService.IsInternalNetwork = true;

        var zone = Assert.Single(QueryAll(skipLatencyTest: true));

        Assert.Equal((Server.Address, 0), (zone.bestWsServer, zone.bestLatency));
        Assert.Contains(ZoneLatencyService.EncryptFileName("quarn_test_1_internal"), Seen[^1].Target);
        Assert.Equal(2, Seen.Length);
    }

    [Fact]
    public void TheBestServerOfAZoneLeavesOutTheOneThatFailed()
    {
        using var centre = Centre("centre", () => Task.CompletedTask);
        var failed = $"{{'endpoints':{{'tcp':'failed','ws':'{centre.Address}'}}}}";
        var spare = $"{{'endpoints':{{'tcp':'spare','ws':'ws://{centre.Address}/'}},'namespace':'n2'}}";
        var others = $"{{'endpoints':{{'tcp':'no socket'}}}},{{'endpoints':{{'ws':'{DeadAddress}'}}}}";
        Script(
            Encrypted($"{{'servers':[{failed},{others},{spare}]}}"),
            Encrypted($"{{'servers':[{failed},{others}]}}")
        );

        Assert.Equal("n2", QueryBest()?.ns);
        Assert.Null(QueryBest());

        ServerLatencyInfo? QueryBest() =>
            Answer<ServerLatencyInfo?>(done => ZoneLatencyService.QueryBestServerInZone("1", done, "quarn", "failed"));
    }

    [Fact]
    public void ListsThatCannotBeReadGiveNoZoneOrAnUnavailableOne()
    {
        foreach (var index in (RequestDelegate[])[Drop, Reply("", 404), Reply(""), Reply("<html>"), Encrypted("[]")])
        {
            Errors.Allow("DES failed");
            Script(index);
            Assert.Empty(QueryAll());
        }

        Script(Encrypted("{'zones':[{'zone':'unknown'},{'zone':'1'}]}"));
        Assert.Equal(
            [("1", true), ("unknown", false)],
            QueryAll(skipLatencyTest: true).Select(zone => (zone.zoneId, zone.isAvailable))
        );

        var requests = Seen.Length;
        ZoneLatencyService.Settings.Url = "";
        Assert.Empty(QueryAll());
        Assert.Equal(requests, Seen.Length);
    }

    private List<ZoneLatencyInfo> QueryAll(bool skipLatencyTest = false) =>
        Answer<List<ZoneLatencyInfo>>(done => ZoneLatencyService.QueryAllZonesLatency(done, "quarn", skipLatencyTest));

    private static RequestDelegate Encrypted(string file) =>
        Reply(
            Convert.ToBase64String(
                CryptoTools.EncryptDES(Encoding.UTF8.GetBytes(J(file).ToString()), ZoneLatencyService.Settings.Key)
            )
        );

    /// <summary>A server that accepts WebSockets after a delay.</summary>
    private DevelopmentServer Centre(string name, Func<Task> delay, TaskCompletionSource? opened = null) =>
        DevelopmentServer.Start(
            new(Folder.At(name))
            {
                Intercept = async (http, _) =>
                {
                    Assert.Equal("/vorlan.socket", http.Request.Path);
                    await delay();
                    using var socket = await http.WebSockets.AcceptWebSocketAsync();
                    await socket.ReceiveAsync(new byte[1], CancellationToken.None);
                    opened?.TrySetResult();
                },
            }
        );
}

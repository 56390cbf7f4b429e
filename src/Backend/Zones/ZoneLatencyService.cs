namespace Kiv;

using System.Collections;
using System.Diagnostics;
using System.Net.WebSockets;
using Hexmarch;
using Hexmarch.Backend;

/// <summary>
/// Chooses the zone to play in: reads the server lists from object storage and measures how fast each server's
/// WebSocket opens. The client and the room host call it on the main thread, where its callbacks run too. It never
/// throws.
/// </summary>
public static partial class ZoneLatencyService
{
    public const int LATENCY_TEST_TIMEOUT = 5000;
    public const string DEFAULT_SERVER = "quarn";

    private const float FetchTimeoutSeconds = 10;
    private const float WaitStepSeconds = 0.1f;
    private const int ProbeWaitSteps = 60;
    private const int ZoneWaitSteps = 300;
    private const int LoggedCharacters = 100;

    /// <summary>Where callers keep the last list; the service does not use it.</summary>
    public static List<ZoneLatencyInfo>? ZoneList { get; set; }

    /// <summary>The zone that a caller has chosen.</summary>
    public static ZoneLatencyInfo? BestZone { get; set; }

    public static string BestNamespace => BestZone?.bestNamespace ?? DEFAULT_SERVER;

    /// <summary>Gives all zones of a cluster: the available ones first, the nearest at the front.</summary>
    public static void QueryAllZonesLatency(
        Action<List<ZoneLatencyInfo>> callback,
        string server = DEFAULT_SERVER,
        bool skipLatencyTest = false
    )
    {
        if (BackendHost.Current is not { } host)
        {
            callback([]);
            return;
        }
        host.StartRoutine(QueryAllZones(callback, server, skipLatencyTest));
    }

    /// <summary>
    /// Gives the fastest server of a zone, or null. <paramref name="excludeServer"/> is an endpoint to leave out.
    /// </summary>
    public static void QueryBestServerInZone(
        string zoneId,
        Action<ServerLatencyInfo?> callback,
        string server = DEFAULT_SERVER,
        string? excludeServer = null
    )
    {
        if (BackendHost.Current is not { } host)
        {
            callback(null);
            return;
        }
        host.StartRoutine(QueryBestServer(zoneId, callback, server, excludeServer));
    }

    /// <summary>Reports once, on a worker thread: the milliseconds until the connection opened, or -1.</summary>
    public static void TestServerLatency(string wsEndpoint, Action<float> callback) =>
        Task.Run(async () => callback(await Probe(wsEndpoint)));

    private static IEnumerator QueryAllZones(
        Action<List<ZoneLatencyInfo>> callback,
        string server,
        bool skipLatencyTest
    )
    {
        var index = Json.Missing;
        yield return FetchIndex(server, fetched => index = fetched);

        var listed = index["zones"].ListOrEmpty();
        var zones = new List<ZoneLatencyInfo>();
        foreach (var entry in listed)
        {
            var zone = new ZoneLatencyInfo
            {
                zoneId = entry["zone"].TextOrEmpty(),
                namespaces = [.. entry["namespaces"].ListOrEmpty().Select(name => name.TextOrEmpty())],
            };
            BackendHost.Required.StartRoutine(QuerySingleZoneLatency(zone, server, zones.Add, skipLatencyTest));
        }
        yield return WaitUntil(() => zones.Count == listed.Count, ZoneWaitSteps);
        callback([.. zones.OrderBy(zone => !zone.isAvailable).ThenBy(zone => zone.bestLatency)]);
    }

    private static IEnumerator FetchIndex(string server, Action<Json> fetched)
    {
        var url = BuildMergedIndexPath(server);
        LogTools.Process("[ ZoneLatency ] indexUrl={0}, OfflineDataSettings={1}", [url ?? "null", Settings.Url]);
        if (url is null)
        {
            LogTools.Error("[ ZoneLatency ] Failed to build index URL");
            yield break;
        }

        LogTools.Process("[ ZoneLatency ] Fetching merged zones index from: {0}", [url]);
        var call = Fetch(url);
        yield return call;
        if (call.Error.Length > 0)
        {
            LogTools.Error("[ ZoneLatency ] Failed to fetch zones index: {0}", [call.Error]);
            yield break;
        }

        var content = DecryptContent(call.Text);
        if (string.IsNullOrEmpty(content))
        {
            LogTools.Error("[ ZoneLatency ] Failed to decrypt zones index");
            yield break;
        }
        fetched(JsonReading.ParseObject(content));
    }

    private static IEnumerator QuerySingleZoneLatency(
        ZoneLatencyInfo zone,
        string server,
        Action<ZoneLatencyInfo> callback,
        bool skipLatencyTest
    )
    {
        List<ServerLatencyInfo> servers = [];
        if (BuildMergedZonePath(server, zone.zoneId) is { } url)
        {
            var call = Fetch(url);
            yield return call;
            servers = ReadServers(DecryptZoneFile(zone.zoneId, url, call));
        }

        if (skipLatencyTest)
            servers.ForEach(listed => listed.latency = 0);
        else
            yield return Measure(servers);

        zone.bestServerInfo = Fastest(servers);
        zone.isAvailable = zone.bestServerInfo is not null;
        callback(zone);
    }

    private static string? DecryptZoneFile(string zoneId, string url, WebCall call)
    {
        if (call.Error.Length > 0)
        {
            LogTools.Warn("[ ZoneLatency ] Failed to fetch zone {0}({1}): {2}", [zoneId, url, call.Error]);
            return null;
        }

        var raw = call.Text;
        var start = raw.Length > LoggedCharacters ? raw[..LoggedCharacters] + "..." : raw;
        LogTools.Info("[ ZoneLatency ] Zone [{0}] Raw Content (first 100 chars): {1}", [zoneId, start]);
        var content = DecryptContent(raw);
        if (string.IsNullOrEmpty(content))
        {
            LogTools.Error("[ ZoneLatency ] Failed to decrypt zone {0} data", [zoneId]);
            return null;
        }
        LogTools.Info("[ ZoneLatency ] Zone [{0}] Decrypted Content: {1}", [zoneId, content]);
        return content;
    }

    private static IEnumerator QueryBestServer(
        string zoneId,
        Action<ServerLatencyInfo?> callback,
        string server,
        string? excludeServer
    )
    {
        List<ServerLatencyInfo> servers = [];
        if (BuildMergedZonePath(server, zoneId) is { } url)
        {
            var call = Fetch(url);
            yield return call;
            servers = call.Error.Length == 0 ? ReadServers(DecryptContent(call.Text)) : [];
        }
        if (!string.IsNullOrEmpty(excludeServer))
            servers.RemoveAll(listed => listed.tcpEndpoint == excludeServer || listed.wsEndpoint == excludeServer);
        yield return Measure(servers);
        callback(Fastest(servers));
    }

    private static List<ServerLatencyInfo> ReadServers(string? zoneFile)
    {
        var servers = JsonReading
            .ParseObject(zoneFile)["servers"]
            .ListOrEmpty()
            .Select(entry => new ServerLatencyInfo
            {
                tcpEndpoint = entry["endpoints"]["tcp"].TextOrEmpty(),
                wsEndpoint = entry["endpoints"]["ws"].TextOrEmpty(),
                ns = entry["namespace"].TextOrEmpty(),
            });
        return [.. servers.Where(listed => listed.wsEndpoint.Length > 0)];
    }

    /// <summary>
    /// Probes all servers at once. Only the main thread writes the results, so a late probe changes nothing.
    /// </summary>
    private static IEnumerator Measure(List<ServerLatencyInfo> servers)
    {
        var probes = servers.ConvertAll(server => Task.Run(() => Probe(server.wsEndpoint)));
        yield return WaitUntil(() => probes.TrueForAll(probe => probe.IsCompleted), ProbeWaitSteps);
        foreach (var (server, probe) in servers.Zip(probes))
        {
            server.latency = probe.IsCompletedSuccessfully ? probe.Result : ServerLatencyInfo.Unreachable;
            server.isOnline = server.latency >= 0;
        }
    }

    private static async Task<float> Probe(string wsEndpoint)
    {
        if (BuildWsUri(wsEndpoint) is not { } uri)
            return ServerLatencyInfo.Unreachable;

        using var timeout = new CancellationTokenSource(LATENCY_TEST_TIMEOUT);
        using var socket = new ClientWebSocket();
        var stopwatch = Stopwatch.StartNew();
        float latency = ServerLatencyInfo.Unreachable;
        try
        {
            await socket.ConnectAsync(uri, timeout.Token);
            latency = stopwatch.ElapsedMilliseconds;
            await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, timeout.Token);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            // A server that is down is an ordinary result, and a failed close does not undo a measurement.
        }
        return latency;
    }

    /// <summary>The earlier server wins a tie.</summary>
    private static ServerLatencyInfo? Fastest(List<ServerLatencyInfo> servers) =>
        servers.Where(server => server.latency >= 0).MinBy(server => server.latency);

    private static WebCall Fetch(string url) => new(AppendCacheBuster(url)) { Timeout = FetchTimeoutSeconds };

    /// <summary>Waits in real time: a paused match must not hold up a zone change.</summary>
    private static IEnumerator WaitUntil(Func<bool> isDone, int steps)
    {
        for (var step = 0; step < steps && !isDone(); step++)
            yield return Wait.RealSeconds(WaitStepSeconds);
    }
}

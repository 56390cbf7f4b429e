/*
 * Brings the host from its zone settings to an accepted session with one centre. ConnectAsync
 * picks a server, from the first target zone or from a scan of all zones, and hands it to
 * ConnectToZoneAsync, which fetches the token, redirects the centre client and joins.
 * SwitchZoneAsync ends the present session first and then takes that same last step. Failed
 * connects go through Fail, so they show both as a false result and as OnConnectionChanged(false).
 */
namespace Kiv.ClientServer;

using Hexmarch;
using Kiv.Halvex;

// Choosing a zone and joining its centre.
public static partial class ClientServerMode
{
    /// <summary>Connects to the first target zone, or else to the nearest zone. A failed start is not tried again.</summary>
    public static async Task<bool> ConnectAsync()
    {
        if (!CanConnect())
            return false;
        // Only the first target is asked directly. With targets a and b, a is tried alone; if it
        // has no server, the scan below chooses between a and b by latency.
        if (TargetZones is [var zone, ..])
        {
            LogTools.Process("[ClientServerMode] 命令行指定 Zone={0}，单独查询其服务器列表...", [zone]);
            if (await BestServerIn(zone) is { } server)
            {
                LogTools.Process(
                    "[ClientServerMode] Zone={0} bestServer ws={1} tcp={2}",
                    [zone, server.wsEndpoint, server.tcpEndpoint]
                );
                return await ConnectToZoneAsync(zone, server);
            }
            PlatformLog.Warning($"[ClientServerMode] 指定 Zone={zone} 没拿到可用服务器，回退到全 zone 扫描");
        }
        else
        {
            LogTools.Process("[ClientServerMode] 未指定 Zone，查询 Zone 列表并选最优...");
        }
        return await QueryZonesAndConnect();
    }

    public static async Task<bool> ConnectToZoneAsync(string zoneId, ServerLatencyInfo? server)
    {
        if (!CanConnect())
            return false;
        LogTools.Process("[ClientServerMode] 连接到Zone: {0}, 服务器: {1}", [zoneId, server?.wsEndpoint ?? "auto"]);
        // Set before the attempt and kept if it fails; the refresh after a lost connection starts
        // from this zone.
        CurrentZone = zoneId;
        try
        {
            // CanConnect has ruled out a null namespace. The token must be there before
            // RefreshToken passes it on and JoinAsync has it judged by the centre.
            if (!await ClientServerAuth.FetchToken(Namespace!))
                return Fail("[ClientServerMode] 获取Token失败");
            LogTools.Process("[ClientServerMode] Token获取成功，开始连接GameCenter...");
            PointCentreAt(server?.wsEndpoint);
            ConnectManager.SetCenterListener(Halvex.Client.CenterListener);
            ClientServerVorlanRoomService.RefreshToken(ClientServerAuth.Token);
            // Waits for the centre's verdict; silence until the join timeout counts as a refusal.
            if (!await ClientServerVorlanRoomService.JoinAsync())
                return Fail("[ClientServerMode] Vorlan连接失败");
        }
        catch (Exception error)
        {
            return Fail($"[ClientServerMode] 连接失败: {error}");
        }

        PlatformLog.Info($"[ClientServerMode] Vorlan连接成功, Zone: {zoneId}");
        OnConnectionChanged?.Invoke(true);
        OnZoneChanged?.Invoke(zoneId);
        return true;
    }

    /// <summary>Ends all rooms and goes to another zone. When that has no server, the host stays where it is.</summary>
    public static async Task<bool> SwitchZoneAsync(string zoneId)
    {
        if (!IsEnabled)
            return false;
        LogTools.Process("[ClientServerMode] 切换Zone: {0} -> {1}", [CurrentZone, zoneId]);
        // Comes from the last full scan at connect time, which may be long ago. The list is null
        // if the first target zone answered at once, and then the zone is queried instead.
        var known = ZoneLatencies?.Find(zone => zone.zoneId == zoneId && zone.isAvailable)?.bestServerInfo;
        // Settled before Disconnect, so an unavailable zone costs the host neither its rooms nor
        // its connection.
        if ((known ?? await BestServerIn(zoneId)) is not { } server)
        {
            PlatformLog.Error($"[ClientServerMode] Zone {zoneId} 不可用");
            return false;
        }
        // True only during Disconnect, which raises OnConnectionChanged(false) before it returns.
        // The connect that follows runs with the flag down, so its failure is told as a real one.
        IsSwitchingZone = true;
        Disconnect();
        IsSwitchingZone = false;
        return await ConnectToZoneAsync(zoneId, server);
    }

    /// <summary>
    /// Empty until a full scan has been made.
    /// </summary>
    public static List<string> GetAvailableZones() =>
        [.. (ZoneLatencies ?? []).Where(zone => zone.isAvailable).Select(zone => zone.zoneId)];

    /// <summary>The available zone with the lowest latency, of the wanted ones if any are named; of equals the first.</summary>
    internal static ZoneLatencyInfo? Nearest(IEnumerable<ZoneLatencyInfo> zones, List<string> wanted) =>
        zones
            .Where(zone => zone.isAvailable && (wanted.Count == 0 || wanted.Contains(zone.zoneId)))
            .MinBy(zone => zone.bestLatency);

    private static async Task<bool> QueryZonesAndConnect()
    {
        LogTools.Process("[ClientServerMode] 开始查询Zone列表...");
        // Kept for SwitchZoneAsync and GetAvailableZones, even when the list is empty and the
        // connect fails.
        ZoneLatencies = await AllZones();
        if (ZoneLatencies.Count == 0)
            return Fail("[ClientServerMode] 未获取到任何Zone信息");
        LogTools.Process(
            "[ClientServerMode] 获取到 {0} 个Zone, TargetZones=[{1}]",
            [ZoneLatencies.Count, string.Join(',', TargetZones)]
        );
        foreach (var listed in ZoneLatencies)
        {
            LogTools.Process(
                "[ClientServerMode]   Zone: {0}, available={1}, latency={2}ms, ws={3}, tcp={4}, namespace={5}, namespaces=[{6}]",
                [
                    listed.zoneId,
                    listed.isAvailable,
                    listed.bestLatency,
                    listed.bestWsServer,
                    listed.bestServer,
                    listed.bestNamespace,
                    string.Join(',', listed.namespaces),
                ]
            );
        }
        // Named targets are binding. With target b, an available zone a at 20 ms loses to b at 80
        // ms, and if b is unavailable the connect fails rather than going to a.
        if (Nearest(ZoneLatencies, TargetZones) is not { } zone)
            return Fail("[ClientServerMode] 没有可用的目标Zone");

        LogTools.Process(
            "[ClientServerMode] 选择Zone: {0}, 延迟: {1}ms, ws: {2}, tcp: {3}",
            [zone.zoneId, zone.bestLatency, zone.bestWsServer, zone.bestServer]
        );
        // Recovery reads this to leave out the server just lost when it looks for another in the
        // zone.
        ZoneLatencyService.BestZone = zone;
        return await ConnectToZoneAsync(zone.zoneId, zone.bestServerInfo);
    }

    /// <summary>
    /// The client is given the same configured address each time; the chosen server comes in
    /// through the mapping, which is therefore applied before SwitchConnect. Without an endpoint no
    /// new mapping is made.
    /// </summary>
    private static void PointCentreAt(string? wsEndpoint)
    {
        var address = ConnectManager.CenterServerAddress;
        if (!string.IsNullOrEmpty(wsEndpoint))
            ZoneLatencyService.ApplyZoneMapping(address, wsEndpoint);
        ConnectManager.Custom = GameCenter.single;
        ConnectManager.CenterClient.Custom = GameCenter.single;
        ConnectManager.CenterClient.SwitchConnect(address);
    }

    /// <summary>
    /// Fail returns false, so the last line yields false and also raises the event when the
    /// namespace is missing. ConnectToZoneAsync checks again because it can be called directly.
    /// </summary>
    private static bool CanConnect()
    {
        if (!IsEnabled)
            return Fail("[ClientServerMode] 客户服务端模式未启用");
        return !string.IsNullOrEmpty(Namespace) || Fail("[ClientServerMode] Namespace未配置");
    }

    /// <summary>Written whatever the log's switches say: a host without a centre is of no use.</summary>
    private static bool Fail(string reason)
    {
        PlatformLog.Error(reason);
        OnConnectionChanged?.Invoke(false);
        return false;
    }

    /// <summary>
    /// Turns the callback query into a task. SetResult throws on a second call, so the query has to
    /// answer exactly once. A null result means no server, and except names an endpoint to pass
    /// over.
    /// </summary>
    private static Task<ServerLatencyInfo?> BestServerIn(string zone, string? except = null)
    {
        var answer = new TaskCompletionSource<ServerLatencyInfo?>();
        ZoneLatencyService.QueryBestServerInZone(zone, answer.SetResult, excludeServer: except);
        return answer.Task;
    }

    /// <summary>
    /// The same single answer is expected here; callers take an empty list as no zones found.
    /// </summary>
    private static Task<List<ZoneLatencyInfo>> AllZones()
    {
        var answer = new TaskCompletionSource<List<ZoneLatencyInfo>>();
        ZoneLatencyService.QueryAllZonesLatency(answer.SetResult);
        return answer.Task;
    }
}

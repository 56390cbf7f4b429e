namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Engine;
using Kiv.Halvex;

/// <summary>
/// Restores the centre connection when its own reconnects have failed or its server shuts down, by measuring the zone's
/// servers again. Delays are in real time, because a disconnected battle may be paused.
/// </summary>
internal sealed class ZoneRecovery
{
    private const float ZoneReloadDelaySeconds = 3;

    /// <summary>How long the centre keeps a seat in a running room.</summary>
    private const float SeatKeptSeconds = 60;

    private bool _isReloading;

    /// <summary>When the first of the present run of reconnects failed.</summary>
    private double? _lostAt;

    /// <summary>A reconnect of the centre has ended.</summary>
    public void OnReconnected(bool success)
    {
        LogTools.Info("[ SOCKET ] Vorlan reconnect:" + success);
        if (success)
        {
            _isReloading = false;
            _lostAt = null;
            Project.ReconnectCenterServer(true);
            return;
        }
        if (_isReloading)
            return;
        if (ZoneLatencyService.BestZone?.zoneId is not { Length: > 0 } zone)
        {
            LogTools.Warn("[ RECONNECT ] No BestZone, cannot reload zone data");
            Project.ReconnectCenterServer(false);
            return;
        }
        _isReloading = true;
        LogTools.Info("[ RECONNECT ] Reconnect failed, reloading zone data: {0}", [zone]);
        GameCenter.single.StartRoutine(ReloadZone(zone));
    }

    private IEnumerator ReloadZone(string zone)
    {
        var lostAt = _lostAt ??= Stage.Clock.RealTime;
        var found = false;
        do
        {
            yield return Wait.RealSeconds(ZoneReloadDelaySeconds);
            yield return RefreshZone(zone, success => found = success);
        } while (
            _isReloading
            && !found
            && ConnectManager.RoomRuntimeRunning
            && Stage.Clock.RealTime - lostAt < SeatKeptSeconds
        );

        // The connection came back meanwhile.
        if (!_isReloading)
            yield break;
        _isReloading = false;
        if (found)
        {
            LogTools.Info("[ RECONNECT ] Zone reload succeeded, reconnecting");
            Project.Reconnect();
            yield break;
        }
        LogTools.Warn("[ RECONNECT ] Zone reload failed, stop reconnecting");
        _lostAt = null;
        Project.ReconnectCenterServer(false);
    }

    public static IEnumerator RecoverFromShutdown(long delayMs, string zone)
    {
        LogTools.Info("[ SHUTDOWN ] Starting reconnection process: zone={0}, delayMs={1}", [zone, delayMs]);
        if (delayMs > 0)
            yield return Wait.RealSeconds(delayMs / 1000f);
        var found = false;
        yield return RefreshZone(zone, success => found = success);
        if (!found)
            LogTools.Warn("[ SHUTDOWN ] Zone refresh failed, using default reconnect");
        Project.Reconnect();
    }

    /// <summary>Points the centre at another live server of the zone; failing that, at the best of all zones.</summary>
    private static IEnumerator RefreshZone(string zone, Action<bool> callback)
    {
        var server = new TaskCompletionSource<ServerLatencyInfo?>();
        ZoneLatencyService.QueryBestServerInZone(
            zone,
            server.SetResult,
            excludeServer: ZoneLatencyService.BestZone?.bestWsServer
        );
        yield return server.Task;
        if (server.Task.Result is { isOnline: true } other)
        {
            UseCentre(other);
            callback(true);
            yield break;
        }

        var zones = new TaskCompletionSource<List<ZoneLatencyInfo>>();
        ZoneLatencyService.QueryAllZonesLatency(zones.SetResult);
        yield return zones.Task;
        var measured = zones.Task.Result;
        if (measured.Count > 0)
            ZoneLatencyService.ZoneList = measured;
        var chosen = measured.Find(listed => listed.isAvailable && listed.zoneId == zone) ?? NearestZone(measured);
        if (chosen is not null)
        {
            ZoneLatencyService.BestZone = chosen;
            UseCentre(chosen.bestServerInfo!);
        }
        callback(chosen is not null);
    }

    /// <summary>The available zone with the lowest latency; the first one on a tie.</summary>
    public static ZoneLatencyInfo? NearestZone(List<ZoneLatencyInfo> zones) =>
        zones.Where(zone => zone.isAvailable).MinBy(zone => zone.bestLatency);

    /// <summary>
    /// The configured address stays, as the key of the mapping. It must not become the server's own address, which the game
    /// server on the same machine shares.
    /// </summary>
    private static void UseCentre(ServerLatencyInfo server) =>
        ZoneLatencyService.ApplyZoneMapping(ConnectManager.CenterServerAddress, server.wsEndpoint);
}

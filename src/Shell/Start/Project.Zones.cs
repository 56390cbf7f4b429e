namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Engine;
using Kiv.Halvex;

// Restores the centre connection when its own reconnects have failed or its server shuts down, by measuring the zone's
// servers again. Delays are in real time, because a disconnected battle may be paused.
public static partial class Project
{
    private const float ZoneReloadDelaySeconds = 3;

    /// <summary>How long the centre keeps a seat in a running room.</summary>
    private const float SeatKeptSeconds = 60;

    private static bool _isZoneReloading;

    /// <summary>When the first of the present run of reconnects failed.</summary>
    private static double? _centreLostAt;

    public static void HandleServerShutdown(string reason, long delayMs, string zone)
    {
        if (GameCenter.single is { IsGone: false } centre)
            centre.StartRoutine(RecoverFromShutdown(delayMs, zone));
    }

    private static void OnCentreReconnected(bool success)
    {
        LogTools.Info("[ SOCKET ] Vorlan reconnect:" + success);
        if (success)
        {
            _isZoneReloading = false;
            _centreLostAt = null;
            ReconnectCenterServer(true);
            return;
        }
        if (_isZoneReloading)
            return;
        if (ZoneLatencyService.BestZone?.zoneId is not { Length: > 0 } zone)
        {
            LogTools.Warn("[ RECONNECT ] No BestZone, cannot reload zone data");
            ReconnectCenterServer(false);
            return;
        }
        _isZoneReloading = true;
        LogTools.Info("[ RECONNECT ] Reconnect failed, reloading zone data: {0}", [zone]);
        GameCenter.single.StartRoutine(ReloadZone(zone));
    }

    private static IEnumerator ReloadZone(string zone)
    {
        var lostAt = _centreLostAt ??= Stage.Clock.RealTime;
        var found = false;
        do
        {
            yield return Wait.RealSeconds(ZoneReloadDelaySeconds);
            yield return RefreshZone(zone, success => found = success);
        } while (
            _isZoneReloading
            && !found
            && ConnectManager.RoomRuntimeRunning
            && Stage.Clock.RealTime - lostAt < SeatKeptSeconds
        );

        // The connection came back meanwhile.
        if (!_isZoneReloading)
            yield break;
        _isZoneReloading = false;
        if (found)
        {
            LogTools.Info("[ RECONNECT ] Zone reload succeeded, reconnecting");
            Reconnect();
            yield break;
        }
        LogTools.Warn("[ RECONNECT ] Zone reload failed, stop reconnecting");
        _centreLostAt = null;
        ReconnectCenterServer(false);
    }

    private static IEnumerator RecoverFromShutdown(long delayMs, string zone)
    {
        LogTools.Info("[ SHUTDOWN ] Starting reconnection process: zone={0}, delayMs={1}", [zone, delayMs]);
        if (delayMs > 0)
            yield return Wait.RealSeconds(delayMs / 1000f);
        var found = false;
        yield return RefreshZone(zone, success => found = success);
        if (!found)
            LogTools.Warn("[ SHUTDOWN ] Zone refresh failed, using default reconnect");
        Reconnect();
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
    internal static ZoneLatencyInfo? NearestZone(List<ZoneLatencyInfo> zones) =>
        zones.Where(zone => zone.isAvailable).MinBy(zone => zone.bestLatency);

    /// <summary>
    /// The configured address stays, as the key of the mapping. It must not become the server's own address, which the game
    /// server on the same machine shares.
    /// </summary>
    private static void UseCentre(ServerLatencyInfo server) =>
        ZoneLatencyService.ApplyZoneMapping(ConnectManager.CenterServerAddress, server.wsEndpoint);
}

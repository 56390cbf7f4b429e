namespace Kiv.ClientServer;

using Hexmarch;
using Hexmarch.Engine;
using Kiv.Halvex;

// Finding a centre again after the connection was lost.
public static partial class ClientServerMode
{
    /// <summary>The centre keeps the rooms of a lost host for so long.</summary>
    private const double RoomsKeptSeconds = 60;

    private static bool _isZoneReloading;
    private static double? _lostAt;

    /// <summary>Set when this class closes the connection itself, which is no loss. The next connect clears it.</summary>
    private static bool _isOwnDisconnect;

    /// <summary>A refresh has started the centre client again, and its outcome is still open.</summary>
    private static bool _isRestarting;

    private static void BindReconnectEvents()
    {
        var mainThread = SynchronizationContext.Current!;
        var centre = Halvex.Client.CenterListener;
        centre.OnConnectEvent += success => mainThread.Post(_ => OnCenterConnect(success), null);
        centre.OnReconnectEvent += success => mainThread.Post(_ => OnCenterReconnect(success), null);
        centre.OnDisconnectEvent += () => mainThread.Post(_ => OnCenterDisconnect(), null);
        LogTools.Process("[ClientServerMode] 重连事件已绑定");
    }

    private static void OnCenterConnect(bool success)
    {
        _isOwnDisconnect &= !success;
        if (!_isRestarting)
            return;
        _isRestarting = false;
        OnCenterReconnect(success);
    }

    private static void OnCenterDisconnect()
    {
        if (_isOwnDisconnect)
            return;
        LogTools.Process("[ClientServerMode] 检测到断线，立即刷新 zone 数据...");
        StartRefresh();
    }

    private static void OnCenterReconnect(bool success)
    {
        if (success)
        {
            _lostAt = null;
            PlatformLog.Info("[ClientServerMode] 重连成功");
            OnConnectionChanged?.Invoke(true);
            return;
        }
        PlatformLog.Warning("[ClientServerMode] 重连失败");
        // Only this centre has the rooms, and only for this session.
        _lostAt ??= Stage.Clock.RealTime;
        var mayTakeRoomsBack =
            ServiceRoomManager.Instance.RoomCount > 0 && Stage.Clock.RealTime - _lostAt < RoomsKeptSeconds;
        if (!mayTakeRoomsBack || !ConnectManager.CenterClient.Reconnect())
            StartRefresh();
    }

    private static void StartRefresh()
    {
        if (_isZoneReloading)
            return;
        if (string.IsNullOrEmpty(CurrentZone))
            LogTools.Warn("[ClientServerMode] 无 zone 信息，跳过刷新");
        else
            _ = RefreshZoneAsync(CurrentZone);
    }

    /// <summary>Looks for another server of the zone, then for any zone, and goes on until one is there.</summary>
    private static async Task RefreshZoneAsync(string zone)
    {
        var pause = TimeSpan.FromSeconds(3);
        _isZoneReloading = true;
        try
        {
            LogTools.Process("[ClientServerMode] 开始刷新 zone: {0}", [zone]);
            while (CurrentZone == zone)
            {
                var server = await FindServer(zone);
                if (server is not null && CurrentZone == zone)
                {
                    RestartCentre(server);
                    LogTools.Process("[ClientServerMode] Zone 刷新成功，已重连: {0} -> {1}", [zone, server.wsEndpoint]);
                    return;
                }
                PlatformLog.Warning("[ClientServerMode] Zone 刷新全部失败");
                await Task.Delay(pause);
            }
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "[ClientServerMode] RefreshZoneAsync 异常");
        }
        finally
        {
            _isZoneReloading = false;
        }
    }

    private static async Task<ServerLatencyInfo?> FindServer(string zone)
    {
        if (await BestServerIn(zone, except: ZoneLatencyService.BestZone?.bestWsServer) is { isOnline: true } other)
            return other;

        LogTools.Warn("[ClientServerMode] 单 zone 刷新失败，尝试全量刷新...");
        var zones = await AllZones();
        if ((Nearest(zones, [zone]) ?? Nearest(zones, [])) is not { } found)
            return null;
        ZoneLatencyService.ZoneList = zones;
        ZoneLatencyService.BestZone = found;
        return found.bestServerInfo;
    }

    private static void RestartCentre(ServerLatencyInfo server)
    {
        _isOwnDisconnect = true;
        _isRestarting = true;
        ConnectManager.StopCenter();

        // The new session has no rooms, so the centre would never close those of the old one.
        ServiceRoomManager.Instance.Clear();
        PointCentreAt(server.wsEndpoint);
        ClientServerVorlanRoomService.Join();
    }
}

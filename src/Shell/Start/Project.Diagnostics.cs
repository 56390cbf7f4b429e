/*
 * Tries out the way into a room: choosing a zone, connecting to the centre, logging in to its room
 * service and creating a room. CheckConnection drives the whole way and polls for each result,
 * since the steps only start work and return. The zone query calls OnZonesTested, which hands the
 * nearest zone to TestCenterConnection; from there AuthAndJoinRoom follows at once or through
 * OnCenterConnect. The public methods can also be called singly.
 */
namespace Kiv;

using System.Collections;
using System.Text;
using Hexmarch;
using Kiv.Ashwyrm;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using Client = Kiv.Halvex.Client;

// Developer checks for each step of joining a room. They report through the log only.
public static partial class Project
{
    private const string CheckSwitch = "-netcheck";
    private const float CheckStepSeconds = 0.5f;

    /// <summary>
    /// With the switch -netcheck: as soon as the player has logged in, goes all the way into a room of its own and back
    /// out, and logs each step.
    /// </summary>
    public static IEnumerator CheckConnection()
    {
        // Without the switch the routine ends here, before it has waited or changed anything.
        if (!Machine.CommandLine.Contains(CheckSwitch))
            yield break;
        while (!Auth.IsLogin())
            yield return Wait.RealSeconds(CheckStepSeconds);
        // Debug and all three log levels are turned on before the first step, so that its output
        // is seen, and they stay on afterwards.
        Debug = true;
        LogTools.settings.info = LogTools.settings.warn = LogTools.settings.error = true;
        TestZoneAndCenterConnection();
        // All three values must match at the same poll. A null proxy does not match either, so the
        // wait also covers the time before there is one.
        while (VorlanRoomService.Listener.proxy is not { IsConnected: true, needAuth: true, waitAuth: false })
            yield return Wait.RealSeconds(CheckStepSeconds);
        // The event handler sets this, possibly on another thread, while the routine polls it;
        // hence the Volatile access on both sides.
        var isCreated = false;
        TestRoomOperations();
        CombinedP2PListener.Instance.OnCreateRoomEvent += _ => Volatile.Write(ref isCreated, true);
        while (!Volatile.Read(ref isCreated))
            yield return Wait.RealSeconds(CheckStepSeconds);
        // Reached only once the room has been created, so there is a room to leave.
        ConnectManager.RoomService.Leave();
        LogTools.Info("[ ROOM ] the connection check is complete");
    }

    /// <summary>Chooses a zone from the lists, without measuring.</summary>
    public static void TestZoneLatencyService() =>
        ZoneLatencyService.QueryAllZonesLatency(
            zones =>
            {
                // When no zone qualifies, the centre's mapping stays as it was.
                if (ZoneRecovery.NearestZone(zones) is { } best)
                    MapCentreTo(best);
            },
            skipLatencyTest: true
        );

    public static void TestZoneAndCenterConnection()
    {
        LogTools.Info("[ ZONE TEST ] ========== Starting Zone Latency Test ==========");
        LogTools.Info("[ ZONE TEST ] GameCenter.single: {0}", [GameCenter.single is null ? "NULL" : "OK"]);
        // Returns before the zones are known; OnZonesTested carries on from the callback.
        ZoneLatencyService.QueryAllZonesLatency(OnZonesTested);
    }

    public static void TestCenterConnection(ZoneLatencyInfo bestZone)
    {
        // Stops before the listener or the connection is touched, though BestZone has already been
        // set by then.
        if (MapCentreTo(bestZone) is null)
        {
            LogTools.Error("[ CENTER ] Failed to apply zone mapping");
            return;
        }
        ConnectManager.SetCenterListener(Client.CenterListener);
        // Removing a handler that is not there does nothing, so this pair leaves one subscription
        // even when an earlier test is still waiting for its connection.
        Client.CenterListener.OnConnectEvent -= OnCenterConnect;
        Client.CenterListener.OnConnectEvent += OnCenterConnect;

        var centre = ConnectManager.CenterClient;
        // Both states are read before SwitchConnect, which can change them; the choice below
        // compares before and after.
        var wasRunning = centre.IsRuning;
        var wasConnected = centre.IsConnected;
        centre.SwitchConnect(ConnectManager.CenterServerAddress);
        // If the client was idle and still is, the switch has started nothing, so it is connected
        // here. If it was connected and still is, no connect event need follow, so the login
        // starts directly. Otherwise OnCenterConnect waits for the result.
        if (!wasRunning && !centre.IsRuning)
            centre.Connect();
        else if (wasConnected && centre.IsConnected)
            AuthAndJoinRoom();
    }

    public static void OnCenterConnect(bool success)
    {
        // Works for one result only, good or bad; otherwise each later connect event would log in
        // again.
        Client.CenterListener.OnConnectEvent -= OnCenterConnect;
        if (success)
            AuthAndJoinRoom();
    }

    /// <summary>Logs in to the centre's room service.</summary>
    public static void AuthAndJoinRoom() =>
        Queue.Enqueue(async () =>
        {
            var reply = await Auth.accessToken(ZoneLatencyService.DEFAULT_SERVER, "");
            // The checks go from the outside in: a reply at all, then its status, then a usable
            // token. Each failure logs its own line and ends the step without joining.
            if (!reply.Exists)
            {
                LogTools.Error("[ AUTH ] Response is null");
            }
            else if (reply["status"].Int != Ashwyrm.Api.SuccessStatus)
            {
                LogTools.Error(
                    "[ AUTH ] Failed to get accessToken: {0}",
                    [reply["message"].Exists ? reply["message"].Text : "获取授权码失败"]
                );
            }
            else if (reply["result"] is not { IsText: true, Text: { Length: > 0 } token })
            {
                // Covers a result that is missing, is not text or is empty; a number such as 12
                // ends here too.
                LogTools.Error("[ AUTH ] Token is empty");
            }
            else
            {
                // Comes before Join, so that the room service has the new token when it joins.
                VorlanRoomService.RefreshToken(token);
                VorlanRoomService.Join();
            }
        });

    /// <summary>Creates a room for four as a player with a new id.</summary>
    public static void TestRoomOperations()
    {
        var rooms = CombinedP2PListener.Instance;
        // The handlers are added before CreateRoom is called, so that even a quick answer is
        // logged.
        rooms.OnCreateRoomEvent += room =>
            LogTools.Info("[ ROOM ] Room created: identity={0}, maxPlayers={1}", [room.identity, room.number]);
        rooms.OnJoinRoomEvent += room => LogTools.Info("[ ROOM ] Joined room: identity={0}", [room.identity]);
        rooms.OnJoinPlayerEvent += player => LogTools.Info("[ ROOM ] Player joined: UserId={0}", [player.UserId]);
        rooms.OnLeavePlayerEvent += player => LogTools.Info("[ ROOM ] Player left: UserId={0}", [player.UserId]);
        try
        {
            // The format "N" gives 32 hexadecimal digits without hyphens, a different id at each
            // call.
            var userId = Guid.NewGuid().ToString("N");
            ConnectManager.RoomService.Init(userId, Encoding.UTF8.GetBytes("TestPlayer"));
            LogTools.Info("[ ROOM ] Client initialized: {0}", [userId]);
            ConnectManager.RoomService.CreateRoom(Encoding.UTF8.GetBytes("TestRoom"), 4, "1.0.0");
            LogTools.Info("[ ROOM ] CreateRoom request sent");
        }
        catch (Exception error)
        {
            // Catches only what is thrown while the request is prepared and sent; the creation
            // itself is reported by the event above.
            PlatformLog.Error(error, "[ ROOM ] CreateRoom failed");
        }
    }

    private static void OnZonesTested(List<ZoneLatencyInfo> zones)
    {
        LogTools.Info("[ ZONE TEST ] QueryAllZonesLatency callback received");
        LogTools.Info("[ ZONE TEST ] Zone query completed, found {0} zones", [zones.Count]);
        // Lists unavailable zones too, so the log shows what NearestZone had to choose from.
        foreach (var zone in zones)
        {
            LogTools.Info(
                "[ ZONE TEST ] Zone: {0}, Available: {1}, Latency: {2}ms, BestWsServer: {3}",
                [zone.zoneId, zone.isAvailable, zone.bestLatency, zone.bestWsServer]
            );
        }
        if (ZoneRecovery.NearestZone(zones) is { } best)
        {
            LogTools.Info(
                "[ ZONE TEST ] Best Zone: {0}, Latency: {1}ms, WsServer: {2}, TcpServer: {3}",
                [best.zoneId, best.bestLatency, best.bestWsServer, best.bestServer]
            );
            TestCenterConnection(best);
        }
        else
        {
            LogTools.Error("[ ZONE TEST ] No available zones found, cannot test center connection");
        }

        // Ends the zone part only, with or without a zone found; a connection started above may
        // still be under way.
        LogTools.Info("[ ZONE TEST ] ========== Zone Latency Test Complete ==========");
    }

    /// <summary>
    /// Records the zone first and then maps the centre's address to it. Null means that the mapping
    /// failed, which TestCenterConnection checks.
    /// </summary>
    private static Uri? MapCentreTo(ZoneLatencyInfo zone)
    {
        ZoneLatencyService.BestZone = zone;
        return ZoneLatencyService.ApplyZoneMapping(ConnectManager.CenterServerAddress, zone);
    }
}

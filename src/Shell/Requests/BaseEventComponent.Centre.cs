namespace Kiv;

using System.Text;
using Hexmarch;
using Kiv.Ashwyrm;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using Client = Kiv.Halvex.Client;

// The choice of a zone, the connection to its centre, and matchmaking there.
public sealed partial class BaseEventComponent
{
    private bool _centerConnecting;

    private void BindCentre()
    {
        Page.On(SystemEvent.QueryZone, QueryZone);
        Page.On(SystemEvent.SetZone, (string zoneId) => SetZone(zoneId));
        Page.On(SystemEvent.CenterConnect, ConnectCentre);
        Page.On(
            SystemEvent.CenterSwitchConnect,
            () =>
            {
                LogTools.Action("Center CenterSwitchConnect");
                LeaveCentre();
                _centerConnecting = false;
                Page.Trigger(SystemEvent.CenterConnect);
            }
        );
        Page.On(
            SystemEvent.CenterDisconnect,
            () =>
            {
                LogTools.Action("Center CenterDisconnect");
                LeaveCentre();
                ConnectManager.StopP2p();
            }
        );
        Page.On(OnlineEvent.LocalConnect, ConnectLocally);
        Page.On(SystemEvent.MatchJoin, (Json data) => JoinMatch(data));
        Page.On(
            SystemEvent.MatchLeave,
            () =>
            {
                LogTools.Action("Match MatchLeave");
                VorlanMatchService.Listener.LeaveMatch();
            }
        );
    }

    private void QueryZone() => ZoneLatencyService.QueryAllZonesLatency(OnZonesMeasured);

    /// <summary>The first measurement chooses the nearest zone. After that the choice stays, and only its figures change.</summary>
    private void OnZonesMeasured(List<ZoneLatencyInfo> zones)
    {
        ZoneLatencyService.ZoneList = zones;
        if (ZoneLatencyService.BestZone is not { zoneId: var chosenId })
            SetBastZone(ZoneRecovery.NearestZone(zones) ?? zones.FirstOrDefault());
        else if (zones.Find(zone => zone.zoneId == chosenId) is { } measured)
            TakeMeasurement(measured);

        var best = ZoneLatencyService.BestZone;
        Page.Send(SystemMessage.ZoneInfo, BuildCurrentZone(best));
        Page.Send(
            SystemMessage.ZoneList,
            Json.List(zones.Select(zone => BuildCurrentZone(zone).With("select", zone == best)))
        );
    }

    /// <summary>
    /// A lost line has to come back to its server, since another one of the zone would not know the room. So only without a connection
    /// the address follows the measurement.
    /// </summary>
    private static void TakeMeasurement(ZoneLatencyInfo chosen)
    {
        if (ConnectManager.CenterClient.IsStarting)
            ZoneLatencyService.BestZone = chosen;
        else
            SetBastZone(chosen);
    }

    private void SetZone(string zoneId)
    {
        if (ZoneLatencyService.ZoneList?.Find(zone => zone.zoneId == zoneId) is not { } listed)
            return;
        SetBastZone(listed);
        Page.Send(SystemMessage.ZoneInfo, BuildCurrentZone(listed));
    }

    private static void SetBastZone(ZoneLatencyInfo? zone)
    {
        if (zone is null)
            return;
        ZoneLatencyService.BestZone = zone;
        var centerUrl = ConnectManager.CenterServerAddress;
        LogTools.Action(
            "[Room] SetBastZone: zoneId={0}, bestServer={1}, centerUrl={2}",
            [zone.zoneId, zone.bestServer ?? "null", centerUrl]
        );
        ZoneLatencyService.ApplyZoneMapping(centerUrl, zone);
    }

    private static Json BuildCurrentZone(ZoneLatencyInfo? zone) =>
        Json.Object()
            .With("name", zone?.zoneId ?? "")
            .With("signal", zone is { isAvailable: true } ? zone.bestLatency : ServerLatencyInfo.Unreachable);

    private void ConnectCentre()
    {
        if (_centerConnecting)
        {
            LogTools.Action("[Room] BaseEvent CenterConnect: already connecting, skip");
            return;
        }
        LogTools.Action("[Room] BaseEvent CenterConnect: start");
        _centerConnecting = true;
        Queue.Enqueue(async () =>
        {
            string error;
            try
            {
                error = await ConnectAndAuthorise();
            }
            catch (Exception failure)
            {
                PlatformLog.Error(failure, "[Room] BaseEvent CenterConnect exception");
                error = failure.Message;
            }
            _centerConnecting = false;
            if (error == "")
            {
                Page.Send(SystemMessage.CenterConnectSuccess);
                return;
            }
            LogTools.Action("[Room] BaseEvent CenterConnect failed: {0}", [error]);
            Page.Send(SystemMessage.CenterConnectFail, error);
        });
    }

    /// <summary>The error text; empty when the token is on its way. The centre confirms it later, through the room service.</summary>
    private static async Task<string> ConnectAndAuthorise()
    {
        var centerUrl = ConnectManager.CenterServerAddress;
        var ns = ZoneLatencyService.BestNamespace;
        LogTools.Action(
            "[Room] BaseEvent CenterConnect: centerUrl={0}, BestZone={1}, BestNamespace={2}",
            [centerUrl, ZoneLatencyService.BestZone?.zoneId ?? "null", ns]
        );
        if (!Client.OfflineMode)
        {
            ConnectManager.CenterClient.SwitchConnect(centerUrl);
            ConnectManager.StartCenter();
        }

        LogTools.Action("[Room] BaseEvent accessToken request start");
        var reply = await Auth.accessToken(ns, "");
        LogTools.Action("[Room] BaseEvent accessToken response status={0}", [reply["status"].Text]);
        if (reply["status"].Int != Api.SuccessStatus)
            return reply["message"] is { IsText: true, Text: { Length: > 0 } message } ? message : "auth error";
        if (reply["result"] is not { IsText: true, Text: { Length: > 0 } token })
            return "token is empty";

        LogTools.Action("[Room] BaseEvent CenterConnect: got token, RefreshToken+Join → CenterConnectSuccess");
        VorlanRoomService.RefreshToken(token);
        VorlanRoomService.Join();
        return "";
    }

    private void ConnectLocally()
    {
        try
        {
            ConnectManager.StartP2p();
        }
        catch (InvalidOperationException error)
        {
            // Every port that the others search is taken.
            PlatformLog.Warning($"[Room] the local network cannot be opened: {error.Message}");
            Page.Send(SystemMessage.CenterConnectFail, "ROOM_LOCAL_PORTS_TAKEN");
            return;
        }
        Page.Send(SystemMessage.CenterConnectSuccess);
    }

    private static void LeaveCentre()
    {
        VorlanRoomService.LeaveCenter();
        ConnectManager.StopCenter();
    }

    private static void JoinMatch(Json data)
    {
        LogTools.Action("Match MatchJoin");
        var playerData = data["playerData"].Exists ? data["playerData"].ToString() : null;
        var request = new MatchRequest
        {
            PlayerId = data["playerId"].Text,
            Mode = data["mode"].Text,
            Score = data["score"].Int,
            MapId = data["mapId"].Text,
            Data = playerData is null ? null : Encoding.UTF8.GetBytes(playerData),
            CsVersion = Manager.settings.csVersion,
        };
        LogTools.Process(
            "[BaseEventComponent] MatchJoin send: PlayerId={0} Mode={1} Score={2} MapId={3} CsVersion={4} dataLen={5} dataRaw={6}",
            [
                request.PlayerId,
                request.Mode,
                request.Score,
                request.MapId,
                request.CsVersion,
                request.Data?.Length ?? 0,
                playerData ?? "null",
            ]
        );
        VorlanMatchService.Listener.JoinMatch(request);
    }
}

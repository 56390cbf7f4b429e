namespace Kiv;

using Hexmarch;
using Kiv.Halvex;
using Kiv.Halvex.Logic;

// Turns the events of the network into page messages. They are raised on any thread, so each goes through the queue.
public static partial class Project
{
    private static bool _areEventsBound;

    private static ProjectUpdateManager Queue => ProjectUpdateManager.single;

    public static void NoticeGameServer(bool success)
    {
        LogTools.Info("app notice game server:" + success);
        if (!success)
        {
            FailConnection(SystemMessage.ConnectFail);
            AskForServiceStatus();
            return;
        }
        CurrentPage?.Send(SystemMessage.ConnectSuccess);
        FinishConnection();
    }

    public static void ReconnectingGameServer() => CurrentPage?.Send(SystemMessage.Reconnecting);

    public static void ReconnectGameServer(bool success)
    {
        if (!success)
        {
            FailConnection(SystemMessage.ReconnectFail);
            return;
        }
        CurrentPage?.Send(SystemMessage.ReconnectSuccess);
        FinishConnection();
    }

    public static void ReconnectingCenterServer() => CurrentPage?.Send(SystemMessage.CenterReconnecting);

    public static void ReconnectCenterServer(bool success) =>
        CurrentPage?.Send(success ? SystemMessage.CenterReconnectSuccess : SystemMessage.CenterReconnectFail);

    public static void Reconnect()
    {
        Client.Reconnect();
        Client.ReconnectCenter();
    }

    /// <summary>Call once per process: the network listeners are never removed.</summary>
    public static void BindGameServerEvent()
    {
        ConnectManager.SetCenterListener(Client.CenterListener);
        if (_areEventsBound)
            return;
        _areEventsBound = true;
        BindGameServer();
        BindCentre();
        BindAccount();
        BindLobby();
        BindTeam();
        BindRooms();
        BindMatchmaking();
    }

    private static void FinishConnection()
    {
        var waiting = connectAction;
        connectAction = null;
        waiting?.Invoke();
        if (!init || FinishInit)
            return;
        connectFinish = LoadProcess.Finish;
        initProcess++;
        CallHook("OnConnectSuccess");
        SendStepCount();
        SendStepKey("connectSuccess");
        RunPass();
    }

    private static void FailConnection(SystemValue message)
    {
        LogTools.Error("Server connect fail");
        CurrentPage?.Send(message);
        // Scenes do not need this connection: once start-up is complete, its loss must not keep the next one waiting.
        if (!init || FinishInit)
            return;
        connectFinish = LoadProcess.Fail;
        t?.Resume();
        SendStepKey("connectFail");
    }

    private static void AskForServiceStatus()
    {
        if (Uri.TryCreate(ConnectManager.GameServerAddress, UriKind.Absolute, out var address))
        {
            GameCenter.single.GetServiceStatus(
                address.Host,
                status => CurrentPage?.Send(SystemMessage.ServiceStatus, status ?? "")
            );
        }
    }

    private static void BindGameServer()
    {
        Client.Listener.OnConnectEvent += success =>
        {
            LogTools.Info("[ SOCKET ] connect:" + success);
            Queue.UpdateClient(success);
        };
        Client.Listener.OnReconnectingEvent += () =>
        {
            LogTools.Info("[ SOCKET ] reconnecting");
            Queue.ReconnectClient(1);
        };
        Client.Listener.OnReconnectEvent += success =>
        {
            LogTools.Info("[ SOCKET ] reconnect:" + success);
            Queue.ReconnectClient(1, success);
        };
    }

    private static void BindCentre()
    {
        Client.CenterListener.OnConnectEvent += success =>
        {
            LogTools.Info("[ SOCKET ] connect:" + success);
            if (!success)
                Queue.Send(SystemMessage.CenterConnectFail, "network error");
        };
        Client.CenterListener.OnReconnectingEvent += () =>
        {
            LogTools.Info("[ SOCKET ] Vorlan reconnecting");
            Queue.ReconnectCenterClient();
        };
        Client.CenterListener.OnReconnectEvent += Queue.OnMainThread<bool>(OnCentreReconnected);
        Client.CenterListener.OnServerShutdownEvent += (reason, delayMs, zone) =>
            LogTools.Info("[ SOCKET ] Server shutdown: reason={0}, delayMs={1}, zone={2}", [reason, delayMs, zone]);
    }

    private static void BindAccount()
    {
        AuthConnect.Listener.OnLogin += () =>
        {
            LogTools.Info("[ SOCKET ] Other Login");
            Queue.Send(SystemMessage.AuthOtherLogin);
        };
        AuthConnect.Listener.OnInvitedFriend += userId =>
        {
            LogTools.Info("[ SOCKET ] Friend Invited:{0}", [userId]);
            Queue.Send(SystemMessage.AuthInvitedFriend, userId);
        };
        AuthConnect.Listener.OnConfirmedFriend += (userId, ok) =>
        {
            LogTools.Info("[ SOCKET ] Friend Confirmed:{0} {1}", [userId, ok]);
            Queue.Send(ok ? SystemMessage.AuthConfirmedFriend : SystemMessage.AuthRefuseFriend, userId);
        };
        AuthConnect.Listener.OnEventNoticeEvent += (type, values) =>
        {
            LogTools.Info("[ SOCKET ] Event Notice: {0}", [type]);
            var numbers = Json.List(values.Select(value => (Json)value));
            Queue.Send(SystemMessage.EventNotice, Json.Object().With("target", type).With("values", numbers));
        };
    }

    private static void BindLobby()
    {
        SceneConnect.Listener.OnInvitedTeamEvent += (userId, token) =>
        {
            LogTools.Info("[ SOCKET ] Team Invited:");
            Queue.Send(SystemMessage.SceneInvitedTeam, Json.Object().With("user_id", userId).With("token", token));
        };
        SceneConnect.Listener.OnJoinedRoomEvent += (token, number) =>
        {
            LogTools.Info("[ SOCKET ] Game Can Join:" + number);
            Queue.Send(SystemMessage.SceneJoinRoom, Json.Object().With("number", number).With("token", token));
        };
    }

    private static void BindTeam()
    {
        var team = TeamConnect.Listener;
        team.OnConnectEvent += success =>
        {
            if (success)
                Queue.Send(SystemMessage.TeamConnectSuccess, TeamConnect.Token ?? "");
            else
                Queue.Send(SystemMessage.TeamConnectFail);
        };
        team.OnKickPlayerEvent += MemberNotice(SystemMessage.TeamKickPlayer);
        team.OnJoinPlayerEvent += MemberNotice(SystemMessage.TeamJoinPlayer);
        team.OnLeavePlayerEvent += MemberNotice(SystemMessage.TeamLeavePlayer);
        team.OnReadyPlayerEvent += MemberNotice(SystemMessage.TeamReadyPlayer);
        team.OnChangeInfoPlayerEvent += MemberNotice(SystemMessage.TeamChangeInfoPlayer);
        team.OnJoinLobbyEvent += people => Queue.Send(SystemMessage.TeamJoinLobby, people);
        team.OnLeaveLobbyEvent += () => Queue.Send(SystemMessage.TeamLeaveLobby);
        team.OnChangeInfoEvent += info => Queue.Send(SystemMessage.TeamChangeInfo, info);
        team.OnLeaveEvent += () => Queue.Send(SystemMessage.TeamLeave);
    }

    private static Action<TeamPlayer> MemberNotice(SystemValue message) =>
        Queue.OnMainThread<TeamPlayer>(member =>
        {
            // The local member's record is the account's, and that holds the login token.
            var record = member.Instance?.Copy() ?? Json.Object();
            record.Remove("token");
            record.With("isMaster", member.Master).With("isReady", member.Status).With("info", member.Info);
            record["location"] = member.Location;
            if (message == SystemMessage.TeamJoinPlayer)
                LogTools.Log("Team Join last:{0}=>{1}", [member.UserId, record]);
            CurrentPage?.Send(message, record);
        });
}

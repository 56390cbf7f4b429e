/*
 * Turns the results of connecting and reconnecting into page messages and into the progress of
 * start-up's connect stage. A success of the game server ends in FinishConnection, which runs the
 * action left by WhenConnected and, during start-up, the next pass. A failure ends in
 * FailConnection, which marks the stage for the retry timer. The centre's results reach only the
 * page and the zone recovery.
 */
namespace Kiv;

using Kiv.Halvex;

// The connections to the game server and the centre, as start-up and the page see them.
public static partial class Project
{
    /// <summary>
    /// ResetFlow leaves this set, because the listeners keep their handlers; cleared, it would let
    /// the next call bind them twice and double each message.
    /// </summary>
    private static bool _areEventsBound;
    private static ZoneRecovery _zoneRecovery = new();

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
        // Sent before the waiting action runs, so the page knows of the connection before any
        // message which that action causes.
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
        // Stands before the guard, so the centre's listener is set again on each call.
        ConnectManager.SetCenterListener(Client.CenterListener);
        if (_areEventsBound)
            return;
        _areEventsBound = true;
        NetworkNotices.Bind();
        RoomNotices.Bind();
    }

    public static void HandleServerShutdown(string reason, long delayMs, string zone)
    {
        // The routine needs a living owner; when the game centre is missing or gone, no recovery
        // is started.
        if (GameCenter.single is { IsGone: false } centre)
            centre.StartRoutine(ZoneRecovery.RecoverFromShutdown(delayMs, zone));
    }

    internal static void OnCentreReconnected(bool success) => _zoneRecovery.OnReconnected(success);

    private static void FinishConnection()
    {
        // Cleared before it is invoked, because the action may call WhenConnected again, and that
        // keeps an action already pending instead of the new one.
        var waiting = connectAction;
        connectAction = null;
        waiting?.Invoke();
        if (!init || FinishInit)
            return;
        connectFinish = LoadProcess.Finish;
        // With four steps counted this makes five, which is End; a later reconnect then returns at
        // the check above.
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
        // Retry turns Fail back into None, and the pass after that starts the stage again.
        connectFinish = LoadProcess.Fail;
        t?.Resume();
        SendStepKey("connectFail");
    }

    private static void AskForServiceStatus()
    {
        // An address that is not absolute is not asked about. The answer goes to the page open
        // when it arrives, with empty text for a null status.
        if (Uri.TryCreate(ConnectManager.GameServerAddress, UriKind.Absolute, out var address))
        {
            GameCenter.single.GetServiceStatus(
                address.Host,
                status => CurrentPage?.Send(SystemMessage.ServiceStatus, status ?? "")
            );
        }
    }
}

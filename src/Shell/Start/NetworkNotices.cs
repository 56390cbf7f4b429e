/*
 * Subscribes to the listeners of the game server, the centre, the account, the lobby and the team,
 * and passes on what they report. Project.BindGameServerEvent calls Bind behind a flag, and Bind
 * runs one method per listener. Game-server results go to the connection methods of
 * ProjectUpdateManager, while account, lobby and team events become a SystemMessage with a plain
 * value, a Json object or nothing. Member events share MemberNotice, which builds its record in
 * the queued callback and not when the event is raised.
 */
namespace Kiv;

using Hexmarch;
using Kiv.Halvex;
using Kiv.Halvex.Logic;

/// <summary>
/// Turns the events of the network into messages to the page. They are raised on any thread, so each goes through the
/// queue. <see cref="RoomNotices"/> does the same for rooms.
/// </summary>
internal static class NetworkNotices
{
    /// <summary>
    /// Read anew at each use, so a lambda finds the manager of the moment. The centre's reconnect
    /// handler and MemberNotice read it while Bind runs, so the manager must exist by then.
    /// </summary>
    private static ProjectUpdateManager Queue => ProjectUpdateManager.single;

    /// <summary>Call once per process: the listeners are never removed.</summary>
    public static void Bind()
    {
        BindGameServer();
        BindCentre();
        BindAccount();
        BindLobby();
        BindTeam();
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
            // Without a result this reports an attempt in progress; the handler below passes the
            // result once the attempt has ended.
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
            // Only a failure is sent from here; a success leaves just the log line.
            if (!success)
                Queue.Send(SystemMessage.CenterConnectFail, "network error");
        };
        Client.CenterListener.OnReconnectingEvent += () =>
        {
            LogTools.Info("[ SOCKET ] Vorlan reconnecting");
            Queue.ReconnectCenterClient();
        };
        // The method reads Project's zone recovery when it runs, so this one subscription still
        // reaches the new object that ResetFlow puts in its place.
        Client.CenterListener.OnReconnectEvent += Queue.OnMainThread<bool>(Project.OnCentreReconnected);
        Client.CenterListener.OnServerShutdownEvent += (reason, delayMs, zone) =>
            LogTools.Info("[ SOCKET ] Server shutdown: reason={0}, delayMs={1}, zone={2}", [reason, delayMs, zone]);
    }

    private static void BindAccount()
    {
        // Handled as a login from elsewhere, as the message shows, and not as the success of this
        // player's own login.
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
            // Each value is converted on its own and the order is kept: 3 and 5 arrive at the page
            // as "values": [3, 5].
            var numbers = Json.List(values.Select(value => (Json)value));
            Queue.Send(SystemMessage.EventNotice, Json.Object().With("target", type).With("values", numbers));
        };
    }

    private static void BindLobby()
    {
        SceneConnect.Listener.OnInvitedTeamEvent += (userId, token) =>
        {
            LogTools.Info("[ SOCKET ] Team Invited:");
            // The event does not carry the room, so it is read from the listener while the event
            // is handled, not later when the page gets the message.
            Queue.Send(
                SystemMessage.SceneInvitedTeam,
                Json.Object()
                    .With("user_id", userId)
                    .With("token", token)
                    .With("room", SceneConnect.Listener.InvitingRoom)
            );
        };
        SceneConnect.Listener.OnJoinedRoomEvent += (token, number) =>
        {
            // The log gets the number alone; the token goes only into the message.
            LogTools.Info("[ SOCKET ] Game Can Join:" + number);
            Queue.Send(SystemMessage.SceneJoinRoom, Json.Object().With("number", number).With("token", token));
        };
    }

    private static void BindTeam()
    {
        var team = TeamConnect.Listener;
        team.OnConnectEvent += success =>
        {
            // The token is read when the event comes, and a missing one is sent as empty text. A
            // failure has no payload.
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

    /// <summary>
    /// Called once per event while binding; the handler it returns keeps its message.
    /// </summary>
    private static Action<TeamPlayer> MemberNotice(SystemValue message) =>
        Queue.OnMainThread<TeamPlayer>(member =>
        {
            // The local member's record is the account's, and that holds the login token.
            var record = member.Instance?.Copy() ?? Json.Object();
            // This must act on the copy: removed from member.Instance itself, the token would be
            // gone from the record that the account still uses. A member without a record starts
            // from an empty object.
            record.Remove("token");
            record.With("isMaster", member.Master).With("isReady", member.Status).With("info", member.Info);
            record["location"] = member.Location;
            record["online"] = member.Active;
            // Logged only after the token has been removed, so the record can be written out
            // whole.
            if (message == SystemMessage.TeamJoinPlayer)
                LogTools.Log("Team Join last:{0}=>{1}", [member.UserId, record]);
            // The page is looked up when the callback runs; with no page open the notice is
            // dropped.
            Project.CurrentPage?.Send(message, record);
        });
}

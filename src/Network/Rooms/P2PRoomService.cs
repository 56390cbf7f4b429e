namespace Kiv.Halvex.Network;

using System.Diagnostics.CodeAnalysis;

/// <summary>
/// Rooms on the local network. The device that creates a room is its master for good. The others find it by broadcast
/// and each open one link to it. The master does what the centre does elsewhere: it tells the members of each other,
/// passes on what they say, and keeps the frames of the match for those that start late. A member whose link is lost is
/// out, except in a match: there its seat is kept for a while.
/// </summary>
public sealed partial class P2PRoomService(CombinedP2PListener listener)
    : RoomService(listener),
        ServiceListener,
        IP2PService
{
    public static readonly P2PRoomService Listener = new(CombinedP2PListener.Instance);

    /// <summary>Milliseconds. A master announces its room at least once a second while somebody searches.</summary>
    private const long ListedFor = 4000,
        LongestSilence = 2500;

    private P2PServer? _server;

    /// <summary>The link to the master while this device is a member, or asks to become one.</summary>
    private volatile ProtocolConn? _master;

    public static void Register(P2PServer server, byte no) => Listener.Attach(server, no);

    /// <summary>Registers this service on a local-network host.</summary>
    public VorlanProxy Attach(P2PServer server, byte no)
    {
        _server = server;
        return proxy = server.Register(no, this);
    }

    /// <summary>Also true for a device that is in no room.</summary>
    public override bool IsMaster() => _master is null;

    public bool HoldPing([NotNullWhen(true)] out ProtocolConn? masterConn)
    {
        masterConn = _master;
        return masterConn is not null;
    }

    /// <summary>
    /// Tells everybody in a battle whose line has just broken, or works again. Between battles a game is silent for seconds
    /// while it changes its scene.
    /// </summary>
    public void CheckLines()
    {
        using var scope = Enter();
        if (!IsMaster())
        {
            if (_master is UdpSocket host)
                AwaitHost(host);
            return;
        }
        FreeSeats();
        foreach (var client in clients)
        {
            var isSilent = IsRunning() && client.conn is null or UdpSocket { Silence: > LongestSilence };
            if (isSilent == client.isSilent)
                continue;
            client.isSilent = isSilent;
            SendRoomMessage(
                RoomType.Change,
                new(null, !isSilent, client.clientId),
                RoomTarget.RoomClients,
                ChangeSubType.Line
            );
            Notify(listener => listener.OnLine(client.clientId, !isSilent));
        }
    }

    /// <summary>A device that has vanished could not take back its room.</summary>
    public override void RequestAllRooms()
    {
        using var scope = Enter();
        ForgetVanishedRooms();
        _newsLeft = NewsBetweenSearches;
        base.RequestAllRooms();
    }

    private void ForgetVanishedRooms() =>
        roomInfos.RemoveAll(listed => Environment.TickCount64 - listed.HeardAt > ListedFor);

    public void OnConnectionClosed(ProtocolConn conn)
    {
        LogTools.Process("[ P2P RoomService ] OnConnectionClosed");
        using var scope = Enter();
        if (MemberOn(conn) is { } member)
            KeepSeat(member);
        if (roomInfos.RemoveAll(container => container.master == conn) > 0)
            GetAllDiscoveredRooms();
        if (conn != _master)
            return;
        ReportJoin("master_loss", CurrentRoom);
        ClearRoom();
    }

    public void OnConnect(bool success) =>
        LogTools.Process("[ P2P RoomService ] Connection status: {0}", [success ? "Connected" : "Failed"]);

    public void OnDisconnect()
    {
        LogTools.Process("[ P2P RoomService ] OnDisconnect");
        OnClear();
    }

    // The host never reconnects, and no server announces anything to it.
    void ClientListener.OnReconnecting() { }

    void ClientListener.OnReconnect(bool success) { }

    void ClientListener.OnServerShutdown(string reason, long delayMs, string zone) { }

    /// <summary>No centre passes it on.</summary>
    protected override RoomTarget EndTarget => RoomTarget.All;

    protected override void OnCreateRoomInternal(RoomInfo room)
    {
        EndAdmissionWait();
        HangUpOnMaster();
        Notify(listener => listener.OnCreateRoom(room));
    }

    protected override void OnJoinRoomInternal(RoomContainer container)
    {
        var room = container.room;
        if (container.master is null || _server is not { } server)
        {
            LogTools.Error("[ P2P RoomService ] Cannot join room: no master connection");
            ReportJoin("no_master", room);
        }
        else if (container.master.Connected)
        {
            AskToJoin(room, container.master);
        }
        else if (container.master is UdpSocket device)
        {
            LogTools.Process("[ P2P RoomService ] Joining room, establishing connection via Server");
            EndAdmissionWait();
            waitCurrentRoom = room;
            AfterUnlock(() =>
                server.Connect(device, link => OnLinked(room, link), reason => OnNotLinked(room, reason))
            );
        }
        else
        {
            LogTools.Error("[ P2P RoomService ] Cannot join room: master is not UdpSocket");
            ReportJoin("invalid_socket", room);
        }
    }

    protected override void OnNotAdmitted(string reason)
    {
        HangUpOnMaster();
        base.OnNotAdmitted(reason);
        if (HasReturned)
            ClearRoom();
    }

    /// <summary>The member is told, but does not have to agree.</summary>
    protected override void OnKickInternal(RoomClient client)
    {
        base.OnKickInternal(client);
        if (IsMaster())
            RemoveClient(client, ExitSubType.Kick);
    }

    protected override void OnLeaveRoomInternal(RoomInfo room)
    {
        // Nobody can take the master's place, and the pings would keep its members waiting for ever.
        if (IsMaster())
        {
            OnDisbandRoomInternal(room);
            return;
        }
        SendRoomMessage(RoomType.Exit, new(null, false, LocalClient.clientId), RoomTarget.Master, ExitSubType.Leave);
        ClearRoom();
    }

    protected override void OnDisbandRoomInternal(RoomInfo room)
    {
        LogTools.Process("[ RoomService ] Notifying {0} clients of room disband", [clients.Count]);
        foreach (var client in clients)
            SendRoomMessage(RoomType.Exit, new(null, false, client.clientId), RoomTarget.Client, ExitSubType.Disband);
        SendRoomMessage(
            RoomType.Discovery,
            RoomMessage.Of(room, LocalClient.clientId),
            RoomTarget.Broadcast,
            DiscoverySubType.Remove
        );
        ClearRoom();
    }

    protected override void ClearRoom()
    {
        _master = null;
        OwnSeat = null;
        _server?.UdpListener?.Resume();
        base.ClearRoom();
    }

    protected override void OnMasterJoinRequestSuccess(RoomClient joiner)
    {
        GiveSeat(joiner);
        foreach (var member in clients.Where(member => member != joiner).Append(LocalClient))
        {
            Introduce(member, joiner);
            Introduce(joiner, member);
        }
        OnNotifyRoomStateChange();
    }

    protected override void RemoveClient(RoomClient client, ExitSubType why)
    {
        base.RemoveClient(client, why);
        if (IsMaster())
        {
            SendRoomMessage(
                RoomType.Exit,
                new(null, false, client.clientId),
                RoomTarget.RoomClients,
                ExitSubType.Leave
            );
        }
    }

    protected override void OnNotifyRoomStateChange()
    {
        if (CurrentRoom is { } room)
        {
            SendRoomMessage(
                RoomType.Discovery,
                RoomMessage.Of(room, LocalClient.clientId),
                RoomTarget.Broadcast,
                DiscoverySubType.Notice
            );
        }
    }

    protected override void OnSendRoomMessage(RoomType kind, RoomMessage message, RoomTarget target)
    {
        switch (target)
        {
            case RoomTarget.Client when LinkTo(kind, message.clientId) is { } link:
                proxy?.SendToConn((byte)kind, link, message);
                break;
            case RoomTarget.Client:
                LogTools.Warn("[ P2P RoomService ] Failed to send to client: client {0} not found", [message.clientId]);
                break;
            case RoomTarget.Master when _master is { } master:
                proxy?.SendToConn((byte)kind, master, message);
                break;
            case RoomTarget.Master:
                ProcessRoomMessage(kind, message);
                break;
            case RoomTarget.All when _master is { } master:
                proxy?.SendToConn((byte)kind, master, message);
                break;
            case RoomTarget.All:
                SendToMembers(kind, message);
                ProcessRoomMessage(kind, message);
                break;
            case RoomTarget.RoomClients:
                SendToMembers(kind, message);
                break;
            case RoomTarget.Broadcast when proxy is not null:
                _server?.Broadcast(proxy.no, (byte)kind, message);
                break;
        }
    }

    private void OnLinked(RoomInfo room, ProtocolConn link)
    {
        using var scope = Enter();
        // The player may have done something else during the handshake.
        if (waitCurrentRoom != room)
            return;
        LogTools.Process("[ P2P RoomService ] Connection established to master");
        var index = roomInfos.FindIndex(container => container.room.identity == room.identity);
        if (index >= 0)
            roomInfos[index] = roomInfos[index] with { master = link };
        AskToJoin(room, link);
    }

    private void OnNotLinked(RoomInfo room, string reason)
    {
        using var scope = Enter();
        LogTools.Error("[ P2P RoomService ] Failed to connect to master: {0}", [reason]);
        if (waitCurrentRoom != room)
            return;
        EndAdmissionWait();
        ReportJoin("connect_failed", room);
    }

    private void AskToJoin(RoomInfo room, ProtocolConn link)
    {
        if (link != _master)
            HangUpOnMaster();
        _master = link;
        AwaitAdmission(room);
        SendRoomMessage(RoomType.Join, CreateRoomMessage(), RoomTarget.Master, JoinSubType.Normal);
    }

    private void HangUpOnMaster()
    {
        if (_master is not { } link)
            return;
        _master = null;
        AfterUnlock(() => _server?.HangUp(link));
    }

    private void Introduce(RoomClient member, RoomClient to)
    {
        if (to.conn is { } link)
        {
            var notice = new RoomMessage(member.data, member.isReady, member.clientId, (byte)JoinSubType.Normal);
            proxy?.SendToConn((byte)RoomType.Join, link, notice);
        }
    }

    private void SendToMembers(RoomType kind, DataPacket packet)
    {
        foreach (var client in clients)
        {
            if (client.conn is { } link)
                proxy?.SendToConn((byte)kind, link, packet);
        }
    }

    /// <summary>A refused joiner is no member: his answer goes back on the link that he asked on.</summary>
    private ProtocolConn? LinkTo(RoomType kind, string clientId) =>
        FindClientById(clientId)?.conn ?? (kind == RoomType.JoinResponse ? _sender : null);

    private RoomClient? MemberOn(ProtocolConn conn) => clients.Find(client => client.conn == conn);
}

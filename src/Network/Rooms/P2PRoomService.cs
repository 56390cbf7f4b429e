namespace Kiv.Halvex.Network;

using System.Diagnostics.CodeAnalysis;
using Hexmarch;

/// <summary>
/// Rooms on the local network. The device that creates a room is its master for good. The others find it by broadcast
/// and each open one link to it. The master does what the centre does elsewhere: it tells the members of each other,
/// passes on what they say, and keeps the frames of the match for those that start late. A member whose link is lost is
/// out, except in a match: there its seat is kept for a while.
/// </summary>
public sealed partial class P2PRoomService(CombinedP2PListener listener, NetworkStack stack)
    : RoomService(listener),
        ServiceListener,
        IP2PService
{
    public static readonly P2PRoomService Listener = new(CombinedP2PListener.Instance, NetworkStack.Own);

    /// <summary>Milliseconds. A master announces its room at least once a second while somebody searches.</summary>
    private const long ListedFor = 4000;

    /// <summary>Milliseconds that all members have to answer before a match begins.</summary>
    private const long TimeToAnswer = 5000;

    /// <summary>Milliseconds after which the first answers may no longer be true.</summary>
    private const long FreshAnswer = 500;

    /// <summary>Milliseconds. After that, whoever has not heard of the start has left the room.</summary>
    private const long LongestLoad = 10_000;

    private static readonly TimeSpan UpdateInterval = TimeSpan.FromMilliseconds(10);

    private P2PServer? _server;
    private SentAway _sentAway = new(stack.Time);
    private RoomLock _lock = new(stack.Time);
    private Allowances<string> _joins = NewJoins(stack.Time);

    /// <summary>The link to the master while this device is a member, or asks to become one.</summary>
    private volatile ProtocolConn? _master;

    /// <summary>Who has to answer before the match begins. Null when none is about to.</summary>
    private List<RoomClient>? _awaited;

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
    /// Begins the match once everybody has answered. Whoever does not hear of the start leaves the room after some
    /// seconds, and could not come back. Until then nobody can join: a newcomer would play without having been ready.
    /// </summary>
    public override void StartRoom()
    {
        _server?.BroadcastPing();
        using var scope = Enter();
        if (CurrentRoom is not { running: false } || !IsMaster() || _awaited is not null)
            return;
        _awaited = [.. clients];
        _ = StartWhenHeard(_awaited);
    }

    private async Task StartWhenHeard(List<RoomClient> guests)
    {
        var askedAt = stack.Now;
        var hasAskedAgain = false;
        List<RoomClient> unheard = [.. guests];
        while (true)
        {
            using (Enter())
            {
                // The host has left the room, or reads that one of them has.
                if (_awaited != guests)
                    return;
                // None has an open question any more.
                var haveAnswered = guests.TrueForAll(HasAnswered);
                unheard.RemoveAll(HasAnswered);
                if (haveAnswered && (hasAskedAgain || stack.Now - askedAt < FreshAnswer))
                {
                    _awaited = null;
                    base.StartRoom();
                    break;
                }
                // While one was waited for, the line of another may have broken.
                if (haveAnswered)
                {
                    hasAskedAgain = true;
                    unheard = [.. guests];
                    AfterUnlock(() => _server?.BroadcastPing());
                }
                if (stack.Now - askedAt > TimeToAnswer)
                {
                    _awaited = null;
                    // Whoever answers each question too late does not count as silent, and the host must know whom to send away.
                    unheard.ForEach(guest => TellLine(guest, works: false));
                    ReportJoin(GuestSilent, CurrentRoom);
                    return;
                }
            }
            await Task.Delay(UpdateInterval, stack.Time);
        }
        await RepeatStart(guests);
    }

    /// <summary>
    /// While this game loads its battle, it updates no link. A start that is lost would only be sent again afterwards, and whoever loses
    /// the line meanwhile would miss the battle.
    /// </summary>
    private async Task RepeatStart(List<RoomClient> guests)
    {
        for (var end = stack.Now + LongestLoad; stack.Now < end; await Task.Delay(UpdateInterval, stack.Time))
            guests.ForEach(guest => guest.OpenLink?.Refresh());
    }

    /// <summary>A device that has vanished could not take back its room.</summary>
    public override void RequestAllRooms()
    {
        using var scope = Enter();
        ForgetVanishedRooms();
        _newsLeft = NewsBetweenSearches;
        base.RequestAllRooms();
    }

    private void ForgetVanishedRooms() => roomInfos.RemoveAll(listed => stack.Now - listed.HeardAt > ListedFor);

    public void OnConnectionClosed(ProtocolConn conn)
    {
        LogTools.Process("[ P2P RoomService ] OnConnectionClosed");
        using var scope = Enter();
        // A match keeps the seat. Outside of one the member has to join again.
        if (MemberOn(conn) is { } member && !IsRunning())
            RemoveClient(member, ExitSubType.Disconnect);
        if (roomInfos.RemoveAll(container => container.master == conn) > 0)
            ReportNews();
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

    protected override TimeProvider Time => stack.Time;

    /// <summary>No centre passes it on.</summary>
    protected override RoomTarget EndTarget => RoomTarget.All;

    protected override void OnCreateRoomInternal(RoomInfo room)
    {
        room.identity = NameHost(room.identity!);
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
        // The player can type it again at once, and the room stays in the list.
        if (reason == RoomLock.WrongPassword)
            LetGoOfMaster();
        else
            HangUpOnMaster();
        base.OnNotAdmitted(reason);
        // Of the match that could not be entered again.
        if (IsRunning())
            ClearRoom();
    }

    /// <summary>The member is told, but does not have to agree.</summary>
    protected override void OnKickInternal(RoomClient client)
    {
        base.OnKickInternal(client);
        if (!IsMaster())
            return;
        _sentAway.Add(OriginOf(client.clientId, client.conn));
        RemoveClient(client, ExitSubType.Kick);
    }

    protected override string? WhyRefused(string clientId, string password, RoomInfo room)
    {
        var origin = OriginOf(clientId, _sender);
        if (_awaited is not null || room.running)
            return "running";
        if (_sentAway.Contains(origin))
            return "sent_away";
        var reason = base.WhyRefused(clientId, password, room) ?? _lock.WhyRefused(room.data, password, origin);
        return reason ?? (_joins.Take(origin) ? null : RoomLimits.TooManyJoins);
    }

    private static Allowances<string> NewJoins(TimeProvider time) =>
        new(time.GetSeconds, RoomLimits.JoinsAtOnce, RoomLimits.JoinsPerSecond);

    /// <summary>
    /// Who is sent away, or joins too often: the other computer, since anybody can come in a friend's name. Games on this computer
    /// have only their ids.
    /// </summary>
    private string OriginOf(string clientId, ProtocolConn? link) =>
        link is UdpSocket { RemoteEndPoint.Address: var address } && !stack.IsOwn(address) ? $"{address}" : clientId;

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
        SendRoomMessage(RoomType.Discovery, AnnouncementOf(room), RoomTarget.Broadcast, DiscoverySubType.Remove);
        ClearRoom();
    }

    protected override void ClearRoom()
    {
        LetGoOfMaster();
        _brokenLine = null;
        _awaited = null;
        OwnSeat = null;
        _sentAway = new(stack.Time);
        _lock = new(stack.Time);
        _joins = NewJoins(stack.Time);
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
        if (KeepsMatch)
            _leavers.Add(client);
        if (_awaited?.Contains(client) == true)
            _awaited = null;
        base.RemoveClient(client, why);
        client.conn = null;
        client.isSilent = false;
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
            SendRoomMessage(RoomType.Discovery, AnnouncementOf(room), RoomTarget.Broadcast, DiscoverySubType.Notice);
    }

    protected override void OnSendRoomMessage(RoomType kind, RoomMessage message, RoomTarget target)
    {
        if (kind == RoomType.Process && IsMaster())
            _lastWords.Add(message);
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
        SetMaster(link);
        AwaitAdmission(room);
        SendJoin(LocalClient.clientId);
    }

    private void SetMaster(ProtocolConn link)
    {
        _master = link;
        if (link is UdpSocket host)
            host.IsInRoom = true;
    }

    private void HangUpOnMaster()
    {
        if (LetGoOfMaster() is { } link)
            AfterUnlock(() => _server?.HangUp(link));
    }

    /// <summary>Returns the link to the device that is master no more. It stays open.</summary>
    private ProtocolConn? LetGoOfMaster()
    {
        var link = _master;
        _master = null;
        if (link is UdpSocket device)
            device.IsInRoom = false;
        return link;
    }

    /// <summary>The room as the whole network may see it.</summary>
    private RoomMessage AnnouncementOf(RoomInfo room) =>
        RoomMessage.Of(room.WithData(RoomLock.Hide(room.data)), LocalClient.clientId);

    private void Introduce(RoomClient member, RoomClient to)
    {
        if (to.OpenLink is { } link)
        {
            var notice = new RoomMessage(member.data, member.isReady, member.clientId, (byte)JoinSubType.Normal);
            proxy?.SendToConn((byte)RoomType.Join, link, notice);
            if (member.isSilent)
                proxy?.SendToConn((byte)RoomType.Change, link, LineNews(member));
        }
    }

    private void SendToMembers(RoomType kind, DataPacket packet)
    {
        foreach (var client in clients)
        {
            if (client.OpenLink is { } link)
                proxy?.SendToConn((byte)kind, link, packet);
        }
    }

    /// <summary>A refused joiner is no member: his answer goes back on the link that he asked on.</summary>
    private ProtocolConn? LinkTo(RoomType kind, string clientId) =>
        FindClientById(clientId)?.OpenLink ?? (kind == RoomType.JoinResponse ? _sender : null);

    /// <summary>Nothing that this member was sent is still open.</summary>
    private static bool HasAnswered(RoomClient member) => member.OpenLink is UdpSocket { IsConfirmed: true };

    private RoomClient? MemberOn(ProtocolConn conn) => clients.Find(client => client.conn == conn);
}

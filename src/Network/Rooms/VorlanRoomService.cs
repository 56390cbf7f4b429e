namespace Kiv.Halvex.Network;

using Hexmarch;

/// <summary>
/// Rooms on the centre. The centre admits members, relays their messages, keeps the frames for catching up and names a
/// new master when one is needed. A running room is rejoined after a reconnect.
/// </summary>
public class VorlanRoomService(CombinedP2PListener listener) : RoomService(listener), ServiceListener
{
    /// <summary>Stands in the client id of a join answer while the room plays.</summary>
    private const string Running = "running";

    /// <summary>Why a match is over that nobody else plays.</summary>
    private const string StartLost = "start_lost";

    /// <summary>A link is given up after six pings without an answer.</summary>
    private const int SecondsToNoticeALostLink = 8;

    public static readonly VorlanRoomService Listener = new(CombinedP2PListener.Instance);

    public static void Register(Vorlan vorlan, byte no) => Listener.Attach(vorlan, no);

    /// <summary>
    /// The connection broke in a match, and the centre has not taken this device back yet. Frames that it makes meanwhile
    /// must not be sent: it will catch up from the centre's frames.
    /// </summary>
    private bool _isCutOff;

    /// <summary>
    /// The room that the player has just left; empty after a request that nobody has answered. The centre may not have heard it.
    /// </summary>
    private string? _leftRoom;

    /// <summary>
    /// What this master has sent in the last seconds of a match. A lost line may have swallowed its end, and the others would wait
    /// for the result in vain.
    /// </summary>
    private readonly List<(double At, byte Code, DataPacket Packet)> _recentPackets = [];

    public override bool IsCutOff => IsRunning() && clients.Count > 0 && (_isCutOff || proxy is { IsSilent: true });

    public static void RefreshToken(string token) => Listener.proxy?.Auth(token);

    public static void Plugin(ServiceAuthPlugin? plugin) => Listener.proxy?.Plugin(plugin);

    /// <summary>Opens the centre connection if need be, and keeps it open.</summary>
    public static void Join()
    {
        LogTools.Process("[ Vorlan RoomService ] Join center connection");
        Listener.proxy?.Join();
    }

    public static void LeaveCenter()
    {
        LogTools.Process("[ Vorlan RoomService ] Leave center connection");
        Listener.proxy?.Leave();
        // A service that has left is not told of the disconnect, and would keep its room for the next match.
        if (Listener.CurrentRoom is not null)
            Listener.OnClear();
    }

    /// <summary>Registers this service on a centre client.</summary>
    public VorlanProxy Attach(Vorlan vorlan, byte no) => proxy = vorlan.Register(no, this);

    /// <summary>
    /// Takes the room of a match that an earlier start of the game has left. <see cref="Rejoin"/> asks for the seat, once
    /// the match can take its frames.
    /// </summary>
    public void ReturnTo(RoomInfo room, string clientId)
    {
        using var scope = Enter();
        EnterLeftMatch(room, clientId);
    }

    public override void Rejoin()
    {
        using var scope = Enter();
        if (CurrentRoom is { running: true } room)
            OnJoinRoomInternal(new(null, room));
    }

    public override bool IsMaster() => LocalClient.isMaster;

    /// <summary>A lost link may swallow the change, and the others would see the old room until the next one.</summary>
    public override void ChangeRoom(byte[]? data, int number = 0)
    {
        base.ChangeRoom(data, number);
        proxy?.AddCallback(Repeat, SecondsToNoticeALostLink);

        void Repeat()
        {
            using var scope = Enter();
            if (CurrentRoom is { running: false } room && room.data == data && IsMaster())
                SendRoomData(room);
        }
    }

    /// <summary>The battle would not wait for somebody whose line is broken, or who has not heard that the last one is over.</summary>
    public override void StartRoom()
    {
        using var scope = Enter();
        if (!IsRunning() && (AwaitsEnd || clients.Exists(client => client.isSilent)))
        {
            ReportJoin(GuestSilent, CurrentRoom);
            return;
        }
        // A lost link may have swallowed the last change, and whoever begins with an older record plays another battle.
        if (CurrentRoom is { running: false } room && IsMaster())
            SendRoomData(room);
        base.StartRoom();
    }

    /// <summary>The answer only says that the centre agrees; the role moves with its master switch.</summary>
    public override void TransferMaster(string targetClientId)
    {
        using var scope = Enter();
        if (CurrentRoom is null)
        {
            RefuseTransfer("not_in_room");
        }
        else if (!IsMaster())
        {
            RefuseTransfer("only_master_can_transfer");
        }
        else if (targetClientId == LocalClient.clientId)
        {
            RefuseTransfer("cannot_transfer_self");
        }
        else if (FindClientById(targetClientId) is null)
        {
            RefuseTransfer("target_not_found");
        }
        else
        {
            SendRoomMessage(
                RoomType.Change,
                new(CurrentRoom.identity.GetBytes(), false, targetClientId),
                RoomTarget.Master,
                ChangeSubType.TransferMaster
            );
        }
    }

    public virtual bool OnAcceptAsync(byte code, MessageReader message)
    {
        var kind = (RoomType)code;
        if (kind == RoomType.Frame && message.Read<FrameData>() is { } frame)
            ProcessFrameData(frame);
        else if (message.Read<RoomMessage>() is { } roomMessage)
            ProcessRoomMessage(kind, roomMessage);
        else
            LogTools.Warn("[ Vorlan RoomService ] OnAcceptAsync: RoomMessage is null, de={0}", [code]);
        return true;
    }

    /// <summary>A room message may also come as the first item of an array.</summary>
    public void OnAcceptSync(byte code, object?[]? objects)
    {
        if (objects is [byte[] bytes, ..])
        {
            ProcessRoomMessage((RoomType)code, Wire.Require<RoomMessage>(bytes));
        }
        else if (objects is [var other, ..])
        {
            LogTools.Warn(
                "[ Vorlan RoomService ] OnAcceptSync: unexpected data format: {0}",
                [other?.GetType().Name ?? "null"]
            );
        }
        else
        {
            LogTools.Warn("[ Vorlan RoomService ] OnAcceptSync: empty data");
        }
    }

    public void OnConnect(bool success) =>
        LogTools.Process("[ Vorlan RoomService ] Connection status: {0}", [success ? "Connected" : "Failed"]);

    public void OnReconnecting()
    {
        LogTools.Process("[ Vorlan RoomService ] Reconnecting...");
        using var scope = Enter();
        // A rejoin that the broken line has swallowed is sent anew; its wait must not run out meanwhile.
        if (!IsRunning())
            return;
        _isCutOff = true;
        EndAdmissionWait();
    }

    public void OnReconnect(bool success)
    {
        LogTools.Process("[ Vorlan RoomService ] Reconnect status: {0}", [success ? "Success" : "Failed"]);
        if (!success)
            return;
        RepeatEnd();
        Rejoin();
        RepeatExit();
    }

    public void OnDisconnect()
    {
        LogTools.Process("[ Vorlan RoomService ] Disconnected");
        OnClear();
    }

    /// <summary>The application hears of it from the centre's listener.</summary>
    public void OnServerShutdown(string reason, long delayMs, string zone) { }

    protected override bool MayNameMembersEarly => true;

    /// <summary>The centre closes a master's room too. While a new one is asked for, it speaks of the one before.</summary>
    protected override bool MayBeDisbanded => !IsMaster() || waitCurrentRoom is null;

    protected override void ResetFrames()
    {
        base.ResetFrames();
        _isCutOff = false;
        _recentPackets.Clear();
    }

    protected override void OnCreateRoomInternal(RoomInfo room)
    {
        AwaitAdmission(room);
        var request = new VorlanCreateRoomRequest(
            room.number,
            room.appVersion ?? "",
            room.data ?? [],
            LocalClient.data ?? []
        );
        SendRoomMessage(RoomType.Create, RoomMessage.Of(request, LocalClient.clientId), RoomTarget.Master);
    }

    protected override void OnJoinRoomInternal(RoomContainer container)
    {
        AwaitAdmission(container.room);
        LogTools.Process(
            "[ Vorlan RoomService ] Sending Join to server, roomId={0}, clientDataLen={1}",
            [container.room.identity, LocalClient.data?.Length ?? 0]
        );
        SendJoin(container.room.identity);
    }

    protected override void OnLeaveRoomInternal(RoomInfo room)
    {
        SendExit(room.identity, ExitSubType.Leave);
        ClearRoom();
    }

    protected override void OnDisbandRoomInternal(RoomInfo room)
    {
        SendExit(room.identity, ExitSubType.Disband);
        ClearRoom();
    }

    protected override void OnBackToRoom(RoomInfo room)
    {
        base.OnBackToRoom(room);
        SendRoomData(room);
    }

    protected override void OnNotifyRoomStateChange()
    {
        if (CurrentRoom is { } room)
            SendRoomData(room);
    }

    /// <summary>
    /// The centre may give the seat all the same, and its answer be lost with the line. Others would wait there for this player.
    /// </summary>
    protected override void OnNotAdmitted(string reason)
    {
        // Of a created room only the answer tells the id.
        var asked = CurrentRoom is null ? waitCurrentRoom?.identity : null;
        base.OnNotAdmitted(reason);
        if (reason == NoAnswer && CurrentRoom is null)
            SendExit(asked, ExitSubType.Leave);
    }

    protected override void OnLateAdmission()
    {
        base.OnLateAdmission();
        // The centre has given us a seat that the player knows nothing of.
        if (CurrentRoom is null && waitCurrentRoom is null)
            SendExit(null, ExitSubType.Leave);
    }

    protected override void OnAdmitted(RoomInfo room, RoomMessage message)
    {
        var isRejoin = CurrentRoom?.identity == room.identity;
        if (isRejoin && IsRunning() && message.clientId != Running)
        {
            // The line broke as this player started the match, and somebody else leads the waiting room by now.
            ReportJoin(StartLost, CurrentRoom);
            return;
        }
        if (!isRejoin && message.clientId == Running)
        {
            // The line was lost at the end of this room's battle, and the centre has kept the seat for it. A new one is for the room.
            SayGoodbye(room.identity ?? "", ExitSubType.Leave);
            OnJoinRoomInternal(new(null, room));
            return;
        }
        CurrentRoom = room;
        room.data = message.data;
        room.running = message.clientId == Running;
        var wasMaster = LocalClient.isMaster;
        // The centre's master switch follows and says who has the role now.
        LocalClient.isMaster = false;
        _isCutOff = false;
        if (!isRejoin)
        {
            ReportJoin("", room);
            return;
        }
        CatchUp(wasMaster);
    }

    protected override void ProcessDiscovery(RoomMessage message)
    {
        if ((DiscoverySubType)message.subType != DiscoverySubType.Notice)
            return;
        var rooms = Wire.Decode<RoomListResponse>(message.data)?.rooms ?? [];
        LogTools.Process("[ Vorlan RoomService ] Received room list: {0} rooms (full replace)", [rooms.Length]);
        roomInfos.Clear();
        roomInfos.AddRange(rooms.OfType<RoomInfo>().Select(room => new RoomContainer(null, room)));
        GetAllDiscoveredRooms();
    }

    protected override void OnSendRoomMessage(RoomType kind, RoomMessage message, RoomTarget target)
    {
        var packet = new P2PPacket((byte)target, Wire.Encode(message));
        if (kind == RoomType.Process || (kind == RoomType.Control && message.subType == (byte)ControlSubType.End))
            Remember(kind, packet);
        proxy?.SendObject((byte)kind, packet);
    }

    protected override void OnSendFrameData(FrameData frame, VorlanProxy proxy)
    {
        var packet = new P2PPacket((byte)RoomTarget.RoomClients, Wire.Encode(frame));
        Remember(RoomType.Frame, packet);
        if (proxy.IsConnected && !_isCutOff)
            proxy.SendObject((byte)RoomType.Frame, packet);
    }

    private void Remember(RoomType kind, P2PPacket packet)
    {
        var now = Time.GetSeconds();
        _recentPackets.RemoveAll(sent => now - sent.At > SecondsToNoticeALostLink);
        _recentPackets.Add((now, (byte)kind, packet));
    }

    /// <summary>What has arrived before does no harm: the centre and the other players ignore a second copy.</summary>
    private void RepeatEnd()
    {
        using var scope = Enter();
        if (CurrentRoom is { running: false } && IsMaster())
            proxy?.SendFirst(_recentPackets.Select(sent => (sent.Code, sent.Packet)));
        // A match that is not over goes on from the frames that the centre has.
        _recentPackets.Clear();
    }

    /// <summary>
    /// When one of two links has swallowed the end that this master sent, the others play on under another one, against a
    /// side that nobody leads.
    /// </summary>
    protected override void ProcessMasterSwitch(string masterId, RoomInfo room)
    {
        base.ProcessMasterSwitch(masterId, room);
        var isEndLost = _recentPackets.Exists(sent => sent.Code == (byte)RoomType.Control);
        if (IsMaster() || !isEndLost)
            return;
        Notify(listener => listener.OnDisbandRoom());
        OnLeaveRoomInternal(room);
    }

    protected override void ProcessEnd(RoomInfo room)
    {
        _recentPackets.Clear();
        base.ProcessEnd(room);
    }

    protected override void SendFrameAck(long confirmedFrame) =>
        SendRoomMessage(
            RoomType.Sync,
            RoomMessage.Of(new FrameAckRequest(confirmedFrame), LocalClient.clientId),
            RoomTarget.Master,
            SyncSubType.Ack
        );

    /// <summary>
    /// A broken line or a lost link may have swallowed the goodbye, and the others would wait for this player. The centre ignores
    /// it when it comes twice.
    /// </summary>
    private void RepeatExit()
    {
        using var scope = Enter();
        var room = CurrentRoom ?? waitCurrentRoom;
        if (_leftRoom is { } left && (room is null || (left != "" && left != room.identity)))
            SayGoodbye(left, ExitSubType.Leave);
        // Said later without a room, it could give up a ranked match that is found meanwhile.
        if (_leftRoom == "")
            _leftRoom = null;
    }

    private void SendExit(string? roomId, ExitSubType how)
    {
        _leftRoom = roomId ?? "";
        LogTools.Process("[ Vorlan RoomService ] Sending {0} to server, roomId={1}", [how, roomId]);
        SayGoodbye(_leftRoom, how);
        proxy?.AddCallback(RepeatExit, SecondsToNoticeALostLink);
    }

    private void SayGoodbye(string roomId, ExitSubType how) =>
        SendRoomMessage(RoomType.Exit, new(roomId.GetBytes(), false, LocalClient.clientId), RoomTarget.Master, how);
}

namespace Kiv.Halvex.Network;

using Hexmarch;

public abstract partial class RoomService
{
    public void Init(string userid, byte[]? data)
    {
        using var scope = Enter();
        LocalClient.clientId = userid;
        LocalClient.data = data;
    }

    public void CreateRoom(byte[]? data, int number, string? appVersion)
    {
        using var scope = Enter();
        if (CurrentRoom is not null)
        {
            LogTools.Warn("[ RoomService ] Cannot create room - already in a room");
            return;
        }
        CurrentRoom = new(number, appVersion, data) { identity = Guid.NewGuid().ToString("N"), clients = 1 };
        LocalClient.isMaster = true;
        OnCreateRoomInternal(CurrentRoom);
    }

    public void Join(string identity, string? appVersion)
    {
        using var scope = Enter();
        var found = roomInfos.Find(container => container.room.identity == identity);
        if (CurrentRoom is not null)
        {
            LogTools.Warn("[ RoomService ] Cannot join room - already in a room");
        }
        else if (LocalClient.clientId.Length == 0)
        {
            LogTools.Warn("[ RoomService ] Cannot join room - not initialized, call Init(userid, data) first");
            ReportJoin("not_initialized", null);
        }
        else if (found is null)
        {
            LogTools.Warn("[ RoomService ] Cannot join room - room not found: {0}", [identity]);
            ReportJoin("room_not_found", null);
        }
        else if ((found.room.appVersion ?? "") != (appVersion ?? ""))
        {
            LogTools.Warn(
                "[ RoomService ] Cannot join room - app version mismatch: {0} != {1}",
                [found.room.appVersion, appVersion]
            );
            ReportJoin("version_mismatch", found.room);
        }
        else
        {
            OnJoinRoomInternal(found);
        }
    }

    /// <summary>Enters the running room that matchmaking has seated the player in. Nothing is sent.</summary>
    public void SetMatchRoom(string roomId, string? clientId)
    {
        using var scope = Enter();
        if (string.IsNullOrEmpty(clientId))
        {
            LogTools.Error("[RoomService] SetMatchRoom failed: clientId is required");
            return;
        }
        ClearRoom();
        CurrentRoom = new() { identity = roomId, running = true };
        LocalClient.clientId = clientId;
        LocalClient.isReady = true;
    }

    public void Leave()
    {
        using var scope = Enter();
        if (RoomFor("Leave: Cannot leave") is { } room)
            OnLeaveRoomInternal(room);
    }

    public void Ready() => SetReady(true, "Cannot set ready");

    public void Cancel() => SetReady(false, "Cannot cancel ready");

    public void Disband()
    {
        using var scope = Enter();
        if (RoomFor("Cannot disband") is not { } room)
            return;
        if (!IsMaster())
        {
            LogTools.Warn("[ RoomService ] Cannot disband - not the master of the room");
            return;
        }
        Notify(listener => listener.OnDisbandRoom());
        OnDisbandRoomInternal(room);
    }

    public void Kick(string userId)
    {
        using var scope = Enter();
        if (RoomFor("Cannot kick") is null)
            return;
        if (FindClientById(userId) is not { } client)
        {
            LogTools.Warn("[ RoomService ] Cannot kick - user {0} not found in room", [userId]);
            return;
        }
        Notify(listener => listener.OnKick(client));
        OnKickInternal(client);
    }

    public virtual void TransferMaster(string targetClientId)
    {
        using var scope = Enter();
        RefuseTransfer("not_supported_in_protocol");
    }

    public void Change(byte[]? data)
    {
        using var scope = Enter();
        LocalClient.data = data;
        if (CurrentRoom is null)
            return;
        if (IsMaster())
            Notify(listener => listener.OnChange(LocalClient));
        else
            SendRoomMessage(RoomType.Change, CreateRoomMessage(), RoomTarget.Master, ChangeSubType.Client);
    }

    public virtual void ChangeRoom(byte[]? data, int number = 0)
    {
        using var scope = Enter();
        // Every encoding of a room draws a new seed: a member who kept an encoding of his own would play another match.
        if (CurrentRoom is not { } room || !IsMaster())
            return;
        room.data = data;
        if (number > 0)
        {
            room.number = number;
            room.hasNewNumber = true;
        }
        SendRoomData(room);
        Notify(listener => listener.OnChangeRoom(room));
    }

    public virtual void StartRoom()
    {
        using var scope = Enter();
        if (CurrentRoom is not { running: false } room || !IsMaster())
            return;
        BeginMatch(room);
        SendRoomMessage(RoomType.Control, new(null, false, LocalClient.clientId), RoomTarget.All, ControlSubType.Start);
    }

    public void Back()
    {
        using var scope = Enter();
        if (CurrentRoom is not { } room)
            return;
        LocalClient.isReady = false;
        if (IsMaster())
            OnBackToRoom(room);
    }

    public void EndRoom()
    {
        using var scope = Enter();
        if (CurrentRoom is not { running: true } room || !IsMaster())
            return;
        room.running = false;
        LocalClient.isReady = false;
        foreach (var client in clients)
            client.isReady = false;
        _endWait.Start(() => LogTools.Warn("[ RoomService ] EndRoom response timeout"));
        LogTools.Process("[ RoomService ] Sending End to server, roomId={0}", [room.identity]);
        SendRoomMessage(RoomType.Control, new(null, false, room.identity), EndTarget, ControlSubType.End);
    }

    public virtual void RequestAllRooms()
    {
        using var scope = Enter();
        SendRoomMessage(RoomType.Discovery, new(), RoomTarget.Broadcast, DiscoverySubType.Find);
        GetAllDiscoveredRooms();
    }

    public List<RoomInfo> GetAllDiscoveredRooms()
    {
        using var scope = Enter();
        var rooms = roomInfos.ConvertAll(container => container.room);
        LogTools.Process("[ RoomService ] get all rooms: {0}", [rooms.Count]);
        Notify(listener => listener.OnGetAllRoom(rooms));
        return rooms;
    }

    public List<RoomClient> GetAllClient()
    {
        using var scope = Enter();
        List<RoomClient> members = [.. clients];
        Notify(listener => listener.OnGetAllClients(members));
        return members;
    }

    public void BroadcastRoom(object? data) =>
        SendValue(RoomType.Process, data, "", RoomTarget.RoomClients, ProcessSubType.ToMaster);

    public void SendToMaster(object? data) =>
        SendValue(RoomType.Process, data, LocalClient.clientId, RoomTarget.Master, ProcessSubType.ToClient);

    public void SendToClient(string clientId, object? data) =>
        SendValue(RoomType.Process, data, clientId, RoomTarget.Client, ProcessSubType.ToMaster);

    public void SendChat(object? data) =>
        SendValue(RoomType.Change, data, LocalClient.clientId, RoomTarget.All, ChangeSubType.Chat);

    /// <summary>Who has to hear that the match is over. The centre passes it on to the members.</summary>
    protected virtual RoomTarget EndTarget => RoomTarget.Master;

    protected abstract void OnCreateRoomInternal(RoomInfo room);

    /// <summary>On a server the member stays in the list until its leave arrives.</summary>
    protected virtual void OnKickInternal(RoomClient client) =>
        SendRoomMessage(RoomType.Exit, new(null, false, client.clientId), RoomTarget.Client, ExitSubType.Kick);

    protected abstract void OnJoinRoomInternal(RoomContainer container);

    /// <summary>Says goodbye and clears the room.</summary>
    protected abstract void OnLeaveRoomInternal(RoomInfo room);

    /// <summary>Tells the members and clears the room.</summary>
    protected abstract void OnDisbandRoomInternal(RoomInfo room);

    protected virtual void OnBackToRoom(RoomInfo room) =>
        SendRoomMessage(
            RoomType.Join,
            new(LocalClient.data, false, room.identity),
            RoomTarget.Master,
            JoinSubType.Back
        );

    protected void SendRoomData(RoomInfo room) =>
        SendRoomMessage(RoomType.Change, CreateRoomMessageFromRoom(room), RoomTarget.All, ChangeSubType.Room);

    protected void RefuseTransfer(string code)
    {
        LogTools.Error("[RoomService] TransferMaster failed: {0}", [code]);
        Notify(listener => listener.OnTransferMasterResult(false, null, code));
    }

    protected virtual void BeginMatch(RoomInfo room)
    {
        room.running = true;
        ResetFrames();
        // A guest's change may make the master replace the record before it is reported, and the others begin with this one.
        var begun = room.WithData(room.data);
        Notify(listener => listener.OnStartRoom(begun));
    }

    private void SetReady(bool isReady, string refusal)
    {
        using var scope = Enter();
        if (RoomFor(refusal) is null)
            return;
        LocalClient.isReady = isReady;
        if (!IsMaster())
            SendRoomMessage(RoomType.Control, CreateRoomMessage(), RoomTarget.Master, ControlSubType.Ready);
    }

    private void SendValue(RoomType kind, object? value, string clientId, RoomTarget target, Enum subType)
    {
        var message = RoomMessage.Of(value, clientId);
        // No room passes it on, and a server would take a megabyte for a fault of the line.
        if (message.data.Length > RoomLimits.FromMaster)
        {
            PlatformLog.Warning($"[ RoomService ] {kind} of {message.data.Length} bytes is too large to send");
            return;
        }
        using var scope = Enter();
        SendRoomMessage(kind, message, target, subType);
    }

    private RoomInfo? RoomFor(string refusal)
    {
        if (CurrentRoom is null)
            LogTools.Warn("[ RoomService ] {0} - not in any room", [refusal]);
        return CurrentRoom;
    }
}

namespace Kiv.Halvex.Network;

using Hexmarch;

/// <summary>Received room messages. One that does not fit the local state or role is dropped without a reply.</summary>
public abstract partial class RoomService
{
    /// <summary>
    /// What a member hears of the room, since its page seats everybody anew each time. After an outage a minute's chat comes at once.
    /// </summary>
    private readonly Allowance _newsOfMaster = new(atOnce: 1000, perSecond: 60);

    /// <summary>
    /// Starts of the match. Each takes this player's game into the battle. They count apart from the news, which other members can use up.
    /// </summary>
    private readonly Allowance _starts = new(atOnce: 10, perSecond: 1);

    /// <summary>False for an unknown kind.</summary>
    public bool ProcessRoomMessage(RoomType kind, RoomMessage message)
    {
        using var scope = Enter();
        if (NetworkLog.Traces)
            LogTools.Process("[ RoomService ] Processing room message: {0}, subType: {1}", [kind, message.subType]);
        switch (kind)
        {
            case RoomType.Create:
                ProcessCreate(message);
                break;
            case RoomType.JoinResponse:
                ProcessJoinResponse(message);
                break;
            case RoomType.Discovery:
                ProcessDiscovery(message);
                break;
            case > RoomType.Sync:
                LogTools.Error("[ RoomService ] unknown room message {0}", [kind]);
                return false;
            case var _ when CurrentRoom is { } room:
                ProcessInRoom(kind, message, room);
                break;
            case RoomType.Join when waitCurrentRoom is { } room && MayNameMembersEarly:
                ProcessJoin(message, room);
                break;
            default:
                LogTools.Process("[ RoomService ] {0} outside a room is dropped", [kind]);
                break;
        }
        return true;
    }

    /// <summary>The master has admitted this player to the room that was asked for.</summary>
    protected abstract void OnAdmitted(RoomInfo room, RoomMessage message);

    protected abstract void ProcessDiscovery(RoomMessage message);

    /// <summary>Whether the other members may be named before the answer to a request to join.</summary>
    protected virtual bool MayNameMembersEarly => false;

    /// <summary>Whether to believe that another member's line has broken, or works again.</summary>
    protected virtual bool Believes(bool works) => true;

    /// <summary>Whether somebody else can close the room.</summary>
    protected virtual bool MayBeDisbanded => !IsMaster();

    /// <summary>The local network gives a new member its link.</summary>
    protected virtual void AssociateClientConn(RoomClient client) { }

    /// <summary>This master has admitted a member.</summary>
    protected virtual void OnMasterJoinRequestSuccess(RoomClient joiner) { }

    /// <summary>An answer has admitted this player after the wait for it had ended.</summary>
    protected virtual void OnLateAdmission() =>
        LogTools.Warn("[ RoomService ] an answer that nobody waits for is dropped");

    /// <summary>Takes a member out of the room, and has a master tell the others.</summary>
    protected virtual void RemoveClient(RoomClient client, ExitSubType why)
    {
        clients.Remove(client);
        CurrentRoom?.clients = clients.Count + 1;
        Notify(listener => listener.OnLeave(client, (byte)why));
        if (IsMaster())
            OnNotifyRoomStateChange();
    }

    /// <summary>A refusal without a text must not read as a success.</summary>
    protected static string ReasonOf(RoomMessage refusal) =>
        refusal.data.Length > 0 ? refusal.data.GetString() : "unknown_error";

    private void ProcessJoinResponse(RoomMessage message)
    {
        if (waitCurrentRoom is not { } room)
        {
            OnLateAdmission();
            return;
        }
        if (TakeAdmission(message))
            OnAdmitted(room, message);
    }

    /// <summary>Ends the wait for a create or a join with its answer. False for a refusal.</summary>
    private bool TakeAdmission(RoomMessage answer)
    {
        if (answer.state)
            EndAdmissionWait();
        else
            OnNotAdmitted(ReasonOf(answer));
        return answer.state;
    }

    private void ProcessInRoom(RoomType kind, RoomMessage message, RoomInfo room)
    {
        switch (kind)
        {
            case RoomType.Join or RoomType.Change when !IsMaster() && !MayBringNews(kind, message, room):
                LogTools.Warn("[ RoomService ] the master brings too much news");
                // No page shows it now, but whoever began the match with an older record would play another one.
                if (kind == RoomType.Change && (ChangeSubType)message.subType == ChangeSubType.Room)
                    TakeRecord(message, room);
                break;
            case RoomType.Join when (JoinSubType)message.subType == JoinSubType.Back:
                ProcessBack(message, room);
                break;
            case RoomType.Join:
                ProcessJoin(message, room);
                break;
            case RoomType.Exit:
                ProcessExit(message, room);
                break;
            case RoomType.Control:
                ProcessControl(message, room);
                break;
            case RoomType.Change:
                ProcessChange(message, room);
                break;
            case RoomType.Process:
                ProcessGameMessage(message);
                break;
            case RoomType.Frame:
                ProcessFrameData(Wire.Require<FrameData>(message.data));
                break;
            case RoomType.Sync:
                ProcessSync(message);
                break;
        }
    }

    /// <summary>
    /// It counts by its kilobytes. When the role moves, the page reads the room's record once more. Whoever gets it always hears of that,
    /// or nobody would lead the room.
    /// </summary>
    private bool MayBringNews(RoomType kind, RoomMessage message, RoomInfo room)
    {
        var movesRole = kind == RoomType.Change && (ChangeSubType)message.subType == ChangeSubType.MasterSwitch;
        var read = movesRole ? room.data : message.data;
        return _newsOfMaster.Take(Time.GetSeconds(), 1 + ((read?.Length ?? 0) >> 10))
            || (movesRole && message.clientId == LocalClient.clientId);
    }

    private void ProcessCreate(RoomMessage message)
    {
        if (waitCurrentRoom is { running: false } room && room == CurrentRoom)
        {
            if (!TakeAdmission(message))
                return;
            room.identity = message.data.GetString();
            Notify(listener => listener.OnCreateRoom(room));
        }
        else if (waitCurrentRoom is null && CurrentRoom is { } created && IsMaster() && message.state)
        {
            // An earlier create was answered too late, and that was taken for the answer to this room's.
            created.identity = message.data.GetString();
            Notify(listener => listener.OnChangeRoom(created));
        }
        else
        {
            OnLateAdmission();
        }
    }

    private void ProcessJoin(RoomMessage message, RoomInfo room)
    {
        var id = message.clientId;
        if (id == LocalClient.clientId || FindClientById(id) is not null)
        {
            LogTools.Process("[ RoomService ] ProcessJoin: ignore duplicate Join for clientId={0}", [id]);
            return;
        }
        var isLocked = (JoinSubType)message.subType == JoinSubType.Locked;
        var (data, password) = isLocked ? Wire.Require<LockedJoinRequest>(message.data) : new(message.data, "");
        if (IsMaster() && WhyRefused(id, password ?? "", room) is { } reason)
        {
            SendRoomMessage(RoomType.JoinResponse, new(reason.GetBytes(), false, id), RoomTarget.Client);
            return;
        }

        if (clients.Count >= RoomLimits.Places)
            return;
        var client = new RoomClient
        {
            clientId = id,
            data = data,
            isReady = message.state && !IsMaster(),
        };
        AssociateClientConn(client);
        clients.Add(client);
        room.clients = clients.Count + 1;
        Notify(listener => listener.OnJoin(client));
        if (!IsMaster())
            return;
        SendRoomMessage(RoomType.JoinResponse, new(room.data, true, id), RoomTarget.Client);
        OnMasterJoinRequestSuccess(client);
    }

    /// <summary>Null when the master admits whoever asks to join.</summary>
    protected virtual string? WhyRefused(string clientId, string password, RoomInfo room)
    {
        if (room.running)
            return "running";
        return clients.Count + 1 >= room.number ? "max" : null;
    }

    private void ProcessBack(RoomMessage message, RoomInfo room)
    {
        if (MemberOfMaster(message) is not { } client)
            return;
        client.isReady = message.state;
        SendRoomMessage(RoomType.JoinResponse, new(room.data, true, client.clientId), RoomTarget.Client);
        OnNotifyRoomStateChange();
    }

    private void ProcessExit(RoomMessage message, RoomInfo room)
    {
        var why = (ExitSubType)message.subType;
        switch (why)
        {
            case ExitSubType.Kick when !IsMaster():
                Notify(listener => listener.OnKickRoom());
                OnLeaveRoomInternal(room);
                break;
            case ExitSubType.Disband when MayBeDisbanded:
                Notify(listener => listener.OnDisbandRoom());
                OnLeaveRoomInternal(room);
                break;
            case ExitSubType.Leave or ExitSubType.Disconnect or ExitSubType.Kick:
                if (FindClientById(message.clientId) is { } client)
                    RemoveClient(client, why);
                else
                    LogTools.Warn("[ RoomService ] ProcessLeave: client not found with id={0}", [message.clientId]);
                break;
        }
    }

    private void ProcessControl(RoomMessage message, RoomInfo room)
    {
        switch ((ControlSubType)message.subType)
        {
            case ControlSubType.Ready when !room.running && MemberOfMaster(message) is { } client:
                client.isReady = message.state;
                Notify(listener => listener.OnReady(client));
                break;
            // The centre says it again when a line was broken.
            case ControlSubType.Start when !IsMaster() && !room.running && _starts.Take(Time.GetSeconds()):
                // A server adds the room's record.
                if (message.data.Length > 0)
                    room.data = message.data;
                BeginMatch(room);
                break;
            case ControlSubType.End:
                ProcessEnd(room);
                break;
        }
    }

    /// <summary>The master has ended the match, or hears that the others know it.</summary>
    protected virtual void ProcessEnd(RoomInfo room)
    {
        // A master has stopped the room itself, and may have started the next match before this answer came.
        if (!IsMaster())
            room.running = false;
        if (_endWait.Stop())
            Notify(listener => listener.OnEnd(room));
    }

    private void ProcessChange(RoomMessage message, RoomInfo room)
    {
        switch ((ChangeSubType)message.subType)
        {
            // Whoever returns to a running match builds it from the room's data.
            case ChangeSubType.Client when !room.running && MemberOfMaster(message) is { } client:
                client.data = message.data;
                client.isReady = message.state;
                Notify(listener => listener.OnChange(client));
                break;
            case ChangeSubType.Room when !IsMaster():
                TakeRecord(message, room);
                Notify(listener => listener.OnChangeRoom(room));
                break;
            case ChangeSubType.MasterSwitch:
                ProcessMasterSwitch(message.clientId, room);
                break;
            case ChangeSubType.TransferMaster when message.state:
                LogTools.Process("[RoomService] TransferMaster success: new master = {0}", [message.clientId]);
                Notify(listener => listener.OnTransferMasterResult(true, message.clientId, null));
                break;
            case ChangeSubType.TransferMaster:
                RefuseTransfer(ReasonOf(message));
                break;
            case ChangeSubType.Line when Believes(message.state) && message.clientId != LocalClient.clientId:
                FindClientById(message.clientId)?.isSilent = !message.state;
                Notify(listener => listener.OnLine(message.clientId, message.state));
                break;
            case ChangeSubType.Chat:
                var chat = message.Object();
                Notify(listener => listener.OnReceiveChat(message.clientId, chat));
                break;
        }
    }

    private static void TakeRecord(RoomMessage message, RoomInfo room)
    {
        room.data = message.data;
        room.running = message.state;
    }

    protected virtual void ProcessMasterSwitch(string masterId, RoomInfo room)
    {
        var isRunning = room.running;
        // The centre names the master again when a link was lost.
        if (LocalClient.isMaster && masterId == LocalClient.clientId)
            return;
        var wasMaster = LocalClient.isMaster;
        LocalClient.isMaster = masterId == LocalClient.clientId;
        foreach (var client in clients)
            client.isMaster = client.clientId == masterId;
        if ((LocalClient.isMaster ? LocalClient : FindClientById(masterId)) is { } master)
            Notify(listener => listener.OnMasterSwitch(master, isRunning));
        if (wasMaster && isRunning)
            CatchUp(wasMaster: true);
        // The new master may never send the room, and the others must still see who it is.
        if (!LocalClient.isMaster && !isRunning)
            Notify(listener => listener.OnChangeRoom(room));
        LogTools.Process(
            "[ RoomService ] ProcessMasterSwitch completed: isSelf={0}, isRunning={1}",
            [LocalClient.isMaster, isRunning]
        );
    }

    private void ProcessGameMessage(RoomMessage message)
    {
        var isForUs = message.clientId.Length == 0 || message.clientId == LocalClient.clientId;
        switch ((ProcessSubType)message.subType)
        {
            case ProcessSubType.ToClient when MemberOfMaster(message) is { } client:
                var fromMember = message.Object();
                Notify(listener => listener.OnReceiveFromClient(client, fromMember));
                break;
            case ProcessSubType.ToMaster when message.data.Length > RoomLimits.FromMaster:
                LogTools.Warn("[ RoomService ] the master says {0} bytes at once", [message.data.Length]);
                break;
            case ProcessSubType.ToMaster when isForUs && !IsMaster() && TakesBytes(message.data.Length):
                var fromMaster = message.Object();
                Notify(listener => listener.OnReceiveFromMaster(fromMaster));
                break;
        }
    }

    /// <summary>The member that a message names, if this device is the master.</summary>
    private RoomClient? MemberOfMaster(RoomMessage message) => IsMaster() ? FindClientById(message.clientId) : null;
}

namespace Kiv.Halvex.Network;

using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;

/// <summary>
/// The room logic that the centre and the local network share: it turns operations into room messages, and received
/// messages into state and events. A derived service says how a message reaches its addressee.
/// <para>Operations come from the main thread and the frame thread, messages from a receive thread. All of them hold
/// one lock (<see cref="Enter"/>); events are collected meanwhile and raised after it is released.</para>
/// </summary>
public abstract partial class RoomService : IRoomService
{
    /// <summary>Why a create or a join has failed that nobody has answered.</summary>
    protected const string NoAnswer = "timeout";

    /// <summary>Why a match was not started.</summary>
    protected const string GuestSilent = "guest_silent";

    private const int AnswerSeconds = 5;

    private readonly Lock _lock = new();
    private readonly CombinedP2PListener _listener;
    private readonly AnswerWait _joinWait,
        _endWait;
    private List<Action>? _afterUnlock;
    private int _depth;

    /// <summary>The other members; never the local one.</summary>
    protected readonly List<RoomClient> clients = [];
    protected readonly List<RoomContainer> roomInfos = [];

    /// <summary>The room whose create or join is not answered yet.</summary>
    protected RoomInfo? waitCurrentRoom;

    protected RoomService(CombinedP2PListener listener)
    {
        _listener = listener;
        _joinWait = new(this);
        _endWait = new(this);
    }

    public RoomInfo? CurrentRoom { get; protected set; }
    public RoomClient LocalClient => _listener.LocalClient;
    public bool IsReady => LocalClient.isReady;

    /// <summary>Null until the service is registered on a carrier.</summary>
    public VorlanProxy? proxy { get; protected set; }

    protected virtual TimeProvider Time => TimeProvider.System;

    public bool HasReturned { get; private set; }

    public string Password { private get; set; } = "";

    public abstract bool IsMaster();

    public abstract bool IsCutOff { get; }

    public abstract void Rejoin();

    public string? NamedMaster
    {
        get
        {
            using var scope = Enter();
            return clients.Find(client => client.isMaster)?.clientId;
        }
    }

    public bool IsRunning() => CurrentRoom is { running: true };

    public void SetGameRoomListener(GameReadyListener? listener)
    {
        if (listener is null)
            LogTools.Error("[ RoomService ] GameRoomListener cannot be null");
        else
            _listener.gameRoomListener = listener;
    }

    public void BindRoomRuntimeListener(RoomRuntimeListener? listener)
    {
        using var scope = Enter();
        // Each match binds its own. A start does not count: a host can send many.
        _frameSizes.Clear();
        _matchBytes = 0;
        _listener.RuntimeListener = listener;
        Notify(events => events.ReportMissedNews());
    }

    /// <summary>This master has ended the match, and nobody has confirmed it yet.</summary>
    protected bool AwaitsEnd => _endWait.IsRunning;

    protected abstract void OnSendRoomMessage(RoomType kind, RoomMessage message, RoomTarget target);

    /// <summary>Tells whoever should know that the room has changed.</summary>
    protected abstract void OnNotifyRoomStateChange();

    protected Scope Enter() => new(this);

    /// <summary>Raises an event once the lock is released, in the order of the calls.</summary>
    protected void Notify(Action<CombinedP2PListener> raise) => AfterUnlock(() => raise(_listener));

    protected void AfterUnlock(Action work) => (_afterUnlock ??= []).Add(work);

    /// <summary>Reports how a create or a join has ended; an empty reason is a success.</summary>
    protected void ReportJoin(string reason, RoomInfo? room) =>
        Notify(listener => listener.OnJoinResponse(reason, room));

    protected void SendRoomMessage(RoomType kind, RoomMessage message, RoomTarget target, Enum? subType = null)
    {
        message.subType = Convert.ToByte(subType);
        if (NetworkLog.Traces)
            LogTools.Process("[ RoomService ] {0} {1} {2}", [kind, subType, target]);
        if (proxy is null)
            LogTools.Warn("[ RoomService ] Proxy is null, cannot send message");
        else
            OnSendRoomMessage(kind, message, target);
    }

    /// <param name="id">That of the room on a centre, which knows the player. On the local network the player's.</param>
    protected void SendJoin(string? id)
    {
        var isLocked = Password != "";
        var data = isLocked ? Wire.Encode(new LockedJoinRequest(LocalClient.data, Password)) : LocalClient.data;
        SendRoomMessage(
            RoomType.Join,
            new(data, false, id),
            RoomTarget.Master,
            isLocked ? JoinSubType.Locked : JoinSubType.Normal
        );
    }

    /// <summary>The local member's data, readiness and id.</summary>
    protected RoomMessage CreateRoomMessage() => new(LocalClient.data, LocalClient.isReady, LocalClient.clientId);

    /// <summary>A waiting room tells a new number of places where a running one has its id.</summary>
    protected static RoomMessage CreateRoomMessageFromRoom(RoomInfo room)
    {
        var places = room.hasNewNumber ? $"{room.number}" : "";
        return new(room.data, room.running, room.running ? room.identity : places);
    }

    protected RoomClient? FindClientById(string id) => clients.Find(client => client.clientId == id);

    /// <summary>Takes the room of a match that an earlier start of the game has left.</summary>
    protected void EnterLeftMatch(RoomInfo room, string clientId)
    {
        SetMatchRoom(room.identity ?? "", clientId);
        room.running = true;
        room.clients = 1;
        CurrentRoom = room;
        HasReturned = true;
    }

    /// <summary>
    /// Waits for the answer to a create or a join, in place of an earlier wait. Whoever returns to a match asks again without end:
    /// missing frames tell if nobody answers.
    /// </summary>
    protected void AwaitAdmission(RoomInfo room)
    {
        waitCurrentRoom = room;
        _joinWait.Start(IsRunning() ? Rejoin : () => OnNotAdmitted(NoAnswer));
    }

    /// <summary>Ends the wait for an answer, and gives the room that was awaited.</summary>
    protected RoomInfo? EndAdmissionWait()
    {
        var awaited = waitCurrentRoom;
        waitCurrentRoom = null;
        _joinWait.Stop();
        return awaited;
    }

    /// <summary>A create or a join was refused or not answered.</summary>
    protected virtual void OnNotAdmitted(string reason)
    {
        // A created room is current from the start; a room that is being rejoined stays.
        if (EndAdmissionWait() is { running: false } awaited && awaited == CurrentRoom)
            ClearRoom();
        if (CurrentRoom is null)
            clients.Clear();
        ReportJoin(reason, CurrentRoom);
    }

    protected virtual void ClearRoom()
    {
        LogTools.Process("[ RoomService ] ClearRoom");
        EndAdmissionWait();
        _endWait.Stop();
        _listener.OnClear();
        CurrentRoom = null;
        LocalClient.isReady = false;
        LocalClient.isMaster = false;
        ResetFrames();
        clients.Clear();
    }

    /// <summary>The carrier is gone: the list of rooms goes too.</summary>
    protected void OnClear()
    {
        using var scope = Enter();
        ClearRoom();
        roomInfos.Clear();
    }

    protected readonly ref struct Scope
    {
        private readonly RoomService _service;

        public Scope(RoomService service)
        {
            _service = service;
            service._lock.Enter();
            service._depth++;
        }

        public void Dispose()
        {
            List<Action>? pending = null;
            if (--_service._depth == 0)
                (pending, _service._afterUnlock) = (_service._afterUnlock, null);
            _service._lock.Exit();
            pending?.ForEach(work => work());
        }
    }

    /// <summary>A timeout on the proxy that acts only while it is the latest one.</summary>
    private sealed class AnswerWait(RoomService service)
    {
        private int _id;

        public bool IsRunning => _id > 0;

        public void Start(Action expired)
        {
            Stop();
            var id = 0;
            _id = id = service.proxy?.AddCallback(Expire, AnswerSeconds) ?? 0;

            void Expire()
            {
                using var scope = service.Enter();
                if (_id != id)
                    return;
                _id = 0;
                expired();
            }
        }

        /// <summary>True when an answer was awaited.</summary>
        public bool Stop()
        {
            var wasWaiting = IsRunning;
            service.proxy?.RemoveCallback(_id);
            _id = 0;
            return wasWaiting;
        }
    }
}

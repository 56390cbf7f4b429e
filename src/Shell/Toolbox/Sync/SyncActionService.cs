namespace Kiv;

using Hexmarch.Engine;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// Ties a scene's own logic to the current room: typed messages between master and members, and the master's check that
/// everybody is there. It takes the room's traffic for itself, so a scene has either this or a match core.
/// </summary>
public sealed class SyncActionService : GameService, RoomRuntimeListener
{
    private const float SecondsBetweenChecks = 1;
    private const float SecondsOfARound = 15;

    public static readonly SyncActionService single = new();

    private HashSet<string> _answered = [];
    private RoomRuntimeAction? _room;
    private volatile Task? _task;
    private int _checkId;
    private double _nextCheck;
    private double _endOfRound;

    public enum MessageType
    {
        Check,
        Start,
        Restart,
        Action,
        Frame,
        AllFrame,
        GetFrame,
        Die,
        Stop,
        End,
        Settlement,
    }

    /// <summary>The scene's logic. All calls but the timeout come on a receive thread.</summary>
    public interface Task
    {
        void HandleStart();
        void HandleCheck(object? payload);

        /// <summary>A member has answered a check for the first time.</summary>
        void HandleReady(string userId);
        void HandleRestart(string userId);
        void HandleAction(string userId, object? payload);
        void HandleFrame(int frameIndex, object?[] values);
        void HandleDie();

        /// <summary>For the scene itself, like <see cref="HandleAllFrame"/>: no message leads here.</summary>
        void HandleStop();
        void HandleEnd(object? payload);
        void HandleSettlement(object? payload);
        void HandleAllFrame(object? payload);
        void HandleGetFrame(string userId, object? payload);
        void HandleError(string reason);
        void ConnectTimeOut();
    }

    /// <summary>The scene sets it. What is sent in the wrong role is dropped.</summary>
    public bool master { get; set; }
    public bool checking { get; private set; }

    public void OnInit()
    {
        _answered = [];
        _task = null;
        checking = false;
    }

    public void OnUpdate()
    {
        if (!checking)
            return;
        var now = Stage.Clock.ExactTime;
        if (now > _endOfRound)
        {
            checking = false;
            _task?.ConnectTimeOut();
        }
        else if (now > _nextCheck)
        {
            _nextCheck = now + SecondsBetweenChecks;
            Broadcast(MessageType.Check, _checkId);
        }
    }

    public void OnDestroy() => Close();

    /// <param name="room">The current one, unless another is given.</param>
    public void Open(RoomRuntimeAction? room = null)
    {
        _room = room ?? Halvex.Client.RoomRuntimeAction;
        _room.BindRoomRuntimeListener(this);
    }

    public void Close()
    {
        _room?.BindRoomRuntimeListener(null);
        _room = null;
    }

    /// <summary>From now on a member answers checks.</summary>
    public void Ready(Task task) => _task = task;

    /// <summary>For the master: asks the members once a second, until <see cref="ConnectAll"/> or the timeout.</summary>
    public void Connect(int id)
    {
        if (!master)
            return;
        checking = true;
        _checkId = id;
        _nextCheck = double.MinValue;
        _endOfRound = Stage.Clock.ExactTime + SecondsOfARound;
    }

    public void ConnectAll() => checking = false;

    public void Broadcast(MessageType type, object? payload)
    {
        if (master)
            _room?.BroadcastRoom(Message(type, payload));
    }

    public void Notice(MessageType type, string userId, object? payload)
    {
        if (master)
            _room?.SendToClient(userId, Message(type, payload));
    }

    public void Send(MessageType type, object? payload)
    {
        if (!master)
            _room?.SendToMaster(Message(type, payload));
    }

    public void SendFrame(long frameIndex, object?[] values) => _room?.SendFrame(frameIndex, Wire.Encode(values));

    public void ReceiveFromClient(GamePlayer player, object? message)
    {
        var (type, payload) = Read(message);
        LogTools.Action("ReceiveFromClient: {0} {1} {2}", [nameof(SyncActionService), player.UserId, type]);
        if (_task is not { } task)
            return;
        switch (type)
        {
            case MessageType.Check when _answered.Add(player.UserId):
                task.HandleReady(player.UserId);
                break;
            case MessageType.Restart:
                task.HandleRestart(player.UserId);
                break;
            case MessageType.Action:
                task.HandleAction(player.UserId, payload);
                break;
            case MessageType.GetFrame:
                task.HandleGetFrame(player.UserId, payload);
                break;
        }
    }

    public void ReceiveFromMaster(object? message)
    {
        var (type, payload) = Read(message);
        if (_task is not { } task)
            return;
        switch (type)
        {
            case MessageType.Check:
                Send(MessageType.Check, null);
                task.HandleCheck(payload);
                break;
            case MessageType.Start:
                task.HandleStart();
                break;
            case MessageType.Die:
                task.HandleDie();
                break;
            case MessageType.End:
                task.HandleEnd(payload);
                break;
            case MessageType.Settlement:
                task.HandleSettlement(payload);
                break;
        }
    }

    public void ReceiveFrame(FrameData frameData) =>
        _task?.HandleFrame((int)frameData.frameIndex, Wire.Require<object?[]>(frameData.data));

    public void OnError(string reason) => _task?.HandleError(reason);

    void RoomRuntimeListener.OnMasterSwitch(GamePlayer newMaster) { }

    void RoomRuntimeListener.OnPlayerLeave(GamePlayer player, byte exitSubType) { }

    void RoomRuntimeListener.ReceiveChat(string senderId, object? message) { }

    private static object?[] Message(MessageType type, object? payload) => [(int)type, payload];

    private static (MessageType Type, object? Payload) Read(object? message)
    {
        var items = new Items(message as object?[]);
        return ((MessageType)items.Int(0), items[1]);
    }
}

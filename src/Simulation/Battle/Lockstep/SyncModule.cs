namespace Core;

using Kiv;
using Kiv.Halvex.Core;
using MessagePack;

/// <summary>
/// The lock-step connection between a match and its room. It carries messages between master and clients, relays
/// frames, and runs the start check that tells the master when all clients are ready.
/// </summary>
public sealed partial class SyncModule : ModuleBase
{
    public const float CHECK_TIMEOUT = 15;
    private const double CheckInterval = 1;
    private const string DesyncMessage = "desync";

    /// <summary>Guards the start check, which both the main thread and the network thread use.</summary>
    private readonly Lock _check = new();
    private readonly HashSet<string> checkMap = [];
    private bool checking;
    private double _time;
    private double checkTime;
    private double startCheckTime;
    private SyncHandle? _handle;
    private volatile bool ready;

    /// <summary>The room; the match core sets it before <see cref="Open"/>.</summary>
    public RoomRuntimeAction? action { get; set; }

    /// <summary>Whether this peer is the room's master. Set by the match core.</summary>
    public bool master { get; set; }

    public override string Key => "Sync";
    public override int Priority => 5;

    public override void OnInit()
    {
        lock (_check)
        {
            checkMap.Clear();
            checkTime = 0;
        }
        ready = false;
    }

    public override void OnDestroy() => Close();

    public void Bind(RoomRuntimeAction? a) => action = a;

    public void Open()
    {
        LogTools.Process("[SyncModule] Open: action={0}, master={1}", [RoomName, master]);
        action?.BindRoomRuntimeListener(this);
    }

    public void Close() => action?.BindRoomRuntimeListener(null);

    /// <summary>Sets the match core. From now on a client answers the master's checks.</summary>
    public void Ready(SyncHandle n)
    {
        _handle = n;
        ready = true;
    }

    /// <summary>Starts the check for clients. Master only.</summary>
    public void Connect() => SetChecking(true);

    public void ConnectAll() => SetChecking(false);

    public void CheckConnect() => Broadcast(SyncMessageType.Check, null);

    private void SetChecking(bool on)
    {
        if (!master)
            return;
        lock (_check)
            checking = on;
    }

    public override void OnUpdate(float deltaTime)
    {
        bool sendCheck;
        bool timedOut;
        lock (_check)
        {
            _time += deltaTime;
            if (!checking)
                return;
            sendCheck = _time > checkTime;
            if (sendCheck)
            {
                if (checkTime == 0)
                    startCheckTime = _time;
                checkTime = _time + CheckInterval;
            }
            timedOut = startCheckTime > 0 && _time - startCheckTime > CHECK_TIMEOUT;
            if (timedOut)
                checking = false;
        }
        if (sendCheck)
            CheckConnect();
        if (!timedOut)
            return;
        LogTools.Error("[SyncModule] Check timeout after {0}s", [CHECK_TIMEOUT]);
        _handle?.ConnectTimeOut();
    }

    /// <summary>From the master to all clients.</summary>
    public void Broadcast(SyncMessageType type, object? message)
    {
        if (master)
            action?.BroadcastRoom(Message(type, message));
    }

    /// <summary>Asks every client to write its report. Older versions ignore the message.</summary>
    public void BroadcastDesync(int frame) => Broadcast(SyncMessageType.Custom, new object?[] { DesyncMessage, frame });

    /// <summary>From the master to one client.</summary>
    public void Notice(SyncMessageType type, string cId, object? message)
    {
        if (master)
            action?.SendToClient(cId, Message(type, message));
    }

    /// <summary>From a client to the master.</summary>
    public void Send(SyncMessageType type, object? message)
    {
        LogTools.Process("[SyncModule] Send: type={0}, master={1}, action={2}", [type, master, RoomName]);
        if (!master)
            action?.SendToMaster(Message(type, message));
    }

    /// <summary>Hands a played frame to the room, which relays it to all clients.</summary>
    public void SendFrame(long frameIndex, object?[] frameData) =>
        action?.SendFrame(frameIndex, MessagePackSerializer.Serialize<object?[]>(frameData));

    public void RequestAllFrames()
    {
        LogTools.Process("[SyncModule] RequestAllFrames: from frame 0");
        action?.RequestFrameSync(0);
    }

    public void RequestMissingFrames(int fromFrame)
    {
        LogTools.Process("[SyncModule] RequestMissingFrames: from frame {0}", [fromFrame]);
        action?.RequestFrameSync(fromFrame);
    }

    private string RoomName => action?.GetType().Name ?? "null";

    private static object?[] Message(SyncMessageType type, object? payload) => [(int)type, payload];
}

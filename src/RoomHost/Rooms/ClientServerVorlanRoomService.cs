namespace Kiv.ClientServer;

using System.Buffers.Binary;
using System.Collections.Concurrent;
using System.Text;
using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>
/// The room host's end of the centre's room service. Commands about rooms and players' messages wait in one queue, so they
/// reach the rooms on the main thread and in the order in which they arrived.
/// </summary>
public sealed class ClientServerVorlanRoomService(ServiceRoomManager rooms) : NetworkListener, ServiceListener
{
    public static readonly ClientServerVorlanRoomService Listener = new(ServiceRoomManager.Instance);

    private static readonly TimeSpan JoinTimeout = TimeSpan.FromSeconds(20);

    /// <summary>A message waits for the pump's next pass, and a ping may overtake it.</summary>
    private const int LongestPassMs = 1000;

    private const int UnansweredPings = 3;

    private readonly ConcurrentQueue<(byte Code, byte[] Body)> _serviceEventQueue = [];
    private readonly ClientServerAuthPlugin _authPlugin = new();

    /// <summary>
    /// What the centre may not have received, oldest first. A broken line can swallow it without a word, and a match lacks no
    /// frame.
    /// </summary>
    private readonly Queue<(long SentAt, ServiceMessage Message)> _unconfirmed = [];
    private Vorlan? _centre;
    private VorlanProxy? _proxy;
    private volatile bool _hasReturned;

    /// <summary>With the room's id, its record and the match data.</summary>
    public event Action<string, RoomInfo?, byte[]?>? OnServiceJoinRoom;
    public event Action<string>? OnServiceStartRoom;
    public event Action<string>? OnServiceCloseRoom;

    /// <summary>
    /// False while the centre is silent. Its players cannot act then, whether it stands still or the line is broken, so no
    /// match may go on.
    /// </summary>
    public static bool IsHeard => Listener._centre is { IsConnected: true, PP: < UnansweredPings };

    public static void Register(Vorlan vorlan, byte no) => Listener.Attach(vorlan, no);

    public static void RefreshToken(string token) => Listener._proxy?.Auth(token);

    public static void Join() => Listener._proxy?.Join();

    /// <summary>True when the centre accepts the token; false when it refuses it, cannot be reached or stays silent.</summary>
    public static async Task<bool> JoinAsync()
    {
        var answer = new TaskCompletionSource<bool>(TaskCreationOptions.RunContinuationsAsynchronously);
        Listener._authPlugin.OnAuthCompleted = isAccepted => answer.TrySetResult(isAccepted);
        Join();
        return await Task.WhenAny(answer.Task, Task.Delay(JoinTimeout)) == answer.Task && answer.Task.Result;
    }

    public static void LeaveCenter() => Listener._proxy?.Leave();

    public static void Tick() => Listener.ProcessQueue();

    public VorlanProxy Attach(Vorlan vorlan, byte no)
    {
        _centre = vorlan;
        // The pongs of one link would confirm what another has swallowed.
        vorlan.HasOneLink = true;
        _proxy = vorlan.Register(no, this);
        _proxy.Plugin(_authPlugin);
        rooms.SendMessageCallback = SendServiceMessage;
        LogTools.Process("[ClientServerVorlanRoomService] 已注册, no={0}", [no]);
        return _proxy;
    }

    public void ProcessQueue()
    {
        if (_hasReturned)
        {
            _hasReturned = false;
            for (var left = _unconfirmed.Count; left > 0; left--)
                SendServiceMessage(_unconfirmed.Dequeue().Message);
        }
        while (_unconfirmed.TryPeek(out var oldest) && oldest.SentAt < _centre!.ArrivedUntil - LongestPassMs)
            _unconfirmed.Dequeue();
        while (_serviceEventQueue.TryDequeue(out var message))
            Process(message.Code, message.Body);
    }

    public override void OnConnect(bool success)
    {
        if (!success)
            _authPlugin.OnAuthRefresh("the centre cannot be reached");
    }

    public override void OnReconnect(bool success) => _hasReturned |= success;

    public bool OnAcceptAsync(byte code, MessageReader message)
    {
        if (message.ReadBytes() is { Length: > 0 } body)
            _serviceEventQueue.Enqueue((code, body));
        return true;
    }

    public void OnAcceptSync(byte code, object?[]? objects) { }

    /// <summary>A message that cannot be read is dropped with a warning.</summary>
    internal void Process(byte code, byte[] body)
    {
        try
        {
            if (code == ServiceEventCode.ServiceEvent)
                ProcessServiceEvent((ServiceSubType)body[0], body.AsSpan(1));
            else
                ProcessRoomEvent(body);
        }
        catch (InvalidDataException error)
        {
            PlatformLog.Warning($"[ClientServerVorlanRoomService] message {code} is dropped: {error.Message}");
        }
    }

    private void SendServiceMessage(ServiceMessage message)
    {
        _unconfirmed.Enqueue((_centre!.LocalTimestamp(), message));
        // On the return everything goes in its order.
        if (_centre.IsConnected && !_hasReturned)
            Write(message);
    }

    private void Write(ServiceMessage message) =>
        _proxy!.Send((byte)message.Event, Wire.Encode<object?[]>([message.RoomId, message.Event, message.Data]));

    private void ProcessServiceEvent(ServiceSubType subType, ReadOnlySpan<byte> payload)
    {
        switch (subType)
        {
            case ServiceSubType.JoinRoom:
                HandleServiceJoinRoom(payload);
                break;
            case ServiceSubType.StartRoom:
                HandleServiceStartRoom(ReadRoomId(ref payload));
                break;
            case ServiceSubType.HoldRoom:
                rooms.GetRunner(ReadRoomId(ref payload))?.Hold();
                break;
            case ServiceSubType.CloseRoom:
                HandleServiceCloseRoom(ReadRoomId(ref payload));
                break;
            case ServiceSubType.Heartbeat:
                break;
            default:
                LogTools.Warn("[ClientServerVorlanRoomService] Unknown service subType: {0}", [subType]);
                break;
        }
    }

    private void HandleServiceJoinRoom(ReadOnlySpan<byte> payload)
    {
        var roomId = ReadRoomId(ref payload);
        var roomInfo = ReadField(ref payload);

        // The centre's own number, which means nothing to a host.
        ReadInt32BigEndian(ref payload);
        var matchData = ReadField(ref payload);
        LogTools.Process(
            "[ClientServerVorlanRoomService] ServiceJoinRoom: roomId={0}, extraDataLen={1}",
            [roomId, matchData?.Length ?? 0]
        );
        var record = roomInfo is null ? null : Wire.Decode<RoomInfo>(roomInfo);
        rooms.JoinRoom(roomId, record, matchData);
        OnServiceJoinRoom?.Invoke(roomId, record, matchData);
    }

    private void HandleServiceCloseRoom(string roomId)
    {
        rooms.LeaveRoom(roomId);
        OnServiceCloseRoom?.Invoke(roomId);
    }

    private void HandleServiceStartRoom(string roomId)
    {
        if (rooms.GetRunner(roomId) is { } runner)
            runner.OnGameStarted();
        else
            LogTools.Error("[ClientServerVorlanRoomService] StartRoom: Runner not found for {0}", [roomId]);
        OnServiceStartRoom?.Invoke(roomId);
    }

    private void ProcessRoomEvent(byte[] body)
    {
        var items = new Items(Wire.Require<object?[]>(body));
        var message = Wire.Require<RoomMessage>(items.Bytes(2));
        rooms.DispatchMessage(items.Text(0), message.clientId, (byte)items.Int(1), message.data);
    }

    private static string ReadRoomId(ref ReadOnlySpan<byte> payload) =>
        Encoding.UTF8.GetString(ReadField(ref payload) ?? []);

    /// <summary>A length and so many bytes, or those that remain; null when there are none.</summary>
    private static byte[]? ReadField(ref ReadOnlySpan<byte> payload)
    {
        var length = Math.Min(ReadInt32BigEndian(ref payload), payload.Length);
        if (length < 1)
            return null;
        var field = payload[..length].ToArray();
        payload = payload[length..];
        return field;
    }

    private static int ReadInt32BigEndian(ref ReadOnlySpan<byte> payload)
    {
        if (!BinaryPrimitives.TryReadInt32BigEndian(payload, out var value))
            throw new InvalidDataException("a length is cut off");
        payload = payload[sizeof(int)..];
        return value;
    }
}

namespace Kiv.ClientServer;

using Hexmarch;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// The rooms of this host, each with the runner of its game. For the main thread: the room service queues whatever the
/// centre sends. An exception in one room's game closes that room and leaves the others alone.
/// </summary>
public sealed class ServiceRoomManager
{
    public static readonly ServiceRoomManager Instance = new();

    /// <summary>
    /// After that, the other rooms stand still until the next pass. The dearest come last, so hundreds of such matches slow down only
    /// each other.
    /// </summary>
    private static readonly TimeSpan LongestPass = TimeSpan.FromSeconds(0.05);

    private readonly Dictionary<string, ServiceRoom> _rooms = [];
    private readonly Dictionary<string, ServiceRoomRunner> _runners = [];
    private readonly List<ServiceRoomRunner> _pass = [];
    private IGameRoomLogicFactory? _logicFactory;

    public event Action<ServiceRoom>? OnRoomJoined;
    public event Action<ServiceRoomRunner>? OnRunnerCreated;
    public event Action<string>? OnRunnerDestroyed;
    public event Action<string>? OnRoomLeft;

    /// <summary>A player's message has been handed to the room's runner, with its event number and data.</summary>
    public event Action<ServiceRoom, byte, byte[]>? OnRoomMessage;

    /// <summary>Where messages to the centre leave.</summary>
    public Action<ServiceMessage>? SendMessageCallback { get; set; }

    /// <summary>Measures what the rooms cost.</summary>
    public TimeProvider Time { get; init; } = TimeProvider.System;

    public int RoomCount => _rooms.Count;

    public void Initialize() => LogTools.Process("[ServiceRoomManager] 初始化");

    public void SetGameLogicFactory(IGameRoomLogicFactory factory)
    {
        _logicFactory = factory;
        LogTools.Process("[ServiceRoomManager] 游戏逻辑工厂已设置");
    }

    public ServiceRoom? GetRoom(string roomId) => _rooms.GetValueOrDefault(roomId);

    public ServiceRoomRunner? GetRunner(string roomId) => _runners.GetValueOrDefault(roomId);

    public List<ServiceRoom> GetAllRooms() => [.. _rooms.Values];

    public List<ServiceRoomRunner> GetAllRunners() => [.. _runners.Values];

    /// <summary>Sets a new room's game up. A room that is there already stays as it is.</summary>
    public ServiceRoom JoinRoom(string roomId, RoomInfo? roomInfo, byte[]? data)
    {
        if (_rooms.TryGetValue(roomId, out var room))
        {
            LogTools.Warn("[ServiceRoomManager] 房间已存在: {0}", [roomId]);
            return room;
        }
        room = new(roomId, roomInfo, data);
        _rooms.Add(roomId, room);
        LogTools.Process(
            "[ServiceRoomManager] 加入房间: {0}, roomInfo.identity={1}, dataLen={2}",
            [roomId, roomInfo?.identity ?? "null", data?.Length ?? 0]
        );
        OnRoomJoined?.Invoke(room);
        CreateRunner(room);
        return room;
    }

    public void LeaveRoom(string roomId)
    {
        if (_runners.Remove(roomId, out var runner))
        {
            runner.Destroy();
            LogTools.Process("[ServiceRoomManager] Runner 已销毁: {0}", [roomId]);
            OnRunnerDestroyed?.Invoke(roomId);
        }
        if (!_rooms.Remove(roomId))
        {
            LogTools.Warn("[ServiceRoomManager] 房间不存在: {0}", [roomId]);
            return;
        }
        LogTools.Process("[ServiceRoomManager] 离开房间: {0}", [roomId]);
        OnRoomLeft?.Invoke(roomId);
    }

    /// <summary>Starts a room's game from this side, and tells the centre.</summary>
    public void StartRoom(string roomId, byte[]? startData)
    {
        BroadcastToRoom(roomId, (int)RoomType.Control, startData);
        if (SendMessageCallback is null)
            return;
        LogTools.Process("[ServiceRoomManager] 房间游戏启动: roomId={0}", [roomId]);
        GetRunner(roomId)?.OnGameStarted();
    }

    /// <summary>Asks the centre to dismiss the room. It stays until the centre's close command arrives.</summary>
    public void CloseRoom(string roomId)
    {
        LogTools.Process("[ServiceRoomManager] CloseRoom: {0}", [roomId]);
        var disband = new RoomMessage(null, false, "", (byte)ExitSubType.Disband);
        BroadcastToRoom(roomId, (int)RoomType.Exit, Wire.Encode(disband));
        LogTools.Process("[ServiceRoomManager] CloseRoom: sent Exit+Disband to quarn, roomId={0}", [roomId]);
    }

    public void Clear()
    {
        foreach (var runner in _runners.Values)
            runner.Destroy();
        _runners.Clear();
        _rooms.Clear();
        LogTools.Process("[ServiceRoomManager] 已清理所有房间和 Runner");
    }

    public void UpdateAll(float deltaTime)
    {
        // A copy: a room that ends may be closed before the pass is over.
        _pass.AddRange(_runners.Values);
        _pass.ForEach(runner => runner.ForgetLoad(deltaTime));
        _pass.Sort(static (one, other) => one.Load.CompareTo(other.Load));
        var begin = Time.GetTimestamp();
        foreach (var runner in _pass)
        {
            runner.Update(deltaTime);
            if (Time.GetElapsedTime(begin) >= LongestPass)
                break;
        }
        _pass.Clear();
    }

    public void DispatchMessage(string roomId, string? playerId, byte eventType, byte[] data)
    {
        if (GetRunner(roomId) is not { } runner)
        {
            LogTools.Warn("[ServiceRoomManager] 分发消息失败，Runner 不存在: {0}", [roomId]);
            return;
        }
        if (eventType == (byte)RoomType.Exit)
            runner.HandlePlayerLeave(new GamePlayer(isLocal: false, playerId));
        else
            runner.HandleMessage(playerId, eventType, data);
        OnRoomMessage?.Invoke(runner.Room, eventType, data);
    }

    public void Dispatch(string roomId, byte eventType, byte[] data) => DispatchMessage(roomId, null, eventType, data);

    public void BroadcastToRoom(string roomId, int eventType, byte[]? data) =>
        Send(ServiceMessage.Broadcast(roomId, eventType, data));

    public void SendFrame(string roomId, byte[] frameData) => Send(ServiceMessage.Frame(roomId, frameData));

    private void CreateRunner(ServiceRoom room)
    {
        if (_logicFactory is null)
        {
            LogTools.Warn("[ServiceRoomManager] 游戏逻辑工厂未设置，无法创建 Runner");
            return;
        }
        if (_logicFactory.Create(room.RoomId, room.RoomInfo, room.Data) is not { } logic)
        {
            PlatformLog.Error($"[ServiceRoomManager] 工厂创建游戏逻辑失败: {room.RoomId}");
            return;
        }
        var runner = new ServiceRoomRunner(room, logic, this);
        _runners.Add(room.RoomId, runner);
        runner.Initialize();
        LogTools.Process("[ServiceRoomManager] Runner 已创建并初始化: {0}", [room.RoomId]);
        OnRunnerCreated?.Invoke(runner);
        runner.Start();
    }

    private void Send(ServiceMessage message)
    {
        if (SendMessageCallback is { } send)
            send(message);
        else
            PlatformLog.Error("[ServiceRoomManager] SendMessageCallback 未设置");
    }
}

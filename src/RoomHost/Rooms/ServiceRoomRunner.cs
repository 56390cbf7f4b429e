namespace Kiv.ClientServer;

using Core;
using Hexmarch;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// The life of one room's game. Every call into the game is guarded: after an exception its state is unknown, so the
/// players are told and the room is closed.
/// </summary>
public sealed class ServiceRoomRunner
{
    public const string FailureText = "server_error";

    /// <summary>Seconds in all. Else a player who goes away again and again could occupy a host for ever.</summary>
    private const float LongestHold = 300;

    private readonly ServiceRoomManager _manager;
    private IGameRoomLogic? _gameLogic;
    private bool _hasFailed;
    private bool _isHeld;
    private float _holdLeft = LongestHold;

    public ServiceRoomRunner(ServiceRoom room, IGameRoomLogic gameLogic, ServiceRoomManager manager)
    {
        Room = room;
        RuntimeAction = new(room.RoomId, manager);
        _gameLogic = gameLogic;
        _manager = manager;
        gameLogic.SetRuntimeAction(RuntimeAction);
    }

    public event Action<ServiceRoomRunner>? OnGameStartedEvent;

    /// <summary>The runner has stopped, and its game is destroyed.</summary>
    public event Action<ServiceRoomRunner>? OnGameEnded;

    public ServiceRoom Room { get; }
    public string RoomId => Room.RoomId;
    public ServiceRoomRuntimeAction RuntimeAction { get; }
    public bool IsRunning { get; private set; }

    /// <summary>
    /// Seconds that its updates have taken. In ten seconds of the game, half of it is forgotten. While it is held, nothing is: a hundred
    /// that come back together would else be updated before all others, however much they cost.
    /// </summary>
    public double Load { get; private set; }

    private bool StandsStill => _isHeld && _holdLeft > 0;

    /// <summary>Sets the game up.</summary>
    public void Initialize() =>
        Call(static (logic, room) => logic.OnInitialize(room.RoomId, room.RoomInfo, room.Data), Room);

    /// <summary>From now on the game is updated, also before the centre starts it.</summary>
    public void Start()
    {
        if (IsRunning)
        {
            LogTools.Warn("[ServiceRoomRunner] 房间已在运行: {0}", [RoomId]);
            return;
        }
        IsRunning = !_hasFailed;
        LogTools.Process("[ServiceRoomRunner] Runner 启动，等待游戏开始: {0}", [RoomId]);
    }

    /// <summary>Also lets a held game go on.</summary>
    public void OnGameStarted()
    {
        _isHeld = false;
        LogTools.Process("[ServiceRoomRunner] 游戏正式开始: {0}", [RoomId]);
        Call(logic => logic.OnGameStart());
        OnGameStartedEvent?.Invoke(this);
    }

    /// <summary>The game stands still until it is started again, or a player's time to return is over.</summary>
    public void Hold() => _isHeld = true;

    public void Update(float deltaTime)
    {
        var begin = _manager.Time.GetTimestamp();
        if (StandsStill)
            _holdLeft -= deltaTime;
        else if (IsRunning)
            Call(static (logic, seconds) => logic.OnUpdate(seconds), deltaTime);
        Load += _manager.Time.GetElapsedTime(begin).TotalSeconds;
    }

    public void ForgetLoad(float deltaTime)
    {
        if (!StandsStill)
            Load *= Math.Pow(0.5, deltaTime / 10);
    }

    public void HandleMessage(string? playerId, byte eventType, byte[] data) =>
        Call(logic => logic.OnPlayerMessage(playerId, eventType, data));

    public void HandlePlayerDisconnect(string playerId)
    {
        LogTools.Process("[ServiceRoomRunner] 玩家断线: roomId={0}, playerId={1}", [RoomId, playerId]);
        Room.SetClientConnected(playerId, false);
        Call(logic => logic.OnPlayerDisconnect(playerId));
    }

    public void HandlePlayerReconnect(string playerId)
    {
        LogTools.Process("[ServiceRoomRunner] 玩家重连: roomId={0}, playerId={1}", [RoomId, playerId]);
        Room.SetClientConnected(playerId, true);
        Call(logic => logic.OnPlayerReconnect(playerId));
    }

    public void HandlePlayerJoin(GamePlayer player) => Call(logic => logic.OnPlayerJoin(player));

    public void HandlePlayerLeave(GamePlayer player)
    {
        _isHeld = false;
        Call(logic => logic.OnPlayerLeave(player));
    }

    public void HandlePlayerReady(GamePlayer player) => Call(logic => logic.OnPlayerReady(player));

    public void HandlePlayerChange(GamePlayer player) => Call(logic => logic.OnPlayerChange(player));

    /// <summary>Without a new record the room keeps its own.</summary>
    public void HandleRoomChange(RoomInfo? roomInfo)
    {
        Room.UpdateRoomInfo(roomInfo ?? Room.RoomInfo);
        Call(logic => logic.OnRoomChange(roomInfo));
    }

    public void DispatchFromClient(GamePlayer player, object? message) =>
        Call(_ => RuntimeAction.DispatchFromClient(player, message));

    public void DispatchFrame(FrameData frame) => Call(_ => RuntimeAction.DispatchFrame(frame));

    /// <summary>Ends a running game for good, also one that has failed. A second call does nothing.</summary>
    public void Stop()
    {
        if (_gameLogic is not { } logic || !(IsRunning || _hasFailed))
            return;
        _gameLogic = null;
        IsRunning = false;
        LogTools.Process("[ServiceRoomRunner] 停止房间: {0}", [RoomId]);
        try
        {
            logic.OnDestroy();
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"[ServiceRoomRunner] room {RoomId} failed while it was destroyed");
        }
        OnGameEnded?.Invoke(this);
    }

    public void Destroy()
    {
        Stop();
        LogTools.Process("[ServiceRoomRunner] 销毁房间运行器: {0}", [RoomId]);
        _gameLogic = null;
        RuntimeAction.BindRoomRuntimeListener(null);
    }

    private void Call(Action<IGameRoomLogic> work) => Call(static (logic, work) => work(logic), work);

    private void Call<T>(Action<IGameRoomLogic, T> work, T value)
    {
        if (_hasFailed || _gameLogic is null)
            return;
        try
        {
            work(_gameLogic, value);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"[ServiceRoomRunner] room {RoomId} failed and is closed");
            _hasFailed = true;
            IsRunning = false;
            RuntimeAction.BroadcastRoom(new object?[] { (int)SyncMessageType.Error, FailureText });
            _manager.CloseRoom(RoomId);
        }
    }
}

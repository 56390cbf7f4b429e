/*
 * Guards the order in which a room is passed through: ConnectGame, JoinGame, ReadyGame,
 * StartInitGame, FinishInitGame and finally LeaveGame. These steps check and set the static stage
 * under StageLock, then call listeners, the object synchronisation or the server after releasing
 * it. Online, the server's Info and Finish notices also move the stage; offline, the methods give
 * the listener the server's answers themselves. Clear brings the state back to None, after which a
 * new room can be entered.
 */
namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

public enum GameRoomStage
{
    None,
    Connect,
    Wait,
    Join,
    Ready,
    Init,
    Start,
    Finish,
}

public enum GameRoomStatus : byte
{
    Readying,
    Processing,
    End,
}

/// <summary>
/// Sent and received as bytes, so the numbers are part of the protocol: Join is 0, Process 6 and
/// Info 127.
/// </summary>
public enum RoomEvent : byte
{
    Join,
    Leave,
    Ready,
    ReadyAll,
    Broadcast,
    Exit,
    Process,
    Finish = 126,
    Info,
}

public enum GameBroadcastEvent : byte
{
    Init,
}

/// <summary>
/// Takes the player through the stages of one room on the game server; offline, the stages run without a server.
/// A step in the wrong stage throws and changes nothing. Each listener stays bound until the next one of its kind.
/// </summary>
public sealed partial class RoomConnect : NamespaceClient, ServiceAuthPlugin
{
    /// <summary>
    /// Initialised before the static fields below, so the constructor may hook up events but must
    /// not use StageLock or factory.
    /// </summary>
    public static readonly RoomConnect Listener = new();

    private static readonly Lock StageLock = new();
    /// <summary>
    /// Holds the listener of the latest step: ConnectGame, ReadyGame and StartInitGame each replace
    /// it, so room events reach whoever handles the current phase.
    /// </summary>
    private static GameRoomListener? _room;
    private static GameReadyListener? _ready;
    private static GameListener? _game;

    /// <summary>Waits until the synchronisation has accepted the player.</summary>
    private static Action? _onSync;

    private RoomConnect()
        : base(number: 2)
    {
        OnConnectEvent += OnConnected;
        OnReconnectEvent += OnReconnected;
        // Resets the room without telling a listener.
        OnDisconnectEvent += () => Clear(null);
    }

    public static GamePlayerFactory factory { get; } = new(() => AuthConnect.player);

    /// <summary>The room's name.</summary>
    public static string? Token { get; private set; }
    public static GameRoomStage stage { get; private set; }

    /// <summary>The room was entered before play began.</summary>
    public static bool first { get; private set; } = true;
    /// <summary>
    /// True from ConnectGame on, even before the server has answered.
    /// </summary>
    public static bool inRoom => stage != GameRoomStage.None;

    private static bool IsOffline => ConnectManager.isOfflineMode;

    public static void ConnectGame(string roomName, GameBeforeListener listener)
    {
        lock (StageLock)
        {
            // Both checks come before the assignments, so a refused call leaves the current room
            // untouched.
            Demand(!inRoom, $"[ Room ] stage {stage}, not Connect again");
            Demand(listener is not null, "Game Before Delegate empty");
            _room = listener;
            Token = roomName;
            stage = GameRoomStage.Connect;
            first = true;
        }
        // Offline the stage stays at Connect, as no Info will come; JoinGame therefore skips its
        // stage check offline.
        if (IsOffline)
            listener.OnEnterRoom(true);
        else
            Listener.n.Connect("token=" + roomName);
    }

    /// <summary>False when play is under way already: then the listener hears OnReady at once.</summary>
    /// <param name="onSync">Runs when the synchronisation is joined and has accepted the player.</param>
    public static bool JoinGame(bool online, Action? onSync)
    {
        lock (StageLock)
        {
            // Wait is demanded for a fresh room online. With play under way or offline, any stage
            // passes.
            Demand(stage == GameRoomStage.Wait || !first || IsOffline, "[ Room ] stage need wait， now:" + stage);
            stage = GameRoomStage.Join;
        }
        ConnectManager.ObjectSync.Join(factory, online, OnSyncJoined);
        // The listener called here is one bound by an earlier ReadyGame; without one, nothing is
        // called.
        if (first)
            LogTools.Process("[ Room ] join Game first");
        else
            _ready?.OnReady();
        return first;

        void OnSyncJoined(bool success)
        {
            if (!success)
            {
                // Ends like a failed connection: the room is cleared, then the listener hears
                // OnFailConnect.
                Listener.OnConnected(false);
                return;
            }
            // Stored before the plugin is set, so that an OnAuthSuccess that follows at once finds
            // it.
            _onSync = onSync;
            ConnectManager.ObjectSync.Plugin(Listener);
        }
    }

    public static void ReadyGame(GameReadyListener listener)
    {
        lock (StageLock)
        {
            Demand(listener is not null, "Game Ready Delegate empty");
            Demand(stage == GameRoomStage.Join, "[ Room ] stage need join, now:" + stage);
            _room = _ready = listener;
            stage = GameRoomStage.Ready;
        }
        listener.OnReady();
        // Online, OnReadyAll comes later through the server's ReadyAll notice.
        if (IsOffline)
            listener.OnReadyAll();
        else
            Listener.Emit(RoomEvent.Ready);
    }

    public static void StartInitGame(GameListener listener)
    {
        lock (StageLock)
        {
            Demand(listener is not null, "Game Delegate empty");
            Demand(stage == GameRoomStage.Ready, "[ Room ] stage need ready, now:" + stage);
            _room = _game = listener;
            stage = GameRoomStage.Init;
        }
        // The stage is Init already, so the listener may call Process from OnInitGame. The room's
        // name serves as the name of the area to enter.
        ConnectManager.ObjectSync.StartInit(listener);
        listener.OnInitGame();
        ConnectManager.ObjectSync.SwitchArea(Token ?? "", SyncMode.Single, vision: 0);
    }

    public static void FinishInitGame()
    {
        lock (StageLock)
        {
            Demand(stage == GameRoomStage.Init, "[ Room ] stage need startInitGame, now:" + stage);
            stage = GameRoomStage.Start;
        }
        _game?.OnStart();
    }

    /// <summary>A message of the running game to the others.</summary>
    public static void Process(object?[] data)
    {
        // Checked offline too, although nothing is sent then.
        Demand(stage is GameRoomStage.Init or GameRoomStage.Start, "[ Room ] stage need start or init, now:" + stage);
        if (!IsOffline)
            Listener.Emit(RoomEvent.Process, [Wire.Encode(data)]);
    }

    public static void EmitBroadcastCallback(
        byte code,
        Dictionary<byte, object> value,
        Action<object?[]?, string?>? callback
    ) => Listener.n.Emit((byte)RoomEvent.Broadcast, [code, Wire.Encode(value)], needSync: false, callback);

    /// <param name="exit">For good, and not only for now.</param>
    public static void LeaveGame(bool exit, Action? callback)
    {
        Demand(inRoom, "[ Room ] not rooming, need Join Room first");
        // After Finish the server is not asked. Otherwise both a reply and an error lead to Left,
        // so a refusal cannot keep the player in the room.
        if (IsOffline)
            Clear(callback);
        else if (stage == GameRoomStage.Finish)
            Left();
        else
            Listener.Ask(exit ? RoomEvent.Exit : RoomEvent.Leave, [], _ => Left(), _ => Left());

        void Left()
        {
            // If this raises OnDisconnectEvent, Clear runs without a callback first; the call
            // below then finds the state reset and still runs the caller's callback.
            Listener.n.Disconnect();
            ConnectManager.ObjectSync.Leave(force: true);
            Clear(callback);
        }
    }

    public void OnAuthRefresh(string reason)
    {
        if (inRoom)
            Emit(RoomEvent.Info);
    }

    /// <summary>
    /// Takes the action and empties the field in one step, so repeated successes run it once.
    /// </summary>
    public void OnAuthSuccess() => Interlocked.Exchange(ref _onSync, null)?.Invoke();

    public void OnAuthWait() { }

    /// <summary>
    /// Token, first and the listeners keep their values. The callback runs after the lock is
    /// released, so it may enter a new room.
    /// </summary>
    private static void Clear(Action? callback)
    {
        lock (StageLock)
        {
            stage = GameRoomStage.None;
            _onSync = null;
            factory.Clear();
        }
        callback?.Invoke();
    }

    /// <summary>
    /// The attribute tells the compiler that a false condition does not return, so a listener
    /// checked here counts as not null afterwards.
    /// </summary>
    private static void Demand([System.Diagnostics.CodeAnalysis.DoesNotReturnIf(false)] bool condition, string message)
    {
        if (!condition)
            throw new InvalidOperationException(message);
    }
}

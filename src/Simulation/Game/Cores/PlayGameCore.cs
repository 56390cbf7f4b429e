namespace Game;

using Core;
using Core.Defines;
using Hexmarch;
using Kiv;
using Kiv.Halvex.Core;

/// <summary>
/// A live match: offline, as a room's master, as a client or as a spectator. The owner calls <see cref="OnUpdate"/> and
/// then <see cref="global::Core.Core.Update"/> every engine frame, on the main thread. <para>Frames run on the main
/// thread or on the frame thread, and room messages arrive on the network thread. Work on the world goes through
/// <see cref="OnFrames"/>, work on the UI through <see cref="GameCore.OnMain"/>.</para>
/// </summary>
public partial class PlayGameCore() : GameCore("Play"), SyncHandle, FrameHandle
{
    /// <summary>A match only ever goes on to a later phase.</summary>
    private enum Phase
    {
        /// <summary>The world is being built.</summary>
        Loading,

        /// <summary>The master waits for its clients, and a client for the master.</summary>
        Waiting,

        /// <summary>The master has given the word, and the main thread will follow.</summary>
        Starting,

        /// <summary>The master's last moments before the first frame.</summary>
        CountingDown,
        Playing,

        /// <summary>No further frames. The result has yet to be shown.</summary>
        Over,
        Closed,
    }

    private readonly Lock _phaseChange = new();
    private volatile Phase _phase;
    private PlayGameCoreCallback? _callback;
    private GameAiModule _gameAiModule = null!;
    private ServerAiModule? _serverAiModule;
    private CoreMapHandle? _replayNormalTransfer;
    private CoreMapHandle? _replayThreadTransfer;
    private volatile bool _online;
    private volatile bool _room;
    private volatile bool _spectator;
    private volatile bool _thread;
    private float _delayElapsed;

    /// <summary>Returns the current room connection. The network layer sets it.</summary>
    public static Func<RoomRuntimeAction?> RoomRuntime { get; set; } = () => null;

    /// <summary>
    /// Computer players run on this peer only and send commands like humans. Set before <see cref="GameCore.Init"/>.
    /// </summary>
    public bool useServerAi;

    /// <summary>
    /// Compares the state hash after every frame and not only after every tenth, to find a desync. The switch -hashdebug
    /// turns it on.
    /// </summary>
    public bool hashDebug = Machine.CommandLine.Contains("-hashdebug");

    public SyncModule SyncModule { get; private set; } = null!;
    public bool Online => _online;
    public bool Room => _room;
    public bool Spectator => _spectator;

    private FrameModule Frames => GameModule.FrameModule;
    private bool IsWaiting => _phase == Phase.Waiting;
    private bool IsOver => _phase >= Phase.Over;
    private bool IsMatchMap => BaseMap.Type == DefineType.MatchMap;

    protected override void OnInit()
    {
        SyncModule = RegisterModule(new SyncModule());
        if (useServerAi)
            _serverAiModule = RegisterModule(new ServerAiModule { master = true });
        _gameAiModule = RegisterModule(new GameAiModule());
        _worldInbox = _inbox;
    }

    protected override void OnPostInit()
    {
        Logic.SetAiModule(_serverAiModule is null ? _gameAiModule : _serverAiModule);
        if (_serverAiModule is not null)
            LogTools.Process("[PlayGameCore] ServerAi mode enabled");
    }

    protected override void SetPlayer() => SetPlayer(UserId);

    protected override void OnEventNotify(string text) => InvokeCallback(callback => callback.OnEventNotify(text));

    protected override void OnProductionStage(int stage) =>
        InvokeCallback(callback => callback.OnProductionStage(stage));

    protected override void OnDoubleGold() => InvokeCallback(callback => callback.OnDoubleGold());

    protected override void OnTagAchievement(string tagName, string playerName, int identity) =>
        InvokeCallback(callback => callback.OnTagAchievement(tagName, playerName, identity));

    public void SetCallback(PlayGameCoreCallback? callback) => _callback = callback;

    /// <param name="room">True if several humans play.</param>
    /// <param name="waitPlayer">The number of clients that a master waits for.</param>
    public void SetRoomMode(bool master, bool online, bool room, int waitPlayer)
    {
        _online = online;
        _room = room;
        _waitPlayer = waitPlayer;
        _totalClients = waitPlayer;
        SetRole(master ? Role.Producing : Role.Client);
        if (online)
            BindRoom();
    }

    /// <summary>Makes this core a read-only client.</summary>
    public void SetSpectatorMode()
    {
        SetRoomMode(master: false, online: true, room: true, waitPlayer: 0);
        _spectator = true;
    }

    private void BindRoom()
    {
        if (SyncModule.action is null)
            SyncModule.Bind(RoomRuntime());
        LogTools.Process(
            "[PlayGameCore] SetRoomMode: binding SyncModule, RoomRuntimeAction={0}",
            [SyncModule.action?.GetType().Name ?? "null"]
        );
    }

    /// <param name="thread">True to play frames on the frame thread. The view then gets its reports through the queued
    /// sink.</param>
    public void StartRender(bool thread, CoreMapHandle? normalTransfer, CoreMapHandle? threadTransfer)
    {
        Frames.Set(this);
        _thread = thread;
        if (thread)
            Frames.OpenThread();
        _replayNormalTransfer = normalTransfer;
        _replayThreadTransfer = threadTransfer;
        Logic.SetTransfer(thread ? threadTransfer : normalTransfer);
        GameModule.RecordModule.Create();
    }

    /// <summary>
    /// Call when the world is built. An offline match starts at once, an online match when all clients are ready.
    /// </summary>
    /// <param name="isRunning">the room plays already, and will send the frames since the start</param>
    public void Ready(bool isRunning = false)
    {
        base.Ready();
        LogTools.Process(
            "[PlayGameCore] Ready: master={0}, online={1}, spectator={2}, waitPlayer={3}",
            [Master, _online, _spectator, _waitPlayer]
        );
        LogTools.Process(
            (_spectator, Master, _online) switch
            {
                (true, _, _) => "[PlayGameCore] Ready: spectator mode, waiting for frames",
                (_, true, true) => "[PlayGameCore] Ready: master+online, calling Connect",
                (_, true, false) => "[PlayGameCore] Ready: master+offline, calling MapStart",
                _ => "[PlayGameCore] Ready: slave, waiting for Check from master",
            }
        );
        ReadSeats();
        Enter(Phase.Waiting);
        SyncModule.Ready(this);
        if (Master && _online && !isRunning)
            SyncModule.Connect();
        // The room tells at once what has happened while the world was built: who has left, and who is the master now.
        if (_online)
            SyncModule.Open();
        if (isRunning)
            HandleStart();
        // A late client has missed the master's check, so it announces itself and is told to catch up.
        else if (!Master)
            SyncModule.Send(SyncMessageType.Check, null);
        else if (!_online)
            MapStart();
    }

    /// <summary>False if the match is there already, or further.</summary>
    private bool Enter(Phase next)
    {
        // The main thread, the frame thread and the network thread all change the phase.
        lock (_phaseChange)
        {
            if (next <= _phase)
                return false;
            _phase = next;
            return true;
        }
    }

    private void MapStart()
    {
        var countsDown = _role == Role.Producing;
        if (!Enter(countsDown ? Phase.CountingDown : Phase.Playing))
            return;
        var mapInfo = Json.Object()
            .With("online", _online)
            .With("master", Master)
            .With("spectator", _spectator)
            .With("statusShow", true)
            .With("viewShow", true)
            .With("infinite", false)
            .With("openUser", !_spectator)
            .With("openInstall", !_spectator)
            .With("room", _room);
        _callback?.OnMapInit(mapInfo);
        if (_room)
            _callback?.OnInitRoom();
        _callback?.OnMapStart();
        _worldInbox.Open();
    }

    /// <summary>The main thread's update. Call it before the modules' update.</summary>
    public void OnUpdate(float deltaTime)
    {
        _seconds += deltaTime;
        StartAfterDelay(deltaTime);
        if (!_thread)
        {
            while (_inbox.TryTake(out var frame, out var data))
                Frames.AddFrame(frame, data);
        }

        TakeOver(deltaTime);
        ReportResults();
        ResendCommands(deltaTime);
        EndAfterLastFrame();
        RunTasks();
        RunPendingEnd(deltaTime);
    }

    private void StartAfterDelay(float deltaTime)
    {
        if (_phase != Phase.CountingDown)
            return;
        _delayElapsed += deltaTime * 1000;
        if (_delayElapsed < BaseMap.FrameDelay)
            return;
        if (!Enter(Phase.Playing))
            return;
        LogTools.Process("[PlayGameCore] DelayedStartFrame after {0}ms", [(int)_delayElapsed]);
        // Whoever was away meanwhile has lost the role, or takes over again.
        if (_role == Role.Producing)
            StartFrames();
    }

    private void InvokeCallback(Action<PlayGameCoreCallback> call)
    {
        if (_callback is { } callback)
            OnMain(() => call(callback));
    }

    /// <summary>Runs work that changes the world between two frames.</summary>
    private void OnFrames(Action work)
    {
        if (_thread)
            Frames.BetweenFrames(work);
        else
            OnMain(() => Frames.BetweenFrames(work));
    }
}

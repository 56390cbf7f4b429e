namespace Game.ClientServer;

using System.Diagnostics;
using Core;
using Game.AiScript;
using Game.Basics;
using Game.Defines;
using Kiv;
using Kiv.ClientServer;
using Kiv.Halvex.Core;
using Kiv.Halvex.Network;
using NetworkPlayer = Kiv.Halvex.Logic.GamePlayer;

/// <summary>
/// The game of one ranked room. It is the room's master: it sets the match up, waits for the clients, produces the
/// lock-step frames, compares the clients' state hashes with its own, and settles the result. For the main thread.
/// </summary>
public sealed partial class ServerGameCore : ServerCore
{
    private static readonly HostPerformance Performance = new();

    private HostedMatch? _core;
    private RoomRuntimeAction? _action;
    private string _roomId = "";
    private Phase _phase;
    private float _delayLeft;

    /// <summary>Milliseconds that have passed and that the match has not been given yet.</summary>
    private double _gathered;
    private long _timeToNextFrame;

    private enum Phase
    {
        NotSetUp,
        SetUp,
        Checking,
        CountingDown,
        Running,
        EndPending,
        Ended,
    }

    public static IPlayerRules PlayerRules
    {
        get => field ?? throw new InvalidOperationException("the program has not supplied the rules of players");
        set;
    }

    public GameCore? Core => _core;
    public GameModule GameModule => _core!.GameModule;

    private GameLogicModule Logic => GameModule.GameLogicModule;
    private SyncModule Sync => _core!.SyncModule;
    private BaseMap Map => _core!.BaseMap;
    private bool IsOpen => _phase is >= Phase.Checking and <= Phase.Running;

    /// <summary>Once a pass of the manager loop: the garbage, the performance log and the memory restart.</summary>
    public static void PerfTick()
    {
        var rooms = ServiceRoomManager.Instance.RoomCount;
        CollectionBudget.Renew(rooms);
        Performance.Tick(rooms);
    }

    public override void SetRuntimeAction(RoomRuntimeAction action) => _action = action;

    public override void OnGameStart()
    {
        LogTools.Process(
            "[ServerGameCore] OnGameStart: roomId={0}, already_started={1}, totalClients={2}, waitPlayer={3}, initFailed={4}",
            [_roomId, _phase > Phase.SetUp, _clients.Count, _awaited.Count, _phase == Phase.NotSetUp]
        );
        if (_phase == Phase.NotSetUp)
            LogTools.Error("[ServerGameCore] OnGameStart aborted: InitMap failed earlier (roomId={0})", [_roomId]);
        if (_phase != Phase.SetUp)
            return;
        _phase = Phase.Checking;
        GameModule.FrameModule.Set(this);
        Sync.Ready(this);
        Sync.Connect();
        LogTools.Process("[ServerGameCore] 等待 {0} 个客户端 Check...", [_awaited.Count]);
    }

    public override void OnUpdate(float deltaTime)
    {
        switch (_phase)
        {
            case Phase.Checking:
                UpdateMatch(deltaTime);
                break;
            case Phase.Running:
                PlayWhenDue(deltaTime);
                break;
            case Phase.CountingDown:
                CountDown(deltaTime);
                break;
            case Phase.EndPending:
                _phase = Phase.Ended;
                LogTools.Process("[ServerGameCore] >>> OnGameEnd: roomId={0}", [_roomId]);
                InvokeGameEnd(_roomId);
                break;
        }
    }

    public override void OnPlayerMessage(string? playerId, byte eventType, byte[] data)
    {
        if (!IsOpen || playerId is null || !_clients.ContainsKey(playerId) || Decode(data) is not { } message)
            return;
        Sync.ReceiveFromClient(new NetworkPlayer(isLocal: false, playerId), message);
    }

    public override void OnPlayerLeave(NetworkPlayer player) => OnPlayerLeave(player.UserId);

    public override void OnPlayerDisconnect(string playerId) => OnPlayerLeave(playerId);

    public override void OnDestroy()
    {
        _phase = Phase.Ended;
        _core?.Destroy();
        _core = null;
    }

    private void GameStart()
    {
        LogTools.Process("[ServerGameCore] GameStart: roomId={0}, 所有客户端已就绪", [_roomId]);
        _phase = Phase.CountingDown;
        _delayLeft = Map.FrameDelay / 1000f;
        CreateBotAgents();
        Sync.ConnectAll();
        Sync.Broadcast(SyncMessageType.Start, null);
        SendTrophyBegin();
    }

    private void CreateBotAgents()
    {
        foreach (var (identity, brain) in _botBrains)
        {
            if (Logic.GetPlayer(identity) is not { } player)
            {
                LogTools.Warn("[ServerGameCore] Bot player not found: identity={0}", [identity]);
                continue;
            }
            _core!.Bots.CreateAgent(identity, brain, player);
            LogBot(player, brain);
        }
    }

    private static void LogBot(GamePlayer bot, int brain)
    {
        var account = bot.account;
        LogTools.Process(
            "[ServerGameCore] BotAgent[id={0}] brain={1}({2}) name={3} userId={4} characterId={5} characterLevel={6} characterSkin={7} "
                + "strengthen={8} heroes={9} baseBuild={10} buildCount={11} live={12} ai={13} group={14}",
            [
                bot.id,
                brain,
                AiDifficultyManager.GetDifficultyFromBrain(brain),
                bot.name,
                bot.userId,
                account.characterId,
                account.characterLevel,
                account.characterSkin,
                account.strengthenMap.Count,
                account.heroMap.Count,
                bot.baseBuild?.IdProp.Id ?? "null",
                bot.buildList.Count,
                bot.live,
                bot.ai,
                bot.GetGroup(),
            ]
        );
    }

    private void CountDown(float deltaTime)
    {
        _delayLeft -= deltaTime;
        if (_delayLeft > 0)
            return;
        _phase = Phase.Running;
        LogTools.Process(
            "[ServerGameCore] DelayedStartFrame after {0}ms (delay={1})",
            [(int)(Map.FrameDelay - _delayLeft * 1000), Map.FrameDelay]
        );
        GameModule.FrameModule.StartFrame();
    }

    /// <summary>Between two frames a hosted match has nothing to do, and a full host has hundreds of them.</summary>
    private void PlayWhenDue(float deltaTime)
    {
        _gathered += deltaTime * 1000.0;
        if (_gathered < _timeToNextFrame)
            return;
        UpdateMatch((float)(_gathered / 1000));
        _gathered = 0;
        _timeToNextFrame = GameModule.FrameModule.TimeToNextFrame;
    }

    private void UpdateMatch(float deltaTime)
    {
        var start = Stopwatch.GetTimestamp();
        _core!.Update(deltaTime);
        Performance.Add(_roomId, Stopwatch.GetElapsedTime(start));
    }

    private void EndGame()
    {
        if (!IsOpen)
            return;
        LogTools.Process("[ServerGameCore] EndGame: roomId={0}", [_roomId]);
        _phase = Phase.EndPending;
        Logic.BeEnd();
        GameModule.FrameModule.EndFrame();
    }

    private static object?[]? Decode(byte[] data)
    {
        try
        {
            return Wire.Decode<object?[]>(data);
        }
        catch (InvalidDataException error)
        {
            LogTools.Warn("[ServerGameCore] a player's message is dropped: {0}", [error.Message]);
            return null;
        }
    }
}

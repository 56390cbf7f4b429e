namespace Game;

using System.Collections.Concurrent;
using Core;
using Game.Basics;
using Hexmarch;
using Kiv;
using MessagePack;

/// <summary>
/// Handles the room's messages on the network thread: the start handshake, clients' commands, the master's frames,
/// desyncs and leaving players. Only users with a seat on the map count, so spectators cannot delay or stop a match.
/// </summary>
public partial class PlayGameCore
{
    /// <summary>Bytes. An old frame that is larger counts as several.</summary>
    private const int UsualFrame = 256;

    /// <summary>
    /// The side of each human player, by user id. A copy, because only the frame thread may read the map's player list.
    /// </summary>
    private readonly ConcurrentDictionary<string, int> _seats = [];
    private readonly HashSet<string> _answered = [];

    /// <summary>
    /// How many old frames each client may ask for, since they go down the same line as everybody's new ones. Clients of ours ask the
    /// room.
    /// </summary>
    private readonly ConcurrentDictionary<string, Allowance> _oldFrames = [];
    private readonly ConcurrentQueue<string> _leavers = [];
    private readonly ConcurrentQueue<int> _abandonedSides = [];
    private readonly HashCheck _hashes = new();
    private readonly DesyncReport _desyncReport = new();
    private readonly CommandGate _gate = new();
    private bool _hasSeats;
    private int _waitPlayer;
    private int _totalClients;

    private void ReadSeats()
    {
        foreach (var seat in BaseMap.PlayerList)
        {
            if (seat["isUser"].Flag)
                _seats[seat["user"]["id"].Text] = seat["identity"].Int;
        }

        _hasSeats = BaseMap.PlayerList.Count > 0;
    }

    private bool IsPlayer(string client) => !_hasSeats || _seats.ContainsKey(client);

    public void HandleCheck() => LogTools.Process("[PlayGameCore] HandleCheck: ready={0}", [IsWaiting]);

    public void HandleReady(string clientId)
    {
        if (!IsPlayer(clientId))
            return;
        lock (_answered)
        {
            if (!_answered.Add(clientId) || !CountDownWaiting())
                return;
        }

        StartForAll();
    }

    /// <summary>Starts the match with the clients that have answered.</summary>
    public void ConnectTimeOut()
    {
        lock (_answered)
            _waitPlayer = 0;
        StartForAll();
    }

    /// <summary>Waits for one client fewer. Returns true if that was the last one.</summary>
    private bool CountDownWaiting()
    {
        if (_waitPlayer < 1)
            return false;
        _waitPlayer--;
        return _waitPlayer == 0;
    }

    private bool AwaitsClients()
    {
        lock (_answered)
            return _waitPlayer > 0;
    }

    private void StartForAll()
    {
        OnMain(MapStart);
        SyncModule.ConnectAll();
        SyncModule.Broadcast(SyncMessageType.Start, null);
    }

    public void HandleStart()
    {
        LogTools.Process("[PlayGameCore] HandleStart: waiting={0}", [IsWaiting]);
        if (!IsWaiting || !Enter(Phase.Starting))
            return;
        OnMain(MapStart);
    }

    /// <summary>A null id means that this peer itself has lost frames.</summary>
    public void HandleRestart(string? clientId)
    {
        if (clientId is null)
        {
            LogTools.Process("[PlayGameCore] HandleRestart: requesting frame sync from server");
            SyncModule.RequestAllFrames();
        }
        else if (MayAskFor(clientId, Frames.CurrentFrame + 1))
        {
            SyncModule.Notice(SyncMessageType.AllFrame, clientId, GameModule.RecordModule.GetData());
        }
    }

    public void HandleGetFrame(string clientId, object? message)
    {
        if (!TableValue.TryInt(message, out var frame) || !MayAskFor(clientId, frames: 0))
            return;
        var commands = GameModule.RecordModule.ReadFrame(frame);
        // Changed clients can fill one with 40 KB, and each answer keeps the next frames from a host's slow line for a second.
        if (MayAskFor(clientId, frames: 1 + MessagePackSerializer.Serialize(commands).Length / UsualFrame))
            SyncModule.Notice(SyncMessageType.Frame, clientId, new object?[] { frame, commands });
    }

    private bool MayAskFor(string clientId, int frames) =>
        _online
        && _oldFrames
            .GetOrAdd(clientId, static _ => new(atOnce: 5, perSecond: 1))
            .Take(Frames.GameTime / 1000.0, frames);

    /// <summary>Queues a client's command, if it is for that client's own side.</summary>
    public void HandleAction(string clientId, object? message)
    {
        LogTools.Action("HandleAction cId: {0}", [clientId]);
        if (
            Master
            && PlayerAction.FromSent(clientId, message as object?[]) is { } action
            && _seats.TryGetValue(clientId, out var side)
            && side == action.id
        )
        {
            Queue(action);
        }
    }

    public void HandleFrame(int frameIndex, object?[]? frameData)
    {
        if (_role == Role.Producing)
            return;
        // A master whose game has died before it gave the word to start plays on without it.
        if (IsWaiting)
            HandleStart();
        _gate.OnFrame(frameData ?? []);
        if (_inbox.Put(frameIndex, frameData ?? []) is { } missing)
            SyncModule.RequestMissingFrames(missing);
        if (_thread)
            _inbox.TakeAll(Frames.AddFrame);
    }

    /// <summary>
    /// Begins the match again with this history. To a client it must bring something new: each one costs it seconds.
    /// </summary>
    public void HandleAllFrame(object? message)
    {
        var known = Master ? -1 : Math.Max(Frames.CurrentFrame, _replayTarget);
        if (message is not object?[] history || history.Length <= known)
            return;
        // It is closed before the role changes: the other peers must not get a hash of the old world.
        var inbox = new FrameInbox(next: history.Length);
        _inbox = inbox;
        SetRole(Role.Client);
        _sent.Restart();
        _gate.Restart();
        foreach (var frame in history)
            _gate.OnFrame(frame as object?[] ?? []);
        Frames.EndFrame();
        // Its players send what was to be in the next frame once more.
        Frames.GetAllAction(Frames.Times + 1);
        GameModule.RecordModule.Load(history);
        InvokeCallback(callback =>
        {
            _worldInbox = inbox;
            callback.OnHandleAllFrame(history.Length);
        });
    }

    public void HandleHash(string clientId, int frame, int hash)
    {
        if (!Master || !IsPlayer(clientId))
            return;
        var verdict = _hashes.SetClient(
            clientId,
            frame,
            hash,
            Volatile.Read(ref _totalClients),
            out var differing,
            out var own
        );
        foreach (var (client, other) in differing)
            PlatformLog.Error($"[SYNC_DESYNC] frame={frame} client={client} clientHash={other} masterHash={own}");
        if (differing.Count > 0)
        {
            SyncModule.BroadcastDesync(frame);
            HandleDesync(frame);
        }
        switch (verdict)
        {
            case HashCheck.Verdict.Clients:
            // Once somebody has left, the rest may be strangers who agree to end the battle.
            case HashCheck.Verdict.Master or HashCheck.Verdict.Everybody when !_leavers.IsEmpty:
                foreach (var (client, _) in differing)
                    SyncModule.Notice(SyncMessageType.Error, client, "client_hash_error");
                break;
            case HashCheck.Verdict.Master:
                HandleError("master_hash_error");
                break;
            case HashCheck.Verdict.Everybody:
                SyncModule.Broadcast(SyncMessageType.Error, "all_hash_error");
                HandleError("all_hash_error");
                break;
        }
    }

    public void HandleDesync(int frame) => OnFrames(() => _desyncReport.Write(frame, UserId));

    /// <summary>
    /// Stops the match on this peer after a sync error. A master that says goodbye has lost. One that falls silent may still
    /// play: then this peer's own line is broken, and nobody has won.
    /// </summary>
    public void HandleError(string error)
    {
        var hasMasterLeft = error == "disband" && !Master && !IsWaiting;
        if (hasMasterLeft && !IsMatchMap && HasSettlement)
            EndWithoutMaster();
        else
            BreakOff(error);
    }

    private void BreakOff(string error) =>
        OnFrames(() =>
        {
            if (IsOver)
                return;
            Stop();
            if (_online)
                SyncModule.Close();
            InvokeCallback(callback => callback.OnSyncError(error));
        });

    /// <summary>Whoever has lost all opponents before the first frame has not won: there was no battle.</summary>
    private void StartFrames()
    {
        var isEmpty = false;
        if (HasSettlement && !_abandonedSides.IsEmpty)
            Frames.WithoutFrames(() => isEmpty = !HasOpponents());
        if (!isEmpty)
        {
            Frames.StartFrame();
            return;
        }
        SyncModule.Broadcast(SyncMessageType.Error, "no_opponent");
        HandleError("no_opponent");
    }

    private bool HasOpponents()
    {
        var present = Seats().Select(seat => seat.Player).Where(side => !_abandonedSides.Contains(side.id)).ToList();
        return present.Exists(side => HasEnemy(side, present));
    }

    private bool HasEnemy(GamePlayer side, IEnumerable<GamePlayer> players) =>
        IsAgainstRebels() || players.Any(other => side.IsEnemy(other.account));

    /// <summary>The author has put all seats of the map into one team.</summary>
    private bool IsAgainstRebels()
    {
        var sides = Seats().Select(seat => seat.Player).ToList();
        return !sides.Exists(side => sides.Exists(other => side.IsEnemy(other.account)));
    }

    /// <summary>From now on the end checks and the settlement do not treat the leaver's side as human.</summary>
    public void OnPlayerLeave(string clientId)
    {
        LogTools.Action("OnPlayerLeave clientId: {0}", [clientId]);
        var counted = IsPlayer(clientId);
        if (_seats.TryRemove(clientId, out var side))
            _abandonedSides.Enqueue(side);
        if (!counted)
            return;

        _leavers.Enqueue(clientId);
        OnFrames(() => Unseat(clientId));
        _hashes.Leave(clientId);
        Interlocked.Decrement(ref _totalClients);
        lock (_answered)
        {
            if (_answered.Contains(clientId) || !CountDownWaiting())
                return;
        }

        if (Master && IsWaiting)
            StartForAll();
    }

    /// <summary>
    /// An idle side could still win, so the master gives up for it. Every peer keeps the list, because the leaver may
    /// have been the master.
    /// </summary>
    private void GiveUpForLeavers()
    {
        while (_abandonedSides.TryDequeue(out var side))
        {
            if (Logic.GetPlayer(side) is { live: true })
                Queue(PlayerAction.Leave(side));
        }
    }

    /// <summary>The leaver's side; null if it was unseated before.</summary>
    private int? Unseat(string clientId)
    {
        foreach (var seat in BaseMap.PlayerList)
        {
            if (!seat["isUser"].Flag || seat["user"]["id"].Text != clientId)
                continue;
            seat["isUser"] = false;
            LogTools.Action("OnPlayerLeave clientId: {0}, identity: {1}", [clientId, seat["identity"].Int]);
            return seat["identity"].Int;
        }
        return null;
    }

    /// <summary>
    /// A rebuilt world has the original player list, so the leavers are removed again. The frame in which this peer has given up for them
    /// may be lost.
    /// </summary>
    private void UnseatLeavers()
    {
        foreach (var client in _leavers)
        {
            if (Unseat(client) is { } side && !_abandonedSides.Contains(side))
                _abandonedSides.Enqueue(side);
        }
    }

    public void OnPlayerDisconnect(string clientId) => LogTools.Action("OnPlayerDisconnect clientId: {0}", [clientId]);
}

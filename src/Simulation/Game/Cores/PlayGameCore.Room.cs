namespace Game;

using System.Collections.Concurrent;
using Core;
using Hexmarch;
using Kiv;

/// <summary>
/// Handles the room's messages on the network thread: the start handshake, clients' commands, the master's frames,
/// desyncs and leaving players. Only people who have a seat on the map count: spectators neither hold a match up nor
/// stop it.
/// </summary>
public partial class PlayGameCore
{
    /// <summary>The timeout without a new frame after which a new master has all frames of the old one.</summary>
    private const float Silence = 1,
        LongestUpdate = 0.2f;

    /// <summary>
    /// People by user id, with their sides. They stay in the map's list, which only the thread of the frames touches.
    /// </summary>
    private readonly ConcurrentDictionary<string, int> _seats = [];
    private readonly HashSet<string> _answered = [];
    private readonly ConcurrentQueue<string> _leavers = [];
    private readonly ConcurrentQueue<int> _abandonedSides = [];
    private readonly Queue<object?[]> _heldActions = [];
    private readonly HashCheck _hashes = new();
    private bool _hasSeats;
    private bool _failed;
    private int _waitPlayer;
    private int _totalClients;
    private volatile bool _takingOver;
    private volatile float _silent;

    private void SeatPeople()
    {
        foreach (var seat in BaseMap.PlayerList)
        {
            if (seat["isUser"].Flag)
                _seats[seat["user"]["id"].Text] = seat["identity"].Int;
        }

        _hasSeats = BaseMap.PlayerList.Count > 0;
    }

    private bool Counts(string client) => !_hasSeats || _seats.ContainsKey(client);

    public void HandleCheck() => LogTools.Process("[PlayGameCore] HandleCheck: ready={0}", [_waiting]);

    public void HandleReady(string clientId)
    {
        if (!Counts(clientId))
            return;
        lock (_answered)
        {
            if (!_answered.Add(clientId) || _waitPlayer < 1 || --_waitPlayer > 0)
                return;
        }

        StartForAll();
    }

    /// <summary>The match begins with whoever is there.</summary>
    public void ConnectTimeOut()
    {
        lock (_answered)
            _waitPlayer = 0;
        StartForAll();
    }

    private void StartForAll()
    {
        OnMain(MapStart);
        SyncModule.ConnectAll();
        SyncModule.Broadcast(SyncMessageType.Start, null);
    }

    public void HandleStart()
    {
        LogTools.Process("[PlayGameCore] HandleStart: waiting={0}", [_waiting]);
        if (!_waiting)
            return;
        _waiting = false;
        OnMain(MapStart);
    }

    /// <summary>An empty id means that this peer itself has lost frames.</summary>
    public void HandleRestart(string? clientId)
    {
        if (clientId is null)
        {
            LogTools.Process("[PlayGameCore] HandleRestart: requesting frame sync from server");
            SyncModule.RequestAllFrames();
        }
        else if (_online)
        {
            SyncModule.Notice(SyncMessageType.AllFrame, clientId, GameModule.RecordModule.GetData());
        }
    }

    public void HandleGetFrame(string clientId, object? message)
    {
        if (_online && TableValue.TryInt(message, out var frame))
        {
            SyncModule.Notice(
                SyncMessageType.Frame,
                clientId,
                new object?[] { frame, GameModule.RecordModule.ReadFrame(frame) }
            );
        }
    }

    /// <summary>A client commands only the side on whose seat he sits.</summary>
    public void HandleAction(string clientId, object? message)
    {
        LogTools.Action("HandleAction cId: {0}", [clientId]);
        if (
            PlayerAction.FromSent(clientId, message as object?[]) is { } action
            && _seats.TryGetValue(clientId, out var side)
            && side == action.id
        )
        {
            Queue(action);
        }
    }

    /// <summary>Into the next frame that is made here.</summary>
    private void Queue(PlayerAction action)
    {
        lock (_heldActions)
        {
            if (_takingOver)
                _heldActions.Enqueue(action.ToObject());
            else
                Frames.AddAction(action.ToObject());
        }
    }

    public void HandleFrame(int frameIndex, object?[]? frameData)
    {
        if (_waiting || _ownFrames != int.MaxValue)
            return;
        _silent = 0;
        if (_inbox.Put(frameIndex, frameData ?? []) is { } missing)
            SyncModule.RequestMissingFrames(missing);
        if (_thread)
            _inbox.TakeAll(Frames.AddFrame);
    }

    public void HandleAllFrame(object? message)
    {
        if (message is not object?[] history)
            return;
        _inbox.IsOpen = false;
        Frames.EndFrame();
        SetMaster(false);
        _ownFrames = int.MaxValue;
        _inbox.Restart(history.Length);
        GameModule.RecordModule.Load(history);
        Tell(callback => callback.OnHandleAllFrame(history.Length));
    }

    public void HandleHash(string clientId, int frame, int hash)
    {
        if (!_master || !Counts(clientId))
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
        switch (verdict)
        {
            case HashCheck.Verdict.OneClient:
                SyncModule.Notice(SyncMessageType.Error, differing[0].Client, "client_hash_error");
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

    /// <summary>The match cannot go on here.</summary>
    public void HandleError(string error) =>
        OnFrames(() =>
        {
            if (_failed)
                return;
            _failed = true;
            Stop();
            if (_online)
                SyncModule.Close();
            Tell(callback => callback.OnSyncError(error));
        });

    /// <summary>
    /// The old master's last frames may still be on their way. This peer plays them as a client; when nothing more
    /// comes, it goes on from there. Commands that arrive meanwhile wait for its first own frame.
    /// </summary>
    public void OnMasterSwitch()
    {
        _takingOver = !_waiting;
        _silent = 0;
        SetMaster(true);
        if (_waiting)
            _ownFrames = 0;
        Tell(callback => callback.OnMasterSwitch());
        if (_waiting)
            SyncModule.Connect();
        else
            SyncModule.RequestMissingFrames(_inbox.Next);
    }

    /// <summary>
    /// A master whose line was broken has played frames that nobody else has. It begins again from the room's frames,
    /// as a client; if the room still wants it as its master, <see cref="OnMasterSwitch"/> follows.
    /// </summary>
    public void OnReconnect()
    {
        if (_over)
            return;
        if (_master && _waiting)
        {
            SyncModule.ConnectAll();
            SetMaster(false);
            _ownFrames = int.MaxValue;
        }
        else if (_master)
        {
            _takingOver = false;
            HandleAllFrame(Array.Empty<object?>());
        }
        Tell(callback => callback.OnReconnect());
    }

    private void TakeOver(float deltaTime)
    {
        // After a stall the room's news may still be unread.
        if (!_takingOver || _over || !_inbox.IsOpen || (_silent += Math.Min(deltaTime, LongestUpdate)) < Silence)
            return;
        if (_inbox.Next == 0)
        {
            // The old master has left before the first frame.
            _ownFrames = 0;
            Frames.StartFrame();
        }
        else
        {
            Frames.ContinueFrame();
            _ownFrames = Frames.Times + 1;
        }
        lock (_heldActions)
        {
            _takingOver = false;
            while (_heldActions.TryDequeue(out var action))
                Frames.AddAction(action);
        }
    }

    /// <summary>From now on his side is nobody's, as far as the end of the match is concerned.</summary>
    public void OnPlayerLeave(string clientId)
    {
        LogTools.Action("OnPlayerLeave clientId: {0}", [clientId]);
        var counted = Counts(clientId);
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
            if (_answered.Contains(clientId) || _waitPlayer < 1 || --_waitPlayer > 0)
                return;
        }

        if (_master && _waiting)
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
                Queue(new PlayerAction(side, GameAction.GiveUp, []));
        }
    }

    private void Unseat(string clientId)
    {
        foreach (var seat in BaseMap.PlayerList)
        {
            if (!seat["isUser"].Flag || seat["user"]["id"].Text != clientId)
                continue;
            seat["isUser"] = false;
            LogTools.Action("OnPlayerLeave clientId: {0}, identity: {1}", [clientId, seat["identity"].Int]);
            return;
        }
    }

    /// <summary>A world that was built once more has everybody in his seat.</summary>
    private void UnseatLeavers()
    {
        foreach (var client in _leavers)
            Unseat(client);
    }

    public void OnPlayerDisconnect(string clientId) => LogTools.Action("OnPlayerDisconnect clientId: {0}", [clientId]);
}

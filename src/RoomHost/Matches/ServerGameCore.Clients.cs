namespace Game.ClientServer;

using Core;
using Hexmarch;
using Kiv;
using Kiv.Halvex.Network;

// The lock-step with the clients: who is there, their commands, the frames, and desyncs.
public sealed partial class ServerGameCore : SyncHandle, FrameHandle
{
    private const int HashEvery = 10;

    /// <summary>The people who are still in the room, with their sides.</summary>
    private readonly Dictionary<string, int> _clients = [];

    /// <summary>Somebody has left the room, perhaps beaten, with a partner who can still win.</summary>
    private bool _hasLostClient;

    /// <summary>Those of them who have not answered the opening check yet.</summary>
    private readonly HashSet<string> _awaited = [];

    /// <summary>
    /// Those who have left while they could still fight, have surrendered before anybody could beat them, or have falsified the
    /// match.
    /// </summary>
    private readonly HashSet<string> _deserters = [];

    /// <summary>The people who have given no order yet. To surrender is none.</summary>
    private readonly HashSet<string> _orderless = [];
    private readonly HashCheck _hashes = new();
    private readonly DesyncReport _desyncReport = new();
    private readonly CommandGate _gate = new();

    public void HandleReady(string clientId)
    {
        if (!_awaited.Remove(clientId))
            return;
        LogTools.Process(
            "[ServerGameCore] HandleReady: clientId={0}, waitPlayer={1}→{2}",
            [clientId, _awaited.Count + 1, _awaited.Count]
        );
        if (_awaited.Count == 0 && _phase == Phase.Checking)
            GameStart();
    }

    /// <summary>The match starts with the clients that have answered.</summary>
    public void ConnectTimeOut()
    {
        LogTools.Process("[ServerGameCore] ConnectTimeOut: roomId={0}, waitPlayer={1}", [_roomId, _awaited.Count]);
        GameStart();
    }

    /// <summary>A leaver gives up. An idle side could still come first, and would keep the others waiting for the clock.</summary>
    public void OnPlayerLeave(string clientId) => GiveUp(clientId);

    private void GiveUp(string clientId)
    {
        if (IsOpen && _clients.TryGetValue(clientId, out var side) && Logic.GetPlayer(side) is { live: true })
        {
            GameModule.FrameModule.AddAction(PlayerAction.Leave(side).ToObject());
            _deserters.Add(clientId);
        }
        Forget(clientId);
    }

    /// <summary>A client commands only its own side.</summary>
    public void HandleAction(string clientId, object? message)
    {
        if (!_clients.TryGetValue(clientId, out var side))
            return;
        if (
            PlayerAction.FromSent(clientId, message as object?[]) is { } action
            && action.id == side
            && _gate.Take(action, GameModule.FrameModule.Times)
        )
        {
            GameModule.FrameModule.AddAction(action.ToObject());
            if (action.action != GameAction.GiveUp)
                _orderless.Remove(clientId);
            else if (GameModule.FrameModule.Times < RoomLimits.EarlyInMatch)
                _deserters.Add(clientId);
        }
    }

    /// <summary>
    /// The host's state counts: who differs has changed the match or lost it, and gives up like a leaver, so that nobody
    /// can cancel a match by a false hash. Only when all clients are still there, and all differ, is the host itself in doubt.
    /// </summary>
    public void HandleHash(string clientId, int frame, int hash)
    {
        var verdict = _hashes.SetClient(clientId, frame, hash, _clients.Count, out var differing, out var own);
        if (verdict is HashCheck.Verdict.Wait or HashCheck.Verdict.Same)
            return;

        PlatformLog.Error(
            $"[ServerGameCore] HashCheck FAIL: frame={frame}, masterHash={own}, mismatch={differing.Count}/{_clients.Count}"
                + $"\n[SERVER_STATE] {Logic.LastStateSnapshot}"
        );
        foreach (var (client, other) in differing)
            PlatformLog.Error($"[SERVER_DESYNC] frame={frame} client={client} clientHash={other} masterHash={own}");

        _desyncReport.Write(frame, $"the host of {_roomId}");
        Sync.BroadcastDesync(frame);
        if (verdict == HashCheck.Verdict.Clients || _clients.Count == 1 || _hasLostClient)
        {
            foreach (var (client, _) in differing)
            {
                Sync.Notice(SyncMessageType.Error, client, "client_hash_error");
                GiveUp(client);
            }
            return;
        }
        if (verdict == HashCheck.Verdict.Everybody)
            Sync.Broadcast(SyncMessageType.Error, "all_hash_error");
        EndGame();
    }

    public void Frame(int frame, object?[] data)
    {
        if (_phase != Phase.Running)
            return;
        _desyncReport.AddFrame(frame, data);
        Sync.SendFrame(frame, data);
    }

    public void FrameFinish(int frame)
    {
        if (_phase != Phase.Running)
            return;
        _desyncReport.EndFrame(GameModule.FrameModule.RandomNumbersDrawn);
        if (frame > 0 && frame % HashEvery == 0)
        {
            _desyncReport.AddState(frame, Logic);
            _hashes.SetMaster(frame, Logic.ComputeStateHash());
        }
        MapCheckEnd();
    }

    public void HandleEnd(object? message) => EndGame();

    public void HandleError(string error) => EndGame();

    /// <summary>Nobody waits for this client's check or hashes any more.</summary>
    private void Forget(string clientId)
    {
        if (!_clients.Remove(clientId))
            return;
        _hasLostClient = true;
        _hashes.Leave(clientId);
        HandleReady(clientId);
    }

    // The rest concerns clients only, or catching up, which the centre serves from the frames that it keeps.
    void SyncHandle.HandleStart() { }

    void SyncHandle.HandleCheck() { }

    void SyncHandle.HandleRestart(string? clientId) =>
        LogTools.Process("[ServerGameCore] HandleRestart: clientId={0}", [clientId]);

    void SyncHandle.HandleFrame(int frameIndex, object?[]? frameData) { }

    void SyncHandle.HandleDie() { }

    void SyncHandle.HandleSettlement(object? message) { }

    void SyncHandle.HandleAllFrame(object? message) { }

    void SyncHandle.HandleGetFrame(string clientId, object? message) { }

    void SyncHandle.OnMasterSwitch() { }

    void FrameHandle.HandleAction(object?[] data, Action<string>? result) { }

    void FrameHandle.HandleResult(object?[] data, string result) { }
}

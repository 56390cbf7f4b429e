namespace Game;

using System.Collections.Concurrent;
using Core;
using Kiv;

/// <summary>Sends the local player's commands, returns their results, and records, relays and hashes frames.</summary>
public partial class PlayGameCore
{
    private const int HashEvery = 10;

    private readonly Dictionary<int, Action<string>?> _actionMap = [];
    private readonly ConcurrentQueue<PlayerAction> _actionQueue = [];
    private volatile FrameInbox _inbox = new(next: 0);
    private readonly SentCommands _sent = new();

    /// <summary>Commands of the local player that no frame has brought back yet.</summary>
    public int OpenCommands => _sent.OpenCount;

    /// <summary>
    /// Submits a local command, [side, code, arguments]. The callback runs after the command's frame was played.
    /// </summary>
    public void HandleAction(object?[] data, Action<string>? result)
    {
        if (_spectator)
        {
            result?.Invoke("spectator_readonly");
            return;
        }
        var sent = _sent.Add(data);
        _actionMap[(int)sent[0]!] = result;
        Submit(sent);
    }

    private void Submit(object?[] sent)
    {
        if (!Master)
            SyncModule.Send(SyncMessageType.Action, sent);
        else if (PlayerAction.FromSent(UserId, sent) is { } action)
            Queue(action);
    }

    private void ResendCommands(float deltaTime)
    {
        if (_online && _inbox.IsOpen && _phase is Phase.CountingDown or Phase.Playing)
            _sent.Update(deltaTime, Submit);
    }

    public void HandleResult(object?[] data, string result)
    {
        LogTools.Action("HandleResult");
        if (PlayerAction.FromFrame(data) is { } action)
            _actionQueue.Enqueue(action with { result = result });
    }

    private void ReportResults()
    {
        while (_actionQueue.TryDequeue(out var action))
        {
            if (action.clientId == UserId && _actionMap.Remove(action.index, out var result))
                result?.Invoke(action.result);
        }
    }

    /// <summary>Called after the frame's commands were applied and before the rule step.</summary>
    public void Frame(int frame, object?[] data)
    {
        if (IsOver)
            return;
        HideBacklog();
        _sent.OnFrame(UserId, data);
        GameModule.RecordModule.RecordFrame(data);
        if (_online)
            _desyncReport.AddFrame(frame, data);
        if (_online && frame >= _firstOwnFrame)
            SyncModule.SendFrame(frame, data);
    }

    public void FrameFinish(int frame)
    {
        var master = Master;
        // A closed inbox means that a catch-up is about to replace this world, so its state is not checked.
        if (IsOver || !_inbox.IsOpen)
            return;
        if (_online)
            _desyncReport.EndFrame(Frames.RandomNumbersDrawn);
        if (_online && frame > 0 && (hashDebug || frame % HashEvery == 0))
        {
            _desyncReport.AddState(frame, Logic);
            var hash = Logic.ComputeStateHash();
            if (master)
                _hashes.SetMaster(frame, hash);
            else
                SyncModule.Send(SyncMessageType.Hash, new object?[] { frame, hash });
        }
        if (!master)
        {
            CheckSelfDieLocal();
            return;
        }
        if (_room)
        {
            GiveUpForLeavers();
            MapCheckPlayer();
        }
        MapCheckEnd();
    }
}

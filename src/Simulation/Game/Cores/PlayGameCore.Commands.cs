namespace Game;

using System.Collections.Concurrent;
using Core;
using Kiv;

/// <summary>The commands of this device's player, and the frames in which all commands come back.</summary>
public partial class PlayGameCore
{
    private const int HashEvery = 10;

    private readonly Dictionary<int, Action<string>?> _actionMap = [];
    private readonly ConcurrentQueue<PlayerAction> _actionQueue = [];
    private readonly FrameInbox _inbox = new();
    private int _index;

    /// <summary>Frames from this one on are made here and passed on to the room.</summary>
    private volatile int _ownFrames;

    /// <summary>
    /// The player asks for something: [side, code, arguments]. The answer comes when the command's frame was played.
    /// </summary>
    public void HandleAction(object?[] data, Action<string>? result)
    {
        if (_spectator)
        {
            result?.Invoke("spectator_readonly");
            return;
        }
        _actionMap[++_index] = result;
        object?[] sent = [_index, data];
        if (!_master)
            SyncModule.Send(SyncMessageType.Action, sent);
        else if (PlayerAction.FromSent(UserId, sent) is { } action)
            Queue(action);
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

    /// <summary>The frame's commands were applied.</summary>
    public void Frame(int frame, object?[] data)
    {
        if (_over)
            return;
        GameModule.RecordModule.RecordFrame(data);
        if (_online && frame >= _ownFrames)
            SyncModule.SendFrame(frame, data);
    }

    public void FrameFinish(int frame)
    {
        var master = _master;
        // Shut: the rest of this world says nothing any more, the match goes on in the one that is built next.
        if (_over || !_inbox.IsOpen)
            return;
        if (_online && frame > 0 && (hashDebug || frame % HashEvery == 0))
        {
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

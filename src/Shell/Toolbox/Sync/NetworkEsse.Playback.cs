namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

/// <summary>
/// Received entries wait here by their sender's frame, and are played at the pace at which they were sent.
/// </summary>
public sealed partial class NetworkEsse
{
    private const int MostEntriesOfAFrame = 50;

    /// <summary>Oldest first. The last frame stays when it has been played, which holds the next one back a step.</summary>
    private readonly List<(byte Number, Queue<QueueEntry> Entries)> _frames = [];
    private long _nextTime;
    private byte _playedFrame;
    private byte _playedLocalFrame;

    internal void Buffer(QueueEntry entry)
    {
        var entries = _frames.Find(frame => frame.Number == entry.Frame).Entries;
        if (entries is null)
            _frames.Add((entry.Frame, entries = []));
        if (entries.Count >= MostEntriesOfAFrame)
            throw new InvalidDataException($"{this} has too many entries in one frame");
        entries.Enqueue(entry);
    }

    internal void Play(long time, byte localFrame)
    {
        if (_frames.Count == 0 || time < _nextTime)
            return;
        var (number, entries) = _frames[0];
        _playedFrame = number;
        _playedLocalFrame = localFrame;
        if (_frames.Count > 1)
            _frames.RemoveAt(0);

        // A backlog is played faster, at up to twice the pace.
        var half = ConnectManager.frameInterval / 2;
        _nextTime = SyncService.NextDue(_nextTime, time, half + half / _frames.Count);
        while (!IsReleased && entries.TryDequeue(out var entry))
            PlayGuarded(entry);
    }

    internal void Apply(MessagePart message)
    {
        if (syncStatus == SyncStatus.Process && message.Version == version)
            syncStatus = SyncStatus.Success;
        else if (syncStatus == SyncStatus.PreProcess && message.Version != version)
            syncStatus = SyncStatus.Process;
        OnMessageRead((byte)(message.Code & (byte)MessageType.Both), message.Values);
    }

    private void PlayGuarded(QueueEntry entry) => NetworkLog.Guard("[ Sync ] an entry is dropped", () => Apply(entry));

    private void Apply(QueueEntry entry)
    {
        if (entry.Info is { } info)
        {
            position = info.Position;
            Level = info.Level;
            OnInfoRead(info.Stream);
        }
        if (entry.Message is { } message)
            Apply(message);
        if (entry.Data is not { } data || IsReleased)
            return;

        // Data that is current has got these changes from the messages.
        var wasAskedFor = syncStatus == SyncStatus.PreProcess;
        version = entry.Frame;
        syncStatus = SyncStatus.Success;
        if (wasAskedFor)
            OnDataRead(data);
    }

    private void ResetPlayback()
    {
        _frames.Clear();
        _nextTime = 0;
        _playedFrame = _playedLocalFrame = 0;
    }
}

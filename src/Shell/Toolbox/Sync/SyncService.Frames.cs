namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

/// <summary>The work of a frame: send what has changed, run our own messages, play what the others have sent.</summary>
public sealed partial class SyncService
{
    private const int MostEntriesInABatch = 25;
    private const int PassesBetweenFullOnes = 20;

    private static readonly StreamWriter Writer = new(byte.MaxValue);
    private static readonly List<object?> Batch = [];
    private static readonly Queue<(uint Id, MessagePart Message)> OwnMessages = [];

    /// <summary>A copy of the registry for playback, in which a message may make or destroy entities.</summary>
    private static readonly List<NetworkEsse> Playing = [];
    private static long _nextPassTime;
    private static int _passesSinceFull;
    private static byte _localFrameNo;

    /// <summary>Milliseconds by which the others are behind.</summary>
    public static int delayTime => ConnectManager.frameInterval;

    private static StreamWriter EmptyWriter
    {
        get
        {
            Writer.Clear();
            return Writer;
        }
    }

    /// <summary>
    /// The next due time of a fixed schedule. One that is more than a step behind starts again from now, or it would
    /// fire in every frame until it has caught up.
    /// </summary>
    internal static long NextDue(long due, long now, int step) => (now - due > step ? now : due) + step;

    public void BeforeFrame(long time)
    {
        if (time < _nextPassTime)
            return;
        _nextPassTime = NextDue(_nextPassTime, time, ConnectManager.frameInterval);
        var isFull = _passesSinceFull >= PassesBetweenFullOnes;
        _passesSinceFull = isFull ? 1 : _passesSinceFull + 1;
        Pass(isFull);
    }

    public void UpdateFrame()
    {
        _localFrameNo++;
        while (OwnMessages.TryDequeue(out var own))
            Replay(own.Id, own.Message);
    }

    public void AfterFrame(long time)
    {
        Playing.Clear();
        Playing.AddRange(Registry.Values);
        foreach (var esse in Playing)
        {
            if (IsRegistered(esse))
                esse.Play(time, _localFrameNo);
        }
    }

    private static void Replay(uint id, MessagePart message) =>
        NetworkLog.Guard("[ Sync ] a message is dropped", () => Get(id)?.Apply(message));

    /// <param name="isFull">Also sends the data that is not urgent, and the views of simulated entities.</param>
    private static void Pass(bool isFull)
    {
        foreach (var esse in Registry.Values)
        {
            if (Gather(esse, isFull) is { } entry)
                Batch.Add(entry.Write());
            if (Batch.Count >= MostEntriesInABatch)
                FlushBatch();
        }
        FlushBatch();
        FlushDestroys();
    }

    private static QueueEntry? Gather(NetworkEsse esse, bool isFull)
    {
        var info = esse.OnInfoWrite(EmptyWriter, isFull);
        var message = esse.OnMessageWrite();
        if (info is null && message is null)
            return null;
        if (message is not null)
            OwnMessages.Enqueue((esse.Id, message));
        var data = esse.OnDataWrite(isFull);
        if (data is not null)
            esse.version = _localFrameNo;
        return new(esse.Id, _localFrameNo, info, message, data);
    }

    private static void FlushBatch()
    {
        // As an array, which the proxy compresses when it is long and sends before the packets.
        if (online && Batch.Count > 0)
            _proxy.SendObject((byte)SyncEvent.Queue, [.. Batch]);
        Batch.Clear();
    }
}

namespace Hexmarch;

/// <summary>
/// The runtime looks for garbage when a program allocates. A server that has little to do would keep for days what hundreds of ended
/// matches have left: more than a gigabyte.
/// </summary>
public sealed class OldGarbage(TimeProvider time)
{
    private static readonly TimeSpan Interval = TimeSpan.FromMinutes(1);

    private long _lookedAt = time.GetTimestamp();
    private int _collections = -1;

    /// <summary>Call it every few seconds. When the runtime has collected none for a minute, that begins in the background.</summary>
    public void Tick()
    {
        if (time.GetElapsedTime(_lookedAt) < Interval)
            return;
        _lookedAt = time.GetTimestamp();
        if (GC.CollectionCount(GC.MaxGeneration) == _collections)
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
        _collections = GC.CollectionCount(GC.MaxGeneration);
    }
}

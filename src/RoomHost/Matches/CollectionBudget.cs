namespace Game.ClientServer;

using System.Runtime;
using Hexmarch;

/// <summary>
/// A garbage collection pauses all rooms, and the longer the more there are. So a busy host has the runtime set memory
/// aside, and collects twice a minute instead of once a second.
/// </summary>
internal static class CollectionBudget
{
    private const int RoomsOfABusyHost = 100;
    private const long BytesOfARoom = 400 << 10;
    private const long Largest = 200 << 20;

    private static readonly OldGarbage Old = new(TimeProvider.System);

    /// <summary>Once a pass. A collection ends the arrangement, and the next pass renews it.</summary>
    public static void Renew(int rooms)
    {
        var isSet = GCSettings.LatencyMode == GCLatencyMode.NoGCRegion;
        if (rooms < RoomsOfABusyHost && isSet)
            GC.EndNoGCRegion();
        else if (rooms >= RoomsOfABusyHost && !isSet)
            GC.TryStartNoGCRegion(Math.Min(Largest, rooms * BytesOfARoom), disallowFullBlockingGC: true);
        if (rooms < RoomsOfABusyHost)
            Old.Tick();
    }
}

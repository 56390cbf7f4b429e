namespace Hexmarch.Backend;

/// <summary>
/// The way out for a player who waits for a server that does not answer: every request that is under way fails at once,
/// and is not tried again.
/// </summary>
public static class PendingRequests
{
    private static CancellationTokenSource _pending = new();

    /// <summary>Take it at the start of a request.</summary>
    internal static CancellationToken Token => _pending.Token;

    public static void GiveUp() => Interlocked.Exchange(ref _pending, new()).Cancel();
}

namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Runtime.CompilerServices;
using global::Game.Defines;
using Kiv;

/// <summary>
/// A test with real sockets. It is the main thread: while it waits, it pumps everything that it has set up.
/// </summary>
public abstract class NetworkTest : IDisposable
{
    /// <summary>Only so that a broken test ends.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(120);

    private readonly Stack<IDisposable> _owned = [];

    protected NetworkTest()
    {
        ContentFiles.Use();
        var (warn, error) = (LogTools.settings.warn, LogTools.settings.error);
        LogTools.settings.warn = LogTools.settings.error = true;
        AtEnd(() => (LogTools.settings.warn, LogTools.settings.error) = (warn, error));
        Log = Own(PlatformLog.Capture());
    }

    protected LogCapture Log { get; }
    protected List<Action> Pumps { get; } = [];

    public void Dispose()
    {
        while (_owned.TryPop(out var owned))
            owned.Dispose();
        GC.SuppressFinalize(this);
    }

    protected T Own<T>(T owned)
        where T : IDisposable
    {
        _owned.Push(owned);
        return owned;
    }

    protected void AtEnd(Action work) => Own(new Cleanup(work));

    protected void Pump() => Pumps.ToList().ForEach(pump => pump());

    protected void Until(Func<bool> condition, [CallerArgumentExpression(nameof(condition))] string what = "")
    {
        for (var waited = Stopwatch.StartNew(); !condition(); Thread.Sleep(1))
        {
            if (waited.Elapsed > Patience)
                Assert.Fail($"Waited in vain for {what}\n{string.Join('\n', Log.Texts.Distinct().TakeLast(25))}");
            Pump();
        }
    }

    protected void UntilHeard(Peer peer, string line, int times = 1) =>
        Until(() => peer.Count(line) >= times, $"\"{line}\"");

    protected void UntilLogged(string fragment) =>
        Until(() => Log.Texts.Any(line => line.Contains(fragment)), $"\"{fragment}\" in the log");

    protected static byte[] Hex(string digits) => Convert.FromHexString(digits.Replace(" ", ""));

    private sealed class Cleanup(Action work) : IDisposable
    {
        public void Dispose() => work();
    }
}

namespace Hexmarch.Tests;

using System.Collections;
using System.Diagnostics;
using Hexmarch.Backend;

/// <summary>
/// A main thread for the backend client, without the engine. Its frames pass while a test waits for something.
/// </summary>
public sealed class TestHost : IBackendHost
{
    private static readonly TimeSpan GiveUpAfter = TimeSpan.FromMinutes(2);

    private readonly MainThread _mainThread = new();
    private readonly Routines _routines = new(new GameClock());

    public bool IsMainThread => _mainThread.IsCurrent;

    public void Enqueue(Func<Task> work) => _mainThread.Post(async () => await work());

    public void StartRoutine(IEnumerator steps) => _routines.Start(steps);

    /// <summary>Starts something on the main thread and lets frames pass until it is done.</summary>
    public void Run(Action start, Func<bool> isDone)
    {
        var before = SynchronizationContext.Current;
        _mainThread.Install();
        try
        {
            start();
            var watch = Stopwatch.StartNew();
            while (!isDone())
            {
                Assert.True(watch.Elapsed < GiveUpAfter, "it never finished");
                Thread.Sleep(1);
                _routines.Clock.Advance(0.001f);
                _mainThread.Pump();
                _routines.Step();
            }
        }
        finally
        {
            SynchronizationContext.SetSynchronizationContext(before);
        }
    }

    public void RunToEnd(IEnumerator steps)
    {
        Routine? routine = null;
        Run(() => routine = _routines.Start(steps), () => routine!.IsOver);
    }
}

namespace Game;

using System.Collections.Concurrent;

/// <summary>
/// Callbacks to the screens run on the main thread, which is the one that made the core and updates it.
/// </summary>
public partial class GameCore
{
    private readonly ConcurrentQueue<Action> _taskQueue = [];
    private readonly Thread _main = Thread.CurrentThread;

    /// <summary>At once when this is the main thread, else in its next update, in order.</summary>
    protected void OnMain(Action work)
    {
        if (Thread.CurrentThread == _main)
            work();
        else
            _taskQueue.Enqueue(work);
    }

    internal void RunTasks()
    {
        while (_taskQueue.TryDequeue(out var task))
            task();
    }
}

namespace Game;

using System.Collections.Concurrent;

/// <summary>
/// The task queue of the main thread, which is the thread that created the core. All UI callbacks run there.
/// </summary>
public partial class GameCore
{
    private readonly ConcurrentQueue<Action> _taskQueue = [];
    private readonly Thread _main = Thread.CurrentThread;

    /// <summary>Runs the work at once on the main thread; from another thread, queues it for the next update.</summary>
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

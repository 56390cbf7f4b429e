namespace Hexmarch;

using System.Collections.Concurrent;

/// <summary>
/// The main thread's synchronisation context: continuations and callbacks from other threads are queued here. It is
/// pumped once a frame. A pump runs only the work that was queued when it began, so work that posts itself again cannot
/// block the frame.
/// </summary>
public sealed class MainThread : SynchronizationContext
{
    private readonly ConcurrentQueue<(SendOrPostCallback Work, object? State)> _queue = new();
    private Thread _thread = Thread.CurrentThread;

    /// <summary>Makes this thread the main one; awaits on it continue in <see cref="Pump"/>.</summary>
    public void Install()
    {
        _thread = Thread.CurrentThread;
        SetSynchronizationContext(this);
    }

    public bool IsCurrent => Thread.CurrentThread == _thread;

    public void Post(Action work) => _queue.Enqueue((static state => ((Action)state!)(), work));

    public override void Post(SendOrPostCallback work, object? state) => _queue.Enqueue((work, state));

    public override void Send(SendOrPostCallback work, object? state)
    {
        if (IsCurrent)
        {
            work(state);
            return;
        }
        using var done = new ManualResetEventSlim();
        Exception? error = null;
        Post(
            _ =>
            {
                try
                {
                    work(state);
                }
                catch (Exception e)
                {
                    error = e;
                }
                finally
                {
                    done.Set();
                }
            },
            null
        );
        done.Wait();
        if (error is not null)
            throw new AggregateException(error);
    }

    public override SynchronizationContext CreateCopy() => this;

    public void Pump()
    {
        for (var waiting = _queue.Count; waiting > 0 && _queue.TryDequeue(out var next); waiting--)
        {
            try
            {
                next.Work(next.State);
            }
            catch (Exception e)
            {
                PlatformLog.Error(e, "a callback on the main thread failed");
            }
        }
    }
}

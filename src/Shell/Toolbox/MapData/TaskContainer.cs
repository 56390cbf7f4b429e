namespace Kiv.MapData;

using Hexmarch;

/// <summary>Work that comes in cycles. All calls come on the container's thread.</summary>
public interface TaskFlow
{
    /// <summary>Starts a cycle: hand its work items to PreResult, and call OnDone when it is over.</summary>
    void Pre();

    /// <summary>Whether a new cycle may start although the last one, so many milliseconds old, is not done.</summary>
    bool Gap(int gapTime);

    /// <summary>All containers of the process are being stopped.</summary>
    void OnStop();
}

public interface TaskBlock
{
    /// <summary>Runs on the thread pool, and calls back once when the work is over.</summary>
    void Process(Action<bool> finish);
}

/// <summary>
/// Drives a flow on a thread of its own. Cycles come faster while their work is done in time, and slower when it is not.
/// </summary>
/// <param name="sleep">Waits so many milliseconds; the thread sleeps unless it is given.</param>
public sealed class TaskContainer(Action<int>? sleep = null)
{
    /// <summary>Setting it ends every running loop at its next turn; any dispatch clears it.</summary>
    public static volatile bool GlobalStop = true;

    // Milliseconds: the step of the loop and of the period, and the period's bounds.
    public int Gap = 100;
    public int minDelay = 100;
    public int maxDelay = 1000;

    private readonly Action<int> _sleep = sleep ?? Thread.Sleep;

    /// <summary>The worker that is meant to run. A stopped one may still be in its last turn.</summary>
    private Thread? _thread;
    private volatile bool _canNext;
    private int _handedIn;
    private int _unfinished;

    public bool isRun => Volatile.Read(ref _thread) is not null;

    /// <summary>The period in milliseconds.</summary>
    public int currentDelay { get; private set; }

    /// <summary>Does nothing while the container runs.</summary>
    public void Dispatch(TaskFlow instance)
    {
        LogTools.Error("[ Executor ] Task Dispatch:" + isRun);
        var thread = new Thread(() => Run(instance)) { IsBackground = true, Name = nameof(TaskContainer) };
        if (Interlocked.CompareExchange(ref _thread, thread, null) is not null)
            return;
        GlobalStop = false;
        _canNext = true;
        thread.Start();
    }

    /// <summary>Starts a work item. One that throws is logged and counts as finished.</summary>
    public void PreResult(TaskBlock task)
    {
        Interlocked.Increment(ref _handedIn);
        Interlocked.Increment(ref _unfinished);
        ThreadPool.QueueUserWorkItem(_ => Process(task));
    }

    public void OnDone() => _canNext = true;

    /// <summary>The loop ends at its next turn.</summary>
    public void Abort()
    {
        if (Interlocked.Exchange(ref _thread, null) is not null)
            LogTools.Error("[ Executor ] Task Abort");
    }

    public void Stop() => Abort();

    private void Process(TaskBlock task)
    {
        var isFinished = false;
        try
        {
            task.Process(Finish);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "[ Executor ] a work item failed");
            Finish(false);
        }

        void Finish(bool result)
        {
            if (!Interlocked.Exchange(ref isFinished, true))
                Interlocked.Decrement(ref _unfinished);
        }
    }

    private void Run(TaskFlow flow)
    {
        try
        {
            Loop(flow);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "[ Executor ] the flow failed");
        }
        finally
        {
            Interlocked.CompareExchange(ref _thread, null, Thread.CurrentThread);
        }
    }

    private void Loop(TaskFlow flow)
    {
        var sinceCycle = 0;
        while (Volatile.Read(ref _thread) == Thread.CurrentThread)
        {
            if (GlobalStop)
            {
                flow.OnStop();
                return;
            }
            var step = Gap + 1;
            sinceCycle += step;
            if ((_canNext || flow.Gap(sinceCycle)) && sinceCycle >= currentDelay)
            {
                AdaptPeriod();
                _canNext = false;
                flow.Pre();
                sinceCycle = step;
            }
            _sleep(step);
        }
    }

    private void AdaptPeriod()
    {
        var hadWork = Interlocked.Exchange(ref _handedIn, 0) > 0;
        if (!hadWork)
            currentDelay += currentDelay < (maxDelay - minDelay) / 2 ? Gap : -Gap;
        else if (Volatile.Read(ref _unfinished) == 0)
            currentDelay = Math.Max(currentDelay - Gap, minDelay);
        else
            currentDelay = Math.Min(currentDelay + Gap, maxDelay);
    }
}

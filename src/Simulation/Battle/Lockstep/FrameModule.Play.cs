namespace Core;

using System.Collections.Concurrent;
using Hexmarch;
using Kiv;

/// <summary>
/// Frames are played one at a time, on the calling thread or on the frame thread. A frame that arrives while another is
/// being played is queued.
/// </summary>
public partial class FrameModule
{
    private const string CommandFailed = "指令执行失败";

    private readonly Lock _play = new();
    private readonly ConcurrentQueue<FrameData> _frameQueue = [];

    /// <summary>
    /// Held while a frame leaves the queue. To peek at it first would do, but then the queue keeps the last 32, with all that a changed
    /// client puts into its commands.
    /// </summary>
    private readonly Lock _handOver = new();
    private readonly ConcurrentQueue<Action> _workQueue = [];
    private readonly SemaphoreSlim _wakeSignal = new(0);
    private Thread? _frameThread;
    private volatile bool _frameIsRunning;
    private volatile bool _open;
    private volatile int _frame;
    private volatile int _gameTime;
    private int _expectedFrame;
    private long _drawnBefore;

    /// <summary>
    /// The number of threads waiting in <see cref="WithoutFrames"/>. They run before the next queued frame.
    /// </summary>
    private volatile int _waitingCallers;

    /// <summary>The last frame taken from the queue. It may not be the current frame yet.</summary>
    private volatile int _lastDequeued;

    /// <summary>The last frame played.</summary>
    public int CurrentFrame => _frame;

    /// <summary>The current frame's time in milliseconds.</summary>
    public int GameTime => _gameTime;

    /// <summary>
    /// The random generator of the frame being played: all random numbers of the rules come from here.
    /// </summary>
    public SeededRandom GameRandom { get; } = new(0);

    /// <summary>How many random numbers the current frame has drawn.</summary>
    public int RandomNumbersDrawn => (int)(GameRandom.Drawn - _drawnBefore);

    /// <summary>
    /// Set in a replay: each frame reads its commands from this record when it is played, however far the clock has run
    /// ahead. Frames beyond the record's end are not played.
    /// </summary>
    public RecordModule? Replayed { get; set; }

    public int GetFrame() => CurrentFrame;

    public int GetGameTime() => GameTime;

    public SeededRandom GetGameRandom() => GameRandom;

    /// <summary>The game time in seconds, for the view.</summary>
    public float GetGameTimeMill() => GameTime / 1000f;

    /// <summary>How many queued frames have not started yet.</summary>
    public int WaitingFrames => _open ? _frameQueue.Count : 0;

    /// <summary>Advances the clock by one frame without playing it.</summary>
    public void WaitFrame()
    {
        _frame++;
        _gameTime += FrameTime;
    }

    /// <summary>Queues a frame for play. Returns immediately if the frame thread is running.</summary>
    public void AddFrame(int frame, object?[]? data)
    {
        _frameQueue.Enqueue(new(frame, data ?? []));
        ProcessQueue();
    }

    /// <summary>
    /// Runs work that changes the match between two frames, on the thread that plays them. Runs it immediately when
    /// called from inside a frame.
    /// </summary>
    public void BetweenFrames(Action work)
    {
        if (_play.IsHeldByCurrentThread)
        {
            work();
            return;
        }
        _workQueue.Enqueue(work);
        ProcessQueue();
    }

    /// <summary>Runs the work synchronously: waits for the frame in progress and holds back the next one.</summary>
    public void WithoutFrames(Action work)
    {
        Interlocked.Increment(ref _waitingCallers);
        lock (_play)
        {
            Interlocked.Decrement(ref _waitingCallers);
            work();
        }
        ProcessQueue();
    }

    /// <summary>Plays a recorded frame immediately on this thread, without HandleResult and FrameFinish.</summary>
    public void AdvanceFrameDirectly(int frame, object?[]? data) =>
        WithoutFrames(() =>
        {
            data ??= [];
            BeginFrame(frame);
            _lastDequeued = frame;
            foreach (var command in data)
            {
                if (command is object?[] form)
                    Apply(form);
            }

            Step();
            ReportFrame(data);
        });

    /// <summary>
    /// Applies the commands to the current frame, reports their results and hands the frame to the match core.
    /// </summary>
    public void HandleAllAction(object?[] data)
    {
        foreach (var command in data)
        {
            if (command is object?[] form)
            {
                ReportResult(form, Apply(form));
            }
            else
            {
                PlatformLog.Error(
                    $"[FrameModule] frame {_frame} holds something that is no command: {command ?? "nothing"}"
                );
            }
        }
        ReportFrame(data);
    }

    /// <summary>Starts the frame thread, which plays all further frames.</summary>
    public void OpenThread()
    {
        if (_frameIsRunning)
            return;
        _frameIsRunning = true;
        _frameThread = new(RunFrameThread) { IsBackground = true, Name = $"frames of {Core.Name}" };
        _frameThread.Start();
    }

    private void RunFrameThread()
    {
        while (_frameIsRunning)
        {
            PlayPending();
            _wakeSignal.Wait();
        }
    }

    /// <summary>
    /// Finishes the frame in progress and drops the queued ones. A match core calls this before its modules are
    /// destroyed, because a frame uses all of them.
    /// </summary>
    public void StopFrameThread()
    {
        _open = false;
        _frameQueue.Clear();
        _workQueue.Clear();
        if (!_frameIsRunning)
            return;
        _frameIsRunning = false;
        _wakeSignal.Release();
        // The timeout prevents a deadlock if the frame waits for a lock that the caller holds.
        if (_frameThread != Thread.CurrentThread && !_frameThread!.Join(TimeSpan.FromSeconds(5)))
            PlatformLog.Error($"[FrameModule] frame {_frame} does not end");
        _frameThread = null;
    }

    private void ResetPlay()
    {
        _frameQueue.Clear();
        _open = true;
        _expectedFrame = 0;
        _frame = 0;
        _lastDequeued = 0;
        _gameTime = 0;
        GameRandom.Reseed(Seed);
        Core.SetRunTime(0);
        Core.SetRunRandom(GameRandom);
    }

    private int LastFrameHandedOver()
    {
        lock (_handOver)
        {
            var last = _frameQueue.Aggregate(0, (last, waiting) => Math.Max(last, waiting.frame));
            return Math.Max(last, Math.Max(_lastDequeued, _frame));
        }
    }

    private bool TryTakeFrame(out FrameData next)
    {
        lock (_handOver)
        {
            var isTaken = _frameQueue.TryDequeue(out next);
            if (isTaken)
                _lastDequeued = next.frame;
            return isTaken;
        }
    }

    private void ProcessQueue()
    {
        if (_frameIsRunning)
            _wakeSignal.Release();
        else
            PlayPending();
    }

    private bool HasPendingWork => _open && _waitingCallers == 0 && !(_frameQueue.IsEmpty && _workQueue.IsEmpty);

    /// <summary>
    /// Never blocks on the lock, because callers may hold locks of their own. The thread that holds it plays whatever
    /// is queued meanwhile.
    /// </summary>
    private void PlayPending()
    {
        while (HasPendingWork && !_play.IsHeldByCurrentThread && _play.TryEnter())
        {
            try
            {
                while (HasPendingWork)
                {
                    while (_workQueue.TryDequeue(out var work))
                        RunWork(work);
                    if (TryTakeFrame(out var next))
                        PlayFrame(next.frame, next.data);
                    _lastDequeued = _frame;
                }
            }
            finally
            {
                _play.Exit();
            }
        }
    }

    private void PlayFrame(int frame, object?[] data)
    {
        if (Replayed is { } record && frame > 0)
        {
            if (!record.HasFrame(frame))
                return;
            data = record.GetFrame(frame)!;
        }
        if (frame != _expectedFrame)
        {
            PlatformLog.Error($"[FrameModule] Frame order error: expected {_expectedFrame}, got {frame}");
            return;
        }
        BeginFrame(frame);
        if (LogTools.debug && LogTools.settings.action)
        {
            LogTools.Action(
                "[FrameModule] PlayFrame: frame={0}, gameTime={1}, actions={2}",
                [frame, GameTime, data.Length]
            );
        }

        HandleAllAction(data);
        Step();
        FinishFrame();
    }

    private void BeginFrame(int frame)
    {
        _frame = frame;
        _expectedFrame = frame + 1;
        _gameTime = unchecked(frame * FrameTime);
        GameRandom.Reseed(unchecked(frame + Seed));
        _drawnBefore = GameRandom.Drawn;
        Core.SetRunTime(GameTime);
        Core.SetRunRandom(GameRandom);
    }

    // Exceptions are caught so that the frame completes. Every peer gets the same exception and stays in sync, whereas
    // a frame that is not recorded and relayed would stall all clients.

    private string Apply(object?[] command)
    {
        try
        {
            return _logicModule!.HandleAction(command);
        }
        catch (Exception e)
        {
            LogFailure(e, "a command");
            return CommandFailed;
        }
    }

    private void RunWork(Action work)
    {
        try
        {
            work();
        }
        catch (Exception e)
        {
            LogFailure(e, "work between frames");
        }
    }

    private void ReportResult(object?[] command, string result)
    {
        try
        {
            _handle?.HandleResult(command, result);
        }
        catch (Exception e)
        {
            LogFailure(e, "the report of a result");
        }
    }

    private void ReportFrame(object?[] data)
    {
        try
        {
            _handle?.Frame(_frame, data);
        }
        catch (Exception e)
        {
            LogFailure(e, "recording or relaying");
        }
    }

    private void Step()
    {
        try
        {
            _logicModule?.Play();
        }
        catch (Exception e)
        {
            LogFailure(e, "the logic step");
        }
    }

    private void FinishFrame()
    {
        try
        {
            _handle?.FrameFinish(_frame);
        }
        catch (Exception e)
        {
            LogFailure(e, "the end of the frame");
        }
    }

    private void LogFailure(Exception error, string what) =>
        PlatformLog.Error(error, $"[FrameModule] frame {_frame}: {what} failed");
}

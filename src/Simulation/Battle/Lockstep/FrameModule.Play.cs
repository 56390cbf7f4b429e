namespace Core;

using System.Collections.Concurrent;
using Hexmarch;
using Kiv;

/// <summary>
/// Frames are played one at a time, by whoever hands them over or by the frame thread. A frame that is handed over
/// while another is being played waits until that one is finished.
/// </summary>
public partial class FrameModule
{
    private const string BrokenCommand = "指令执行失败";

    private readonly Lock _play = new();
    private readonly ConcurrentQueue<FrameData> _frameQueue = [];
    private readonly ConcurrentQueue<Action> _workQueue = [];
    private readonly SemaphoreSlim _arrived = new(0);
    private Thread? _frameThread;
    private volatile bool _frameIsRunning;
    private volatile bool _open;
    private volatile int _frame;
    private volatile int _gameTime;
    private int _expectedFrame;

    /// <summary>
    /// The number of threads that wait to run between two frames; they go before the next queued frame.
    /// </summary>
    private volatile int _guests;

    /// <summary>The last frame that left the queue: it may not have become the current one yet.</summary>
    private volatile int _taken;

    /// <summary>The last frame played.</summary>
    public int CurrentFrame => _frame;

    /// <summary>The current frame's time in milliseconds.</summary>
    public int GameTime => _gameTime;

    /// <summary>
    /// The random generator of the frame being played: all random numbers of the rules come from here.
    /// </summary>
    public SeededRandom GameRandom { get; } = new(0);

    /// <summary>
    /// Set in a replay: frames take their commands from this record when they are played, however far the clock has run
    /// ahead, and nothing is played beyond its end.
    /// </summary>
    public RecordModule? Replayed { get; set; }

    public int GetFrame() => CurrentFrame;

    public int GetGameTime() => GameTime;

    public SeededRandom GetGameRandom() => GameRandom;

    /// <summary>The game time in seconds, for the view.</summary>
    public float GetGameTimeMill() => GameTime / 1000f;

    /// <summary>A frame has been handed over and its play has not begun.</summary>
    public bool HasWaitingFrames => _open && !_frameQueue.IsEmpty;

    /// <summary>Lets a frame pass without playing it.</summary>
    public void WaitFrame()
    {
        _frame++;
        _gameTime += FrameTime;
    }

    /// <summary>Hands a frame over for play. Returns at once when the frame thread runs.</summary>
    public void AddFrame(int frame, object?[]? data)
    {
        _frameQueue.Enqueue(new(frame, data ?? []));
        GoOn();
    }

    /// <summary>
    /// For whoever changes the match from outside a frame: the work is done between two frames, on the thread that
    /// plays them, and at once when the caller is in the middle of a frame.
    /// </summary>
    public void BetweenFrames(Action work)
    {
        if (_play.IsHeldByCurrentThread)
        {
            work();
            return;
        }
        _workQueue.Enqueue(work);
        GoOn();
    }

    /// <summary>
    /// The same, but here and now: the caller waits for the frame in progress, and the next one waits for the caller.
    /// </summary>
    public void WithoutFrames(Action work)
    {
        Interlocked.Increment(ref _guests);
        lock (_play)
        {
            Interlocked.Decrement(ref _guests);
            work();
        }
        GoOn();
    }

    /// <summary>Plays a recorded frame at once on this thread, without reporting results or the frame's end.</summary>
    public void AdvanceFrameDirectly(int frame, object?[]? data) =>
        WithoutFrames(() =>
        {
            data ??= [];
            Begin(frame);
            _taken = frame;
            foreach (var command in data)
            {
                if (command is object?[] form)
                    Apply(form);
            }

            Step();
            Report(data);
        });

    /// <summary>
    /// Applies the commands to the current frame, reports their results and hands the frame to the match core.
    /// </summary>
    public void HandleAllAction(object?[] data)
    {
        foreach (var command in data)
        {
            if (command is object?[] form)
                ReportResult(form, Apply(form));
            else
            {
                PlatformLog.Error(
                    $"[FrameModule] frame {_frame} holds something that is no command: {command ?? "nothing"}"
                );
            }
        }
        Report(data);
    }

    /// <summary>From now on frames are played on a thread of their own.</summary>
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
            PlayWaiting();
            _arrived.Wait();
        }
    }

    /// <summary>
    /// The frame in progress is finished, those behind it are dropped. A match core calls this before its modules are
    /// torn down, since a frame uses all of them.
    /// </summary>
    public void StopFrameThread()
    {
        _open = false;
        _frameQueue.Clear();
        _workQueue.Clear();
        if (!_frameIsRunning)
            return;
        _frameIsRunning = false;
        _arrived.Release();
        // A frame that waits for something the caller holds must not hang the game for ever.
        if (_frameThread != Thread.CurrentThread && !_frameThread!.Join(TimeSpan.FromSeconds(5)))
            PlatformLog.Error($"[FrameModule] frame {_frame} does not end");
        _frameThread = null;
    }

    private void ResetPlay()
    {
        _frameQueue.Clear();
        _open = true;
        _expectedFrame = 0;
        _frame = _taken = 0;
        _gameTime = 0;
        GameRandom.Reseed(Seed);
        Core.SetRunTime(0);
        Core.SetRunRandom(GameRandom);
    }

    // First the queue, then what has left it: the other way round a frame could slip through between the two.
    private int LastFrameHandedOver()
    {
        var last = _frameQueue.Aggregate(0, (last, waiting) => Math.Max(last, waiting.frame));
        return Math.Max(last, Math.Max(_taken, _frame));
    }

    private void GoOn()
    {
        if (_frameIsRunning)
            _arrived.Release();
        else
            PlayWaiting();
    }

    private bool SomethingWaits => _open && _guests == 0 && !(_frameQueue.IsEmpty && _workQueue.IsEmpty);

    /// <summary>
    /// Does not block on the lock: the thread that holds it plays what was queued meanwhile. Callers may hold locks of
    /// their own.
    /// </summary>
    private void PlayWaiting()
    {
        while (SomethingWaits && !_play.IsHeldByCurrentThread && _play.TryEnter())
        {
            try
            {
                while (SomethingWaits)
                {
                    while (_workQueue.TryDequeue(out var work))
                        Do(work);
                    if (!_frameQueue.TryPeek(out var next))
                        continue;
                    _taken = next.frame;
                    if (_frameQueue.TryDequeue(out next))
                        PlayFrame(next.frame, next.data);
                    _taken = _frame;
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
        Begin(frame);
        if (LogTools.debug && LogTools.settings.action)
        {
            LogTools.Action(
                "[FrameModule] PlayFrame: frame={0}, gameTime={1}, actions={2}",
                [frame, GameTime, data.Length]
            );
        }

        HandleAllAction(data);
        Step();
        Finish();
    }

    private void Begin(int frame)
    {
        _frame = frame;
        _expectedFrame = frame + 1;
        _gameTime = unchecked(frame * FrameTime);
        GameRandom.Reseed(unchecked(frame + Seed));
        Core.SetRunTime(GameTime);
        Core.SetRunRandom(GameRandom);
    }

    // An exception ends neither the frame nor the match: every peer meets the same exception and goes on in the same
    // state, while a frame that is not recorded and relayed would leave all clients waiting for ever.

    private string Apply(object?[] command)
    {
        try
        {
            return _logicModule!.HandleAction(command);
        }
        catch (Exception e)
        {
            Failed(e, "a command");
            return BrokenCommand;
        }
    }

    private void Do(Action work)
    {
        try
        {
            work();
        }
        catch (Exception e)
        {
            Failed(e, "work between frames");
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
            Failed(e, "the report of a result");
        }
    }

    private void Report(object?[] data)
    {
        try
        {
            _handle?.Frame(_frame, data);
        }
        catch (Exception e)
        {
            Failed(e, "recording or relaying");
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
            Failed(e, "the logic step");
        }
    }

    private void Finish()
    {
        try
        {
            _handle?.FrameFinish(_frame);
        }
        catch (Exception e)
        {
            Failed(e, "the end of the frame");
        }
    }

    private void Failed(Exception error, string what) =>
        PlatformLog.Error(error, $"[FrameModule] frame {_frame}: {what} failed");
}

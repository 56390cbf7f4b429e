namespace Hexmarch.Engine.Entities;

/// <summary>
/// Worker threads that share the work of entity systems with the main thread. Small work stays on the main thread.
/// Commands remember the place of the entity they came from, so the number of workers never changes a result.
/// </summary>
public static class Workers
{
    private const int Share = 256;

    /// <summary>
    /// To wake the workers and to wait for them costs more than to move so many entities, above all while other programs
    /// keep the cores busy.
    /// </summary>
    private const int Small = 4096;

    private static readonly SemaphoreSlim _wake = new(0);
    private static readonly CountdownEvent _done = new(1);
    private static int _started;
    private static int _next;
    private static int _end;
    private static Work _work = null!;
    private static Exception? _error;
    private static bool _isBusy;

    [ThreadStatic]
    private static int _place;

    [ThreadStatic]
    private static int _number;

    internal const int Most = 16;

    /// <summary>How many threads work, the main one included.</summary>
    public static int Count
    {
        get;
        set => field = Math.Clamp(value, 1, Most);
    } = Math.Clamp(Environment.ProcessorCount, 1, 8);

    /// <summary>A sequence number of jobs, so that commands are played back in the order of their recording.</summary>
    internal static int Turn { get; private set; }
    internal static int Place => _place;

    /// <summary>This thread's number; 0 is the main one.</summary>
    internal static int Number => _number;

    internal static void Run(Work work, int count)
    {
        var helpers = count <= Small ? 0 : Count - 1;
        _work = work;
        _next = 0;
        _end = count;
        _error = null;
        Turn++;
        _isBusy = true;
        if (helpers > 0)
        {
            while (_started < helpers)
                Start(++_started);
            _done.Reset(helpers);
            _wake.Release(helpers);
        }
        RunChunks();
        if (helpers > 0)
            _done.Wait();
        _isBusy = false;
        Turn++;
        if (_error is { } error)
            throw new InvalidOperationException("work on entities failed", error);
    }

    /// <summary>Records must not be added or removed while workers iterate over them.</summary>
    internal static void ThrowIfRunning()
    {
        if (_isBusy)
        {
            throw new InvalidOperationException(
                "while entities are worked on, records come and go only through Commands"
            );
        }
    }

    private static void Start(int number) =>
        new Thread(() =>
        {
            _number = number;
            while (true)
            {
                _wake.Wait();
                RunChunks();
                _done.Signal();
            }
        })
        {
            IsBackground = true,
            Name = $"entities {number}",
        }.Start();

    private static void RunChunks()
    {
        int from;
        while ((from = Interlocked.Add(ref _next, Share) - Share) < _end)
        {
            var to = Math.Min(from + Share, _end);
            try
            {
                for (_place = from; _place < to; _place++)
                    _work.StepAt(_place);
            }
            catch (Exception error)
            {
                _error = error;
            }
        }
        _place = 0;
    }
}

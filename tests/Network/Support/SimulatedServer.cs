namespace Hexmarch.Tests;

using Hexmarch.Servers;

/// <summary>
/// The servers without sockets and threads, for players with a <see cref="SimulatedLine"/>. While it exists, whatever is awaited on this
/// thread goes on in <see cref="SimulatedTime.Pass"/>.
/// </summary>
internal sealed class SimulatedServer : IDisposable
{
    private readonly ServerOptions _options;
    private readonly SimulatedTime _time;
    private readonly SynchronizationContext? _before = SynchronizationContext.Current;
    private DateTimeOffset _goesOnAt;

    public SimulatedServer(string folder, SimulatedTime time)
    {
        _time = time;
        _options = new(folder)
        {
            Time = new OwnTime(this),
            Sockets = new() { TcpPort = 0 },
        };
        SynchronizationContext.SetSynchronizationContext(new Tasks(time));
        Server = Start();
    }

    public DevelopmentServer Server { get; private set; }
    public bool StandsStill => _time.GetUtcNow() < _goesOnAt;

    public void StandStill(double seconds)
    {
        var end = _time.GetUtcNow().AddSeconds(seconds);
        _goesOnAt = end > _goesOnAt ? end : _goesOnAt;
    }

    /// <summary>It has the same players afterwards, but no session and no room.</summary>
    public void Restart()
    {
        _goesOnAt = default;
        Stop();
        Server = Start();
    }

    public void Dispose()
    {
        Stop();
        SynchronizationContext.SetSynchronizationContext(_before);
    }

    /// <summary>Does the server's work, once it goes on.</summary>
    public void Do(Action work)
    {
        if (StandsStill)
            _time.At(_goesOnAt - _time.GetUtcNow(), () => Do(work));
        else
            work();
    }

    private DevelopmentServer Start()
    {
        var server = new DevelopmentServer(_options);
        // The centre offers TCP links only while it listens. Nobody calls there.
        server.Centre.ListenForTcp();
        return server;
    }

    private void Stop()
    {
        // What it has begun must end first.
        _time.Pass(TimeSpan.Zero);
        Server.Dispose();
    }

    /// <summary>Ticks that fall due while the server stands still are left out.</summary>
    private sealed class OwnTime(SimulatedServer server) : TimeProvider
    {
        public override long TimestampFrequency => server._time.TimestampFrequency;

        public override long GetTimestamp() => server._time.GetTimestamp();

        public override DateTimeOffset GetUtcNow() => server._time.GetUtcNow();

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            return server._time.CreateTimer(Tick, state, dueTime, period);

            void Tick(object? state)
            {
                if (!server.StandsStill)
                    callback(state);
            }
        }
    }

    private sealed class Tasks(SimulatedTime time) : SynchronizationContext
    {
        private readonly int _thread = Environment.CurrentManagedThreadId;

        public override void Post(SendOrPostCallback callback, object? state)
        {
            if (Environment.CurrentManagedThreadId != _thread)
                throw new InvalidOperationException("another thread decides when this happens");
            time.At(TimeSpan.Zero, () => callback(state));
        }
    }
}

/*
 * Runs a DevelopmentServer whose clock and requests can be held up together. StandStill closes the
 * gate in StoppableTime; from then on Intercept holds requests back and clock reads block. GoOn
 * opens the gate again, called by the timer, by Restart or by Dispose. The ports are chosen once,
 * in the constructor, so a restarted server listens where the first one did.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;

/// <summary>A server that can stand still, and start again.</summary>
public sealed class RestlessServer : IDisposable
{
    private readonly ServerOptions _options;
    private readonly StoppableTime _time;
    private ITimer? _end;

    public RestlessServer(ServerOptions options)
    {
        _time = new(options.Time);
        _options = options with
        {
            Listen = new(options.Listen.Address, FreePort.Find()),
            Sockets = options.Sockets with { TcpPort = FreePort.Find() },
            Time = _time,
            Intercept = async (request, next) =>
            {
                // Waits without blocking, so held requests occupy no threads.
                while (_time.StandsStill)
                    await Task.Delay(1);
                await next(request);
            },
        };
        Server = DevelopmentServer.Start(_options);
    }

    public DevelopmentServer Server { get; private set; }

    /// <summary>It must not be asked anything meanwhile.</summary>
    public bool StandsStill => _time.StandsStill;

    public void StandStill(double seconds)
    {
        _time.StandsStill = true;
        // A later call replaces the pending end: StandStill(5), called again after two seconds,
        // lasts seven in all.
        _end?.Dispose();
        _end = _options.Time.CreateTimer(GoOn, null, TimeSpan.FromSeconds(seconds), Timeout.InfiniteTimeSpan);
    }

    /// <summary>It has the same players afterwards, but no session and no room.</summary>
    public void Restart()
    {
        // Opens the gate first, so that no thread stays blocked in GetUtcNow while the server is
        // disposed.
        GoOn(null);
        Server.Dispose();
        Server = DevelopmentServer.Start(_options);
    }

    public void Dispose()
    {
        GoOn(null);
        Server.Dispose();
    }

    private void GoOn(object? state)
    {
        _end?.Dispose();
        _time.StandsStill = false;
    }

    /// <summary>Whoever reads it while it stands still waits. The server reads it for everything that it does.</summary>
    private sealed class StoppableTime(TimeProvider time) : TimeProvider
    {
        private readonly ManualResetEventSlim _runs = new(true);

        public bool StandsStill
        {
            get => !_runs.IsSet;
            set
            {
                if (value)
                    _runs.Reset();
                else
                    _runs.Set();
            }
        }

        public override DateTimeOffset GetUtcNow()
        {
            _runs.Wait();
            return time.GetUtcNow();
        }

        /// <summary>
        /// Timers run on the inner clock and so fire during a standstill too. The one set in
        /// StandStill depends on this to end it.
        /// </summary>
        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period) =>
            time.CreateTimer(callback, state, dueTime, period);
    }
}

namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using Kiv.MapData;

public sealed class TaskContainerTests : TaskFlow, IDisposable
{
    private readonly ConcurrentQueue<int> _periods = [];
    private readonly TaskContainer _container = new(sleep: _ => Thread.Sleep(1));
    private Action _cycle = () => { };
    private int _stops;

    [Fact]
    public void WithoutWorkThePeriodSettlesInTheMiddle()
    {
        _cycle = _container.OnDone;
        _container.Dispatch(this);
        _container.Dispatch(this);
        Until(() => _periods.Count >= 8);
        Assert.Equal([100, 200, 300, 400, 500, 400, 500, 400], _periods.Take(8));

        TaskContainer.GlobalStop = true;
        Until(() => !_container.isRun);
        Assert.Equal(1, _stops);
    }

    [Fact]
    public void WorkThatIsNotFinishedSlowsTheCycles()
    {
        _cycle = () =>
        {
            _container.PreResult(new Work(_ => { }));
            _container.OnDone();
        };
        _container.Dispatch(this);
        Until(() => _periods.Count >= 12);
        Assert.Equal(1000, _periods.ElementAt(11));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AWorkItemThatThrowsCountsAsFinishedOnce(bool finishesFirst)
    {
        using var log = PlatformLog.Capture();
        var broken = new Work(finish =>
        {
            if (finishesFirst)
                finish(true);
            throw new InvalidOperationException("broken node");
        });
        _cycle = () =>
        {
            _container.PreResult(_periods.Count == 1 ? broken : new Work(finish => finish(true)));
            _container.OnDone();
        };
        _container.Dispatch(this);

        // The period only stays at its least while all work is finished.
        Until(() => log.Texts.Any(line => line.Contains("broken node")));
        var cycles = _periods.Count;
        Until(() => _periods.Skip(cycles + 1).Count(period => period == 100) >= 2);
        Errors.Allow("broken node");
    }

    [Fact]
    public void AfterAFlowHasThrownTheContainerStartsAgain()
    {
        _cycle = () => throw new InvalidOperationException("broken flow");
        _container.Dispatch(this);
        Until(() => !_container.isRun);
        Errors.Expect("broken flow");

        _cycle = () => { };
        _container.Dispatch(this);
        Until(() => _periods.Count == 2);
    }

    public void Dispose()
    {
        _container.Stop();
        TaskContainer.GlobalStop = true;
    }

    void TaskFlow.Pre()
    {
        _periods.Enqueue(_container.currentDelay);
        _cycle();
    }

    bool TaskFlow.Gap(int gapTime) => false;

    void TaskFlow.OnStop() => _stops++;

    private static void Until(Func<bool> holds) => Assert.True(SpinWait.SpinUntil(holds, TimeSpan.FromMinutes(2)));

    private sealed class Work(Action<Action<bool>> work) : TaskBlock
    {
        public void Process(Action<bool> finish) => work(finish);
    }
}

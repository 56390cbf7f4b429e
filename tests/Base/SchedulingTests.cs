namespace Hexmarch.Tests;

using System.Collections;
using System.Globalization;

public class SchedulingTests
{
    private readonly GameClock _clock = new();
    private readonly List<string> _seen = [];

    [Fact]
    public void RoutinesWaitForFramesSecondsTasksAndOneAnother()
    {
        var routines = new Routines(_clock);
        var answer = new TaskCompletionSource();
        IEnumerator Inner()
        {
            Say("inner");
            yield return null;
            Say("inner end");
        }
        IEnumerator Outer()
        {
            Say("start");
            yield return null;
            Say("next");
            yield return Wait.Seconds(0);
            yield return Inner();
            yield return Wait.Seconds(1);
            Say("second");
            yield return answer.Task;
            Say("answer");
        }
        IEnumerator Broken()
        {
            yield return null;
            throw new InvalidOperationException("oh");
        }

        using var log = new LogCapture();
        var outer = routines.Start(Outer(), "outer");
        routines.Start(Broken(), "broken");
        Run(routines, 4, 0.5f);
        _clock.Scale = 0;
        Run(routines, 5, 0.5f);
        _clock.Scale = 1;
        Run(routines, 3, 0.5f);
        answer.SetResult();
        Run(routines, 1, 0.5f);

        Assert.Equal(["0 start", "1 next", "2 inner", "3 inner end", "10 second", "13 answer"], _seen);
        Assert.True(outer.IsOver);
        Assert.Contains("broken", log.Texts.Single());
        Errors.Expect("InvalidOperationException: oh");
    }

    /// <summary>It may not stand still while the computer sleeps, as the timers of .NET do on Linux.</summary>
    [Fact]
    public void TheUptimeIsThatOfTheSystem()
    {
        if (!OperatingSystem.IsLinux())
            return;
        var told = double.Parse(File.ReadAllText("/proc/uptime").Split(' ')[0], CultureInfo.InvariantCulture);
        Assert.InRange(Uptime.Now.TotalSeconds, told, told + 60);
    }

    [Fact]
    public void DelayedCallsRunInALaterFrameUnlessCancelled()
    {
        var routines = new Routines(_clock);
        var owner = new object();
        routines.Call(
            owner,
            "soon",
            () =>
            {
                Say("soon");
                routines.Call(owner, "again", () => Say("again"), 0);
            },
            0
        );
        routines.Call(owner, "tick", () => Say("tick"), 1, every: 1);
        Run(routines, 5, 0.5f);
        routines.Cancel(owner, "tick");
        Run(routines, 5, 0.5f);
        Assert.Equal(["1 soon", "2 tick", "2 again", "4 tick"], _seen);
    }

    [Fact]
    public async Task AwaitedWorkResumesOnTheMainThreadWhenItIsPumped()
    {
        var before = SynchronizationContext.Current;
        var main = new MainThread();
        main.Install();
        var work = Work();
        SynchronizationContext.SetSynchronizationContext(before);
        for (var i = 0; i < 60_000 && !work.IsCompleted; i++)
        {
            Thread.Sleep(1);
            main.Pump();
        }
        Assert.Equal(Environment.CurrentManagedThreadId, await work);

        void Again()
        {
            Say("pumped");
            main.Post(Again);
        }
        main.Post(Again);
        main.Pump();
        Assert.Single(_seen);

        static async Task<int> Work()
        {
            await Task.Run(() => Thread.Sleep(5));
            return Environment.CurrentManagedThreadId;
        }
    }

    [Fact]
    public void NobodyGetsANewAllowanceByComingWithManyOthers()
    {
        var time = new SetTime();
        var allowances = new Allowances<int>(time.GetSeconds, atOnce: 2, perSecond: 1);
        for (var who = 0; who < 3000; who++)
            Assert.True(allowances.Take(who) && allowances.Take(who) && !allowances.Take(who));
        time.Now += TimeSpan.FromSeconds(1);
        for (var who = 0; who < 3000; who++)
            Assert.True(allowances.Take(who) && !allowances.Take(who));
    }

    [Fact]
    public void OldGarbageGoesAlsoWhileNothingIsAllocated()
    {
        var time = new SetTime();
        var old = new OldGarbage(time);
        var match = Leave();
        for (var minute = 0; minute < 3; minute++)
        {
            time.Now += TimeSpan.FromMinutes(1);
            old.Tick();
        }
        Assert.True(SpinWait.SpinUntil(() => !match.IsAlive, TimeSpan.FromMinutes(1)));

        static WeakReference Leave()
        {
            var match = new object();
            GC.Collect();
            GC.Collect();
            return new(match);
        }
    }

    private void Say(string what) => _seen.Add($"{_clock.Frame} {what}");

    private void Run(Routines routines, int frames, float seconds)
    {
        for (var i = 0; i < frames; i++)
        {
            _clock.Advance(seconds);
            routines.Step();
        }
    }

    private sealed class SetTime : TimeProvider
    {
        public DateTimeOffset Now { get; set; } = DateTimeOffset.UnixEpoch;

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override DateTimeOffset GetUtcNow() => Now;

        public override long GetTimestamp() => Now.Ticks;
    }
}

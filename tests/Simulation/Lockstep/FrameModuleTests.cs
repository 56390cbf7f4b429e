namespace Hexmarch.Tests;

using System.Runtime.CompilerServices;
using Core;

public sealed class FrameModuleTests : IDisposable
{
    private readonly LogCapture _log = new();
    private readonly List<string> _seen = [];
    private readonly Core _core = new("frames");
    private readonly FrameModule _frames = new();
    private readonly LoggingRules _rules;

    public FrameModuleTests()
    {
        _rules = new(_seen);
        _core.RegisterModule(_frames);
        _core.RegisterModule(_rules);
        _core.Initialize();
        _frames.Set(Spy.On<FrameHandle>(_seen));
    }

    public void Dispose() => _log.Dispose();

    [Fact]
    public void EngineTimeBecomesFramesOnlyWhenMoreThanAFrameHasGathered()
    {
        _core.Update(9);
        _frames.StartFrame();
        int[] frames =
        [
            .. new[] { 0.2f, 0.001f, 0.0167f, 0.183f, 0.001f, 1f, 0.2f }.Select(seconds =>
            {
                _core.Update(seconds);
                return _frames.CurrentFrame;
            }),
        ];
        Assert.Equal([0, 1, 1, 1, 2, 7, 8], frames);
        Assert.Equal(1.6f, _frames.GetGameTimeMill());
        Assert.Equal(1600, _core.RunTime);

        _frames.EndFrame();
        _core.Update(1);
        Assert.Equal(8, _frames.Times);
    }

    /// <summary>A command of a changed client can hold thousands of empty maps, and a room host plays hundreds of matches.</summary>
    [Fact]
    public void PlayedCommandsLeaveTheMemory()
    {
        _frames.StartFrame();
        var command = Play();
        GC.Collect();
        Assert.False(command.IsAlive);

        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference Play()
        {
            object?[] command = ["a"];
            _frames.AddAction(command);
            _core.Update(0.201f);
            return new(command);
        }
    }

    [Theory]
    [InlineData(30)]
    [InlineData(60)]
    [InlineData(144)]
    public void TheClockKeepsTimeAtAnyFrameRate(int rate)
    {
        _frames.StartFrame();
        for (var update = 0; update < rate * 60; update++)
            _core.Update(1f / rate);
        _core.Update(0.1f);

        Assert.Equal(60_000, _frames.GameTime);
    }

    [Fact]
    public void AFrameAppliesReportsRecordsStepsAndEndsWithItsOwnRandomGenerator()
    {
        _frames.SetSeed(1000);
        _frames.AddAction(["a"]);
        _frames.SetFrameActions(3, [new object?[] { "old" }]);
        _frames.SetFrameActions(3, [new object?[] { "c" }, new object?[] { "d" }]);
        _frames.StartFrame();
        for (var i = 0; i < 3; i++)
            _core.Update(0.201f);

        var random = new SeededRandom(1003).Next(1000);
        Assert.Equal(
            [
                "Frame(0, [])",
                "play 0",
                "FrameFinish(0)",
                "apply a",
                "HandleResult([a], ok a)",
                "Frame(1, [[a]])",
                "play 1",
                "FrameFinish(1)",
                "Frame(2, [])",
                "play 2",
                "FrameFinish(2)",
                "apply c",
                "HandleResult([c], ok c)",
                "apply d",
                "HandleResult([d], ok d)",
                "Frame(3, [[c], [d]])",
                "play 3",
                "FrameFinish(3)",
            ],
            _seen
        );
        Assert.Equal(random, _rules.LastRandom);
    }

    [Fact]
    public void AnExceptionInACommandOrStepStopsNeitherTheFrameNorTheMatch()
    {
        _frames.StartFrame();
        _frames.AddFrame(1, [new object?[] { "fail" }, 7, new object?[] { "b" }]);
        _rules.FailingStep = 2;
        _frames.AddFrame(2, []);
        _frames.AddFrame(4, []);
        _frames.AddFrame(3, null);

        Assert.Equal(
            [
                "Frame(0, [])",
                "play 0",
                "FrameFinish(0)",
                "HandleResult([fail], 指令执行失败)",
                "apply b",
                "HandleResult([b], ok b)",
                "Frame(1, [[fail], 7, [b]])",
                "play 1",
                "FrameFinish(1)",
                "Frame(2, [])",
                "FrameFinish(2)",
                "Frame(3, [])",
                "play 3",
                "FrameFinish(3)",
            ],
            _seen
        );
        Assert.Contains("[FrameModule] Frame order error: expected 3, got 4", _log.Texts);
        Assert.Equal(4, _log.Lines.Count(line => line.Level == Severity.Error));
        Errors.Expect("[FrameModule]");
    }

    [Fact]
    public void AFrameThatArrivesWhileAnotherIsPlayedWaitsForItsEnd()
    {
        _rules.WhilePlaying = frame =>
        {
            if (frame < 2)
                _frames.AddFrame(frame + 1, []);
        };
        _frames.ReadyFrame();
        Assert.Equal(
            "play 0, FrameFinish(0), Frame(1, []), play 1, FrameFinish(1), Frame(2, []), play 2",
            string.Join(", ", _seen[1..^1])
        );
    }

    [Theory]
    [InlineData(false, 0.016f)]
    [InlineData(false, 1.7f)]
    [InlineData(true, 0.05f)]
    [InlineData(true, 30f)]
    public void ARecordReplaysIdenticallyAtAnySpeedAndEndsOnce(bool thread, float step)
    {
        var room = new BadRoom();
        var match = new Peer(room, 0, master: true, thread: false);
        match.ConnectTimeOut();
        var random = new SeededRandom(5);
        while (match.Frames.CurrentFrame < 300)
        {
            if (random.Next(0, 4) == 0)
                match.Command(random.Next(1, 100_000));
            match.Step(random.Next(1, 90) / 1000f);
        }
        var saved = PackedBytes.Write(match.Record.GetData());

        var replay = new Replay(PackedBytes.Read<object?[]>(saved), thread);
        for (var i = 0; i < 100_000 && replay.Frames.CurrentFrame < 300; i++)
        {
            replay.Update(step);
            if (thread)
                Thread.Sleep(0);
        }
        // Updates after the end change nothing.
        replay.Update(5);
        replay.Destroy();

        Assert.Equal(300, replay.Frames.CurrentFrame);
        Assert.Equal(31, match.Rules.Hashes.Count);
        Assert.Equal(match.Rules.Hashes, replay.Rules.Hashes);
        Assert.Equal(1, replay.Ends);
    }

    private sealed class Replay : Core, FrameHandle
    {
        public readonly FrameModule Frames = new();
        public readonly TinyRules Rules = new();
        private readonly RecordModule _record = new();
        public int Ends;

        public Replay(object?[] record, bool thread)
        {
            RegisterModule(Frames);
            RegisterModule(Rules);
            RegisterModule(_record);
            Frames.SetSeed(1000);
            Initialize();
            _record.Load(record);
            Frames.Replayed = _record;
            Frames.Set(this);
            if (thread)
                Frames.OpenThread();
            Frames.StartFrame();
        }

        protected override void OnDestroy() => Frames.StopFrameThread();

        public void FrameFinish(int frame)
        {
            if (_record.HasFrame(frame + 1))
                return;
            Frames.EndFrame();
            Ends++;
        }

        public void Frame(int frame, object?[] data) { }

        public void HandleAction(object?[] data, Action<string>? result) { }

        public void HandleResult(object?[] data, string result) { }
    }

    private sealed class LoggingRules(List<string> seen) : LogicModule
    {
        public Action<int>? WhilePlaying;
        public int FailingStep = -1;
        public int LastRandom;

        public override string HandleAction(object?[] data)
        {
            if (data[0] is "fail")
                throw new InvalidOperationException();
            seen.Add($"apply {data[0]}");
            return $"ok {data[0]}";
        }

        public override void Play()
        {
            if (CurrentFrame == FailingStep)
                throw new InvalidOperationException();
            seen.Add($"play {CurrentFrame}");
            LastRandom = GameRandom.Next(1000);
            WhilePlaying?.Invoke(CurrentFrame);
        }
    }
}

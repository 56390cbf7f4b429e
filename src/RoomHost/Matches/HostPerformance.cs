namespace Game.ClientServer;

using System.Diagnostics;
using Hexmarch;
using Hexmarch.Engine;
using static System.FormattableString;

/// <summary>
/// Logs once a minute what the rooms cost, and quits the process when it has grown large and holds no room, so that a
/// supervisor starts a fresh one.
/// </summary>
internal sealed class HostPerformance
{
    private const double PERF_INTERVAL = 60;
    private const int Megabyte = 1 << 20;

    private readonly Dictionary<string, RoomPerfEntry> _perfRoomMap = [];
    private readonly HashSet<string> _testEverSeenRooms = [];
    private RestartRules? _rules;
    private TimeSpan _windowStart;
    private TimeSpan _processorTimeAtWindowStart;
    private TimeSpan _nextMemoryCheck;
    private bool _restartTriggered;

    public Func<TimeSpan> Uptime { get; init; } = static () => TimeSpan.FromSeconds(Stage.Clock.RealTime);
    public Func<long> PrivateMegabytes { get; init; } = ReadPrivateMegabytes;
    public Action Quit { get; init; } = static () => App.Quit();

    public IReadOnlyList<string> CommandLine { get; init; } = Machine.CommandLine;

    public void Add(string roomId, TimeSpan updateTime)
    {
        var entry = _perfRoomMap.GetValueOrDefault(roomId);
        _perfRoomMap[roomId] = new(entry.Time + updateTime, entry.Count + 1);
    }

    public void Tick(int roomCount)
    {
        var now = Uptime();
        if (_rules is null)
        {
            _rules = RestartRules.Parse(CommandLine);
            PlatformLog.Info(
                $"[ServerGameCore] MemoryRestart: threshold={_rules.ThresholdMegabytes}MB minUptime={_rules.MinUptimeMinutes}min "
                    + $"disabled={_rules.IsDisabled} testQuitRooms={_rules.TestQuitRooms}"
            );
            OpenWindow(now);
        }
        if (!_restartTriggered)
            CheckRestart(_rules, now, roomCount);
        if ((now - _windowStart).TotalSeconds < PERF_INTERVAL)
            return;
        try
        {
            LogPerformance(now - _windowStart);
            OpenWindow(now);
        }
        catch (Exception e)
        {
            PlatformLog.Warning($"[ServerGameCore] Perf sample error: {e.Message}");
        }
    }

    private void OpenWindow(TimeSpan now)
    {
        _perfRoomMap.Clear();
        _windowStart = now;
        _processorTimeAtWindowStart = Environment.CpuUsage.TotalTime;
    }

    private void LogPerformance(TimeSpan window)
    {
        var all = new RoomPerfEntry(
            TimeSpan.FromTicks(_perfRoomMap.Values.Sum(room => room.Time.Ticks)),
            _perfRoomMap.Values.Sum(room => room.Count)
        );
        var processorTime = Environment.CpuUsage.TotalTime - _processorTimeAtWindowStart;
        var processorShare = 100 * processorTime / window / Environment.ProcessorCount;
        Log(
            "#55FF00",
            Invariant($"Perf rooms={_perfRoomMap.Count} window={window.TotalSeconds:F1}s ")
                + Invariant($"updates={all.Count} roomTime={all.Time.TotalMilliseconds:F2}ms avg={all.Average:F3}ms ")
                + Invariant($"roomCpu={100 * all.Time / window:F2}% procCpu={processorShare:F2}% ")
                + $"workingSet={Environment.WorkingSet / Megabyte}MB private={PrivateMegabytes()}MB "
                + $"gcHeap={GC.GetTotalMemory(forceFullCollection: false) / Megabyte}MB threads={CountThreads()}"
        );
        foreach (var (roomId, room) in _perfRoomMap)
        {
            Log(
                "#55FF00",
                Invariant($"  room={roomId} updates={room.Count} time={room.Time.TotalMilliseconds:F2}ms ")
                    + Invariant($"avg={room.Average:F3}ms cpu={100 * room.Time / window:F2}%")
            );
        }
    }

    private void CheckRestart(RestartRules rules, TimeSpan uptime, int roomCount)
    {
        if (rules.TestQuitRooms > 0)
        {
            _testEverSeenRooms.UnionWith(_perfRoomMap.Keys);
            if (_testEverSeenRooms.Count >= rules.TestQuitRooms)
            {
                Restart(
                    $"TEST QUIT: 累计开过 {_testEverSeenRooms.Count} 个房间 (>= {rules.TestQuitRooms})，退出应用 验证外层守护进程"
                );
                return;
            }
        }

        var isIdle = roomCount == 0 && _perfRoomMap.Count == 0;
        if (rules.IsDisabled || !isIdle || uptime.TotalMinutes < rules.MinUptimeMinutes || uptime < _nextMemoryCheck)
            return;
        _nextMemoryCheck = uptime + TimeSpan.FromSeconds(1);
        var used = PrivateMegabytes();
        // The servers may not have taken the trophies of every match yet.
        if (used >= rules.ThresholdMegabytes && !Stage.Routines.IsRunning(ServerGameCore.ResultReport))
        {
            Restart(
                Invariant($"MemoryRestart: private={used}MB > {rules.ThresholdMegabytes}MB, no rooms, ")
                    + Invariant($"uptime={uptime.TotalMinutes:F1}min → 退出应用 由外层守护进程拉起新实例")
            );
        }
    }

    private void Restart(string reason)
    {
        _restartTriggered = true;
        Log("red", reason);
        Quit();
    }

    private static void Log(string colour, string text) =>
        PlatformLog.Info($"<color={colour}>[ServerGameCore] {text}</color>");

    private static int CountThreads()
    {
        using var process = Process.GetCurrentProcess();
        return process.Threads.Count;
    }

    private static long ReadPrivateMegabytes()
    {
        using var process = Process.GetCurrentProcess();
        return process.PrivateMemorySize64 / Megabyte;
    }

    private readonly record struct RoomPerfEntry(TimeSpan Time, int Count)
    {
        public double Average => Count == 0 ? 0 : Time.TotalMilliseconds / Count;
    }

    private sealed record RestartRules(bool IsDisabled, int ThresholdMegabytes, int MinUptimeMinutes, int TestQuitRooms)
    {
        /// <summary>A value that is no number or out of range leaves the default.</summary>
        public static RestartRules Parse(IReadOnlyList<string> arguments)
        {
            return new(
                IsDisabled: arguments.Contains("-cs-no-restart"),
                ThresholdMegabytes: Number("-cs-restart-mb=", least: 1, fallback: 800),
                MinUptimeMinutes: Number("-cs-restart-min=", least: 0, fallback: 30),
                TestQuitRooms: Number("-cs-test-quit-rooms=", least: 1, fallback: 0)
            );

            int Number(string prefix, int least, int fallback) =>
                arguments
                    .Where(word => word.StartsWith(prefix, StringComparison.Ordinal))
                    .Select(word => int.TryParse(word[prefix.Length..], out var value) ? value : -1)
                    .LastOrDefault(value => value >= least, fallback);
        }
    }
}

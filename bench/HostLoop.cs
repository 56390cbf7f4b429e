namespace Hexmarch.Bench;

using System.Diagnostics;
using static System.FormattableString;

/// <summary>The loop of a room host, in real time. It knows how late the frames of the present pass are at most.</summary>
internal sealed class HostLoop(Action<float> pass)
{
    private static readonly TimeSpan Pass = TimeSpan.FromSeconds(1) / RoomHostProgram.PassesPerSecond;

    private long _before;

    /// <summary>The milliseconds since the start of the pass before this one.</summary>
    public double Lateness => Stopwatch.GetElapsedTime(_before).TotalMilliseconds;
    public long StartOfPassBefore => _before;

    /// <summary>How late a loop without rooms is on this machine, beside which all other figures must be read.</summary>
    public static string MeasureBareLoop()
    {
        var delays = new List<double>();
        HostLoop loop = null!;
        loop = new(_ => delays.Add(loop.Lateness));
        loop.Run(seconds: 3);
        var load = File.Exists("/proc/loadavg") ? File.ReadAllText("/proc/loadavg").Split(' ')[0] : "unknown";
        return Invariant(
            $"// a bare loop is at most {Percentile99(delays):F1} ms late in 99 % of its passes; load {load}"
        );
    }

    public static double Percentile99(List<double> delays)
    {
        delays.Sort();
        return delays[delays.Count * 99 / 100];
    }

    /// <summary>Gives the processor time and the pauses for garbage.</summary>
    public string Run(double seconds)
    {
        var last = Stopwatch.GetTimestamp();
        var pausedBefore = GC.GetTotalPauseDuration();
        var usedBefore = Environment.CpuUsage.TotalTime;
        var allocatedBefore = GC.GetTotalAllocatedBytes();
        int[] collectionsBefore = [GC.CollectionCount(0), GC.CollectionCount(1), GC.CollectionCount(2)];
        for (var start = last; Stopwatch.GetElapsedTime(start).TotalSeconds < seconds; )
        {
            var rest = Pass - Stopwatch.GetElapsedTime(last);
            if (rest > TimeSpan.Zero)
                Thread.Sleep(rest);
            _before = last;
            last = Stopwatch.GetTimestamp();
            pass((float)Stopwatch.GetElapsedTime(_before, last).TotalSeconds);
        }
        var paused = (GC.GetTotalPauseDuration() - pausedBefore).TotalMilliseconds;
        var used = (Environment.CpuUsage.TotalTime - usedBefore).TotalMilliseconds;
        var allocated = (GC.GetTotalAllocatedBytes() - allocatedBefore) >> 20;
        var collections = string.Join('/', collectionsBefore.Select((count, old) => GC.CollectionCount(old) - count));
        return Invariant(
            $"{used:F0} ms of CPU, {allocated} MB of garbage, {collections} collections that paused {paused:F0} ms"
        );
    }
}

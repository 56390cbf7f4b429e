/*
 * Switches the info and data lines off and then measures what a call still costs with a plain
 * text, with a format and its values, and with a data line.
 */
namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Kiv;

/// <summary>What does a silenced line of the log cost?</summary>
[MemoryDiagnoser]
public class LogBenchmark
{
    /// <summary>
    /// Made once, so that neither the array nor the boxed 5 counts as garbage of the call.
    /// </summary>
    private static readonly object?[] Values = ["troop", 5];

    [GlobalSetup]
    public void Silence() => LogTools.settings.info = LogTools.settings.data = false;

    [Benchmark]
    public void Silenced() => LogTools.Info("the troop arrives");

    [Benchmark]
    public void SilencedFormat() => LogTools.Info("{0} {1}", Values);

    [Benchmark]
    public void SilencedData() => LogTools.Data("Send", "Data", "{}");
}

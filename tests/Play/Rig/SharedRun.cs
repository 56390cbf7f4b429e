namespace Hexmarch.Tests;

using Xunit.v3;

/// <summary>
/// Several processes run all tests together, each one test after another until none is left. Whoever makes the file with a
/// test's id in their common folder runs it. So they end together, whatever the tests cost.
/// </summary>
/// <param name="list">
/// Gets the tests that this process runs, in their order. When the file exists already, exactly those are run again.
/// </param>
internal sealed class SharedRun(string list) : XunitTestAssemblyRunner
{
    private readonly string[]? _again = File.Exists(list)
        ? [.. File.ReadLines(list).Select(line => line.Split(' ')[0])]
        : null;

    /// <summary>What HEXMARCH_SHARE="FOLDER/NUMBER" asks for, null without it.</summary>
    public static SharedRun? Wanted() =>
        Environment.GetEnvironmentVariable("HEXMARCH_SHARE") is { Length: > 0 } list ? new(list) : null;

    protected override List<(IXunitTestCollection, List<IXunitTestCase>)> OrderTestCollections(
        XunitTestAssemblyRunnerContext run
    )
    {
        var tests = _again is null
            ? OwnOrder(run.TestCases)
            : _again.Join(run.TestCases, id => id, test => test.UniqueID, (_, test) => test);
        return [.. tests.Select(test => (test.TestCollection, new List<IXunitTestCase> { test }))];
    }

    protected override async ValueTask<RunSummary> RunTestCollection(
        XunitTestAssemblyRunnerContext run,
        IXunitTestCollection collection,
        IReadOnlyCollection<IXunitTestCase> tests
    )
    {
        var test = tests.Single();
        if (_again is null && !Take(test))
            return default;
        Console.WriteLine($"== begins: {test.TestCaseDisplayName}");
        var before = Environment.CpuUsage.TotalTime;
        var summary = await base.RunTestCollection(run, collection, tests);
        var processor = Environment.CpuUsage.TotalTime - before;
        Console.WriteLine(
            $"== {summary.Time:0.0} s, processor {processor.TotalSeconds:0.0} s: {test.TestCaseDisplayName}"
        );
        return summary;
    }

    /// <summary>
    /// Tests that start other processes take longest. A third of the processes begin with those and the rest at the other
    /// end, so that neither all of them run at once nor one of them begins last.
    /// </summary>
    private IEnumerable<IXunitTestCase> OwnOrder(IEnumerable<IXunitTestCase> tests)
    {
        var ordered = tests
            .OrderByDescending(StartsProcesses)
            .ThenByDescending(test => test.TestCaseDisplayName, StringComparer.Ordinal)
            .ThenByDescending(test => test.UniqueID, StringComparer.Ordinal);
        return int.Parse(Path.GetFileName(list)) % 3 == 1 ? ordered : ordered.Reverse();
    }

    private static bool StartsProcesses(IXunitTestCase test) =>
        test.TestClass?.TestClassNamespace is "Hexmarch.Tests.Online" or "Hexmarch.Tests.RealProgram";

    private bool Take(IXunitTestCase test)
    {
        var mark = Path.Combine(Path.GetDirectoryName(list)!, test.UniqueID);
        try
        {
            File.Open(mark, FileMode.CreateNew).Dispose();
        }
        catch (IOException) when (File.Exists(mark))
        {
            return false;
        }
        File.AppendAllText(list, $"{test.UniqueID} {test.TestCaseDisplayName}\n");
        return true;
    }
}

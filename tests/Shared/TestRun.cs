// Much of the game's state is one a process, so the tests of a project take turns.
[assembly: Xunit.v3.Parallelization(Mode = Xunit.Sdk.ParallelMode.None)]

namespace Hexmarch.Tests;

public static class TestRun
{
    public static bool IsLong => Environment.GetEnvironmentVariable("HEXMARCH_LONG") is "1";
}

/// <summary>A test of many matches or killed processes: it runs with <c>./test --long</c> only.</summary>
public sealed class LongFactAttribute : FactAttribute
{
    public LongFactAttribute(
        [System.Runtime.CompilerServices.CallerFilePath] string? file = null,
        [System.Runtime.CompilerServices.CallerLineNumber] int line = -1
    )
        : base(file, line) => Skip = SkipReason;

    internal static string? SkipReason => TestRun.IsLong ? null : "runs with ./test --long";
}

public sealed class LongTheoryAttribute : TheoryAttribute
{
    public LongTheoryAttribute(
        [System.Runtime.CompilerServices.CallerFilePath] string? file = null,
        [System.Runtime.CompilerServices.CallerLineNumber] int line = -1
    )
        : base(file, line) => Skip = LongFactAttribute.SkipReason;
}

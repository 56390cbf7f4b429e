namespace Hexmarch.Tests.Monkeys;

/// <summary>Random play. <c>./test --monkey OUTING SEED INPUTS</c> lets one monkey loose, or repeats its run.</summary>
public sealed class MonkeyTests
{
    private const int ShortRun = 120;
    private const int LongRun = 1000;
    private const int LongRuns = 200;

    /// <summary>The servers answer when they please, so only offline runs are the same every time.</summary>
    public static TheoryData<string, int> OfflineOutings =>
        [.. Outing.All.Where(outing => !outing.IsOnline).Select((outing, seed) => (outing.Name, seed))];

    public static TheoryData<string, int> LongOutings =>
        [.. Enumerable.Range(0, LongRuns).Select(seed => (Outing.All[seed % Outing.All.Length].Name, seed))];

    [Theory]
    [MemberData(nameof(OfflineOutings))]
    public void AShortRunFindsNoFault(string outing, int seed) => Run(outing, seed, ShortRun);

    [LongTheory]
    [MemberData(nameof(LongOutings))]
    public void TwoHundredThousandInputsFindNoFault(string outing, int seed) => Run(outing, seed, LongRun);

    /// <summary>The run of <c>./test --monkey</c>. "all" takes the outings in turn, and "3-9" is seven seeds.</summary>
    public static int RunByHand(string outing, string seeds, int inputs)
    {
        _ = new TestGuard();
        var range = seeds.Split('-').Select(int.Parse).ToArray();
        var failures = 0;
        for (var seed = range[0]; seed <= range[^1]; seed++)
        {
            var name = outing == "all" ? Outing.All[seed % Outing.All.Length].Name : outing;
            try
            {
                Errors.Reset();
                var visits = Run(name, seed, inputs).OrderBy(visit => visit.Key, StringComparer.Ordinal);
                Console.WriteLine(
                    $"{name} {seed} was in: {string.Join(", ", visits.Select(visit => $"{visit.Key} {visit.Value}"))}"
                );
            }
            catch (Xunit.Sdk.XunitException failure)
            {
                Console.WriteLine(failure.Message);
                failures++;
            }
        }
        Engine.GameWindow.Close();
        return Math.Min(failures, 1);
    }

    private static Dictionary<string, int> Run(string outing, int seed, int inputs)
    {
        using var monkey = new Monkey(Outing.Named(outing), seed);
        monkey.Run(inputs);
        return monkey.Visits;
    }
}

namespace Hexmarch.Tests;

using System.Collections.Concurrent;

/// <summary>Plays many random rooms side by side, and finds the steps that a failure needs.</summary>
/// <param name="play">Returns what is wrong in the end, or null.</param>
public sealed class RoomSeeds(
    int sideBySide,
    Func<Random, List<RoomStep>> draw,
    Func<int, List<RoomStep>, string?> play
)
{
    /// <param name="usual">HEXMARCH_ROOMS=17 or 100-299 plays others.</param>
    public void Play(string usual)
    {
        var seeds = (Environment.GetEnvironmentVariable("HEXMARCH_ROOMS") ?? usual)
            .Split('-')
            .Select(int.Parse)
            .ToArray();
        var runs = Enumerable.Range(seeds[0], seeds[^1] - seeds[0] + 1).Select(seed => (seed, draw(new(seed))));
        var failures = PlayAll(runs, TestContext.Current.TestOutputHelper).Select(Shorten).ToList();
        Assert.True(failures.Count == 0, string.Join("\n\n", failures));
    }

    /// <summary>Leaves out the steps without which the room is broken all the same.</summary>
    private string Shorten((int Seed, List<RoomStep> Steps, string Problem) failure)
    {
        while (true)
        {
            var (seed, steps, problem) = failure;
            var parts = new[] { 2, 4, steps.Count }.SelectMany(count => steps.Chunk(Math.Max(1, steps.Count / count)));
            var shorter = PlayAll(parts.Select(part => (seed, steps.Except(part).ToList())));
            if (shorter.Count == 0)
                return $"seed {seed}: {problem}\n  {string.Join("\n  ", steps)}";
            // Most often all those that could be left out one by one are needless together.
            var needed = steps.Where(step => shorter.TrueForAll(run => run.Steps.Contains(step))).ToList();
            failure = PlayAll([(seed, needed)]).Concat(shorter).MinBy(run => run.Steps.Count);
        }
    }

    /// <summary>The runs that fail. Each has a thread of its own.</summary>
    private List<(int Seed, List<RoomStep> Steps, string Problem)> PlayAll(
        IEnumerable<(int, List<RoomStep>)> runs,
        ITestOutputHelper? output = null
    )
    {
        var waiting = new ConcurrentQueue<(int Seed, List<RoomStep> Steps)>(runs);
        var failures = new ConcurrentBag<(int Seed, List<RoomStep>, string)>();
        var threads = Enumerable.Range(0, Math.Min(sideBySide, waiting.Count)).Select(_ => new Thread(Run)).ToList();
        threads.ForEach(thread => thread.Start());
        threads.ForEach(thread => thread.Join());
        return [.. failures.OrderBy(failure => failure.Seed)];

        void Run()
        {
            while (waiting.TryDequeue(out var run))
            {
                if (play(run.Seed, run.Steps) is not { } problem)
                    continue;
                failures.Add((run.Seed, run.Steps, problem));
                // With -showLiveOutput, since it may take minutes to find the steps that are needed.
                output?.WriteLine($"seed {run.Seed}: {problem}\n  {string.Join("; ", run.Steps)}");
            }
        }
    }
}

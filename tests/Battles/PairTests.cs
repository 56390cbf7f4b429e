namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using Hexmarch.Tests.Profile;

/// <summary>
/// Rules that work alone may not know of each other. So this plays battles with random settings through all doors, and asks for what any
/// player expects (<see cref="Expectations"/>, <see cref="Results"/>). Settings are drawn from the game's own lists: a new map or switch
/// is crossed with all others without a line here.
/// </summary>
public sealed class PairTests : ProfileTest
{
    private const string Repeat = "HEXMARCH_BATTLE";

    public PairTests() => PlatformLog.Sink = ThreadErrors.Hear;

    [Fact]
    public void BattlesAreAsPlayersExpect()
    {
        var wanted = Environment.GetEnvironmentVariable(Repeat) ?? "1-400";
        if (wanted.Contains('='))
            Assert.Equal([], Play(Settings.Parse(wanted)));
        else
            PlayAll(wanted);
    }

    [Fact]
    public void RankedBattlesAreAsPlayersExpect() =>
        Report(RankedBattles.Play(Enumerable.Range(1, 12).Select(seed => new RandomSettings(seed).Draw(Door.Ranked))));

    [LongFact]
    public void ThousandsOfBattlesAreAsPlayersExpect() => PlayAll("1001-6000");

    /// <param name="range">"1-200"</param>
    private static void PlayAll(string range)
    {
        var ends = range.Split('-').Select(int.Parse).ToArray();
        var found = new ConcurrentBag<(Settings Settings, Problem Problem)>();
        Parallel.ForEach(
            Enumerable.Range(ends[0], ends[^1] - ends[0] + 1),
            seed =>
            {
                var settings = new RandomSettings(seed).Draw();
                foreach (var problem in Play(settings))
                    found.Add((settings, problem));
            }
        );
        Report(found);
    }

    private static void Report(IReadOnlyCollection<(Settings Settings, Problem Problem)> found)
    {
        var kinds = found.GroupBy(one => one.Problem.What).OrderByDescending(kind => kind.Count());
        Assert.True(found.Count == 0, string.Join("\n\n", kinds.Select(kind => Describe([.. kind]))));
    }

    private static List<Problem> Play(Settings settings)
    {
        try
        {
            return settings["door"] == $"{Door.Ranked}"
                ? [.. RankedBattles.Play([settings]).Select(found => found.Problem)]
                : Battle.Play(settings);
        }
        catch (Exception error)
        {
            return [new("an exception is thrown", $"{error}")];
        }
    }

    /// <summary>With the shortest settings that show it: leaves out what is not needed.</summary>
    private static string Describe(List<(Settings Settings, Problem Problem)> cases)
    {
        var (settings, problem) = cases.MinBy(one => one.Settings.Words.Count);
        foreach (var (key, _) in settings.Words)
        {
            if (key is "door" or "map")
                continue;
            var shorter = settings.Without(key);
            if (Play(shorter).Find(other => other.What == problem.What) is { } same)
                (settings, problem) = (shorter, same);
        }
        return $"{cases.Count} battles: {problem.What}: {problem.Details}\n  {Repeat}='{settings}'";
    }
}

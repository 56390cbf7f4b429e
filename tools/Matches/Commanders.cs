namespace Hexmarch.Matches;

using Core.Defines;
using Game.Defines;

/// <summary>
/// What each commander is worth: how often a side wins that he leads, against equal sides with each of the others. Strong computer players
/// lead him, without training and at the highest level.
/// </summary>
public static class Commanders
{
    private static readonly int[] Levels = [1, 11];

    private static readonly Character[] All = [.. GameCoreManager.single.GetCharacterList().Where(row => row.Show)];

    private static readonly (int One, int Two)[] Pairs =
    [
        .. All.SelectMany((one, at) => All.Skip(at + 1).Select(two => (one.Id, two.Id))),
    ];

    /// <summary>The duels of matchmaking, on which both sides begin alike.</summary>
    private static readonly Battlefield[] Fields =
    [
        .. Battlefield.All.Where(field =>
            field.Seats == 2 && field.Name.StartsWith("match/", StringComparison.Ordinal)
        ),
    ];

    /// <param name="count">The matches of each pair.</param>
    public static void Print(AiMode[] modes, int count, bool codeAgents)
    {
        Console.WriteLine($"{"wins in %", -16}{string.Concat(All.Select(row => $"{row.Key, 13}"))}");
        foreach (var mode in modes)
        {
            foreach (var level in Levels)
            {
                var shares = Play(mode, level, count, codeAgents);
                Console.WriteLine(
                    $"{$"{mode}, level {level}", -16}{string.Concat(All.Select(row => $"{100 * shares[row.Id], 13:0}"))}"
                );
            }
        }
        // Two standard deviations.
        Console.WriteLine($"±{100 / Math.Sqrt(count * (All.Length - 1)):0}");
    }

    /// <summary>Each commander's share of victories, where a match without a winner counts half.</summary>
    private static Dictionary<int, double> Play(AiMode mode, int level, int count, bool codeAgents)
    {
        var scores = new double[Pairs.Length * count];
        Parallel.For(
            0,
            scores.Length,
            i =>
            {
                var (one, two) = Pairs[i / count];
                scores[i] = Duel.Score(Fields, Led(one), Led(two), number: i % count, codeAgents);
            }
        );
        var shares = All.ToDictionary(row => row.Id, _ => 0d);
        foreach (var ((one, two), results) in Pairs.Zip(scores.Chunk(count)))
        {
            shares[one] += results.Average() / (All.Length - 1);
            shares[two] += (1 - results.Average()) / (All.Length - 1);
        }
        return shares;

        Seat Led(int commander) => new(mode, commander) { CharacterLevel = level };
    }
}

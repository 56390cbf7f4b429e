namespace Hexmarch.Matches;

using Core.Defines;
using Game.Defines;

/// <summary>One difficulty against another, on each map of two sides and from both of its seats.</summary>
public static class Duel
{
    private const int Longest = 1200;

    public static void Play(string one, string two, int count, bool codeAgents)
    {
        List<int> winners = [];
        List<int> evenWinners = [];
        foreach (var field in Battlefield.All.Where(field => field.Seats == 2))
        {
            var results = Play(
                field,
                Enum.Parse<AiMode>(one, ignoreCase: true),
                Enum.Parse<AiMode>(two, ignoreCase: true),
                count,
                codeAgents
            );
            winners.AddRange(results.Select(result => result.Winner));
            if (IsEven(field))
                evenWinners.AddRange(results.Select(result => result.Winner));
            int[] times = [.. results.Select(result => result.Seconds).Order()];
            Console.WriteLine(
                $"{field.Name}: {one} {results.Count(result => result.Winner == 1)} : {results.Count(result => result.Winner == 2)} {two}, "
                    + $"open {results.Count(result => result.Winner == 0)}; {times[0]} to {times[^1]} s, half by {times[times.Length / 2]} s"
            );
        }
        Console.WriteLine($"{one} beats {two} in {Share(winners)}; where both begin alike, in {Share(evenWinners)}");
    }

    /// <summary>
    /// 1 if the first of two wins the match of that number, 0 if he loses, a half while nobody has won. Each match is played
    /// twice, with the first on either side.
    /// </summary>
    public static double Score(Battlefield[] fields, Seat one, Seat two, int number, bool codeAgents = false)
    {
        var seat = number % 2 + 1;
        var round = number / 2;
        Seat[] seats = seat == 1 ? [one, two] : [two, one];
        var match = new ComputerMatch(fields[round % fields.Length], seats, round + 1, codeAgents).Play(Longest);
        if (match.Winner is not { } winner)
            return 0.5;
        return winner.id == seat ? 1 : 0;
    }

    private static string Share(List<int> winners)
    {
        var won = winners.Count(winner => winner == 1);
        return $"{won} of {winners.Count} duels, {100 * won / Math.Max(1, winners.Count)} %";
    }

    /// <summary>
    /// The campaign gives the second side more; on some of its maps that decides, whoever sits there. In challenges points or
    /// minutes count, and hardly anybody wins.
    /// </summary>
    private static bool IsEven(Battlefield field)
    {
        if (GameCoreManager.single.GetAll<EndlessMap>().Any(row => field.Name == $"official/${row.MapId}"))
            return false;
        var match = new ComputerMatch(field, [new(AiMode.Hard), new(AiMode.Hard)], seed: 1);
        return match
                .Sides.Select(side => (side.buildList.Count, side.buildList.Sum(build => build.BattleProp.Health)))
                .Distinct()
                .Count() == 1;
    }

    /// <summary>Who won each match, 0 for nobody, and after how many seconds.</summary>
    public static (int Winner, int Seconds)[] Play(
        Battlefield field,
        AiMode one,
        AiMode two,
        int count,
        bool codeAgents,
        int longest = Longest
    )
    {
        var results = new (int, int)[count];
        Parallel.For(
            0,
            count,
            i =>
            {
                var isSwapped = i % 2 == 1;
                Seat[] seats = isSwapped ? [new(two), new(one)] : [new(one), new(two)];
                var match = new ComputerMatch(field, seats, i + 1, codeAgents).Play(longest);
                var seatOfOne = isSwapped ? 2 : 1;
                var winner = 0;
                if (match.Winner is { } side)
                    winner = side.id == seatOfOne ? 1 : 2;
                results[i] = (winner, match.Seconds);
            }
        );
        return results;
    }
}

namespace Hexmarch.Matches;

using Core.Defines;
using Game.Defines;

/// <summary>
/// What each hero is worth: how often a side wins with him against an equal side that has the first hero. Computer players
/// only attack with their heroes, so judge together with a match that a person plays.
/// </summary>
public static class Heroes
{
    private const int First = 1;
    private const int Longest = 1200;

    private static readonly Battlefield[] Fields = [.. Battlefield.All.Where(field => field.Seats == 2)];

    public static void Print(int count)
    {
        foreach (var hero in GameCoreManager.single.GetAll<Hero>().Where(row => row.Id != First))
        {
            var scores = new double[count];
            Parallel.For(0, count, i => scores[i] = Score(hero.Id, i));
            // Two standard deviations.
            Console.WriteLine($"{hero.Key, -8} wins {100 * scores.Average():0} % ±{100 / Math.Sqrt(count):0}");
        }
    }

    /// <summary>1 if the side with the hero wins, 0 if it loses, a half while nobody has won.</summary>
    private static double Score(int hero, int number)
    {
        // Each match is played twice, with the hero on either side.
        var seat = number % 2 + 1;
        var pair = number / 2;
        Seat[] seats = [new(AiMode.Hard, Hero: First), new(AiMode.Hard, Hero: First)];
        seats[seat - 1] = new(AiMode.Hard, Hero: hero);
        var match = new ComputerMatch(Fields[pair % Fields.Length], seats, pair + 1).Play(Longest);
        if (match.Winner is not { } winner)
            return 0.5;
        return winner.id == seat ? 1 : 0;
    }
}

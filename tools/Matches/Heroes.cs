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

    private static readonly Battlefield[] Fields = [.. Battlefield.All.Where(field => field.Seats == 2)];

    public static void Print(int count)
    {
        foreach (var hero in GameCoreManager.single.GetAll<Hero>().Where(row => row.Id != First))
        {
            var scores = new double[count];
            Parallel.For(0, count, i => scores[i] = Duel.Score(Fields, With(hero.Id), With(First), i));
            // Two standard deviations.
            Console.WriteLine($"{hero.Key, -8} wins {100 * scores.Average():0} % ±{100 / Math.Sqrt(count):0}");
        }
    }

    private static Seat With(int hero) => new(AiMode.Hard, Hero: hero);
}

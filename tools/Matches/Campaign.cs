namespace Hexmarch.Matches;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// How steep the campaign is: how often people of several kinds win each of its maps, and when half of the victories were won.
/// </summary>
public static class Campaign
{
    private const int Highest = 11;

    /// <summary>
    /// The levels of the first commander and of the first hero before each map, for who claims every reward and spends all
    /// gold on the commander and then on the hero.
    /// </summary>
    private static readonly (int Commander, int Hero)[] Trained =
    [
        (8, 1),
        (9, 1),
        (9, 1),
        (10, 1),
        (11, 2),
        (11, 6),
        (11, 7),
        (11, 8),
        (11, 10),
        (11, 11),
        (11, 11),
        (11, 11),
    ];

    private static readonly (string Name, AiMode Mode, Func<int, Seat> PlayerOf)[] Rows =
    [
        ("easy newcomer", AiMode.Easy, _ => Seat.People["newcomer"]),
        ("easy pupil", AiMode.Easy, _ => Seat.People["pupil"]),
        ("easy trained pupil", AiMode.Easy, at => Train(Seat.People["pupil"], Trained[at])),
        ("hard trained pupil", AiMode.Hard, _ => Train(Seat.People["pupil"], (Highest, Highest))),
        ("hard best computer", AiMode.Hard, _ => Train(new(AiMode.Hell), (Highest, Highest))),
        ("hell trained pupil", AiMode.Hell, _ => Train(Seat.People["pupil"], (Highest, Highest))),
        ("hell best computer", AiMode.Hell, _ => Train(new(AiMode.Hell), (Highest, Highest))),
    ];

    private static Seat Train(Seat seat, (int Commander, int Hero) levels) =>
        seat with
        {
            CharacterLevel = levels.Commander,
            HeroLevel = levels.Hero,
        };

    /// <param name="count">The battles of each row on each map.</param>
    /// <param name="numbers">The maps' places in the campaign; none for all.</param>
    /// <param name="rows">How the names of the rows to print begin; empty for all.</param>
    public static void Print(int count, int[] numbers, string rows)
    {
        ChallengeMap[] maps =
        [
            .. GameCoreManager
                .single.GetAll<ChallengeMap>()
                .Where(map => numbers.Length == 0 || numbers.Contains(map.Id))
                .OrderBy(map => map.Id),
        ];
        var fields = Array.ConvertAll(maps, map => Battlefield.Load($"official/${map.MapId}"));
        PrintLine("wins in %", maps.Select(map => $"{map.Id}"));
        foreach (var (name, mode, playerOf) in Rows.Where(row => row.Name.StartsWith(rows, StringComparison.Ordinal)))
        {
            var victories = new int?[maps.Length * count];
            Parallel.For(
                0,
                victories.Length,
                i =>
                {
                    var at = i / count;
                    var match = Person.Play(playerOf(maps[at].Id - 1), fields[at], mode, seed: i % count + 1);
                    victories[i] = match.StatusOfFirst() == GamePlayer.Status.Success ? match.Seconds : null;
                }
            );
            var times = victories.Chunk(count).Select(won => won.OfType<int>().Order().ToArray()).ToArray();
            PrintLine(name, times.Select(won => $"{100.0 * won.Length / count:0}"));
            PrintLine(
                "  half of them by",
                times.Select(won => won is [] ? "" : ComputerMatch.Clock(won[won.Length / 2]))
            );
        }
    }

    private static void PrintLine(string name, IEnumerable<string> cells) =>
        Console.WriteLine($"{name, -20}{string.Concat(cells.Select(cell => $"{cell, 7}"))}");
}

namespace Hexmarch.Matches;

using Core.Defines;

/// <summary>
/// Computer players against a player in the first seat who plays an opening and then does nothing. Shows where they
/// stall.
/// </summary>
public static class IdlePlayer
{
    private const int LongestMatch = 1200;

    /// <param name="opening">The seconds for which the player plays.</param>
    public static void Print(Battlefield[] fields, AiMode mode, int opening, int count, bool codeAgents)
    {
        foreach (var field in fields.Where(field => field.Seats >= 2))
        {
            var defeats = new int?[count];
            Parallel.For(0, count, i => defeats[i] = SecondsToDefeat(field, mode, opening, seed: i + 1, codeAgents));
            var times = defeats.OfType<int>().Order().Select(ComputerMatch.Clock).ToList();
            Console.WriteLine($"{field.Name}: defeated in {times.Count} of {count}: {string.Join(' ', times)}");
        }
    }

    /// <summary>Null if the player is still there when the match ends.</summary>
    public static int? SecondsToDefeat(Battlefield field, AiMode mode, int opening, int seed, bool codeAgents)
    {
        Seat[] seats = [Seat.IdleAfter(opening), .. Enumerable.Repeat(new Seat(mode), field.Seats - 1)];
        var match = new ComputerMatch(field, seats, seed, codeAgents);
        var player = match.Logic.GetPlayer(1)!;
        while (player.live && !match.IsOver && match.Seconds < LongestMatch)
            match.Step();
        return player.live ? null : match.Seconds;
    }
}

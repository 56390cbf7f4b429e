using Core.Defines;
using Game.Defines;
using Hexmarch.Matches;
using Kiv;

LogTools.debug = false;
ContentFiles.Use();
GameCoreManager.single.OnInit();
var (code, thoughts) = (args.Contains("--code"), args.Contains("--thoughts"));
args = [.. args.Where(arg => !arg.StartsWith("--", StringComparison.Ordinal))];

switch (args)
{
    case ["watch", var map, var sides, ..]:
        var match = new ComputerMatch(Battlefield.Load(map), Seats(sides), args.Length > 3 ? int.Parse(args[3]) : 1, code);
        var story = new Story(match);
        if (thoughts) story.TellThoughts();
        match.Play(1200, story.Look);
        Console.WriteLine($"{match.Seconds / 60}:{match.Seconds % 60:00} won by {string.Join(' ', match.Sides.Where(side => side.live).Select(side => side.id))}");
        break;
    case ["balance", ..]:
        new Balance([.. Battlefield.All.Where(field => field.Seats <= (args.Length > 2 ? int.Parse(args[2]) : 8))]).Play(args.Length > 1 ? int.Parse(args[1]) : 200, code).Print(Console.Out);
        break;
    case ["duel", var one, var two, ..]:
        var count = args.Length > 3 ? int.Parse(args[3]) : 40;
        foreach (var field in Battlefield.All.Where(field => field.Seats == 2))
        {
            var results = new (int Winner, int Seconds)[count];
            Parallel.For(0, count, i =>
            {
                var swap = i % 2 == 1;
                var duel = new ComputerMatch(field, Seats(swap ? $"{two},{one}" : $"{one},{two}"), i + 1, code).Play(1200);
                results[i] = (duel.Winner is not { } winner ? 0 : (winner.id == 1) != swap ? 1 : 2, duel.Seconds);
            });
            Console.WriteLine($"{field.Name}: {one} {results.Count(result => result.Winner == 1)} : {results.Count(result => result.Winner == 2)} {two}, open {results.Count(result => result.Winner == 0)}; "
                + $"{results.Min(result => result.Seconds)}-{results.Average(result => result.Seconds):0}-{results.Max(result => result.Seconds)} s");
        }
        break;
}

static Seat[] Seats(string sides) => [.. sides.Split(',').Select(side => new Seat(Enum.Parse<AiMode>(side, ignoreCase: true)))];

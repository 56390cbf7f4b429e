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
    case ["watch", var text, ..] when int.TryParse(text, out var number):
        Watch(Balance.Match(Fields(args.ElementAtOrDefault(2)), number, code));
        break;
    case ["watch", var map, var sides, ..]:
        Watch(new(Battlefield.Load(map), Seats(sides), int.Parse(args.ElementAtOrDefault(3) ?? "1"), code));
        break;
    case ["duel", var one, var two, ..]:
        Duel.Play(one, two, int.Parse(args.ElementAtOrDefault(3) ?? "40"), code);
        break;
    case ["balance", ..]:
        new Balance(Fields(args.ElementAtOrDefault(2)))
            .Play(int.Parse(args.ElementAtOrDefault(1) ?? "200"), code)
            .Print(Console.Out);
        break;
    case ["cost"]:
        Cost.Print(code);
        break;
    default:
        Console.Error.WriteLine(
            """
            matches watch MAP SIDES [SEED]     tells one match: watch match/101 hell,easy 7
            matches watch NUMBER [MAPS]        tells a match of the balance
            matches duel ONE TWO [COUNT]       how often one difficulty beats another on each map of two
            matches balance [COUNT [MAPS]]     what wins how often, over all maps, or those whose name begins so: balance 100 match/30
            matches cost                       what the thinking costs, turn by turn
            --code       with the code agents of room hosts
            --thoughts   with every command of the graphs
            """
        );
        return 2;
}
return 0;

static Battlefield[] Fields(string? maps) =>
    [.. Battlefield.All.Where(field => field.Name.StartsWith(maps ?? "", StringComparison.Ordinal))];
static Seat[] Seats(string sides) =>
    [.. sides.Split(',').Select(side => new Seat(Enum.Parse<AiMode>(side, ignoreCase: true)))];

void Watch(ComputerMatch match)
{
    var story = new Story(match);
    if (thoughts)
        story.TellThoughts();
    match.Play(1800, story.Look);
    Console.WriteLine(
        $"{ComputerMatch.Clock(match.Seconds)} {(match.Winner is { } winner ? $"won by {winner.id}" : "still open")}"
    );
}

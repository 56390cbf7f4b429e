using Core.Defines;
using Game.Defines;
using Hexmarch;
using Hexmarch.Matches;
using Kiv;

if (args is ["compare", var reportA, var reportB])
{
    if (new[] { reportA, reportB }.FirstOrDefault(file => !File.Exists(file)) is { } missing)
    {
        Console.Error.WriteLine($"There is no file \"{missing}\".");
        return 2;
    }
    Compare.Print(reportA, reportB, Console.Out);
    return 0;
}

ContentFiles.Use();
LogTools.debug = false;
var log = PlatformLog.Sink;
PlatformLog.Sink = (level, text) =>
{
    if (level != Severity.Info)
        log(level, text);
};
GameCoreManager.single.OnInit();
var code = args.Contains("--code");
var thoughts = args.Contains("--thoughts");
args = [.. args.Where(arg => !arg.StartsWith("--", StringComparison.Ordinal))];

if (Unknown(args) is { } complaint)
{
    Console.Error.WriteLine(complaint);
    return 2;
}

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
    case ["idle", var mode, var opening, ..]:
        IdlePlayer.Print(
            Fields(args.ElementAtOrDefault(4)),
            Enum.Parse<AiMode>(mode, ignoreCase: true),
            int.Parse(opening),
            int.Parse(args.ElementAtOrDefault(3) ?? "10"),
            code
        );
        break;
    case ["campaign", ..]:
        Campaign.Print(
            int.Parse(args.ElementAtOrDefault(1) ?? "60"),
            Numbers(args.ElementAtOrDefault(2)),
            args.ElementAtOrDefault(3) ?? ""
        );
        break;
    case [var name, var mode, ..] when Seat.People.TryGetValue(name, out var person):
        Person.Print(
            person,
            name,
            Fields(args.ElementAtOrDefault(3)),
            Enum.Parse<AiMode>(mode, ignoreCase: true),
            int.Parse(args.ElementAtOrDefault(2) ?? "10"),
            code
        );
        break;
    case ["balance", ..]:
        new Balance(Fields(args.ElementAtOrDefault(2)))
            .Play(int.Parse(args.ElementAtOrDefault(1) ?? "200"), code)
            .Print(Console.Out);
        break;
    case ["worth", ..]:
        Worth.Print(int.Parse(args.ElementAtOrDefault(1) ?? "60"));
        break;
    case ["heroes", ..]:
        Heroes.Print(int.Parse(args.ElementAtOrDefault(1) ?? "200"));
        break;
    case ["commanders", ..]:
        Commanders.Print(
            [
                .. (args.ElementAtOrDefault(2) ?? "hell,hard")
                    .Split(',')
                    .Select(mode => Enum.Parse<AiMode>(mode, ignoreCase: true)),
            ],
            int.Parse(args.ElementAtOrDefault(1) ?? "32"),
            code
        );
        break;
    case ["cost", ..]:
        Cost.Print(Fields(args.ElementAtOrDefault(1)), code);
        break;
    default:
        Console.Error.WriteLine(
            """
            matches watch MAP SIDES [SEED]     tells one match: watch match/101 hell,easy 7; the side "idle" stops after a minute,
                                               "newcomer", "pupil", "presser", "raider", "loner" and "rusher" play as below
            matches watch NUMBER [MAPS]        tells a match of the balance
            matches duel ONE TWO [COUNT]       how often one difficulty beats another on each map of two
            matches idle MODE SECONDS [COUNT [MAPS]]
                                               how soon a difficulty defeats a player who stops playing after SECONDS
            matches campaign [COUNT [MAPS [ROW]]]
                                               how often newcomers, pupils and good players win each map of the campaign, by its number:
                                               campaign 100 1,2,3 "easy pupil"
            matches newcomer MODE [COUNT [MAPS]]
                                               how often a person who plays slowly and simply beats a difficulty
            matches pupil MODE [COUNT [MAPS]]
                                               the same for one who also uses talents, the hero, the skill, items and badges
            matches presser MODE [COUNT [MAPS]]
                                               how often a person wins who presses only "Upgrade all" and "All-out attack"
            matches raider MODE [COUNT [MAPS]]
                                               how often a newcomer wins who also sends a hero alone against a capital
            matches loner MODE [COUNT [MAPS]]
                                               how often a person wins who only sends a hero of the highest level with all his tricks against the capital
            matches rusher MODE [COUNT [MAPS]]
                                               how often a person wins who sends all men of the capital against the enemy's for good
            matches worth [COUNT]              what each item and badge is worth for its price
            matches heroes [COUNT]             how often each hero beats the first one
            matches commanders [COUNT [MODES]] how often each commander beats the others, without training and at the highest level
            matches balance [COUNT [MAPS]]     what wins how often, over all maps, or those whose names begin so: balance 96 match/1,match/3
            matches compare FILE FILE          the first difference between two peers' desync-FRAME.txt, in words
            matches cost [MAPS]                what the thinking costs, turn by turn
            --code       with the code agents of room hosts
            --thoughts   with every command of the graphs
            """
        );
        return 2;
}
return 0;

static string? Unknown(string[] words) =>
    words switch
    {
        ["watch", var text, ..] when int.TryParse(text, out _) => UnknownMaps(words.ElementAtOrDefault(2)),
        ["watch", var map, ..] when !File.Exists(Path.Combine(Machine.ContentFolder, map)) => NoSuchMap(map),
        ["watch", var map, var sides, .. var rest] => UnknownDifficulty([
            .. sides.Split(',').Where(side => side != "idle" && !Seat.People.ContainsKey(side)),
        ])
            ?? WrongNumber(map, sides.Split(',').Length)
            ?? NoNumber(rest),
        ["duel", var one, var two, .. var rest] => UnknownDifficulty([one, two]) ?? NoNumber(rest),
        ["idle", var mode, var opening, .. var rest] => UnknownDifficulty([mode])
            ?? NoNumber([opening])
            ?? NoNumber(rest)
            ?? UnknownMaps(rest.ElementAtOrDefault(1)),
        [var person, var mode, .. var rest] when Seat.People.ContainsKey(person) => UnknownDifficulty([mode])
            ?? NoNumber(rest)
            ?? UnknownMaps(rest.ElementAtOrDefault(1)),
        ["campaign", .. var rest] => NoNumber(rest) ?? rest.ElementAtOrDefault(1)?.Split(',').Select(Complain).Max(),
        ["worth" or "heroes", .. var rest] => NoNumber(rest),
        ["commanders", .. var rest] => NoNumber(rest)
            ?? UnknownDifficulty(rest.ElementAtOrDefault(1)?.Split(',') ?? []),
        ["cost", var maps, ..] => UnknownMaps(maps),
        ["balance", .. var rest] => NoNumber(rest) ?? UnknownMaps(rest.ElementAtOrDefault(1)),
        _ => null,
    };
static string? UnknownMaps(string? start) => Fields(start).Length > 0 ? null : NoSuchMap(start!);
static string NoSuchMap(string map) =>
    $"There is no map \"{map}\". The maps: {string.Join(", ", Battlefield.All.Select(field => field.Name))}";
static string? WrongNumber(string map, int sides) =>
    Battlefield.Load(map).Seats is var seats && seats != sides ? $"{map} has {seats} seats, not {sides}." : null;
static string? UnknownDifficulty(string[] names) =>
    names.FirstOrDefault(name => !Enum.TryParse<AiMode>(name, ignoreCase: true, out _)) is { } unknown
        ? $"There is no difficulty \"{unknown}\". The difficulties: {string.Join(", ", Enum.GetNames<AiMode>())}"
        : null;
static string? NoNumber(string[] rest) => rest is [var text, ..] ? Complain(text) : null;
static string? Complain(string number) => int.TryParse(number, out _) ? null : $"\"{number}\" is no number.";
static int[] Numbers(string? text) => text is null ? [] : [.. text.Split(',').Select(int.Parse)];
static Battlefield[] Fields(string? maps) =>
    [
        .. Battlefield.All.Where(field =>
            (maps ?? "").Split(',').Any(start => field.Name.StartsWith(start, StringComparison.Ordinal))
        ),
    ];
static Seat[] Seats(string sides) =>
    [
        .. sides
            .Split(',')
            .Select(side =>
                side == "idle" ? Seat.IdleAfter(60)
                : Seat.People.TryGetValue(side, out var person) ? person
                : new(Enum.Parse<AiMode>(side, ignoreCase: true))
            ),
    ];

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

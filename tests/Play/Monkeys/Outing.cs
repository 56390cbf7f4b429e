/*
 * Builds the table of starting points for random play. Each entry pairs a name with a delegate
 * that leads a driver from the title to some scene, and Veteran, Battle and Online wrap that
 * delegate in the login and progress steps it depends on. Nothing runs while the table is built;
 * the steps run when Begin is invoked with a driver and a random source. Choices are drawn from
 * that source, so the number and order of draws decide what a seed repeats.
 */
namespace Hexmarch.Tests.Monkeys;

using global::Game.Defines;
using global::Game.Managers;
using Hexmarch.Tests.Match;

/// <summary>Where a monkey is let loose. From there it goes wherever its clicks lead.</summary>
/// <param name="Begin">Leads there from the title.</param>
public sealed record Outing(string Name, Action<GameDriver, Random> Begin, bool IsOnline = false)
{
    private const int Lessons = 10;
    private const int CampaignMaps = 8;

    /// <summary>
    /// The order matters: MonkeyTests picks an entry by seed modulo the length. With these 21
    /// entries seed 23 gives index 2, "collections", so an entry added or moved changes what old
    /// seeds play.
    /// </summary>
    public static readonly Outing[] All =
    [
        new("newcomer", static (_, _) => { }),
        Veteran("menu", static (game, _) => game.JumpTo("Main")),
        Veteran(
            "collections",
            static (game, random) => Open(game, random, "main-character", "main-hero", "main-build", "main-loadout")
        ),
        Battle("lesson", static random => $"single/{random.Next(1, Lessons + 1)}"),
        Battle("campaign", static random => $"challenge/{random.Next(1, CampaignMaps + 1)}"),
        Battle("challenge", static random => $"endless/{random.Next(1, 5)}"),
        Battle("duel", static _ => "match/1"),
        Battle("brawl", static _ => "match/3"),
        Battle("copy", static random => random.OneOf("local/official/$1", "custom/official/$2", "room/match/301")),
        Veteran("victory", Win),
        Veteran("replay", WatchReplay),
        Veteran("new-map", static (game, _) => Edit(game, copyOf: null)),
        Veteran("editor", static (game, random) => Edit(game, random.OneOf("match/101", "official/$1", "official/$3"))),
        Veteran("castle", static (game, _) => game.JumpTo("Castle")),
        new("online-newcomer", static (_, _) => { }, IsOnline: true),
        Online("rooms", "main-online"),
        Online("workshop", "main-workshop"),
        Online("ranks", "main-rank", "trophies", "player"),
        Online("friends", "main-friends"),
        Online("ranked", "main-start"),
        Online("shop", "diamonds"),
    ];

    /// <summary>
    /// Read anew at each use, so it follows whatever instance is current instead of holding on to
    /// an earlier one.
    /// </summary>
    private static GameSingleManager Profile => GameSingleManager.single;

    /// <summary>
    /// Throws on an unknown name, and also when two entries share one, so names must stay unique.
    /// </summary>
    public static Outing Named(string name) => All.Single(outing => outing.Name == name);

    private static Outing Veteran(string name, Action<GameDriver, Random> begin) =>
        new(
            name,
            (game, random) =>
            {
                // Login and progress come before the entry's own steps, which start from a profile
                // with its doors open.
                game.LogInLocally();
                GiveProgress(random);
                begin(game, random);
            }
        );

    private static Outing Battle(string name, Func<Random, string> map) =>
        Veteran(name, (game, random) => Fight(game, map(random)));

    private static Outing Online(string name, params string[] buttons) =>
        new(
            name,
            (game, random) =>
            {
                game.PressPlay();
                game.Click("LOGIN_LEARN");
                game.WaitForScene("Single");
                MenuSteps.SkipHints();
                GiveProgress(random);
                game.JumpTo("Main");
                game.Settle();
                // Whoever comes from a lesson sees their list.
                game.Click("GUIDE_LATER");
                game.Click(random.OneOf(buttons));
            },
            IsOnline: true
        );

    /// <summary>Opens the doors that a new profile finds locked.</summary>
    private static void GiveProgress(Random random)
    {
        for (var lesson = 1; lesson <= Lessons; lesson++)
            Profile.FinishGuide(lesson);
        for (var map = 1; map <= CampaignMaps; map++)
            MenuSteps.WinCampaignMap(map, seconds: 100);
        Profile.SetUserAttr(ProfileAttr.Gold, 500_000);
        // Index() numbers the rows before the hidden ones are filtered out, so the number stays
        // the position in the full list. If row 0 is hidden, the first candidate is still 1.
        var commanders = GameCoreManager.single.GetCharacterList().Index().Where(row => row.Item.Show).ToArray();
        var commander = random.OneOf(commanders).Index;
        Profile.BuyCharacter(commander);
        Profile.SelectCharacter(commander);
    }

    private static void Open(GameDriver game, Random random, params string[] buttons)
    {
        game.JumpTo("Main");
        game.Click(random.OneOf(buttons));
    }

    private static void Fight(GameDriver game, string map)
    {
        GameDriver.SelectMap(map);
        game.JumpTo("Single");
        game.WaitForStart();
    }

    private static void Win(GameDriver game, Random random)
    {
        // The upper bound of Next elsewhere is exclusive, but here the maps are listed outright,
        // one from each of four kinds.
        Fight(game, random.OneOf("challenge/1", "match/1/101", "single/1", "custom/official/$1"));
        game.SetTroops(game.OwnCapital, 900);
        game.Conquer();
    }

    private static void WatchReplay(GameDriver game, Random random)
    {
        Fight(game, random.OneOf("challenge/2", "match/3"));
        // One march and some play come before giving up, so that the match leaves something to
        // watch; the replay opened is the one at index 0.
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]);
        game.Play(40);
        game.GiveUp();
        Replays.Open(game, 0);
    }

    private static void Edit(GameDriver game, string? copyOf)
    {
        // The map is chosen before the scene opens; null means that no map is copied.
        Editing.SelectNewMap(copyOf);
        game.JumpTo("Create");
    }
}

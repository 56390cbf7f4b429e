/*
 * Finds the test scenes of this assembly by reflection, gives each a name made from its type name,
 * and opens the one asked for. An unknown name prints the help instead, which shows only a chosen
 * part of what can be opened. The result tells how it went: 0 for opened, 1 for no screen, 2 for
 * no such scene.
 */
namespace Hexmarch.Tests;

using System.Text.RegularExpressions;

/// <summary>Opens a test scene for a person.</summary>
public static partial class SceneByHand
{
    /// <summary>The scenes that show what no screen of the game does. The others are fixtures of their tests.</summary>
    private static readonly (Type Scene, string Shows)[] Listed =
    [
        (typeof(ModelsScene), "every model, folder by folder"),
        (typeof(ArmiesScene), "the troops of all players on three kinds of ground"),
        (typeof(SkillsScene), "the effect of every skill"),
        (typeof(BuffsScene), "the effect of every buff"),
        (typeof(GroundScene), "every map, before its match begins"),
        (typeof(BattleScene), "computer players in the battle view, without a HUD"),
        (typeof(GalleryScene), "every widget"),
        (typeof(WidgetsScene), "the shared elements of documents"),
        (typeof(DialogsScene), "the shared dialogs"),
        (typeof(OverlaysScene), "toasts, notices and loading overlays"),
        (typeof(CampaignScene), "every tag of a server's campaign markup"),
    ];

    public static int Open(string? name)
    {
        // Two scenes with the same derived name make ToDictionary throw, whatever name was asked
        // for.
        var scenes = typeof(SceneByHand)
            .Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(TestScene)) && !type.IsAbstract)
            .ToDictionary(NameOf);
        // The match is exact and names are lower case, so "Card-Hand" finds nothing. A scene that
        // is missing from Listed still opens.
        if (name is null || !scenes.TryGetValue(name, out var scene))
        {
            Console.Error.WriteLine("Scenes to open:");
            Console.Error.WriteLine("  menu PAGE    a page of the menu, with a filled profile");
            Console.Error.WriteLine("  hud MAP      a battle, with gold and a few levels");
            foreach (var (type, shows) in Listed)
                Console.Error.WriteLine($"  {NameOf(type), -12} {shows}");
            return 2;
        }
        // Needs a public constructor without parameters on the scene.
        if (((TestScene)Activator.CreateInstance(scene)!).OpenByHand())
            return 0;
        Console.Error.WriteLine("There is no screen to open a window on.");
        return 1;
    }

    /// <summary>CardHandScene is card-hand.</summary>
    public static string NameOf(Type scene) =>
        WordStart().Replace(scene.Name.EndsWith("Scene") ? scene.Name[..^5] : scene.Name, "-").ToLowerInvariant();

    /// <summary>
    /// Matches the empty spot between a small letter or digit and a capital, so the replacement
    /// inserts a dash and removes nothing. Capitals in a row stay together.
    /// </summary>
    [GeneratedRegex("(?<=[a-z0-9])(?=[A-Z])")]
    private static partial Regex WordStart();
}

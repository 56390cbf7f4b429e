namespace Hexmarch.Tests;

using System.Text.RegularExpressions;

/// <summary>Opens a test scene for a person.</summary>
public static partial class SceneByHand
{
    public static int Open(string? name)
    {
        var scenes = typeof(SceneByHand)
            .Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(TestScene)) && !type.IsAbstract)
            .ToDictionary(NameOf);
        if (name is null || !scenes.TryGetValue(name, out var scene))
        {
            Console.Error.WriteLine($"Scenes to open: {string.Join(", ", scenes.Keys.Order())}");
            return 2;
        }
        if (((TestScene)Activator.CreateInstance(scene)!).OpenByHand())
            return 0;
        Console.Error.WriteLine("There is no screen to open a window on.");
        return 1;
    }

    /// <summary>CardHandScene is card-hand.</summary>
    public static string NameOf(Type scene) =>
        WordStart().Replace(scene.Name.EndsWith("Scene") ? scene.Name[..^5] : scene.Name, "-").ToLowerInvariant();

    [GeneratedRegex("(?<=[a-z0-9])(?=[A-Z])")]
    private static partial Regex WordStart();
}

namespace Hexmarch.Tests;

/// <summary>The maps that come with the game, by folder and name: "match/101".</summary>
public static class GameMaps
{
    public static string[] Files { get; } =
    [
        .. new[] { "single", "match", "official" }
            .SelectMany(folder =>
                Directory.EnumerateFiles(Path.Combine(Machine.ContentFolder, folder)).Order(StringComparer.Ordinal)
            )
            .Select(file => Path.GetRelativePath(Machine.ContentFolder, file)),
    ];

    public static SavedMap Read(string file) =>
        SavedMap.Read(File.ReadAllBytes(Path.Combine(Machine.ContentFolder, file)));

    /// <summary>What stands there for the match.</summary>
    public static Json[] Things(SavedMap map) =>
        Array.ConvertAll(PackedBytes.Read<string[]>(map["info"]), text => Json.Parse(text));
}

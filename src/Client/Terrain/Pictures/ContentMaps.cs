namespace Kiv;

using Hexmarch;

/// <summary>
/// Saves the game's own maps. The game plays the files of its content folder, which each build makes anew from
/// "content/maps", so a map goes to both.
/// </summary>
public static class ContentMaps
{
    /// <summary>The entry that keeps tools/Maps from drawing its plan over the file.</summary>
    private const string HandMark = "byHand";

    /// <summary>Null in a published game.</summary>
    private static string? Sources =>
        Machine.Checkout is { } checkout ? Path.Combine(checkout, "content", "maps") : null;

    public static bool IsDrawnByHand(SavedMap map) => map.ContainsKey(HandMark);

    /// <summary>Throws when a file cannot be written.</summary>
    /// <param name="file">where the game reads the map</param>
    public static void Save(SavedMap map, string file)
    {
        MapArchive.Check(map);
        map[HandMark] = PackedBytes.Write(true);
        // The source first: if only that is written, the next build brings the game's file up to date.
        if (Sources is { } sources && IsContent(file))
            Manager.SaveToZip(Path.Combine(sources, NameOf(file)), map);
        Manager.SaveToZip(file, map);
    }

    /// <summary>What the name of a map's picture begins with. The rest changes with the map.</summary>
    /// <param name="name">such as "official/$3"</param>
    public static string PictureOf(string name) => name.Replace("$", "").Replace('\\', '-').Replace('/', '-');

    /// <summary>Puts the picture that the menus show of one of the game's maps in the place of the old one.</summary>
    public static void SavePicture(string file, string pictureName, byte[] picture)
    {
        var name = PictureOf(NameOf(file));
        foreach (var maps in new[] { Machine.ContentFolder, Sources }.OfType<string>())
        {
            var pictures = Directory.CreateDirectory(Path.Combine(maps, MapPictures.Folder));
            foreach (var old in pictures.GetFiles($"{name}.*"))
                SafeFile.Delete(old.FullName);
            SafeFile.Write(Path.Combine(pictures.FullName, $"{name}.{pictureName}"), picture);
        }
    }

    public static bool IsContent(string file) => !NameOf(file).StartsWith("..");

    /// <summary>As tables and tools call it, such as "official/$3".</summary>
    public static string NameOf(string file) => Path.GetRelativePath(Machine.ContentFolder, file).Replace('\\', '/');
}

namespace Hexmarch.Maps;

using Hexmarch.Engine;
using Kiv;

/// <summary>Takes the pictures that the menus show of the game's maps. It needs a screen, or xvfb-run.</summary>
public static class Photographs
{
    /// <summary>The folders of the maps that players choose from.</summary>
    private static readonly string[] Folders = ["official", "match", "single", "castle"];

    public static int TakeAll(string maps)
    {
        if (!GameWindow.Open("Hexmarch maps", 320, 180))
        {
            Console.Error.WriteLine("The pictures need a screen: try xvfb-run.");
            return 1;
        }
        GameWindow.ShowStage();
        var pictures = Directory.CreateDirectory(Path.Combine(maps, MapPictures.Folder));
        foreach (var old in pictures.GetFiles())
            old.Delete();
        foreach (var folder in Folders.Where(folder => Directory.Exists(Path.Combine(maps, folder))))
        {
            foreach (var file in Directory.GetFiles(Path.Combine(maps, folder)))
            {
                var map = File.ReadAllBytes(file);
                var name = $"{ContentMaps.PictureOf(Path.GetRelativePath(maps, file))}.{MapPictures.NameOf(map)}";
                File.WriteAllBytes(Path.Combine(pictures.FullName, name), MapCamera.Photograph(SavedMap.Read(map)));
                Console.WriteLine(name);
            }
        }
        GameWindow.Close();
        return 0;
    }
}

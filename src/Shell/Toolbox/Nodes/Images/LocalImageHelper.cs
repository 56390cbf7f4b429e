namespace Kiv;

using Hexmarch;

/// <summary>Shows a picture file of the player's data folder.</summary>
public class LocalImageHelper : LoadedImageHelper
{
    /// <summary>The file's path: "{0}" is the data folder, "{1}" the value.</summary>
    public string format = "{0}/{1}";

    protected override void Load(string value)
    {
        var folder = Path.GetFullPath(Machine.DataFolder);
        var file = Path.GetFullPath(NodeTexts.Format(format, folder, value));
        // The value may come from another player's map.
        var isInside = file.StartsWith(
            Path.TrimEndingDirectorySeparator(folder) + Path.DirectorySeparatorChar,
            StringComparison.Ordinal
        );
        Finish(value, isInside ? ReadFile(file) : null);
    }
}

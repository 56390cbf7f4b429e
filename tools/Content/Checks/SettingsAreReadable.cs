namespace Hexmarch.Content;

using System.Text.Json;

/// <summary>Settings records that the ground floor knows are read as the game reads them.</summary>
public static class SettingsAreReadable
{
    public static void Check(ContentBuild content)
    {
        var settings = Path.Combine(content.Folder, "settings");
        if (!Directory.Exists(settings)) return;
        foreach (var file in Directory.EnumerateFiles(settings, "*.json"))
        {
            if (typeof(SettingsFile).Assembly.GetType($"Kiv.{Path.GetFileNameWithoutExtension(file)}") is not { } type) continue;
            try { SettingsFile.Read(type, File.ReadAllBytes(file)); }
            catch (InvalidDataException e)
            {
                var line = (int)((e.InnerException as JsonException)?.LineNumber ?? 0) + 1;
                content.Mistakes.Add(new($"content/settings/{Path.GetFileName(file)}", line), e.Message);
            }
        }
    }
}

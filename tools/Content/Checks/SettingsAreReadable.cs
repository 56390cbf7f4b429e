namespace Hexmarch.Content;

using System.Text;
using System.Text.Json;

/// <summary>Settings records that the base layer knows are read as the game reads them.</summary>
public static class SettingsAreReadable
{
    public static void Check(ContentBuild content)
    {
        foreach (var list in SettingsLists.All)
        {
            if (content.Settings.TryGetValue(list.Settings, out var made))
            {
                Read(
                    content,
                    list.Settings,
                    $"content/{list.Folder}/{list.Table}.md",
                    Encoding.UTF8.GetBytes(made.ToString())
                );
            }
        }

        var written = Path.Combine(content.Folder, "settings");
        if (!Directory.Exists(written))
            return;
        foreach (var file in Directory.EnumerateFiles(written, "*.json"))
        {
            Read(
                content,
                Path.GetFileNameWithoutExtension(file),
                $"content/settings/{Path.GetFileName(file)}",
                File.ReadAllBytes(file)
            );
        }
    }

    private static void Read(ContentBuild content, string name, string source, byte[] settings)
    {
        if (typeof(SettingsFile).Assembly.GetType($"Kiv.{name}") is not { } type)
            return;
        try
        {
            SettingsFile.Read(type, settings);
        }
        catch (InvalidDataException e)
        {
            content.Errors.Add(new(source, (int)((e.InnerException as JsonException)?.LineNumber ?? 0) + 1), e.Message);
        }
    }
}

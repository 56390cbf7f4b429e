namespace Hexmarch.Content;

using System.Text.RegularExpressions;

/// <summary>Texts that the program or a document asks for by key must be there in both languages.</summary>
public static partial class TextsOfTheCode
{
    public static void Check(ContentBuild content)
    {
        Find(content, "src", "*.cs", Asked());
        Find(content, "src/Simulation/Game/Commands", "*.cs", Refusals());
        Find(content, "content/documents", "*", UpperCase());
    }

    private static void Find(ContentBuild content, string folder, string files, Regex keys)
    {
        var project = Path.GetFullPath(Path.Combine(content.Folder, ".."));
        if (!Directory.Exists(Path.Combine(project, folder)))
            return;
        foreach (
            var file in Directory.EnumerateFiles(Path.Combine(project, folder), files, SearchOption.AllDirectories)
        )
        {
            var lines = File.ReadAllLines(file);
            for (var i = 0; i < lines.Length; i++)
            {
                foreach (Match match in keys.Matches(lines[i]))
                {
                    if (match.Groups[1].Value is var key && !content.Words.Has(key))
                    {
                        content.Errors.Add(
                            new(Path.GetRelativePath(project, file), i + 1),
                            $"content/texts has no text \"{key}\"{Spelling.Hint(key, content.Words.Keys)}"
                        );
                    }
                }
            }
        }
    }

    /// <summary>The ways in which code asks for a text with a key that stands in the code.</summary>
    [GeneratedRegex(
        """\b(?:Texts\.Find|GetLocalValue|L|Local|GameLabel|Toast\.[A-Z]\w+|ConfirmDialog\.[A-Z]\w+)\("([^"{]+)"(?!\s*\+)"""
    )]
    private static partial Regex Asked();

    /// <summary>Commands answer with the Chinese text, which is its own key.</summary>
    [GeneratedRegex("\"([\u4e00-\u9fff][^\"{]*)\"")]
    private static partial Regex Refusals();

    /// <summary>Documents name their texts like this: "BTN_CONFIRM".</summary>
    [GeneratedRegex("""["'>]([A-Z][A-Z0-9]*(?:_[A-Z0-9]+)+)["'<]""")]
    private static partial Regex UpperCase();
}

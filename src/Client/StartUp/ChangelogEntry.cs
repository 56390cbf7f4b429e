namespace project.core.view;

using Hexmarch;

/// <summary>
/// One version of the change log, from the local texts: "changelog_list" names the versions, newest first, and each has
/// "changelog_VERSION_date" and "changelog_VERSION_content".
/// </summary>
public sealed record ChangelogEntry(string Version, string Date, string Content)
{
    private const StringSplitOptions Trimmed = StringSplitOptions.TrimEntries;
    private const StringSplitOptions NotEmpty = Trimmed | StringSplitOptions.RemoveEmptyEntries;

    public static List<ChangelogEntry> LoadAll() => [.. Texts.Find("changelog_list").Split(',', NotEmpty).Select(Load)];

    /// <summary>The first line of the notes, with dots if there are more.</summary>
    public string Summarize()
    {
        var lines = Content.Split('\n', NotEmpty);
        var first = WithoutBullet(lines.FirstOrDefault(""));
        return first != "" && lines.Length > 1 ? $"{first} ..." : first;
    }

    /// <summary>The notes with their "-" lines numbered. A heading in 【】 starts the count again.</summary>
    public string FormatContent()
    {
        var number = 0;
        var lines = new List<string>();
        foreach (var line in Content.Split('\n', Trimmed).SkipWhile(line => WithoutBullet(line) == ""))
        {
            if (line.StartsWith('【'))
                number = 0;
            var text = WithoutBullet(line);
            var isItem = line.StartsWith('-') && text != "";
            lines.Add(isItem ? $"{++number}. {text}" : text);
        }
        return string.Join('\n', lines);
    }

    private static ChangelogEntry Load(string version) =>
        new(version, Texts.Find($"changelog_{version}_date"), Texts.Find($"changelog_{version}_content"));

    private static string WithoutBullet(string line) => line.TrimStart('-', ' ', '\u3000');
}

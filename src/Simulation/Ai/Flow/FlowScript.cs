namespace Hexmarch.Flow;

/// <summary>The parsed text of a graph: a tree of lines by indentation. See docs/ai.md.</summary>
public sealed class FlowScript
{
    private const string UseWord = "use ";

    /// <summary>For a line such as "Find, UnFind: Move", Exits holds the names and Text the rest.</summary>
    public sealed record Line(string File, int Number, string[] Exits, string Text)
    {
        public List<Line> Below { get; } = [];
    }

    /// <param name="find">Reads another file by name, for "use" lines.</param>
    public FlowScript(string name, string text, Func<string, string?>? find = null)
    {
        Name = name;
        List<(int Indent, Line Line)> open = [];
        foreach (var (index, raw) in text.ReplaceLineEndings("\n").Replace("\t", "    ").Split('\n').Index())
        {
            var written = raw.Split('#')[0].TrimEnd();
            if (written.Trim() is not { Length: > 0 } content)
                continue;

            if (
                content.StartsWith(UseWord, StringComparison.Ordinal)
                && find?.Invoke(content[UseWord.Length..].Trim()) is { } used
            )
            {
                Lines.AddRange(new FlowScript(content[UseWord.Length..].Trim(), used).Lines);
                continue;
            }

            var indent = written.Length - content.Length;
            open.RemoveAll(above => above.Indent >= indent);
            var line = Read(name, index + 1, content);
            (open is [.., var parent] ? parent.Line.Below : Lines).Add(line);
            open.Add((indent, line));
        }
    }

    public string Name { get; }
    public List<Line> Lines { get; } = [];

    private static Line Read(string file, int number, string content) =>
        content.IndexOf(':') is >= 0 and var colon && !content[..colon].Contains('=')
            ? new(
                file,
                number,
                content[..colon].Split(',', StringSplitOptions.TrimEntries),
                content[(colon + 1)..].Trim()
            )
            : new(file, number, [], content);
}

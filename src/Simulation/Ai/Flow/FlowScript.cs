namespace Hexmarch.Flow;

/// <summary>A graph as it is written: lines, and below each the lines that belong to it. See docs/ai.md.</summary>
public sealed class FlowScript
{
    private const string UseWord = "use ";

    /// <summary>The line of an exit has its names; text is what stands behind them.</summary>
    public sealed record Line(string File, int Number, string[] Exits, string Text)
    {
        public List<Line> Below { get; } = [];
    }

    /// <param name="find">Other files by name, whose parts this one may use.</param>
    public FlowScript(string name, string text, Func<string, string?>? find = null)
    {
        Name = name;
        List<(int Indent, Line Line)> open = [];
        foreach (var (at, raw) in text.ReplaceLineEndings("\n").Replace("\t", "    ").Split('\n').Index())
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
            var line = Read(name, at + 1, content);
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

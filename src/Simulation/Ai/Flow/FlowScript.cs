namespace Hexmarch.Flow;

/// <summary>A graph as it is written: lines, and below each the lines that belong to it. See docs/ai.md.</summary>
public sealed class FlowScript
{
    /// <summary>The line of an exit has its names; text is what stands behind them.</summary>
    public sealed record Line(int Number, string[] Exits, string Text)
    {
        public List<Line> Below { get; } = [];
    }

    public FlowScript(string name, string text)
    {
        Name = name;
        List<(int Indent, Line Line)> open = [];
        foreach (var (at, raw) in text.ReplaceLineEndings("\n").Replace("\t", "    ").Split('\n').Index())
        {
            var written = raw.Split('#')[0].TrimEnd();
            if (written.Trim() is not { Length: > 0 } content) continue;

            var indent = written.Length - content.Length;
            open.RemoveAll(above => above.Indent >= indent);
            var line = Read(at + 1, content);
            (open is [.., var parent] ? parent.Line.Below : Lines).Add(line);
            open.Add((indent, line));
        }
    }

    public string Name { get; }
    public List<Line> Lines { get; } = [];

    private static Line Read(int number, string content) => content.IndexOf(':') is >= 0 and var colon && !content[..colon].Contains('=')
        ? new(number, content[..colon].Split(',', StringSplitOptions.TrimEntries), content[(colon + 1)..].Trim())
        : new(number, [], content);
}

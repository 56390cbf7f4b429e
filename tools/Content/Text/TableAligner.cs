namespace Hexmarch.Content;

/// <summary>Aligns the columns of Markdown tables. A Chinese character is two columns wide.</summary>
public static class TableAligner
{
    public static void Align(string file)
    {
        var lines = File.ReadAllLines(file);
        for (var start = 0; start < lines.Length; start++)
        {
            if (!lines[start].StartsWith('|'))
                continue;
            var end = start;
            while (end < lines.Length && lines[end].StartsWith('|'))
                end++;
            Align(lines.AsSpan(start..end));
            start = end;
        }
        File.WriteAllLines(file, lines);
    }

    private static void Align(Span<string> lines)
    {
        var rows = lines.ToArray().Select(TextTable.Split).ToArray();
        var isRule = rows.Select(TextTable.IsRule).ToArray();
        var widths = Enumerable
            .Range(0, rows.Max(row => row.Length))
            .Select(column => rows.Where((row, i) => !isRule[i] && column < row.Length).Max(row => Width(row[column])))
            .ToArray();
        for (var i = 0; i < rows.Length; i++)
        {
            var cells = rows[i]
                .Select(
                    (cell, column) =>
                        isRule[i]
                            ? new string('-', widths[column] + 2)
                            : $" {cell}{new string(' ', widths[column] - Width(cell))} "
                );
            lines[i] = $"|{string.Join('|', cells)}|";
        }
    }

    private const char FirstWide = '\u2e80';

    private static int Width(string text) => text.Sum(letter => letter >= FirstWide ? 2 : 1);
}

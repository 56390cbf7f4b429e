namespace Hexmarch.Content;

using System.Text.RegularExpressions;

/// <summary>
/// A table as it is written: Markdown tables with prose around them. The first line of each table names its columns. A
/// row whose key stands in an earlier table of the file adds its columns to that row, so that numbers and words may
/// stand apart. A row that leaves its first cell empty continues the row above.
/// </summary>
public sealed partial class TextTable
{
    private readonly Dictionary<string, TextRow> _byKey = [];
    private readonly Dictionary<string, Place> _columns = [];

    /// <summary>Every table may name its rows and explain them.</summary>
    private readonly HashSet<string> _known = ["id", "key", "note"];

    public required string Name { get; init; }
    public List<TextRow> Rows { get; } = [];
    public IEnumerable<string> Keys => _byKey.Keys;

    public TextRow? Find(string key) => _byKey.GetValueOrDefault(key);

    public bool HasColumn(string name) => _columns.ContainsKey(name);

    /// <summary>Marks the column as read.</summary>
    public void Know(string column) => _known.Add(column);

    /// <summary>Reports the columns that were never read, which are probably misspelled.</summary>
    public void CheckColumns(ContentErrors errors)
    {
        foreach (var (column, place) in _columns)
        {
            if (!_known.Contains(column))
                errors.Add(place, $"table \"{Name}\" has no column \"{column}\"{Spelling.Hint(column, _known)}");
        }
    }

    public static TextTable Read(string name, string file, string[] lines, ContentErrors errors)
    {
        var table = new TextTable { Name = name };
        string[]? header = null;
        TextRow? above = null;
        for (var i = 0; i < lines.Length; i++)
        {
            var place = new Place(file, i + 1);
            var line = lines[i].Trim();
            if (!line.StartsWith('|'))
            {
                if (header is not null && line.Length > 0)
                    errors.Add(place, "a line of a table begins with \"|\"; leave a line empty after the table");
                header = null;
                continue;
            }
            var cells = Split(line).Select(cell => cell.Replace("\\|", "|")).ToArray();
            if (IsRule(cells))
                continue;
            if (header is null)
            {
                header = cells;
                above = null;
                foreach (var column in header)
                    table._columns.TryAdd(column, place);
                continue;
            }
            if (cells.Length != header.Length)
            {
                errors.Add(place, $"{cells.Length} cells, but the table has {header.Length} columns");
                continue;
            }
            above = table.Add(place, header, cells, above, errors);
        }
        return table;
    }

    private TextRow? Add(Place place, string[] header, string[] cells, TextRow? above, ContentErrors errors)
    {
        var row = new TextRow(this, place);
        for (var i = 0; i < cells.Length; i++)
        {
            if (cells[i].Length > 0)
                row.Set(header[i], cells[i], place);
        }

        if (cells[0].Length == 0)
        {
            if (above is null)
                errors.Add(place, "the first row has nothing above it to continue");
            above?.Parts.Add(row);
            return above;
        }

        var at = Array.IndexOf(header, "key");
        var key = at < 0 ? cells[0] : cells[at];
        if (_byKey.TryGetValue(key, out var known))
        {
            // The words of a row that has its numbers already; an id makes it a row of its own.
            if (header.Contains("id"))
                errors.Add(place, $"\"{key}\" stands in line {known.Place.Line} already");
            else
                known.Merge(row, errors);
            return known;
        }
        if (Rows.Count > 0 && !header.Contains("id") && HasColumn("id"))
        {
            errors.Add(place, $"there is no row \"{key}\" to add to{Spelling.Hint(key, _byKey.Keys)}");
            return null;
        }
        _byKey.Add(key, row);
        Rows.Add(row);
        return row;
    }

    /// <summary>The cells of a line, as they are written.</summary>
    public static string[] Split(string line) =>
        [.. Bar().Split(line.Trim().TrimEnd('|')[1..]).Select(cell => cell.Trim())];

    /// <summary>The line below the names of the columns.</summary>
    public static bool IsRule(string[] cells) => cells.All(cell => cell.Length > 0 && cell.Trim('-', ':').Length == 0);

    /// <summary>A bar in a text is written "\|".</summary>
    [GeneratedRegex(@"(?<!\\)\|")]
    private static partial Regex Bar();
}

/// <summary>One row with its cells by column.</summary>
public sealed class TextRow(TextTable table, Place place)
{
    private readonly Dictionary<string, (string Text, Place Place)> _cells = [];

    public Place Place => place;
    public TextTable Table => table;

    /// <summary>The rows that continue this one.</summary>
    public List<TextRow> Parts { get; } = [];
    public IEnumerable<TextRow> WithParts => [this, .. Parts];

    /// <summary>The cell's text; empty where nothing is written.</summary>
    public string this[string column]
    {
        get
        {
            table.Know(column);
            return _cells.TryGetValue(column, out var cell) ? cell.Text : "";
        }
    }

    public IEnumerable<string> Cells => _cells.Values.Select(cell => cell.Text);

    public Place PlaceOf(string column) => _cells.TryGetValue(column, out var cell) ? cell.Place : place;

    public void Set(string column, string text, Place where) => _cells[column] = (text, where);

    public void Merge(TextRow more, ContentErrors errors)
    {
        foreach (var (column, (text, where)) in more._cells)
        {
            if (!_cells.TryGetValue(column, out var known))
                Set(column, text, where);
            else if (known.Text != text)
                errors.Add(where, $"\"{column}\" stands in line {known.Place.Line} already");
        }
    }
}

namespace Hexmarch;

/// <summary>One row of a definition table, read by position. A failure names the column.</summary>
public readonly struct TableRow(object?[] columns)
{
    /// <summary>A nested row, such as one level of a building.</summary>
    public static TableRow From(object? value) =>
        new(TableValue.List(value) ?? throw new FormatException("a row is missing"));

    public IReadOnlyList<object?> Columns => columns;
    public int Length => columns.Length;

    /// <summary>The column exists and is not nil.</summary>
    public bool Has(int column) => column < columns.Length && columns[column] is not null;

    public object? this[int column] =>
        column < columns.Length
            ? columns[column]
            : throw new FormatException($"column {column} is missing, the row has {columns.Length}");

    public int Int(int column) => Read(column, TableValue.Int);

    public byte Byte(int column) => Read(column, TableValue.Byte);

    public ushort UShort(int column) => Read(column, TableValue.UShort);

    public bool Bool(int column) => Read(column, TableValue.Bool);

    public float Float(int column) => Read(column, TableValue.Float);

    public string Text(int column) => Read(column, TableValue.Text);

    public int[] IntList(int column) => Read(column, TableValue.IntList);

    public string[] TextList(int column) => Read(column, TableValue.TextList);

    /// <summary>The raw list; null if the column is nil.</summary>
    public object?[]? List(int column) => Read(column, TableValue.List);

    /// <summary>Converts each entry of the column's list.</summary>
    public T[] List<T>(int column, Converter<object?, T> read) => Read(column, value => TableValue.List(value, read));

    /// <summary>The same, but a nil column is an error.</summary>
    public T[] RequiredList<T>(int column, Converter<object?, T> read) =>
        Read(column, value => TableValue.RequiredList(value, read));

    public T Read<T>(int column, Converter<object?, T> read)
    {
        var value = this[column];
        try
        {
            return read(value);
        }
        catch (FormatException e)
        {
            throw new FormatException($"column {column}: {e.Message}", e);
        }
    }

    /// <summary>The column's value, or the type's default (0, false, empty) if the row is shorter.</summary>
    public T Optional<T>(int column, Converter<object?, T> read) =>
        column < columns.Length ? Read(column, read) : read(null);
}

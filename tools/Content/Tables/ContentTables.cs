namespace Hexmarch.Content;

using global::Core.Defines;

/// <summary>All tables as they are written, to look rows of one up from another.</summary>
public sealed class ContentTables(ContentErrors errors, Words words)
{
    private readonly Dictionary<string, TextTable> _tables = [];

    public ContentErrors Errors => errors;
    public Words Words => words;
    public IEnumerable<TextTable> All => _tables.Values;

    public TextTable this[string name] => _tables.TryGetValue(name, out var table) ? table : new() { Name = name };

    public void Add(TextTable table) => _tables.Add(table.Name, table);

    /// <summary>The id of a row that another row names.</summary>
    public int Id(string table, string key) =>
        this[table].Find(key) is { } row
            ? Cell.Number(row["id"])
            : throw new ContentException($"there is no {table} \"{key}\"{Spelling.Hint(key, this[table].Keys)}");

    public bool IsAttribute(string key) => this["attr"].Find(key) is not null;

    /// <summary>Maps and effects name things by kind: the first kind that has the key is meant.</summary>
    public (byte DataType, int Id) Thing(string key)
    {
        foreach (var (table, dataType) in Kinds)
        {
            if (this[table].Find(key) is not null)
                return (dataType, Id(table, key));
        }

        throw new ContentException(
            $"there is no building, troop, area or item \"{key}\"{Spelling.Hint(key, Kinds.SelectMany(kind => this[kind.Table].Keys))}"
        );
    }

    /// <summary>The table that has the thing; the first one if none has.</summary>
    public string TableOf(string thing) =>
        Kinds.FirstOrDefault(kind => this[kind.Table].Find(thing) is not null, Kinds[0]).Table;

    private static readonly (string Table, byte DataType)[] Kinds =
    [
        ("build", DefineType.BuildByte),
        ("unit", DefineType.UnitByte),
        ("area", DefineType.AreaByte),
        ("item", DefineType.ItemByte),
        ("node", DefineType.NodeByte),
    ];
}

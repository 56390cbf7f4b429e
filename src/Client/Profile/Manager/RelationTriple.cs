namespace Game.Managers;

using Hexmarch;

/// <summary>One entry of a reward, a price or a condition. Tables and servers state it as [type, id, amount].</summary>
internal readonly record struct RelationTriple(string Type, int Id, int Amount)
{
    public const string User = "user";
    public const string Item = "item";
    public const string Title = "title";
    public const string Custom = "custom";

    public static RelationTriple Read(object? entry)
    {
        var row = TableRow.From(entry);
        return new(row.Text(0), row.Optional(1, TableValue.Int), row.Optional(2, TableValue.Int));
    }

    public static RelationTriple[] ReadAll(object?[]? entries) => Array.ConvertAll(entries ?? [], Read);

    public object?[] ToArray() => [Type, Id, Amount];
}

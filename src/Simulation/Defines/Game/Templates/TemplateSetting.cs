namespace Game.Defines;

using Hexmarch;

/// <summary>A troop template id and a count.</summary>
public readonly record struct TemplateSetting(int Id, int Number)
{
    public static TemplateSetting Read(object? data)
    {
        var row = TableRow.From(data);
        return new(row.Int(0), row.Int(1));
    }
}

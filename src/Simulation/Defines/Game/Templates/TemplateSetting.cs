namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>So many troops of one template.</summary>
public readonly record struct TemplateSetting(int Id, int Number)
{
    public static TemplateSetting Read(object? data)
    {
        var row = TableRow.From(data);
        return new(row.Int(0), row.Int(1));
    }
}

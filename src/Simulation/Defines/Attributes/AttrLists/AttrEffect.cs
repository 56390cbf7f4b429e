/*
 * Holds one attribute change from a table row, which AttrEffectList multiplies by 1 or -1 to apply
 * or undo it.
 */
namespace Core.Defines;

using Hexmarch;

public sealed class AttrEffect : IAttrPart
{
    /// <summary>
    /// An attribute id for an ObjectAttr, but a position for a plain array.
    /// </summary>
    public readonly byte index;
    public readonly int value;

    public AttrEffect(object? data)
    {
        var row = TableRow.From(data);
        index = row.Byte(0);
        value = row.Int(1);
    }

    public object?[] ToObject() => [index, value];

    public override string ToString() => $"AttrEffect: index->{index} value->{value}";
}

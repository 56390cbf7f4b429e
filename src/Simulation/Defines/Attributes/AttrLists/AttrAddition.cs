/*
 * Reads one attribute group call from a table row, as the element type of AttrAdditionList,
 * through which AttrEvent holds its calls.
 */
namespace Core.Defines;

using Hexmarch;

/// <summary>A call of an attribute group with its parameters.</summary>
public sealed class AttrAddition : IAttrPart
{
    public readonly int groupIndex;
    public readonly int[] param;

    public AttrAddition(object? data)
    {
        var row = TableRow.From(data);
        groupIndex = row.Int(0);
        param = row.IntList(1);
    }

    /// <summary>
    /// Leaves out param, so the dump can't rebuild the row.
    /// </summary>
    public object?[] ToObject() => [groupIndex];

    public override string ToString() => $"AttrAddition: groupIndex->{groupIndex}";
}

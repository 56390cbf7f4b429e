/*
 * Turns a positional definition row into named fields and back again: the constructor takes
 * columns 0 to 10 by index, and ToObject lists the same eleven values in that order, so a column
 * added or moved in one must change in the other.
 */
namespace Kiv;

using global::Core.Defines;
using Hexmarch;

/// <summary>Who steers an object.</summary>
public enum ObjectControl
{
    Base,
    Player,
    OtherPlayer,
    Ai,
    AiPlayer,
}

/// <summary>The description of a scene object, read from a definition row.</summary>
public sealed class ObjectInfo
{
    public readonly RefInfo refInfo = new();
    public readonly int category;
    public readonly int identity;

    /// <summary>The name of its skin template.</summary>
    public readonly string skin;
    public readonly BaseInfo baseInfo;
    public readonly int liveTime;
    public readonly AttrEventList attrEvent;
    public readonly object?[]? ai;
    public readonly object?[]? attr;
    public readonly object?[]? extend;

    public ObjectInfo(object?[] data)
    {
        // The column order differs from the field order above: attr, extend and ai are columns 7,
        // 8 and 9.
        var row = new TableRow(data);
        refInfo.id = row.Int(0);
        refInfo.name = row.Text(1);
        category = row.Int(2);
        identity = row.Int(3);
        skin = row.Text(4);
        baseInfo = new(row.List(5));
        liveTime = row.Int(6);
        attr = row.List(7);
        extend = row.List(8);
        ai = row.List(9);
        attrEvent = new(row.List(10));
    }

    /// <summary>
    /// The attr, extend and ai arrays go in as the same instances, not copies, so changing their
    /// contents in the result changes this object too.
    /// </summary>
    public object?[] ToObject() =>
        [
            refInfo.id,
            refInfo.name,
            category,
            identity,
            skin,
            baseInfo.ToObject(),
            liveTime,
            attr,
            extend,
            ai,
            attrEvent.ToObject(),
        ];

    /// <summary>
    /// The arrays attr, extend and ai print as their type name, or as nothing when null, never as
    /// their contents.
    /// </summary>
    public override string ToString() =>
        $"ObjectInfo:{refInfo.id} name->{refInfo.name} baseInfo->{baseInfo} category->{category} identity->{identity} "
        + $"skin->{skin} attr->{attr} extend->{extend} ai->{ai}";
}

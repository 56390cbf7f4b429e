namespace Core.Defines;

using Hexmarch;

public enum ChangeType : byte
{
    None,
    AddAttr,
    SubAttr,
    AddBuff,
    ClearBuff,
    AddHealth,
    SubHealth,
    ChangeAttr,
    AddPower,
    SubPower,
}

/// <summary>One change of a value of a battle object: health, an attribute, a buff, power.</summary>
public sealed class Change
{
    /// <summary>The attribute or buff; 0 for health.</summary>
    public int index;
    public List<int> specialList = [];
    public ChangeType type;
    public int value;

    /// <summary>The individual amounts, if there were several.</summary>
    public int[]? values;

    public static Change Make() => new();

    /// <summary>Reads [index, type, special ids, amounts]; the value is the sum of the amounts.</summary>
    public static Change Parse(object? data)
    {
        var row = TableRow.From(data);
        var change = new Change
        {
            index = row.Int(0),
            type = (ChangeType)row.Byte(1),
            specialList = [.. row.IntList(2)],
            values = row.Has(3) ? row.IntList(3) : null,
        };
        foreach (var amount in change.values ?? [])
            change.value = unchecked(change.value + amount);
        return change;
    }

    public void Bind(ChangeType type, int value, int index)
    {
        this.type = type;
        this.value = value;
        this.index = index;
    }

    /// <summary>Clears the special ids and the individual amounts, but keeps the value.</summary>
    public void Clear()
    {
        specialList.Clear();
        values = null;
    }

    public override string ToString() =>
        $"Change: type->{type} value->{value} index->{index} special->{(specialList.Count > 0 ? specialList[0] : "-")}";

    public object?[] Object() => [index, (byte)type, specialList.ToArray(), values ??= [value]];
}

/// <summary>The side of a fight that a change applies to.</summary>
public enum AttrTarget : byte
{
    None,
    First,
    Second,
    FirstMaster,
    SecondMaster,
}

/// <summary>The direction of a change: A is the acting side, B the other one.</summary>
public enum ChangeMode : byte
{
    AA,
    AB,
    BA,
    BB,
}

/// <summary>A change with the side that receives it.</summary>
public readonly record struct ChangeInfo(AttrTarget Target, Change Change, ChangeMode Mode)
{
    public ChangeInfo(object?[] data)
        : this(new TableRow(data)) { }

    private ChangeInfo(TableRow row)
        : this((AttrTarget)row.Byte(0), row.Read(1, Change.Parse), (ChangeMode)row.Byte(2)) { }

    public object?[] Object() => [(byte)Target, Change.Object(), (byte)Mode];

    public static object?[] Array(IEnumerable<ChangeInfo>? list) => [.. (list ?? []).Select(info => info.Object())];
}

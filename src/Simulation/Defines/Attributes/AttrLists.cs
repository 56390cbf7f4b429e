namespace Core.Defines;

using Hexmarch;

/// <summary>Something inside a row that can be looked at as plain values.</summary>
public interface IAttrPart
{
    /// <summary>For inspection: shorter than the form in the table.</summary>
    object?[] ToObject();
}

/// <summary>A list inside a row; nothing reads as an empty one.</summary>
public abstract class AttrList<T>(object? data, Converter<object?, T> read)
    : List<T>(TableValue.List(data, read)),
        IAttrPart
    where T : IAttrPart
{
    public object?[] ToObject() => [.. this.Select(part => part.ToObject())];

    public override string ToString() =>
        $"{GetType().Name}: {string.Concat(this.Select((part, i) => $" index->{i} value->{part}"))}";
}

public sealed class AttrLogicList(object? data) : AttrList<AttrLogic>(data, row => new(row));

public sealed class AttrConditionList(object? data) : AttrList<AttrCondition>(data, row => new(row));

public sealed class AttrComputeList(object? data) : AttrList<AttrCompute>(data, row => new(row));

public sealed class AttrAdditionList(object? data) : AttrList<AttrAddition>(data, row => new(row));

/// <summary>The events of a skill or buff, one for each moment at which it acts.</summary>
public sealed class AttrEventList(object? data) : AttrList<AttrEvent>(data, row => new(row))
{
    /// <summary>None outside the list.</summary>
    public AttrEvent? Get(int index) => index >= 0 && index < Count ? this[index] : null;
}

/// <summary>Attributes that rise while something lasts.</summary>
public sealed class AttrEffectList(object? data) : AttrList<AttrEffect>(data, row => new(row))
{
    /// <summary>Puts the effects on (1) or takes them off again (-1).</summary>
    public void Effect(ObjectAttr? attrData, int b)
    {
        foreach (var effect in this)
            attrData?.AddWithId(effect.index, unchecked(b * effect.value));
    }

    /// <summary>On bare values, where an effect names the place and not the id.</summary>
    public void Effect(int[] attrData, int b)
    {
        foreach (var effect in this)
        {
            if (effect.index < attrData.Length)
                attrData[effect.index] = unchecked(attrData[effect.index] + b * effect.value);
        }
    }
}

public sealed class AttrEffect : IAttrPart
{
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

/// <summary>One moment's runs of attribute groups.</summary>
public sealed class AttrEvent(object? data) : IAttrPart
{
    public readonly AttrAdditionList list = new(data);

    public object?[] ToObject() => [list.ToObject()];

    public override string ToString() => $"AttrEvent: list->{list}";
}

/// <summary>One run of an attribute group with the parameters that it gets.</summary>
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

    public object?[] ToObject() => [groupIndex];

    public override string ToString() => $"AttrAddition: groupIndex->{groupIndex}";
}

namespace Core.Defines;

using Hexmarch;

/// <summary>A list column of a row. Nil reads as an empty list.</summary>
public abstract class AttrList<T>(object? data, Converter<object?, T> read)
    : List<T>(TableValue.List(data, read)),
        IAttrPart
    where T : IAttrPart
{
    public object?[] ToObject() => [.. this.Select(part => part.ToObject())];

    public override string ToString() =>
        $"{GetType().Name}: {string.Concat(this.Select((part, i) => $" index->{i} value->{part}"))}";
}

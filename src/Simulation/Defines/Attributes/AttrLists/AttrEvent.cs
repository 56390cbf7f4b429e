namespace Core.Defines;

/// <summary>The attribute groups that run on one event.</summary>
public sealed class AttrEvent(object? data) : IAttrPart
{
    public readonly AttrAdditionList list = new(data);

    public object?[] ToObject() => [list.ToObject()];

    public override string ToString() => $"AttrEvent: list->{list}";
}

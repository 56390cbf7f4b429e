namespace Core.Defines;

/// <summary>The events of a skill or buff, indexed by event code.</summary>
public sealed class AttrEventList(object? data) : AttrList<AttrEvent>(data, row => new(row))
{
    /// <summary>Null if the index is out of range.</summary>
    public AttrEvent? Get(int index) => index >= 0 && index < Count ? this[index] : null;
}

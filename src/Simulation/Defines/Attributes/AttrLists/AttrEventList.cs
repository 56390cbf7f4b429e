namespace Core.Defines;

using Hexmarch;

/// <summary>The events of a skill or buff, one for each moment at which it acts.</summary>
public sealed class AttrEventList(object? data) : AttrList<AttrEvent>(data, row => new(row))
{
    /// <summary>None outside the list.</summary>
    public AttrEvent? Get(int index) => index >= 0 && index < Count ? this[index] : null;
}

namespace Core.Defines;

using Hexmarch;

/// <summary>Something inside a row that can be looked at as plain values.</summary>
public interface IAttrPart
{
    /// <summary>For inspection: shorter than the form in the table.</summary>
    object?[] ToObject();
}

namespace Core.Defines;

/// <summary>A nested record of a row that can be dumped as plain values.</summary>
public interface IAttrPart
{
    /// <summary>For inspection: shorter than the form in the table.</summary>
    object?[] ToObject();
}

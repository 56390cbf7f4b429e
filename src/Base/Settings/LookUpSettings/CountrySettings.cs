namespace Kiv;

using System.Numerics;
using Hexmarch;

public sealed class CountrySettings
{
    /// <summary>Names with commas between them.</summary>
    public string countrys = "";
}

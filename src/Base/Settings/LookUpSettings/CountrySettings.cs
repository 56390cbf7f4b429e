/*
 * Holds the string that CountryTools splits into names, keeping any spaces.
 */
namespace Kiv;

public sealed class CountrySettings
{
    /// <summary>Comma-separated names.</summary>
    public string countrys = "";
}

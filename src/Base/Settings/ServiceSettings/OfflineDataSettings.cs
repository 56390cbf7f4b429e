namespace Kiv;

using Hexmarch;

/// <summary>Where the encrypted lists of servers lie.</summary>
public sealed class OfflineDataSettings
{
    public string Key = "";
    public string Url = "";
    public string InternalUrl = "";
    public string Service = "";
    public string Env = "";
}

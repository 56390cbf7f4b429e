namespace Kiv;

/// <summary>The location and key of the encrypted server lists.</summary>
public sealed class OfflineDataSettings
{
    public string Key = "";
    public string Url = "";
    public string InternalUrl = "";
    public string Service = "";
    public string Env = "";
}

namespace Kiv;

using Hexmarch;

/// <summary>The account backend. The values are set at build time; key and secret are never logged.</summary>
public sealed class AshwyrmSettings
{
    public string AppKey = "";
    public string AppSecret = "";
    public string Api = "";
    public string Path = "";

    public string GetApi() => Api;

    public string GetApiUrl() => Api + GameEnvironment.Fill(Path);

    /// <summary>Always false: the configured address is always used.</summary>
    public bool IsLocal() => false;
}

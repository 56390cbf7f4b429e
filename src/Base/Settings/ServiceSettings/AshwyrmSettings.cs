namespace Kiv;

using Hexmarch;

// Addresses and keys of the services around the game. Their values are chosen when the game is built; keys, secrets and
// tokens stand in no log.

/// <summary>The account backend.</summary>
public sealed class AshwyrmSettings
{
    public string AppKey = "";
    public string AppSecret = "";
    public string Api = "";
    public string Path = "";

    public string GetApi() => Api;

    public string GetApiUrl() => Api + GameEnvironment.Fill(Path);

    /// <summary>The configured address counts, always.</summary>
    public bool IsLocal() => false;
}

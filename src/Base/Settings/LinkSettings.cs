namespace Kiv;

/// <summary>Web pages that the game links to. A button whose address is empty is not shown.</summary>
public sealed class LinkSettings
{
    public string termsUrl = "";
    public string privacyUrl = "";

    /// <summary>The web site of the yearly summary, without a trailing slash.</summary>
    public string siteUrl = "";

    /// <summary>The invitation to the players' chat group; <see cref="ManagerSettings.qqGroupKey"/> is appended.</summary>
    public string chatGroupPrefix = "";
}

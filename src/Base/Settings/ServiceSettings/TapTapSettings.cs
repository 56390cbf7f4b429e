namespace Kiv;

public sealed class TapTapSettings
{
    public string ClientId = "";
    public string ClientToken = "";
    public string ApiDomain = "";
    public string WebUrl = "";
    public string ClientPublicKey = "";
    public string AppId = "";
    public string IoClientId = "";
    public string IoClientToken = "";
    public string IoApiDomain = "";
    public string IoAppId = "";

    /// <summary>The hosts in links to the store app. Without them <see cref="WebUrl"/> is opened.</summary>
    public string StoreHost = "";
    public string IoStoreHost = "";
}

namespace Kiv.TapTap;

using Hexmarch.Engine;

/// <summary>Sends a player who needs a newer version to the game's page in the TapTap store.</summary>
public static class Update
{
    /// <summary>The page has been opened.</summary>
    public static bool Success { get; internal set; }

    /// <summary>Opens the store app where there is one, else the web page.</summary>
    public static void NeedUpdate()
    {
        var link = StoreAppLink() ?? TapTap.settings.WebUrl;
        if (link == "")
            LogTools.Warn("[TapTap.Update] 缺 ClientId/WebUrl 配置,无法跳转");
        else if (Plugins.Host is null ? App.OpenLink(link) : Plugins.Try(host => host.OpenLink(link)))
            Success = true;
    }

    private static string? StoreAppLink()
    {
        var settings = TapTap.settings;
        var (scheme, store, appId) = TapTap.isChina
            ? ("taptap", settings.StoreHost, settings.AppId)
            : ("tap-tapio", settings.IoStoreHost, settings.IoAppId);
        if (Plugins.Host is not { } host || store == "")
            return null;
        if (appId != "")
            return $"{scheme}://{store}/app?app_id={appId}";
        return host.PackageName == "" ? null : $"{scheme}://{store}/app?identifier={host.PackageName}";
    }
}

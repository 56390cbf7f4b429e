namespace Kiv;

using Hexmarch;

// Addresses and keys of the services around the game. Their values are chosen when the game is built; keys, secrets and
// tokens stand in no log.

/// <summary>The account backend.</summary>
public sealed class AshwyrmSettings
{
    public string AppKey = "",
        AppSecret = "",
        Api = "",
        Path = "";

    public string GetApi() => Api;

    public string GetApiUrl() => Api + GameEnvironment.Fill(Path);

    /// <summary>The configured address counts, always.</summary>
    public bool IsLocal() => false;
}

/// <summary>Where the encrypted lists of servers lie.</summary>
public sealed class OfflineDataSettings
{
    public string Key = "",
        Url = "",
        InternalUrl = "",
        Service = "",
        Env = "";
}

/// <summary>Object storage of maps, thumbnails and records.</summary>
public sealed class AliyunSettings
{
    public string AccessKeyId = "",
        AccessKeySecret = "",
        Region = "",
        OSSHost = "";
    public string TokenDir = "",
        RecordDir = "",
        MapDir = "",
        MapThumbDir = "",
        VersionDir = "";
}

public sealed class AnalyticsSettings
{
    public bool engine = true,
        tapDB = true,
        ashWyrm = true;
}

public sealed class SocialSettings
{
    public string WechatAppKey = "",
        WechatLink = "",
        QQAppKey = "",
        QQDisplayName = "",
        FacebookAppKey = "",
        FacebookDisplayName = "";
    public bool GameCenter,
        TapTap;
    public string GoogleAppId = "",
        MiAppId = "";
}

public sealed class TapTapSettings
{
    public string ClientId = "",
        ClientToken = "",
        ApiDomain = "",
        WebUrl = "",
        ClientPublicKey = "",
        AppId = "";
    public string IoClientId = "",
        IoClientToken = "",
        IoApiDomain = "",
        IoAppId = "";
}

public sealed class SteamSettings
{
    public uint AppId;
}

public sealed class LeanCloudSettings
{
    public string AppId = "",
        AppKey = "",
        ApiDomain = "";

    /// <summary>The applications of earlier seasons.</summary>
    public List<LeanCloudApp> Apps = [];

    public sealed class LeanCloudApp
    {
        public string Version = "",
            AppId = "",
            AppKey = "",
            ApiDomain = "";
    }
}

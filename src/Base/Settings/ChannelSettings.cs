namespace Kiv;

// The distribution channels of the game, and what may be used there. The platform adapters read these records.

public enum SocialPlatform
{
    Token,
    GameCenter,
    Wechat,
    Facebook,
    GooglePlay,
    Mi,
    Huawei,
    Uc,
    TapCn,
    TapIo,
    Steam,
}

public enum AnalyticsProvider
{
    Engine,
    TapDB,
    Ashwyrm,
}

public enum PayChannel
{
    None,
    SteamPc,
    GoogleGamePlay,
    AppleIap,
}

public enum AdPlatform
{
    GoogleMobile,
    Iron,
    YomobGoogle,
    YomobChina,
    Mi,
    Huawei,
    Uc,
    TapADN,
}

public enum AdType
{
    Banner,
    Interstitial,
    Reward,
}

public sealed class ChannelSettings
{
    public List<ChannelInfo> channels = [];
    public string privacy = "";
    public ChannelIdentity Default;
}

public record struct ChannelIdentity
{
    public string channel;
    public string id;
}

/// <summary>One distribution channel. It is a struct, so callers get a copy.</summary>
public record struct ChannelInfo
{
    public string channel;
    public string id;

    // Only the packager reads these. The signing key's password is passed to the packager and is not stored here.
    public string suffix;
    public string prefix;
    public string keyAlias;
    public string appName;
    public bool needReal;
    public bool isChina;
    public bool single;
    public bool debug;
    public bool test;
    public bool needPrivacy;
    public bool needPrivacyDialog;
    public List<SocialPlatform>? social;
    public List<AdPlatform>? ad;
    public List<AnalyticsProvider>? analytics;
    public PayChannel payChannel;
}

public sealed class AdSettings
{
    public string engineIosGameId = "";
    public string engineAndroidGameId = "";
    public string ironIosAppKey = "";
    public string ironAndroidAppKey = "";
    public string yomobIosGameId = "";
    public string yomobAndroidGameId = "";
    public string miAndroidGameId = "";
    public List<AdPlatformInfo> platforms = [];
    public List<AdUnit> units = [];
}

public record struct AdPlatformInfo
{
    public AdPlatform platform;
    public bool isTest;
}

/// <summary>An ad placement with its ids on one ad network.</summary>
public record struct AdUnit
{
    public string key;
    public AdType type;
    public AdPlatform platform;
    public string ios;
    public string android;
    public bool isPre;
}

namespace Kiv;

using Reply = Dictionary<string, string>;

/// <summary>
/// The social platforms that a player may log in with. A desktop has none of their apps, so every request is answered as
/// for a platform that is not installed. Only the typed token needs no app.
/// </summary>
public static class SocialManager
{
    public const int SUCCESS = 200;

    private const string NotInstalled = "no install";

    private static readonly (SocialPlatform Platform, AuthType Type, string Channel, string Name)[] Platforms =
    [
        (SocialPlatform.Token, AuthType._, "token", "token"),
        (SocialPlatform.GameCenter, AuthType.AppOfflineOauth, "apple_game_center", "apple_game_center"),
        (SocialPlatform.Wechat, AuthType.Oauth, "wechat_app", "wechat"),
        (SocialPlatform.Facebook, AuthType.AppOfflineOauth, "facebook_app", "facebook"),
        (SocialPlatform.GooglePlay, AuthType.AppOfflineOauth, "google_game_play", "google_game_play"),
        (SocialPlatform.Mi, AuthType.Oauth, "mi_game", "mi"),
        (SocialPlatform.Huawei, AuthType.AppOfflineOauth, "huawei_app", "huawei"),
        (SocialPlatform.Uc, AuthType.AppOfflineOauth, "uc_game", "uc"),
        (SocialPlatform.TapCn, AuthType.AppOfflineOauth, "tapcn_app", "tapcn"),
        (SocialPlatform.TapIo, AuthType.AppOfflineOauth, "tapio_app", "tapio"),
        (SocialPlatform.Steam, AuthType.Oauth, "steam_pc", "steam"),
    ];

    public static readonly Dictionary<SocialPlatform, AuthType> AuthTypePlatform = Platforms
        .Where(row => row.Type != AuthType._)
        .ToDictionary(row => row.Platform, row => row.Type);

    /// <summary>The login channel that the servers know a platform by.</summary>
    public static readonly Dictionary<SocialPlatform, string> ChannelPlatform = Platforms.ToDictionary(
        row => row.Platform,
        row => row.Channel
    );

    /// <summary>What player records call a platform.</summary>
    public static readonly Dictionary<SocialPlatform, string> DefinePlatform = Platforms.ToDictionary(
        row => row.Platform,
        row => row.Name
    );

    /// <summary>Platforms by name, in the order in which a silent login tries them.</summary>
    public static readonly OrderedDictionary<string, SocialPlatform> LocalPlatform = new()
    {
        ["apple_game_center"] = SocialPlatform.GameCenter,
        ["google_game_play"] = SocialPlatform.GooglePlay,
        ["steam"] = SocialPlatform.Steam,
        ["mi_game"] = SocialPlatform.Mi,
        ["huawei"] = SocialPlatform.Huawei,
        ["uc_game"] = SocialPlatform.Uc,
        ["tapcn"] = SocialPlatform.TapCn,
        ["tapio"] = SocialPlatform.TapIo,
        ["token"] = SocialPlatform.Token,
    };

    /// <summary>The last login to a platform, with the user data that it returned.</summary>
    public sealed record Player(SocialPlatform Platform, Reply message);

    /// <summary>The platforms that the channel allows; null allows all.</summary>
    public static List<SocialPlatform>? allow { get; set; }
    public static Player? localPlayer { get; set; }

    public static void Init(Action callback, bool force) => callback();

    /// <summary>Asks to hear of logouts on a platform's side. Without an app there are none.</summary>
    public static void Bind(Action<SocialPlatform> logoutDelegate) { }

    public static bool IsInstall(SocialPlatform platform) =>
        platform == SocialPlatform.Token && allow?.Contains(platform) != false;

    public static bool CanAuth(SocialPlatform platform) =>
        IsInstall(platform) && AuthTypePlatform.ContainsKey(platform);

    public static bool IsReal(SocialPlatform platform) => false;

    public static void SaveLocal(SocialPlatform platform, Reply message) => localPlayer = new(platform, message);

    public static void Authorize(SocialPlatform platform, Action<SocialPlatform, int, Reply> callback) =>
        callback(platform, 0, []);

    public static void SilenceLogin(SocialPlatform platform, Action<Reply>? success, Action? fail) => fail?.Invoke();

    /// <summary>A platform without real-name verification does not call back.</summary>
    public static void Real(SocialPlatform platform, Action<SocialPlatform, int, string> callback) { }

    public static void Logout(SocialPlatform platform, Action<SocialPlatform>? callback) => callback?.Invoke(platform);

    public static void SubmitLeaderboard(
        string key,
        int value,
        SocialPlatform platform,
        Action<SocialPlatform, int, string> callback
    ) => callback(platform, 0, NotInstalled);

    public static void AddAchievement(
        string key,
        int value,
        SocialPlatform platform,
        Action<SocialPlatform, int, string> callback
    ) => callback(platform, 0, NotInstalled);

    public static void DirectShare(
        SocialPlatform platform,
        string title,
        string imagePath,
        string description,
        string targetUrl,
        string videoUrl,
        Action<SocialPlatform, int, string> callback
    ) => callback(platform, 0, NotInstalled);
}

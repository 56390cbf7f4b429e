namespace Kiv;

// What the servers and the player records call each platform.
public static partial class SocialManager
{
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
}

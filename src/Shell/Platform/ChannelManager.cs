namespace Kiv;

using Hexmarch;

/// <summary>
/// The distribution channel of this build and its record from <c>ChannelSettings</c>. A desktop has no store plug-in to
/// ask, so the channel is the settings' default.
/// </summary>
public static class ChannelManager
{
    // Channel ids of builds that never use an Android store.
    public const string IOS = "Ios";
    public const string Mac = "Mac";
    public const string Win = "Win";

    public static readonly IReadOnlyDictionary<PayChannel, string> DefinePayChannel = new Dictionary<PayChannel, string>
    {
        [PayChannel.None] = "",
        [PayChannel.SteamPc] = "steam_pc",
        [PayChannel.GoogleGamePlay] = "google_game_play",
        [PayChannel.AppleIap] = "apple_iap",
    };

    private static ChannelInfo info = new() { social = [] };

    public static bool Inited { get; private set; }

    public static void Init() => Init(SettingsAsset.Load<ChannelSettings>(LogTools.Log));

    /// <summary>Of two records with the default's id the later one counts. Without any, nothing is allowed.</summary>
    public static void Init(ChannelSettings settings)
    {
        var identity = settings.Default;
        LogTools.Process($"channel init:{identity.channel}:{identity.id}");
        var index = settings.channels.FindLastIndex(record => record.id == identity.id);
        info =
            index < 0
                ? new()
                {
                    social = [],
                    ad = [],
                    analytics = [],
                }
                : settings.channels[index] with
                {
                    channel = identity.channel,
                };
        Inited = true;
        LogTools.Process($"channel inited:{info.channel}:{info.id}");
        LogTools.Process("channel info:" + string.Join(',', info.social ?? []));
    }

    public static string Channel() => info.channel ?? "";

    public static string ChannelId() => info.id ?? "";

    /// <summary>A copy, lists included.</summary>
    public static ChannelInfo Info() =>
        info with
        {
            social = info.social?.ToList(),
            ad = info.ad?.ToList(),
            analytics = info.analytics?.ToList(),
        };

    /// <summary>On these channels a new version comes through the TapTap store.</summary>
    public static bool IsTapTap(string? channel) =>
        channel?.StartsWith("taptap", StringComparison.OrdinalIgnoreCase) == true;
}

namespace Kiv;

using Hexmarch;

/// <summary>
/// The distribution channel of this build and its record from <c>ChannelSettings</c>. A phone's plug-in names the
/// channel; on a desktop it is the settings' default.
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

    /// <summary>Asks for the channel. A plug-in answers in a later frame, if at all: wait for <see cref="Inited"/>.</summary>
    public static void Init() => Init(SettingsAsset.Load<ChannelSettings>(LogTools.Log));

    public static void Init(ChannelSettings settings)
    {
        if (Plugins.Host is null)
        {
            Adopt(settings, settings.Default);
            return;
        }
        var listener = new PluginListener("com.morvane.channel.ChannelListener").On(
            "onResult",
            (string channel, string id) => Adopt(settings, new() { channel = channel, id = id })
        );
        Plugins.Post(host => host.Call("com.morvane.channel.ChannelSDK", "GetChannel", listener));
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

    internal static void Reset()
    {
        Inited = false;
        info = new() { social = [] };
    }

    /// <summary>Of two records with the id the later one counts. Without any, nothing is allowed.</summary>
    private static void Adopt(ChannelSettings settings, ChannelIdentity identity)
    {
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
}

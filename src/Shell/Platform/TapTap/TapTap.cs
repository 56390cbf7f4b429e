namespace Kiv.TapTap;

using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Hexmarch;

/// <summary>Starts the TapTap store kit, and passes analytics events and community scenes on to it. Main thread only.</summary>
public static class TapTap
{
    [AllowNull]
    public static TapTapSettings settings
    {
        get => field ??= SettingsAsset.Load<TapTapSettings>(LogTools.Error);
        set;
    }

    /// <summary>The store's chat is up: every new page is told to connect to it.</summary>
    public static bool ImSuccess { get; set; }

    /// <summary>The channel wants the TapTap login. Without it <see cref="Init"/> does nothing.</summary>
    public static bool NeedInit { get; set; }
    public static bool FinishInit { get; private set; }
    public static bool isChina { get; private set; }

    internal static ITapTapSdk? Sdk => Plugins.Host?.TapTap;
    internal static bool IsAvailable => Sdk is not null && settings.ClientId != "";

    /// <summary>Starts the kit once. A failure is logged, and the game goes on without it.</summary>
    public static void Init(ChannelInfo channelInfo)
    {
        if (!NeedInit || FinishInit || Sdk is not { } sdk)
            return;
        FinishInit = true;
        isChina = channelInfo.isChina;
        LogTools.Process("taptap channel:" + isChina);
        TapTapOptions options = isChina
            ? new(settings.ClientId, settings.ClientToken, settings.ClientPublicKey, IsChina: true)
            : new(settings.IoClientId, settings.IoClientToken, "", IsChina: false);
        Plugins.Try(_ => sdk.Start(options));
        if (isChina)
            Plugins.Try(_ => Antiaddiction.Init());
    }

    public static void Scene(string sceneId) => Sdk?.OpenCommunityScene(sceneId);

    /// <summary>Dropped before the kit has started. Every value is sent as text.</summary>
    public static void Event(string name, IReadOnlyDictionary<string, object?> parameters)
    {
        if (!FinishInit)
            return;
        var record = Json.Object();
        foreach (var (key, value) in parameters)
            record[key] = Convert.ToString(value, CultureInfo.InvariantCulture);
        Sdk?.LogEvent(name, record.ToString());
    }

    internal static void Reset()
    {
        settings = null;
        ImSuccess = false;
        NeedInit = false;
        FinishInit = false;
        isChina = false;
        Antiaddiction.Callback = null;
        Update.Success = false;
    }
}

/*
 * Waits frame by frame for the channel record, then passes its lists and flags to the social, ad
 * and analytics managers and settles Debug and Single. Init starts this outside server mode and
 * returns the task to its callers. Shutdown calls ResetPlatform, so that Init can run again.
 */
namespace Kiv;

using Kiv.Ashwyrm;
using Kiv.Pay;

// The distribution channel, and the platform adapters that its record allows.
public static partial class Project
{
    /// <summary>A phone's plug-in names the channel in a later frame. Nothing can start without it, so there is no time-out.</summary>
    private static async Task StartChannel()
    {
        ChannelManager.Init();
        while (!ChannelManager.Inited)
            await Task.Yield();
        OnChannelReady(ChannelManager.Info());
        GameCenter.single.ApplyFirstStartSettings();
    }

    private static void OnChannelReady(ChannelInfo info)
    {
        // A null list counts as empty in these checks, but SocialManager.allow still receives the
        // null.
        var social = info.social ?? [];
        if (social.Contains(SocialPlatform.TapCn) || social.Contains(SocialPlatform.TapIo))
        {
            TapTap.TapTap.NeedInit = true;
            TapTap.TapTap.Init(info);
        }
        if (social.Contains(SocialPlatform.Steam))
            Steam.Steam.Init(info);
        SocialManager.allow = info.social;

        AdManager.IsChina = info.isChina;
        AdManager.allow = info.ad;
        AdManager.Init();

        AnalyticsManager.allow = info.analytics;
        AnalyticsManager.Init();
        AnalyticsManager.RegisterDefault("Channel", info.channel);
        Analytics.SetChannel(info.channel);

        // Without a channel name, the record's two flags are ignored in favour of
        // Resource.Settings.
        var hasRecord = !string.IsNullOrEmpty(info.channel);
        Debug = hasRecord ? info.debug : Resource.Settings.Debug;
        // Init has already run ApplyServerAddress, so a non-empty Server gives false here even
        // when info.single is true.
        Single = Server == "" && (hasRecord ? info.single : Resource.Settings.Single);
        LogTools.Log($"Single:{Resource.Settings.Single} - {info.single} - {Single}");
    }

    private static void ResetPlatform()
    {
        ChannelManager.Reset();
        SocialManager.Reset();
        AdManager.Reset();
        AnalyticsManager.Reset();
        TapTap.TapTap.Reset();
        AndroidPermission.Reset();
        AndroidDownload.Reset();
        PayGoogleBridge.Reset();
    }
}

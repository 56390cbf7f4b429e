/*
 * Finds the advert unit for a page's key, has its network's adapter load and show it, and tells
 * the caller whether a reward was earned. Init must fill map first; without an adapter there, Play
 * answers false. Play makes the show current, polls the adapter each frame and shows the advert
 * once it is loaded. The adapter's handlers work on current: OnReward marks the show, and OnClose
 * or OnFail finishes it through End, which gives the answer.
 */
namespace Kiv;

using System.Collections;
using System.Diagnostics.CodeAnalysis;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Loads and shows adverts, one at a time. Every show is answered once: true when a rewarded advert was watched to its
/// end. A desktop has no advert network, so there the answer is false at once. For the main thread.
/// </summary>
public static class AdManager
{
    public const float LoadTimeoutSeconds = 30;

    public static readonly Dictionary<AdPlatform, string> DefinePlatform = new()
    {
        [AdPlatform.GoogleMobile] = "google_mobile",
        [AdPlatform.Iron] = "iron",
        [AdPlatform.YomobGoogle] = "yomob_google",
        [AdPlatform.YomobChina] = "yomob_china",
        [AdPlatform.Mi] = "mi",
        [AdPlatform.Huawei] = "huawei",
        [AdPlatform.Uc] = "uc",
        [AdPlatform.TapADN] = "tap",
    };

    private static readonly Dictionary<AdPlatform, PlatformAdapt> map = [];
    /// <summary>
    /// The show still waiting for its answer, or null. Play compares it with its own show to learn
    /// that this one has failed, ended or been replaced.
    /// </summary>
    private static Show? current;

    private sealed class Show(AdUnit unit, Action<bool> callback)
    {
        public AdUnit Unit => unit;
        public Action<bool> Callback => callback;
        public bool IsReward { get; set; }
    }

    /// <summary>
    /// Loaded on first read; assigning null, as Reset does, makes the next read load again.
    /// </summary>
    [AllowNull]
    public static AdSettings settings
    {
        get => field ??= SettingsAsset.Load<AdSettings>(PlatformLog.Info);
        set;
    }

    public static bool IsChina { get; set; }

    /// <summary>The networks that the channel allows; null or empty allows all.</summary>
    public static List<AdPlatform>? allow { get; set; }

    /// <summary>Starts the networks of the settings that have an adapter.</summary>
    public static void Init()
    {
        if (Plugins.Host is null)
            return;
        foreach (var network in settings.platforms)
        {
            // Other networks get no adapter, so their units can be found but Play answers false
            // for them.
            PlatformAdapt? adapter = network.platform switch
            {
                AdPlatform.Mi => new CommonAd(network.platform, settings.miAndroidGameId, network.isTest),
                AdPlatform.YomobGoogle or AdPlatform.YomobChina => new YomobAd(),
                _ => null,
            };
            if (adapter is null)
                continue;
            PlatformLog.Info($"ad => {(adapter is YomobAd ? "yomob" : "mi")},{network.isTest}");
            adapter.Bind(OnClose, OnFail, OnReward);
            map[network.platform] = adapter;
        }
    }

    /// <summary>The network that a page's key names; the channel's first one when that is not allowed.</summary>
    public static AdPlatform GetPlatform(string key)
    {
        var named = key switch
        {
            "google" => AdPlatform.GoogleMobile,
            "yomob" => IsChina ? AdPlatform.YomobChina : AdPlatform.YomobGoogle,
            "mi" => AdPlatform.Mi,
            "huawei" => AdPlatform.Huawei,
            "uc" => AdPlatform.Uc,
            _ => AdPlatform.Iron,
        };
        // With allow holding Mi and Uc, "google" names GoogleMobile, which is missing, so Mi comes
        // back, while "uc" stays Uc. A null or empty list fails the pattern and leaves the named
        // network.
        return allow is [var first, ..] && !allow.Contains(named) ? first : named;
    }

    public static IEnumerator PreLoad(string key, AdPlatform platform, AdType adType)
    {
        if (FindUnit(key, platform, adType) is not { } unit || !map.TryGetValue(platform, out var adapter))
            yield break;
        Report("adPreLoad", unit);
        adapter.Load(unit.type, unit.android);
        yield return null;
    }

    /// <summary>Shows the unit of any network.</summary>
    public static IEnumerator ShowAd(string key, AdType adType, Action<bool> callback)
    {
        yield return Play(FindUnit(key, null, adType), callback);
    }

    public static IEnumerator ShowAd(string key, AdPlatform platform, AdType adType, Action<bool> callback)
    {
        var unit = FindUnit(key, platform, adType);
        if (unit is not null)
        {
            PlatformLog.Info($"Unit {key} find adapt");
            Report("adShow", unit.Value);
        }
        yield return Play(unit, callback);
    }

    internal static void Reset()
    {
        map.Clear();
        current = null;
        settings = null;
        IsChina = false;
        allow = null;
    }

    /// <summary>Of several units that fit, the last one counts.</summary>
    private static AdUnit? FindUnit(string key, AdPlatform? platform, AdType type)
    {
        var index = settings.units.FindLastIndex(unit =>
            unit.key == key && unit.type == type && (platform is null || unit.platform == platform)
        );
        if (index >= 0)
            return settings.units[index];
        // Only for the log: tells a key that has no unit of this type and network from a key that
        // the settings lack.
        var isKnown = settings.units.Exists(unit => unit.key == key);
        PlatformLog.Info($"Unit {key} {(isKnown ? "not find adapt" : "is not exist settings")}");
        return null;
    }

    private static IEnumerator Play(AdUnit? found, Action<bool> callback)
    {
        if (found is not { } unit || !map.TryGetValue(unit.platform, out var adapter))
        {
            callback(false);
            yield break;
        }
        var show = new Show(unit, callback);
        var superseded = current;
        // Set before the old callback runs, so that code called there already finds the new show
        // in place.
        current = show;
        superseded?.Callback(false);

        adapter.Load(unit.type, unit.android);
        // A load begun at 100 seconds fails at the first check from 130 on.
        var deadline = Stage.Clock.RealTime + LoadTimeoutSeconds;
        yield return null;
        // IsLoaded may itself report a failure, which clears current; the loop then ends after one
        // more frame.
        while (current == show && !adapter.IsLoaded())
        {
            if (Stage.Clock.RealTime >= deadline)
                OnFail();
            yield return null;
        }
        // After a failure, a timeout or a newer show, this show is no longer current and its
        // advert must not appear.
        if (current == show)
            adapter.Show();
    }

    private static void OnReward()
    {
        // Leaves when no show runs or its reward is already noted, so adReward is reported once
        // for a show. The answer waits for OnClose.
        if (current is not { IsReward: false } show)
            return;
        show.IsReward = true;
        Report("adReward", show.Unit);
    }

    private static void OnClose()
    {
        if (current is not { } show)
            return;
        Report(show.IsReward ? "adComplete" : "adSkip", show.Unit);
        End(show.IsReward);
    }

    private static void OnFail() => End(watched: false);

    private static void End(bool watched)
    {
        var show = current;
        // Cleared before the callback, so that a second close or failure finds no show and cannot
        // answer again, and so that the callback may start a new one.
        current = null;
        show?.Callback(watched);
    }

    private static void Report(string name, AdUnit unit) =>
        AnalyticsManager.Event(
            name,
            new()
            {
                ["plane"] = unit.key,
                ["platform"] = unit.platform,
                ["type"] = unit.type,
            }
        );
}

/*
 * Answers the game's advert calls where no advert can play, with coroutines that finish in their
 * first step without waiting a frame.
 */
namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>Adverts. A desktop has no advert network: nothing loads, and every show fails.</summary>
public static class AdManager
{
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

    public static AdSettings settings => field ??= SettingsAsset.Load<AdSettings>();

    /// <summary>
    /// Searches the table by its text; a key that is not in it yields the default pair, so the
    /// enum's zero value comes back rather than an error.
    /// </summary>
    public static AdPlatform GetPlatform(string key) => DefinePlatform.FirstOrDefault(entry => entry.Value == key).Key;

    public static IEnumerator PreLoad(string key, AdPlatform platform, AdType adType)
    {
        yield break;
    }

    public static IEnumerator ShowAd(string key, AdPlatform platform, AdType adType, Action<bool> callback)
    {
        // Runs when the coroutine is first advanced, not when ShowAd is called.
        callback(false);
        yield break;
    }
}

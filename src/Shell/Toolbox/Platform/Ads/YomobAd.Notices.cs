namespace Kiv;

using Hexmarch;

// What a library of that network would report.
public partial class YomobAd
{
    public void OnPreloadAdSuccess(string ret) => Log(nameof(OnPreloadAdSuccess), ret);

    public void OnPreloadAdFailed(string error) => Log(nameof(OnPreloadAdFailed), error);

    public void OnAwardVideoLoadedCallback(string ret) => Log(nameof(OnAwardVideoLoadedCallback), ret);

    public void OnInterstitialVideoLoadedCallback(string ret) => Log(nameof(OnInterstitialVideoLoadedCallback), ret);

    public void OnInterstitialLoadedCallback(string ret) => Log(nameof(OnInterstitialLoadedCallback), ret);

    public void OnAdShowSuccess(string scene, string name) => Log(nameof(OnAdShowSuccess), $"{scene}:{name}");

    public void OnAdClick(string scene, string name) => Log(nameof(OnAdClick), $"{scene}:{name}");

    public void OnAdShowFailed(string scene, string name, string error) => _fail?.Invoke();

    public void OnAdClose(string scene, string name, bool award)
    {
        if (award)
            _reward?.Invoke();
        _close?.Invoke();
    }

    private static void Log(string notice, string text) => PlatformLog.Info($"{notice} .{text}");
}

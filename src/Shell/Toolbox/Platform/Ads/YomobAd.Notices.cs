namespace Kiv;

using System.Runtime.CompilerServices;
using Hexmarch;

// What a library of that network would report.
public partial class YomobAd
{
    public void OnPreloadAdSuccess(string ret) => Log(ret);

    public void OnPreloadAdFailed(string error) => Log(error);

    public void OnAwardVideoLoadedCallback(string ret) => Log(ret);

    public void OnInterstitialVideoLoadedCallback(string ret) => Log(ret);

    public void OnInterstitialLoadedCallback(string ret) => Log(ret);

    public void OnAdShowSuccess(string scene, string name) => Log($"{scene}:{name}");

    public void OnAdClick(string scene, string name) => Log($"{scene}:{name}");

    public void OnAdShowFailed(string scene, string name, string error) => _fail?.Invoke();

    public void OnAdClose(string scene, string name, bool award)
    {
        if (award)
            _reward?.Invoke();
        _close?.Invoke();
    }

    private static void Log(string text, [CallerMemberName] string notice = "") =>
        PlatformLog.Info($"{notice} .{text}");
}

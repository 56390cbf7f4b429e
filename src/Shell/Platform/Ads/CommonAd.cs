/*
 * Turns AdManager's calls into calls on the plug-in's SDK class, and the plug-in's notices back
 * into the three handlers given to Bind. The constructor registers the app; Bind must come before
 * the first Load, since it stores the handler that failed calls report to. Load keeps the advert's
 * arguments, which IsLoaded and Show send again.
 */
namespace Kiv;

using Hexmarch;

/// <summary>An advert network behind the phone's advert plug-in. A call that the plug-in throws at fails the show.</summary>
public sealed class CommonAd : PlatformAdapt
{
    private const string Package = "com.morvane.ad.";
    private const string AdSDK = Package + "AdSDK";

    private readonly AdPlatform _platform;

    /// <summary>Network, type and unit id of the advert that was loaded last.</summary>
    private object?[] _advert = [];
    private Action? _fail;

    public CommonAd(AdPlatform platform, string appId, bool isTest)
    {
        _platform = platform;
        var listener = new PluginListener(Package + "AdRegisterListener").On(
            "onRegister",
            (int network, bool isOk) => PlatformLog.Info($"Ad register:{network},{isOk}")
        );
        Plugins.Post(host =>
        {
            host.Call(AdSDK, "register", (int)platform, appId, listener);
            host.Call(AdSDK, "setDebugMode", isTest);
        });
    }

    public void Bind(Action close, Action fail, Action reward)
    {
        _fail = fail;
        var listener = new PluginListener(Package + "CallbackListener")
            .On("OnAdShowFailed", (string _, string _, string _) => fail())
            .On("OnAdClose", OnAdClose);
        foreach (var notice in new[] { "OnPreloadAdSuccess", "OnPreloadAdFailed", "OnAwardVideoLoadedCallback" })
            listener.On(notice, (string text) => PlatformLog.Info($"{notice} .{text}"));
        foreach (var notice in new[] { "OnAdShowSuccess", "OnAdClick" })
            listener.On(notice, (string scene, string name) => PlatformLog.Info($"{notice} .{scene}:{name}"));
        Plugins.Post(host => host.Call(AdSDK, "bindCallback", listener));

        void OnAdClose(string scene, string name, bool award)
        {
            // The reward goes first because AdManager's close handler ends the show with the
            // reward noted so far; the other way round, a watched advert would count as skipped.
            if (award)
                reward();
            close();
        }
    }

    public void Load(AdType type, string unitId)
    {
        // The posted call holds this array itself, so a later Load that replaces the field does
        // not change what it sends.
        object?[] advert = [(int)_platform, (int)type, unitId];
        _advert = advert;
        Plugins.Post(host => host.Call(AdSDK, "preload", advert), _fail);
    }

    public bool IsLoaded() => Call("isLoaded") is true;

    public void Show() => Call("show");

    private object? Call(string method)
    {
        object? result = null;
        // On failure the handler runs and null is returned, which IsLoaded reads as not loaded.
        if (!Plugins.Try(host => result = host.Call(AdSDK, method, _advert)))
            _fail?.Invoke();
        return result;
    }
}

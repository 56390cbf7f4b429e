namespace Kiv;

using Hexmarch;

/// <summary>
/// The game's content: which version of it is installed, which newer one the server offers, and which packages and
/// bundles are loaded. Long steps are routines: start them on the game centre. Main thread only.
/// </summary>
public static partial class Resource
{
    private static AppMainifestSettings? _settings;
    private static AppInfo _localInfo = new();
    private static bool _isNewInstall;
    private static bool _isLocalInfoLoaded;

    /// <summary>Off when all content is built in: no bundles, no updates.</summary>
    private static bool _inlineStatus = true;

    public static AppMainifestSettings Settings
    {
        get
        {
            _settings ??= SettingsAsset.Load<AppMainifestSettings>(_ =>
                LogTools.Error("ResourceSettings is not exist (Resources)")
            );
            if (_settings.CStatus)
                _inlineStatus = false;
            return _settings;
        }
    }

    public static bool NamespaceStatus => Settings.Namespace && _inlineStatus;
    public static bool AssetBundleStatus => Settings.AssetBundle && _inlineStatus;
    public static bool ScriptVm => !Settings.ScriptVmLocal && _inlineStatus;
    public static bool CanUpdateApp => Settings.AppInfoPath.Length > 0 && Settings.Update && _inlineStatus;
    public static bool CanUpdateNamespace => Settings.Update && _inlineStatus;
    public static string MainNamespace => Settings.ns;

    /// <summary>The server's record of the newest program.</summary>
    public static AppInfo info { get; private set; } = new();

    public static AppInfo GetAppInfo() => info;

    /// <summary>The record that was built into this program.</summary>
    public static AppInfo GetLocalAppInfo() => _localInfo;

    public static bool IsNewInstall() => _isNewInstall;

    /// <summary>Closes all bundles and forgets everything, as if the program had just started.</summary>
    public static void Reset()
    {
        foreach (var bundle in _loadBundleMap.Values)
            bundle.Close();
        _loadBundleMap.Clear();
        EndSceneChange();
        _damagedBundles.Clear();
        _levels.Clear();
        _levels.Add(new());
        _textureMap.Clear();
        _audioClipMap.Clear();
        _namespaceMap.Clear();
        _builtInNamespaces = _namespaceInfoMap = Json.Object();
        _settings = null;
        info = new();
        _localInfo = new();
        _isNewInstall = false;
        _isLocalInfoLoaded = false;
        _inlineStatus = true;
    }
}

/// <summary>A version of the program and where to get it.</summary>
public sealed class AppInfo
{
    public string version = "";
    public string iosUrl = "";
    public string androidUrl = "";
    public string date = "";
    public int androidSize;

    /// <summary>The digest of the package at <see cref="androidUrl"/>. Without it the package is not installed.</summary>
    public string androidSha256 = "";

    internal static AppInfo Read(Json manifest) =>
        new()
        {
            version = manifest["version"].Text,
            date = manifest["date"].Text,
            androidUrl = manifest["android"].Text,
            iosUrl = manifest["ios"].Text,
            androidSize = manifest["androidSize"].Int,
        };
}

namespace Kiv;

using Hexmarch;

/// <summary>
/// The game's content: which version of it is installed, which newer one the server offers, and which packages and
/// bundles are loaded. Long steps are routines; run them on the game centre. For the main thread.
/// </summary>
public static partial class Resource
{
    private static AppMainifestSettings? settings;
    private static AppInfo localInfo = new();
    private static bool isNewInstall;
    private static bool isLocalInfoLoaded;

    /// <summary>Off where everything comes with the program: no bundles, no updates.</summary>
    private static bool inlineStatus = true;

    public static AppMainifestSettings Settings
    {
        get
        {
            settings ??= SettingsAsset.Load<AppMainifestSettings>(_ =>
                LogTools.Error("ResourceSettings is not exist (Resources)")
            );
            if (settings.CStatus)
                inlineStatus = false;
            return settings;
        }
    }

    public static bool NamespaceStatus => Settings.Namespace && inlineStatus;
    public static bool AssetBundleStatus => Settings.AssetBundle && inlineStatus;
    public static bool ScriptVm => !Settings.ScriptVmLocal && inlineStatus;
    public static bool CanUpdateApp => Settings.AppInfoPath.Length > 0 && Settings.Update && inlineStatus;
    public static bool CanUpdateNamespace => Settings.Update && inlineStatus;
    public static string MainNamespace => Settings.ns;

    /// <summary>What the server says about the newest program.</summary>
    public static AppInfo info { get; private set; } = new();

    public static AppInfo GetAppInfo() => info;

    /// <summary>What came with this one.</summary>
    public static AppInfo GetLocalAppInfo() => localInfo;

    public static bool IsNewInstall() => isNewInstall;

    /// <summary>Closes all bundles and forgets everything, as if the program had just started.</summary>
    public static void Reset()
    {
        foreach (var bundle in loadBundleMap.Values)
            bundle.Close();
        loadBundleMap.Clear();
        EndSceneChange();
        damagedBundles.Clear();
        levels.Clear();
        levels.Add(new());
        textureMap.Clear();
        audioClipMap.Clear();
        namespaceMap.Clear();
        builtInNamespaces = namespaceInfoMap = Json.Object();
        settings = null;
        info = new();
        localInfo = new();
        isNewInstall = false;
        isLocalInfoLoaded = false;
        inlineStatus = true;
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

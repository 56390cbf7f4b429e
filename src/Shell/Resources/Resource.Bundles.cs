namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Loaded bundles form a stack: those of the start-up stay for the whole run, those of a scene lie above and are closed
/// with it.
/// </summary>
public static partial class Resource
{
    private const string ResourcePath = "assets/resources/";

    private static readonly Dictionary<string, Bundle> _loadBundleMap = [];
    private static readonly SortedSet<string> _damagedBundles = [];
    private static readonly List<Level> _levels = [new()];

    /// <summary>The present scene's bundles, while the next scene is being opened.</summary>
    private static readonly Dictionary<string, Bundle> _bundlesLeft = [];
    private static Level? _levelLeft;

    private sealed class Level
    {
        /// <summary>The bundles' keys, in the order of loading.</summary>
        public readonly List<string> Bundles = [];
        public readonly Dictionary<string, Bundle> Assets = [];

        /// <summary>From short names to full ones.</summary>
        public readonly Dictionary<string, string> Aliases = [];

        /// <summary>Stand for bundles where the content lies in plain folders.</summary>
        public readonly List<string> Folders = [];

        /// <summary>By full or short name, in lower case.</summary>
        public (Bundle Bundle, string Asset)? Find(string name)
        {
            if (Assets.TryGetValue(name, out var bundle))
                return (bundle, name);
            if (Aliases.TryGetValue(name, out var whole))
                return (Assets[whole], whole);
            return null;
        }
    }

    /// <summary>
    /// Loads a bundle after its dependencies. The callback counts them down and gets 0 with the bundle at the end,
    /// or with null when it fails to load or content lies in plain folders.
    /// </summary>
    public static IEnumerator LoadBundle(string name, string variant, Action<int, Bundle?> callback, string ns = "")
    {
        var key = NamespaceInfo.GetBundleName(name, variant);
        LogTools.Process($"Load Web Bundle:{name}:{key}:{AssetBundleStatus}");
        if (_loadBundleMap.TryGetValue(key, out var loaded))
        {
            LogTools.Process("Hit Bundle:" + key);
            callback(0, loaded);
            yield break;
        }
        if (!AssetBundleStatus)
        {
            var folder = Settings.Namespace ? $"{(ns.Length == 0 ? MainNamespace : ns)}/{key}" : key;
            if (Settings.AssetBundle && !_levels[^1].Folders.Contains(folder))
                _levels[^1].Folders.Add(folder);
            callback(0, null);
            yield break;
        }
        var package = GetNamespace(ns);
        if (!package.loaded)
        {
            yield return OpenPackage(package);
            package = GetNamespace(ns);
        }
        yield return package.LoadBundle(name, variant, callback);
        UpdateNamespaceInfo(package);
    }

    /// <summary>
    /// The bundles of the installed game that cannot be read. What came over the network is fetched again instead.
    /// </summary>
    public static IReadOnlyCollection<string> DamagedBundles => _damagedBundles;

    internal static void ReportDamaged(string bundle, string reason)
    {
        if (_damagedBundles.Add(bundle))
            PlatformLog.Error($"The installed bundle \"{bundle}\" cannot be used: {reason}");
    }

    internal static bool IsLoaded(string key) => _loadBundleMap.ContainsKey(key);

    /// <summary>Adds a bundle's assets to the present level. Of two overlapping loads the first one counts.</summary>
    internal static Bundle LoadAllAssetsName(string key, Bundle bundle, string ns)
    {
        if (_loadBundleMap.TryGetValue(key, out var first))
        {
            bundle.Close();
            return first;
        }
        if (bundle.AssetNames.Count == 0)
            LogTools.Warn(key + " all assets is empty");
        _loadBundleMap[key] = bundle;
        var level = _levels[^1];
        level.Bundles.Add(key);
        var prefix = NamespaceStatus && ns.Length > 0 ? $"bundle/{ns}/{key}/".ToLowerInvariant() : $"bundle/{key}/";
        foreach (var asset in bundle.AssetNames)
        {
            var name = asset.ToLowerInvariant();
            level.Assets[name] = bundle;
            var alias = name.Replace(ResourcePath, "").Replace(prefix, "");
            AddAlias(alias);
            if (Path.GetExtension(alias) is { Length: > 0 } extension)
                AddAlias(alias.Replace(extension, ""));

            void AddAlias(string alias)
            {
                if (!level.Aliases.TryAdd(alias, name))
                    LogTools.Warn("Assets alias has exist: {0}", [alias]);
            }
        }
        return bundle;
    }

    internal static void Forget(string key)
    {
        if (_loadBundleMap.Remove(key, out var bundle))
            bundle.Close();
        foreach (var level in _levels)
            level.Bundles.Remove(key);
    }

    /// <summary>A scene begins: a level for its bundles.</summary>
    public static void PushBundle()
    {
        if (!AssetBundleStatus)
            return;
        _levels.Add(new());
        PlatformLog.Info($"push bundle:{_levels.Count - 1}");
    }

    /// <summary>A scene ends: its bundles are closed, with the textures and sounds cached from them.</summary>
    public static void PopBundle()
    {
        if (_levels.Count == 1)
            return;
        PlatformLog.Info($"pop bundle:{_levels.Count - 1}");
        foreach (var key in _levels[^1].Bundles.ToArray())
        {
            if (_loadBundleMap.TryGetValue(key, out var bundle))
                ForgetAssetsOf(bundle);
            Forget(key);
        }
        _levels.RemoveAt(_levels.Count - 1);
    }

    private static void ForgetAssetsOf(Bundle bundle)
    {
        _textureMap.Drop(bundle);
        _audioClipMap.Drop(bundle);
    }

    /// <summary>
    /// The next scene gets a level of its own. That of the present scene is set aside until the change has worked or
    /// failed; both may have a bundle of the same name open.
    /// </summary>
    internal static void BeginSceneChange()
    {
        EndSceneChange();
        if (_levels.Count > 1)
        {
            _levelLeft = _levels[^1];
            _levels.RemoveAt(_levels.Count - 1);
            foreach (var key in _levelLeft.Bundles)
            {
                if (!_loadBundleMap.Remove(key, out var bundle))
                    continue;
                ForgetAssetsOf(bundle);
                _bundlesLeft[key] = bundle;
            }
        }
        PushBundle();
    }

    /// <summary>The next scene has started, so the bundles of the last one close.</summary>
    internal static void EndSceneChange()
    {
        foreach (var bundle in _bundlesLeft.Values)
            bundle.Close();
        _bundlesLeft.Clear();
        _levelLeft = null;
    }

    /// <summary>The next scene cannot be opened, so the present one keeps its bundles.</summary>
    internal static void UndoSceneChange()
    {
        PopBundle();
        if (_levelLeft is null)
            return;
        _levels.Add(_levelLeft);
        foreach (var (key, bundle) in _bundlesLeft)
            _loadBundleMap[key] = bundle;
        _bundlesLeft.Clear();
        _levelLeft = null;
    }

    /// <summary>Closes the bundles of the present level. Assets that were loaded from them stay valid.</summary>
    public static void UnloadBundle()
    {
        if (AssetBundleStatus)
            PlatformLog.Info($"unload bundle:{_levels.Count - 1}");
        foreach (var key in _levels[^1].Bundles.ToArray())
            Forget(key);
        _levels[^1] = new();
    }
}

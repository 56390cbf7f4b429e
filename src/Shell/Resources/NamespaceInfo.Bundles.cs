namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Loads bundles of the package, each after its dependencies.</summary>
public sealed partial class NamespaceInfo
{
    /// <summary>The bundles that wait for their dependencies. A circular dependency must not load them again.</summary>
    private readonly List<string> _loadingBundles = [];

    public IEnumerator LoadBundle(string name, string variant, Action<int, Bundle?> callback) =>
        LoadBundleInline(GetBundleName(name, variant), callback);

    public IEnumerator LoadBundleInline(string key, Action<int, Bundle?> callback)
    {
        Bundle? bundle = null;
        if (!Resource.IsLoaded(key))
        {
            if (GetBundleInfo(key) is { } entry)
                yield return Fetch(entry, callback, found => bundle = found);
            else
                LogTools.Warn("Miss Bundle:" + key);
        }
        callback(0, bundle);
    }

    /// <summary>A dependency that fails to load is logged and skipped; the bundle itself is still loaded.</summary>
    public IEnumerator LoadBundleDepend(BundleInfo info, Action<int, Bundle?>? callback)
    {
        var needed = _manifest.DependenciesOf(info.fullName);
        LogTools.Info($"Load Bundle Dependencies:{info.name}=>{needed.Count}");
        for (var i = 0; i < needed.Count; i++)
        {
            var key = KeyOf(needed[i]);
            if (_loadingBundles.Contains(key))
            {
                LogTools.Warn("Depend Bundle:" + key);
            }
            else if (Resource.IsLoaded(key))
            {
                LogTools.Warn("Already Bundle:" + key);
            }
            else if (GetBundleInfo(key) is { } entry)
            {
                var rest = needed.Count - i;
                yield return Fetch(entry, null, found => callback?.Invoke(rest, found));
            }
            else
            {
                LogTools.Warn("Miss Bundle:" + key);
            }
        }
    }

    private IEnumerator Fetch(BundleInfo entry, Action<int, Bundle?>? callback, Action<Bundle> done)
    {
        LogTools.Info("Get Bundle:" + entry.name);
        _loadingBundles.Add(entry.name);
        yield return LoadBundleDepend(entry, callback);
        _loadingBundles.Remove(entry.name);

        var request = RequestOf(entry);
        request.Begin(Stage.Clock);
        while (!request.IsOver(Stage.Clock))
        {
            LogTools.Info($"Download Bundle:{entry.name}->{request.Progress:F2}");
            yield return null;
        }
        if (request.Bundle is not { } bundle)
        {
            LogTools.Error($"Error Bundle:{entry.name} {request.Error}");
            if (entry.stream)
                Resource.ReportDamaged(entry.name, request.Error);
            yield break;
        }
        LogTools.Info($"Download Bundle:{entry.name}:{entry.fullName}");
        entry.download = true;
        var loaded = Resource.LoadAllAssetsName(entry.name, bundle, ns);
        LogTools.Info("Loaded Bundle:" + entry.name);
        done(loaded);
    }

    private BundleRequest RequestOf(BundleInfo entry)
    {
        var file = BundleManifest.PathOf(entry.fullName);
        return new(entry.stream ? GetStream(file) : Resource.Join(entry.url, file), $"{HashOf(entry.version):x32}");
    }
}

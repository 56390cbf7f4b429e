namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>Content packages by name. Each is created once.</summary>
public static partial class Resource
{
    private static readonly OrderedDictionary<string, NamespaceInfo> _namespaceMap = [];
    private static Json _namespaceInfoMap = Json.Object();

    /// <summary>The built-in content.</summary>
    private static Json _builtInNamespaces = Json.Object();

    public static bool Exist(string ns) => _namespaceInfoMap.Has(ns);

    /// <summary>The package; the main one for an empty name.</summary>
    public static NamespaceInfo GetNamespace(string ns) => LoadNamespace(ns.Length == 0 ? MainNamespace : ns);

    public static NamespaceInfo LoadNamespace(string ns)
    {
        if (_namespaceMap.TryGetValue(ns, out var known))
            return known;
        LoadLocalInfo();
        return _namespaceMap[ns] = ReadPackage(ns, _namespaceInfoMap[ns]);
    }

    private static NamespaceInfo ReadPackage(string ns, Json entry)
    {
        LogTools.Process($"Load Namespace({ns}):{entry}");
        return NamespaceInfo.Read(ns, entry, Join(Settings.AppInfoPath, _localInfo.version, "namespace", ns));
    }

    /// <summary>
    /// Reads the package's manifest. If an update is missing on the disk and cannot be downloaded, the built-in package
    /// replaces it.
    /// </summary>
    private static IEnumerator OpenPackage(NamespaceInfo package)
    {
        yield return package.InitBundle();
        if (package.loaded || package.stream || !_builtInNamespaces[package.ns]["local"].Flag)
            yield break;
        _namespaceMap[package.ns] = package = ReadPackage(package.ns, _builtInNamespaces[package.ns]);
        yield return package.InitBundle();
    }

    /// <summary>Saves the package's changes.</summary>
    public static void UpdateNamespaceInfo(NamespaceInfo info)
    {
        info.Write(_namespaceInfoMap.ObjectAt(info.ns));
        LogTools.Process("Update namespace map:" + _namespaceInfoMap);
        Save(Settings.NamespaceManifest, _namespaceInfoMap);
    }

    /// <summary>
    /// Moves the package to the version that the server offers, if that one is later. When the server fails on the way,
    /// the package keeps its version.
    /// </summary>
    public static IEnumerator UpdateNamespace(string ns, bool auto, Action<int, string> callback)
    {
        var package = LoadNamespace(ns);
        if (CanUpdateNamespace && package.lastVersion.Length == 0)
            yield return package.FetchOffer();
        if (OffersContent(package) == true)
        {
            yield return package.Update(auto, callback);
            if (package.Version == package.lastVersion)
                UpdateNamespaceInfo(package);
        }
        callback(0, "");
    }

    /// <summary>Creates all packages but the main one, and asks the server for updates of each.</summary>
    public static IEnumerator InitNamespace(Action<IReadOnlyDictionary<string, NamespaceInfo>> callback)
    {
        var packages = new OrderedDictionary<string, NamespaceInfo>();
        foreach (var ns in _namespaceInfoMap.Keys.Where(ns => ns != MainNamespace).ToArray())
        {
            packages[ns] = LoadNamespace(ns);
            if (CanUpdateNamespace)
                yield return packages[ns].FetchOffer();
        }
        callback(packages);
    }

    /// <summary>One file of a package: built in, cached or downloaded; null when all fail.</summary>
    public static IEnumerator Download(string filename, Action<byte[]?> callback, string ns = "")
    {
        LogTools.Process("Load File:" + filename);
        var package = GetNamespace(ns);
        yield return package.Download(filename, callback);
        UpdateNamespaceInfo(package);
    }
}

namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>Content packages by name. Each is made once and kept.</summary>
public static partial class Resource
{
    private static readonly OrderedDictionary<string, NamespaceInfo> namespaceMap = [];
    private static Json namespaceInfoMap = Json.Object();

    /// <summary>What came with the program.</summary>
    private static Json builtInNamespaces = Json.Object();

    public static bool Exist(string ns) => namespaceInfoMap.Has(ns);

    /// <summary>The package; the main one for an empty name.</summary>
    public static NamespaceInfo GetNamespace(string ns) => LoadNamespace(ns.Length == 0 ? MainNamespace : ns);

    public static NamespaceInfo LoadNamespace(string ns)
    {
        if (namespaceMap.TryGetValue(ns, out var known))
            return known;
        LoadLocalInfo();
        return namespaceMap[ns] = ReadPackage(ns, namespaceInfoMap[ns]);
    }

    private static NamespaceInfo ReadPackage(string ns, Json entry)
    {
        LogTools.Process($"Load Namespace({ns}):{entry}");
        return NamespaceInfo.Read(ns, entry, Join(Settings.AppInfoPath, localInfo.version, "namespace", ns));
    }

    /// <summary>
    /// Reads the package's manifest. If an update is neither on the disk any more nor to be had, the package that came
    /// with the program takes its place.
    /// </summary>
    private static IEnumerator OpenPackage(NamespaceInfo package)
    {
        yield return package.InitBundle();
        if (package.loaded || package.stream || !builtInNamespaces[package.ns]["local"].Flag)
            yield break;
        namespaceMap[package.ns] = package = ReadPackage(package.ns, builtInNamespaces[package.ns]);
        yield return package.InitBundle();
    }

    /// <summary>Keeps what changed in the package.</summary>
    public static void UpdateNamespaceInfo(NamespaceInfo info)
    {
        info.Write(namespaceInfoMap.ObjectAt(info.ns));
        LogTools.Process("Update namespace map:" + namespaceInfoMap);
        Save(Settings.NamespaceManifest, namespaceInfoMap);
    }

    /// <summary>
    /// Moves the package to the version that the server offers, if that one is later. When the server fails on the way,
    /// the package stays where it was.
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

    /// <summary>Makes all packages but the main one, and asks the server for news of each.</summary>
    public static IEnumerator InitNamespace(Action<IReadOnlyDictionary<string, NamespaceInfo>> callback)
    {
        var packages = new OrderedDictionary<string, NamespaceInfo>();
        foreach (var ns in namespaceInfoMap.Keys.Where(ns => ns != MainNamespace).ToArray())
        {
            packages[ns] = LoadNamespace(ns);
            if (CanUpdateNamespace)
                yield return packages[ns].FetchOffer();
        }
        callback(packages);
    }

    /// <summary>
    /// One file of a package, from the program, the device or the server; none when it cannot be had.
    /// </summary>
    public static IEnumerator Download(string filename, Action<byte[]?> callback, string ns = "")
    {
        LogTools.Process("Load File:" + filename);
        var package = GetNamespace(ns);
        yield return package.Download(filename, callback);
        UpdateNamespaceInfo(package);
    }
}

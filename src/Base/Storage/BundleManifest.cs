namespace Hexmarch;

using System.Security.Cryptography;
using System.Text;

/// <summary>
/// The list of a package's bundles, itself stored as a bundle. A bundle's file name includes part of its content hash,
/// so a changed bundle gets a new name and unchanged ones are not downloaded again.
/// </summary>
public sealed class BundleManifest
{
    /// <summary>The folder of the bundles below a package's, and the name of the manifest's own file in it.</summary>
    public const string Build = "Android";
    private const string Asset = "AssetBundleManifest";

    private readonly OrderedDictionary<string, string[]> _bundles = [];

    /// <summary>File names in the order of the package.</summary>
    public IEnumerable<string> AllBundles => _bundles.Keys;

    /// <summary>The direct dependencies of a bundle.</summary>
    public IReadOnlyList<string> DependenciesOf(string file) => _bundles.GetValueOrDefault(file, []);

    /// <summary>The path of a bundle's file in a package.</summary>
    public static string PathOf(string file) => $"Bundle/{Build}/{file}";

    /// <summary>Builds the files of a package, keyed by path: the bundles and their manifest.</summary>
    public static Dictionary<string, byte[]> Pack(IReadOnlyList<BundleFile> bundles)
    {
        var package = new Dictionary<string, byte[]>();
        var files = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        foreach (var bundle in bundles)
        {
            var bytes = bundle.ToFile();
            var hash = Convert.ToHexStringLower(SHA256.HashData(bytes))[..8];
            files[bundle.Name] = $"{bundle.Name.ToLowerInvariant()}_{hash}";
            package[PathOf(files[bundle.Name])] = bytes;
        }
        var list = Json.Object();
        foreach (var bundle in bundles)
            list[files[bundle.Name]] = Json.List(bundle.Dependencies.Select(name => (Json)files[name]));
        var manifest = new BundleFile { Name = Build };
        manifest.Add(Asset, Encoding.UTF8.GetBytes(list.ToString()));
        package[PathOf(Build)] = manifest.ToFile();
        return package;
    }

    /// <summary>
    /// Reads the manifest from its bundle. Throws <see cref="InvalidDataException"/> when it is invalid.
    /// </summary>
    public static BundleManifest Read(Func<string, TextAsset?> asset)
    {
        if (!Json.TryParse(asset(Asset)?.Text, out var list) || !list.IsObject)
            throw new InvalidDataException("the bundle holds no manifest");
        var manifest = new BundleManifest();
        foreach (var (file, dependencies) in list.Members)
            manifest._bundles[file] = [.. dependencies.Select(name => name.Text)];
        return manifest;
    }
}

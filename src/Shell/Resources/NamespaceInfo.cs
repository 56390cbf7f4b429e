namespace Kiv;

using System.Collections;
using System.Globalization;
using Hexmarch;

/// <summary>
/// A content package: the version that is installed, the one that the server offers, and its bundles and files.
/// </summary>
public sealed partial class NamespaceInfo
{
    private const string SizeField = "androidSize";
    private const string DigestsField = "sha256";
    private const string UntrustedField = "urlUntrusted";

    /// <summary>The manifest has been read in this run.</summary>
    public bool loaded;

    /// <summary>The files came with the program.</summary>
    public bool stream;
    public string ns = "";
    public string url = "";
    public int size;
    public string lastVersion = "";
    public string lastUrl = "";
    public int lastSize;

    private readonly Dictionary<string, DownloadInfo> _files = [];
    private Dictionary<string, BundleInfo> _bundles = [];
    private BundleManifest _manifest = new();

    /// <summary>The digests of the files that hold code, by file name: installed, and offered.</summary>
    private Json _digests = Json.Missing;
    private Json _lastDigests = Json.Missing;

    /// <summary>
    /// The address came from an offer without TLS, which anybody on the way could have changed. So code from there is
    /// not trusted, even when it comes by TLS.
    /// </summary>
    private bool _isUrlUntrusted;
    private bool _isLastUrlUntrusted;

    public string Version
    {
        get;
        set
        {
            field = value;
            Hash = HashOf(value);
        }
    } = "";

    /// <summary>The version as the bundle cache wants it.</summary>
    public UInt128 Hash { get; private set; }

    public bool IsOfferOther => lastVersion.Length > 0 && lastVersion != Version;

    public BundleInfo? GetBundleInfo(string key) => _bundles.GetValueOrDefault(key);

    /// <summary>Empty when the manifest has none for the file.</summary>
    public string DigestOf(string name) => _digests[name].Text;

    public string GetUrl(string name) => Resource.Join(url, name);

    public string GetStream(string name) =>
        Path.Combine(Machine.ContentFolder, "Namespace", Resource.NamespaceStatus ? ns : "", name);

    /// <summary>The key of a bundle: its name, and its variant behind a dot.</summary>
    public static string GetBundleName(string bundleName, string variant) =>
        (variant.Length == 0 ? bundleName : $"{bundleName}.{variant}").ToLowerInvariant();

    /// <summary>Asks the server for the newest version. Without an answer there is no offer.</summary>
    public IEnumerator FetchOffer()
    {
        var call = new WebCall(url + ".json");
        LogTools.Process("Download Bundle info:" + call.Url);
        yield return call;
        if (call.Error.Length > 0)
            yield break;
        LogTools.Info($"{ns} Namespace info:{call.Text}");
        if (Json.TryParse(call.Text, out var offer))
            TakeOffer(offer, call.Url);
    }

    /// <param name="source">The address that the offer came from.</param>
    public void TakeOffer(Json offer, string source)
    {
        lastVersion = offer["version"].Text;
        lastUrl = offer["url"].Text;
        lastSize = offer[SizeField].Int;
        _isLastUrlUntrusted = _isUrlUntrusted || !Digest.IsTrustedSource(source);
        _lastDigests = _isLastUrlUntrusted ? Json.Missing : offer[DigestsField];
    }

    /// <param name="url">Where the server has the files that belong to this program; an update lies elsewhere and says
    /// so.</param>
    internal static NamespaceInfo Read(string ns, Json entry, string url)
    {
        if (entry["url"].Exists)
            url = entry["url"].Text;
        var package = new NamespaceInfo
        {
            ns = ns,
            url = url,
            Version = entry["version"].Text,
            size = entry["size"].Int,
            stream = entry["local"].Flag,
            _digests = entry[DigestsField],
            _isUrlUntrusted = entry[UntrustedField].Flag,
        };
        foreach (var bundle in entry["bundles"])
        {
            package._bundles[bundle["name"].Text] = new(
                bundle["name"].Text,
                bundle["fullName"].Text,
                bundle["version"].Text,
                bundle["url"].Text,
                bundle["stream"].Flag
            )
            {
                download = bundle["download"].Flag,
            };
            PlatformLog.Info("load namespace:" + bundle["name"].Text);
        }
        foreach (var file in entry["files"])
            package._files[file["name"].Text] = new(file["name"].Text, file["hash"].Text, file["version"].Text);
        return package;
    }

    internal void Write(Json entry)
    {
        entry["version"] = Version;
        if (!stream)
            entry["url"] = url;
        entry[UntrustedField] = _isUrlUntrusted;
        entry["local"] = stream;
        entry["size"] = size;
        entry[DigestsField] = _digests.IsObject ? _digests : Json.Object();
        entry["bundles"] = Json.List(
            _bundles.Values.Select(bundle =>
                Json.Object()
                    .With("download", bundle.download)
                    .With("stream", bundle.stream)
                    .With("name", bundle.name)
                    .With("fullName", bundle.fullName)
                    .With("version", bundle.version)
                    .With("url", bundle.url)
            )
        );
        entry["files"] = Json.List(
            _files.Values.Select(file =>
                Json.Object().With("name", file.name).With("version", file.version).With("hash", file.hash)
            )
        );
    }

    /// <summary>A version's hexadecimal value; any other text gets a value of its own.</summary>
    private static UInt128 HashOf(string version) =>
        UInt128.TryParse(version, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var value)
            ? value
            : UInt128.Parse(StableHash.DigitsOf(version), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture);
}

/// <summary>A bundle of a package, with its version and that version's address: on a server or built in.</summary>
public sealed record BundleInfo(string name, string fullName, string version, string url, bool stream)
{
    /// <summary>It was loaded from its address.</summary>
    public bool download;
}

/// <summary>A cached file of a package.</summary>
public sealed record DownloadInfo(string name, string hash, string version);

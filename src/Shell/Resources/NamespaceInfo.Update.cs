namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>The package's list of bundles, and the update to a newer version.</summary>
public sealed partial class NamespaceInfo
{
    private static readonly string ManifestFile = BundleManifest.PathOf(BundleManifest.Build);

    /// <summary>Reads the manifest of the installed version.</summary>
    public IEnumerator InitBundle()
    {
        var address = stream ? GetStream(ManifestFile) : GetUrl(ManifestFile);
        LogTools.Info($"Init Bundle Manifest({ns}):{address}, hash:{Hash:x32}");
        return LoadManifest(
            address,
            found =>
            {
                _manifest = found;
                LoadAllBundleName();
            }
        );
    }

    /// <summary>
    /// Moves to the version that the server offers and, with <paramref name="auto"/>, fetches every changed bundle; the
    /// callback counts them down. If the manifest or a bundle fails to download, the package keeps its version.
    /// </summary>
    public IEnumerator Update(bool auto, Action<int, string> callback)
    {
        var former = (Version, url, size, stream, loaded, _manifest, new Dictionary<string, BundleInfo>(_bundles));
        Version = lastVersion;
        url = lastUrl;
        size = lastSize;
        LogTools.Info($"Download Bundle Manifest({ns}):{GetUrl(ManifestFile)}");
        List<string>? changed = null;
        yield return LoadManifest(
            GetUrl(ManifestFile),
            found =>
            {
                _manifest = found;
                stream = false;
                changed = LoadAllBundleName();
            }
        );

        var isWhole = changed is not null;
        for (var i = 0; auto && isWhole && i < changed!.Count; i++)
        {
            // Only into the cache: the bundles in use are replaced at the next start.
            var entry = _bundles[changed[i]];
            var request = RequestOf(entry);
            yield return request;
            entry.download = isWhole = request.Bundle is not null;
            request.Bundle?.Close();
            if (isWhole)
                callback(changed.Count - i, entry.name);
        }
        if (isWhole)
        {
            _digests = _lastDigests;
            _isUrlUntrusted = _isLastUrlUntrusted;
            yield break;
        }
        (Version, url, size, stream, loaded, _manifest, _bundles) = former;
        LogTools.Error($"{ns} stays at version {Version}: the server does not give {lastVersion}");
    }

    /// <summary>
    /// Registers the manifest's bundles. Returns the keys of those that must be downloaded: new ones,
    /// changed ones, and those that are neither built in nor cached.
    /// </summary>
    public List<string> LoadAllBundleName()
    {
        var changed = new List<string>();
        foreach (var file in _manifest.AllBundles)
        {
            var key = KeyOf(file);
            var known = GetBundleInfo(key);
            LogTools.Info(
                $"{(known is null ? "Add" : known.fullName == file ? "No Change" : "Update")} map:{key}=>{file}"
            );
            if (known?.fullName == file && (known.stream || known.download))
                continue;
            _bundles[key] = new(key, file, Version, url, stream);
            changed.Add(key);
        }
        loaded = true;
        return changed;
    }

    /// <summary>"local_data_1a2b" is the bundle "local_data"; the last part is a hash of its content.</summary>
    private static string KeyOf(string file)
    {
        var name = Path.GetFileNameWithoutExtension(file);
        var end = name.LastIndexOf('_');
        return GetBundleName(end < 0 ? name : name[..end], Path.GetExtension(file).TrimStart('.'));
    }

    private IEnumerator LoadManifest(string address, Action<BundleManifest> done)
    {
        var request = new BundleRequest(address, $"{Hash:x32}");
        yield return request;
        if (request.Bundle is not { } bundle)
        {
            LogTools.Error($"Bundle Manifest not exist({ns}):{address} {request.Error}");
            yield break;
        }
        try
        {
            done(BundleManifest.Read(bundle.Load<TextAsset>));
        }
        catch (InvalidDataException e)
        {
            PlatformLog.Error(e, $"Bundle Manifest not exist({ns}):{address}");
        }
        finally
        {
            bundle.Close();
        }
    }
}

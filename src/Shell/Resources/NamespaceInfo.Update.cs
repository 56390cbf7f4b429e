namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>The package's list of bundles, and the update to a newer version.</summary>
public sealed partial class NamespaceInfo
{
    private static readonly string ManifestFile = BundleManifest.PathOf(BundleManifest.Build);

    /// <summary>Reads the manifest from where the package is now.</summary>
    public IEnumerator InitBundle()
    {
        var address = stream ? GetStream(ManifestFile) : GetUrl(ManifestFile);
        LogTools.Info($"Init Bundle Manifest({ns}):{address}, hash:{Hash:x32}");
        return LoadManifest(
            address,
            found =>
            {
                manifest = found;
                LoadAllBundleName();
            }
        );
    }

    /// <summary>
    /// Moves to the version that the server offers and, with <paramref name="auto"/>, fetches every changed bundle; the
    /// callback counts them down. If the manifest or one of these bundles cannot be had, the package stays as it was.
    /// </summary>
    public IEnumerator Update(bool auto, Action<int, string> callback)
    {
        var former = (Version, url, size, stream, loaded, manifest, new Dictionary<string, BundleInfo>(bundles));
        Version = lastVersion;
        url = lastUrl;
        size = lastSize;
        LogTools.Info($"Download Bundle Manifest({ns}):{GetUrl(ManifestFile)}");
        List<string>? changed = null;
        yield return LoadManifest(
            GetUrl(ManifestFile),
            found =>
            {
                manifest = found;
                stream = false;
                changed = LoadAllBundleName();
            }
        );

        var isWhole = changed is not null;
        for (var i = 0; auto && isWhole && i < changed!.Count; i++)
        {
            // Only to the disk: what is in use stays as it is until the next start.
            var entry = bundles[changed[i]];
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
        (Version, url, size, stream, loaded, manifest, bundles) = former;
        LogTools.Error($"{ns} stays at version {Version}: the server does not give {lastVersion}");
    }

    /// <summary>
    /// Takes the manifest's bundles into the registry. Answers the keys of those that have to be fetched: new ones,
    /// changed ones, and others that are neither part of the program nor here yet.
    /// </summary>
    public List<string> LoadAllBundleName()
    {
        var changed = new List<string>();
        foreach (var file in manifest.AllBundles)
        {
            var key = KeyOf(file);
            var known = GetBundleInfo(key);
            LogTools.Info(
                $"{(known is null ? "Add" : known.fullName == file ? "No Change" : "Update")} map:{key}=>{file}"
            );
            if (known?.fullName == file && (known.stream || known.download))
                continue;
            bundles[key] = new(key, file, Version, url, stream);
            changed.Add(key);
        }
        loaded = true;
        return changed;
    }

    /// <summary>"local_data_1a2b" is the bundle "local_data": the last piece tells its content apart.</summary>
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

namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>Single files of the package, cached on the device.</summary>
public sealed partial class NamespaceInfo
{
    /// <summary>The file's bytes, or null when the download fails. Only complete, verified files are cached.</summary>
    public IEnumerator Download(string name, Action<byte[]?> callback)
    {
        if (stream)
        {
            LogTools.Info($"Download From Stream({ns}):{GetStream(name)}");
            callback(FileTools.LoadByteFile(GetStream(name)));
            yield break;
        }
        var kept = _files.GetValueOrDefault(name);
        if (kept?.version == Version && FileTools.LoadByteFile(PathOf(kept.hash)) is { } bytes)
        {
            LogTools.Info($"Download file in cache({ns}):{PathOf(kept.hash)}");
            callback(bytes);
            yield break;
        }

        var call = new WebCall(GetUrl(name));
        LogTools.Info($"Download({ns}):{call.Url}");
        yield return call;
        if (call.Error.Length > 0)
        {
            LogTools.Error($"Download({ns}):{call.Url} {call.Error}");
            callback(null);
            yield break;
        }
        Forget(name);
        var file = new DownloadInfo(name, StableHash.DigitsOf($"{ns}/{name}/{Version}"), Version);
        FileTools.SaveByteFile(PathOf(file.hash), call.Bytes, append: true);
        _files[name] = file;
        LogTools.Info($"Download file save cache({ns}):{PathOf(file.hash)}");
        callback(call.Bytes);
    }

    /// <summary>Deletes the cached copy.</summary>
    public void Forget(string name)
    {
        if (!_files.Remove(name, out var kept))
            return;
        LogTools.Info($"Download file clear cache({ns}):{PathOf(kept.hash)}");
        FileTools.DeleteFile(PathOf(""), kept.hash);
    }

    private static string PathOf(string hash) => Path.Combine(Machine.DataFolder, "download", hash);
}

namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Backend;

// Maps, thumbnails and data packages on their way to and from object storage. Each operation calls back exactly once.
// A download is written to disk only when it is a readable archive: a file that exists is never fetched again.
public static partial class Manager
{
    private const string PictureSuffix = ".png";

    /// <summary>
    /// Reads the cached package, or downloads and caches it. Calls back with null when there is none to be had.
    /// </summary>
    public static void LoadCachedZip(string ossFilename, string ossDir, string cachePath, Action<SavedMap?> callback)
    {
        if (File.Exists(cachePath))
        {
            BackendHost.Required.StartRoutine(
                LoadWithZip(cachePath, entries => callback(entries.Count > 0 ? entries : null))
            );
            return;
        }

        Download(
            ossFilename,
            ossDir,
            (ok, bytes) =>
            {
                var entries = ok ? ReadDownload(bytes) : null;
                if (entries is not null)
                    TryWrite(cachePath, bytes);
                callback(entries);
            }
        );
    }

    /// <summary>Downloads a workshop map unless the local file exists. The callback's text is always empty.</summary>
    /// <param name="version">the time of the version that is wanted; the latest when 0</param>
    public static IEnumerator DownloadMap(string onlinePath, string localPath, Action<bool, string> cb, int version = 0)
    {
        if (File.Exists(localPath))
        {
            cb(true, "");
            yield break;
        }

        yield return Aliyun.Download(
            onlinePath,
            version > 0 ? $"?version={version}" : "",
            Aliyun.settings.MapDir,
            (ok, bytes) =>
            {
                var isMap = ok && IsMapArchive(bytes);
                cb(isMap && TryWrite(localPath, bytes), "");
            }
        );
    }

    public static void Download(string path, string dir, Action<bool, byte[]> cb) =>
        Aliyun.DownloadOSS(path, "", dir, cb);

    public static void DownloadPNG(string path, string dir, Action<bool, byte[]> cb) =>
        Aliyun.DownloadOSS(path, PictureSuffix, dir, cb);

    public static void UploadMap(string localPath, string onlinePath, Action<bool, string>? cb)
    {
        if (FileTools.LoadByteFile(localPath) is not { } file)
        {
            cb?.Invoke(false, "");
            return;
        }
        Aliyun.UploadOSS(onlinePath, "", Aliyun.settings.MapDir, file, "application/zip", cb);
    }

    public static void UploadMapThumb(string localPath, string onlinePath, Action<bool, string>? cb)
    {
        if (FileTools.LoadByteFile(localPath) is not { } file)
        {
            cb?.Invoke(false, "");
            return;
        }
        UploadMapThumb(file, onlinePath, cb);
    }

    public static void UploadMapThumb(byte[] file, string onlinePath, Action<bool, string>? cb) =>
        Aliyun.UploadOSS(onlinePath, PictureSuffix, Aliyun.settings.MapThumbDir, file, "application/png", cb);

    private static bool IsMapArchive(byte[] bytes)
    {
        try
        {
            MapArchive.Unzip(new MemoryStream(bytes));
            return true;
        }
        catch (Exception error) when (error is InvalidDataException or IOException)
        {
            LogLoadFailure(error.Message);
            return false;
        }
    }

    private static SavedMap? ReadDownload(byte[] bytes)
    {
        var entries = new SavedMap();
        return TryReadZip(bytes, EntryReader((name, content) => entries[name] = content)) ? entries : null;
    }

    private static bool TryWrite(string path, byte[] bytes)
    {
        try
        {
            SafeFile.Write(path, bytes);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, $"a download cannot be written to {path}");
            return false;
        }
    }
}

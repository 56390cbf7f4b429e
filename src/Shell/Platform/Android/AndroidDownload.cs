namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>Downloads a newer program package and hands it to the phone's installer. One download at a time.</summary>
public static class AndroidDownload
{
    private const string Extension = ".apk";

    private static WebCall? request;

    /// <summary>From 0 to 1; 0 without a download.</summary>
    public static float Process() => request?.Progress ?? 0;

    /// <summary>Calls back once, with the path of the file in the data folder, or null.</summary>
    public static IEnumerator Download(string url, Action<string?> callback)
    {
        if (request is not null)
        {
            callback(null);
            yield break;
        }
        Report("download: ", "downloadAndroidStart", url);
        var call = new WebCall(url);
        request = call;
        yield return call;
        request = null;

        var path = call.Error == "" ? Save(url, call.Bytes) : null;
        if (path is null)
            Report("download fail: ", "downloadAndroidFail", url);
        else
            Report("download success: ", "downloadAndroidSuccess", url);
        callback(path);
    }

    /// <summary>
    /// True when the installer took the package. One that is not the release of <see cref="Resource.info"/> is deleted.
    /// </summary>
    public static bool Install(string path)
    {
        if (!Digest.Matches(File.ReadAllBytes(path), Resource.info.androidSha256))
        {
            SafeFile.Delete(path);
            PlatformLog.Error($"{path} is not installed: it does not match the digest of the release");
            return false;
        }
        return Plugins.Try(host =>
            host.Call(host.Call("com.morvane.apk.InstallApk", "GetInstance")!, "installApp", path)
        );
    }

    internal static void Reset()
    {
        request?.Stop();
        request = null;
    }

    private static string? Save(string url, byte[] package)
    {
        var path = Path.Combine(Machine.DataFolder, FileNameOf(url));
        try
        {
            SafeFile.Write(path, package);
            return path;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, $"{path} cannot be written");
            return null;
        }
    }

    /// <summary>The address comes from outside: it must name no other folder and none of the player's own files.</summary>
    private static string FileNameOf(string url)
    {
        var segment = Uri.UnescapeDataString(new Uri(url).Segments[^1]);
        var name = string.Concat(segment.Where(letter => char.IsLetterOrDigit(letter) || letter is '.' or '-' or '_'));
        return name.EndsWith(Extension, StringComparison.OrdinalIgnoreCase) ? name : name + Extension;
    }

    private static void Report(string logText, string eventName, string url)
    {
        PlatformLog.Info(logText + url);
        AnalyticsManager.Event(eventName, new() { ["url"] = url });
    }
}

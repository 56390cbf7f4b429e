namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Backend;
using Hexmarch.Engine;

/// <summary>
/// Downloads images and bundles through a disk cache, and uploads files with a ticket from the backend.
/// </summary>
public sealed partial class GameCenter
{
    private const string Succeeded = "success";
    private const string Failed = "is error!";

    public void LoadImage(string? url, Action<bool, Texture?, string> CB) =>
        StartRoutine(LoadUrlAsyn(url, "imageTmp", "png", path => CallWithPicture(path, CB)));

    public void LoadAssetbundle(string? url, Action<bool, Bundle?, string> CB) =>
        StartRoutine(LoadUrlAsyn(url, "assetBundleTmp", "model", path => CallWithBundle(path, CB)));

    /// <summary>Posts a file to object storage. The callback gets its public address.</summary>
    /// <param name="result">The ticket: host, key, OSSAccessKeyId, policy, signature and url.</param>
    public void UploadOSS(string filepath, Json result, string mime, Action<bool, string?, string> CB)
    {
        var key = result["key"].Text;
        var form = new UploadForm(key, result["OSSAccessKeyId"].Text, result["policy"].Text, result["signature"].Text);
        var body = form.WithFile(Path.GetFileName(filepath), mime, File.ReadAllBytes(filepath));
        var headers = new Dictionary<string, string> { ["Content-Type"] = form.ContentType };
        StartRoutine(HttpTools.Post(result["host"].Text, body, headers, OnAnswer));

        void OnAnswer(bool success, WebCall call)
        {
            if (success)
                CB(true, result["url"].Text.Replace("{key}", key), Succeeded);
            else
                CB(false, null, call.Error);
        }
    }

    /// <summary>Downloads a URL unless it is already in the disk cache.</summary>
    /// <param name="use">Gets the path of the cache file, which does not exist after a failed download.</param>
    private static IEnumerator LoadUrlAsyn(string? url, string folderName, string suffix, Func<string, IEnumerator> use)
    {
        if (string.IsNullOrEmpty(url))
            yield break;
        var path = Path.Combine(Machine.DataFolder, folderName, $"{StringTools.Md5(url)}.{suffix}");
        if (!File.Exists(path))
        {
            var call = new WebCall(url);
            yield return call;
            if (call.Error == "")
                SafeFile.Write(path, call.Bytes);
        }
        yield return use(path);
    }

    private static IEnumerator CallWithPicture(string path, Action<bool, Texture?, string> callback)
    {
        Answer(path, File.Exists(path) ? Texture.Read(File.ReadAllBytes(path)) : null, callback);
        yield break;
    }

    private static IEnumerator CallWithBundle(string path, Action<bool, Bundle?, string> callback)
    {
        var request = new BundleRequest(path);
        yield return request;
        Answer(path, request.Bundle, callback);
    }

    private static void Answer<T>(string path, T? asset, Action<bool, T?, string> callback)
        where T : class
    {
        // Otherwise an error page served with status 200 would stay in the cache as the asset.
        if (asset is null)
            SafeFile.Delete(path);
        callback(asset is not null, asset, asset is null ? Failed : Succeeded);
    }
}

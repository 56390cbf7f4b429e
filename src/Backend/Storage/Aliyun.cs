namespace Kiv;

using System.Collections;
using System.Net;
using System.Text;
using Hexmarch;
using Hexmarch.Backend;
using Kiv.Ashwyrm;

/// <summary>
/// The client of object storage, where maps, thumbnails and records lie under the key "folder/name". Nothing is retried
/// or cached. Callbacks run on the main thread.
/// </summary>
public sealed partial class Aliyun
{
    /// <summary>Bytes that the storage takes. A page of the workshop shows a hundred. Those that the game takes have 150 KB.</summary>
    public const int LargestThumbnail = 512 << 10;

    private Aliyun() { }

    public static Aliyun Instance { get; } = new();

    public static AliyunSettings settings
    {
        get => field ??= BuiltIn.Load<AliyunSettings>(nameof(AliyunSettings)) ?? new();
        set;
    }

    /// <summary>Calls back with (true, "success") or (false, the error text).</summary>
    public static void UploadOSS(
        string filename,
        string suffix,
        string dir,
        byte[] fileBytes,
        string mime,
        Action<bool, string>? CB
    )
    {
        var token = GetPolicyToken(dir);
        var form = new UploadForm(token.Dir + filename + suffix, token.Accessid, token.Policy, token.Signature);
        var body = form.WithFile(filename, mime, fileBytes);
        var headers = LoginHeader();
        headers["Content-Type"] = form.ContentType;
        var upload = HttpTools.Post(
            token.Host,
            body,
            headers,
            (ok, response) => CB?.Invoke(ok, ok ? "success" : response.Error)
        );
        BackendHost.Required.StartRoutine(upload);
    }

    /// <summary>Calls back with (true, the object) or (false, the error text as UTF-8).</summary>
    public static void DownloadOSS(string filename, string suffix, string dir, Action<bool, byte[]> CB) =>
        BackendHost.Required.StartRoutine(Download(filename, suffix, dir, CB));

    public static void SaveRecord(Json content, string uuid, Action<bool, string>? CB) =>
        UploadOSS(uuid, "", settings.RecordDir, Encoding.UTF8.GetBytes(content.ToString()), "text/plain", CB);

    /// <summary>Calls back with (false, null) when the record is missing or is not JSON.</summary>
    public static void LoadRecord(string uuid, Action<bool, Json?> CB) =>
        DownloadOSS(
            uuid,
            "",
            settings.RecordDir,
            (ok, bytes) =>
            {
                var record = ok && Json.TryParse(Encoding.UTF8.GetString(bytes), out var parsed) ? parsed : null;
                CB(record is not null, record);
            }
        );

    internal static IEnumerator Download(string filename, string suffix, string dir, Action<bool, byte[]> callback)
    {
        var url = $"{settings.OSSHost}/{dir}/{WebUtility.UrlEncode(filename)}{suffix}";
        return HttpTools.Get(
            url,
            null,
            LoginHeader(),
            (ok, response) => callback(ok, ok ? response.Bytes : Encoding.UTF8.GetBytes(response.Error))
        );
    }

    /// <summary>
    /// Every copy of the game has the access key, so only the login says whose map or record this is. Storage at
    /// another address than the backend's must not learn the token.
    /// </summary>
    private static Dictionary<string, string> LoginHeader()
    {
        var isBackendHost = settings.OSSHost == Ashwyrm.Ashwyrm.settings.Api + ServerAddress.StoragePath;
        return isBackendHost && Auth.IsLogin() ? new() { ["token"] = Auth.SessionToken } : [];
    }
}

namespace Kiv;

using System.Text;
using Hexmarch;

// Names and contents of the encrypted lists in object storage.
public static partial class ZoneLatencyService
{
    /// <summary>Where the lists lie and their key; empty when the game has no such settings.</summary>
    public static OfflineDataSettings Settings
    {
        get => field ??= BuiltIn.Load<OfflineDataSettings>(nameof(OfflineDataSettings)) ?? new();
        set;
    }

    /// <summary>Set by a room host that runs in the servers' own network.</summary>
    public static bool IsInternalNetwork { get; set; }

    /// <summary>Null when no lists are configured.</summary>
    public static string? GetZoneOssUrl()
    {
        if (Settings.Url.Length == 0 || Settings.Key.Length == 0)
            return null;
        return IsInternalNetwork && Settings.InternalUrl.Length > 0 ? Settings.InternalUrl : Settings.Url;
    }

    public static string? BuildMergedIndexPath(string server) =>
        GetZoneOssUrl() is { } root ? FileUrl(root, EncryptFileName(FileKey(server, "index"))) : null;

    public static string? BuildMergedZonePath(string server, string zoneId)
    {
        if (GetZoneOssUrl() is not { } root)
            return null;

        var key = FileKey(server, zoneId);
        var name = EncryptFileName(key);
        var url = FileUrl(root, name);
        LogTools.Info("[ ZoneLatency ] BuildMergedZonePath:");
        LogTools.Info("[ ZoneLatency ]   - Original Key: {0}", [key]);
        LogTools.Info("[ ZoneLatency ]   - Encrypted Key: {0}", [name]);
        LogTools.Info("[ ZoneLatency ]   - Full URL: {0}", [url]);
        return url;
    }

    public static string EncryptFileName(string key)
    {
        if (Settings.Key.Length == 0)
            return key;
        return CryptoTools.Base64UrlEncodeNoPadding(CryptoTools.EncryptDES(Encoding.ASCII.GetBytes(key), Settings.Key));
    }

    /// <summary>Null when the content is not Base64.</summary>
    public static string? DecryptContent(string content)
    {
        if (Settings.Key.Length == 0)
            return content;

        var cipher = new byte[content.Length];
        if (!Convert.TryFromBase64String(content, cipher, out var length))
            return null;
        return Encoding.UTF8.GetString(CryptoTools.DecryptDES(cipher[..length], Settings.Key));
    }

    public static string AppendCacheBuster(string url) =>
        $"{url}{(url.Contains('?') ? '&' : '?')}t={TimeTools.CurrentMill()}";

    private static string FileKey(string server, string name) =>
        $"{server}_{Manager.Env}_{name}{(IsInternalNetwork ? "_internal" : "")}";

    private static string FileUrl(string root, string name) => $"{root}/zone/_merged/{name}";
}

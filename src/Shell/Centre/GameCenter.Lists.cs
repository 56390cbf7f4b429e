namespace Kiv;

using System.Collections;
using System.IO.Compression;
using System.Text;
using Core;
using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>
/// Fetches the object-storage files that have encrypted names: a host's addresses and status, and map statistics. Each
/// fetch calls back once on the main thread, with null when the download or the parsing fails.
/// </summary>
public sealed partial class GameCenter : ClientIpCustom
{
    public const string DefaultSettingsAssetFile = "OfflineDataSettings";

    private const string UserAgent = "Console";
    private const float ListTimeoutSeconds = 10;
    private const int LargestMapFile = 64 << 20;

    public static OfflineDataSettings OfflineDataSettings => ZoneLatencyService.Settings;

    /// <summary>Takes the list settings of that name; an empty name keeps the usual ones. True when they name lists.</summary>
    public static bool DefaultCustomIpSettings(string? file)
    {
        if (!string.IsNullOrEmpty(file) && file != DefaultSettingsAssetFile)
        {
            if (BuiltIn.Load<OfflineDataSettings>(file) is not { } named)
                return false;
            ZoneLatencyService.Settings = named;
        }
        // No address is how the game runs offline; an address without its key is an error.
        if (OfflineDataSettings.Url != "" && OfflineDataSettings.Key == "")
            PlatformLog.Error("default custom ip miss");
        return OfflineDataSettings.Url != "" && OfflineDataSettings.Key != "";
    }

    public void GetAddressList(string domain, Action<string[]?> callback) =>
        Fetch("settings", "domain://" + domain, bytes => DecryptText(bytes)?.Split(','), callback);

    public void GetServiceStatus(string domain, Action<string?> callback) =>
        Fetch("status", "domain://" + domain, DecryptText, callback, OfflineDataSettings.Service);

    public void GetHotmap(string mapNoId, string type, Action<byte[]?[]?> callback) =>
        Fetch(
            "hotmap/" + OfflineDataSettings.Env,
            $"{mapNoId}/{type}/",
            Unpack<byte[]?[]>,
            callback,
            $"{mapNoId}:{type}"
        );

    public void GetRoadmap(string mapNoId, Action<Vector2Int[][]?> callback) =>
        Fetch("roadmap/" + OfflineDataSettings.Env, $"{mapNoId}/build/", ReadRoads, callback, mapNoId);

    /// <summary>Picks one entry of the host's address list and remembers it. Without a list the address stays as it is.</summary>
    public void GetAddress(Uri uri, Action<Uri> callback) =>
        GetAddressList(
            uri.Host,
            entries =>
            {
                if (entries is null || Resolve(uri, entries[Random.Shared.Next(entries.Length)]) is not { } resolved)
                {
                    callback(uri);
                    return;
                }
                lock (Project.domainUriMap)
                    Project.domainUriMap[uri] = resolved;
                callback(resolved);
            }
        );

    /// <summary>
    /// The address that a connection uses instead: the chosen zone's server, else a cached entry. Thread-safe.
    /// </summary>
    public Uri? GetAddress(Uri uri)
    {
        if (ZoneLatencyService.GetMappedUri(uri) is { } mapped)
            return mapped;
        lock (Project.domainUriMap)
        {
            var resolved = Project.domainUriMap.FirstOrDefault(entry => entry.Key.Host == uri.Host).Value;
            return resolved is null ? null : ZoneLatencyService.Redirect(uri, resolved);
        }
    }

    /// <param name="entry">A web address, "HOST" or "HOST:PORT"; anything else gives null.</param>
    private static Uri? Resolve(Uri uri, string entry)
    {
        if (Hexmarch.Engine.App.IsWebLink(entry))
            return new(entry);
        var hostAndPort = entry.Contains(':') ? entry : $"{entry}:{uri.Port}";
        if (!Project.IsServerAddress(hostAndPort))
            return null;
        var server = new Uri("http://" + hostAndPort);
        return new UriBuilder(uri) { Host = server.Host, Port = server.Port }.Uri;
    }

    /// <param name="logged">what the log names beside the address; without it the log stays silent</param>
    private void Fetch<T>(string folder, string name, Func<byte[], T?> read, Action<T?> callback, string? logged = null)
        where T : class
    {
        if (OfflineDataSettings.Url == "")
        {
            callback(null);
            return;
        }
        var url = $"{OfflineDataSettings.Url}/{folder}/{ZoneLatencyService.EncryptFileName(name)}";
        if (logged is not null)
            PlatformLog.Info($"{folder.Split('/')[0]}:{url}({logged})");
        StartRoutine(Download(url, read, callback));
    }

    private static IEnumerator Download<T>(string url, Func<byte[], T?> read, Action<T?> callback)
        where T : class
    {
        var call = new WebCall(url) { Headers = { ["User-Agent"] = UserAgent }, Timeout = ListTimeoutSeconds };
        yield return call;
        T? content = null;
        try
        {
            if (call.Error == "")
                content = read(call.Bytes);
            else
                PlatformLog.Warning($"{url}: {call.Error}");
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"{url} cannot be read");
        }
        callback(content);
    }

    private static string? DecryptText(byte[] file)
    {
        var text =
            ZoneLatencyService.DecryptContent(Encoding.ASCII.GetString(file))
            ?? throw new FormatException("the file is not Base64");
        return text == "" ? null : text;
    }

    private static Vector2Int[][] ReadRoads(byte[] file) =>
        Array.ConvertAll(Unpack<byte[][][]>(file), road => SerializeByte.Byte2Vector(road));

    private static T Unpack<T>(byte[] file)
        where T : class
    {
        using var gzip = new GZipStream(new MemoryStream(file), CompressionMode.Decompress);
        using var unpacked = new MemoryStream();
        var part = new byte[64 * 1024];
        while (gzip.Read(part) is > 0 and var count)
        {
            unpacked.Write(part, 0, count);
            if (unpacked.Length > LargestMapFile)
                throw new InvalidDataException("the file unpacks to too much");
        }
        return Wire.Require<T>(unpacked.ToArray());
    }
}

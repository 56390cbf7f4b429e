namespace Hexmarch.Backend;

using Kiv;
using Kiv.Ashwyrm;

/// <summary>The development servers share one address; this says where each service lies below it.</summary>
public static class ServerAddress
{
    public const string ApiPath = "/api";
    public const string StoragePath = "/store";
    public const string LastSeasonPath = "/last-season";

    /// <summary>
    /// Points the account backend, the manager, object storage and the zone lists at "HOST:PORT". Keys stay as
    /// configured.
    /// </summary>
    public static void Use(string hostAndPort)
    {
        var root = $"http://{hostAndPort}";
        Ashwyrm.settings.Api = root;
        Ashwyrm.settings.Path = ApiPath;
        Aliyun.settings.OSSHost = root + StoragePath;
        ZoneLatencyService.Settings.Url = root + StoragePath;
        Manager.settings.domain = hostAndPort;
        Manager.SetDomain(hostAndPort);
    }

    /// <summary>Takes the addresses away again: the game is offline.</summary>
    public static void Clear()
    {
        Ashwyrm.settings.Api = "";
        Aliyun.settings.OSSHost = "";
        ZoneLatencyService.Settings.Url = "";
        Manager.settings.domain = "";
        Manager.SetDomain("");
    }
}

namespace Hexmarch.Servers;

using System.Buffers.Text;
using System.Text;
using Hexmarch.Backend;
using Kiv;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

/// <summary>
/// The encrypted zone lists. They are made on request for whatever environment the file name asks for: a game in a
/// window calls its own "develop", a room host "dev".
/// </summary>
internal static class ZoneEndpoints
{
    private const string InternalSuffix = "_internal";

    public static void Map(IEndpointRouteBuilder app, DevelopmentServer server) =>
        app.MapGet(
            ServerAddress.StoragePath + "/zone/_merged/{name}",
            async http =>
            {
                var zoneKey = server.Options.Settings.ZoneKey;
                var key = DecryptName((string)http.Request.RouteValues["name"]!, zoneKey);
                if (FileFor(key, server.Options.Zones, http.Request.Host, server.Centre.TcpPort) is not { } file)
                {
                    http.Response.StatusCode = StatusCodes.Status404NotFound;
                    return;
                }
                var cipher = CryptoTools.EncryptDES(Encoding.UTF8.GetBytes(file.ToString()), zoneKey);
                await http.Response.WriteAsync(Convert.ToBase64String(cipher));
            }
        );

    /// <summary>The key is "CLUSTER_ENV_index" or "CLUSTER_ENV_ZONE".</summary>
    private static Json? FileFor(string key, IReadOnlyList<ServerOptions.Zone> zones, HostString own, int? tcpPort)
    {
        if (key.EndsWith(InternalSuffix, StringComparison.Ordinal))
            key = key[..^InternalSuffix.Length];
        if (key.Split('_', 3) is not [var cluster, _, var name])
            return null;
        if (name == "index")
        {
            var listed = zones.Select(zone =>
                Json.Object().With("zone", zone.Id).With("namespaces", Json.List().Add(cluster))
            );
            return Json.Object().With("zones", Json.List(listed));
        }
        if (zones.FirstOrDefault(zone => zone.Id == name) is not { } asked)
            return null;

        var endpoints =
            asked.Address.Length > 0
                ? Json.Object().With("tcp", "").With("ws", asked.Address)
                : Json.Object().With("tcp", tcpPort is null ? "" : $"{own.Host}:{tcpPort}").With("ws", own.ToString());
        var server = Json.Object().With("endpoints", endpoints).With("namespace", cluster);
        return Json.Object().With("servers", Json.List().Add(server));
    }

    /// <summary>A name that was made with another key comes out as noise, which names no file.</summary>
    private static string DecryptName(string name, string zoneKey) =>
        Base64Url.IsValid(name)
            ? Encoding.ASCII.GetString(CryptoTools.DecryptDES(Base64Url.DecodeFromChars(name), zoneKey))
            : "";
}

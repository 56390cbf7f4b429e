namespace Hexmarch.Servers;

using System.Net;
using System.Text;
using Hexmarch.Backend;
using Kiv;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Routing;

/// <summary>
/// Object storage: signed form uploads and plain downloads. It refuses with HTTP errors, not with envelopes. A player
/// writes only his own maps, their thumbnails and his record, and nobody else reads that record.
/// </summary>
internal static class StorageEndpoints
{
    private const int LargestFile = 4 << 20;

    /// <summary>A file with the words around it.</summary>
    private const int LargestForm = LargestFile + (64 << 10);

    /// <summary>Kilobytes. Each version of a map leaves a file behind for a day.</summary>
    private const int AroundAFile = 20;

    /// <summary>What is read of a file at once.</summary>
    private const int PartOfAFile = 64 << 10;

    /// <summary>Anybody can send one. The file goes to the disk, and the few words around it are short.</summary>
    private static readonly FormOptions FormLimits = new() { ValueLengthLimit = 4 << 10, ValueCountLimit = 16 };

    public static void Map(IEndpointRouteBuilder app, DevelopmentServer server)
    {
        // The servers are built together with the game. An older game still has much to do here, so it may go on.
        var version = typeof(StorageEndpoints).Assembly.GetName().Version!.ToString(3);
        var manifest = $"{Json.Object().With("version", version).With("forceUpgrade", false)}";
        app.MapGet(ServerAddress.StoragePath + "/hexmarch-version/{name}", http => http.Response.WriteAsync(manifest));
        app.MapPost(
            ServerAddress.StoragePath,
            async http => http.Response.StatusCode = (int)await Upload(server, http.Request)
        );
        app.MapGet(ServerAddress.StoragePath + "/{folder}/{name}", http => Download(server, http));
    }

    private static async Task Download(DevelopmentServer server, HttpContext http)
    {
        // The client form-encodes the name. Only the raw target still tells "+", a space, from "%2B".
        var path = http.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget.Split('?')[0];
        var name = WebUtility.UrlDecode(path.Split('/')[^1]);
        var folder = (string)http.Request.RouteValues["folder"]!;
        if (folder == ObjectStore.Records && !IsOwner(server, http.Request, folder, name))
        {
            http.Response.StatusCode = StatusCodes.Status403Forbidden;
            return;
        }
        await using var file = ObjectStore.IsPublic(folder, name) ? Open(server, http.Request, folder, name) : null;
        if (file is null)
        {
            http.Response.StatusCode = StatusCodes.Status404NotFound;
            return;
        }
        http.Response.ContentType = "application/octet-stream";
        http.Response.ContentLength = file.Length;
        var part = new byte[PartOfAFile];
        while (await server.FileTurns.Take(http, () => file.Read(part)) is > 0 and var length)
            await http.Response.Body.WriteAsync(part.AsMemory(0, length), http.RequestAborted);
    }

    private static FileStream? Open(DevelopmentServer server, HttpRequest request, string folder, string name) =>
        folder == ObjectStore.Maps
            ? server.Maps.Open(name, long.TryParse(request.Query["version"], out var version) ? version : null)
            : server.Storage.Open(folder, name);

    private static async Task<HttpStatusCode> Upload(DevelopmentServer server, HttpRequest request)
    {
        // The whole form goes to the disk first, and a client may take hours to send it.
        if (server.Accounts.FindByToken(TokenKind.Login, request.Headers["token"]) is null)
            return HttpStatusCode.Forbidden;
        if (request.ContentLength is not { } length)
            return HttpStatusCode.LengthRequired;
        // A length is only a claim: one of terabytes would use up what all others at its address have left.
        if (length > LargestForm)
            return HttpStatusCode.RequestEntityTooLarge;
        var address = $"{request.HttpContext.Connection.RemoteIpAddress}";
        if (!server.Spent.Take(Limits.Disk, address, (length >> 10) + AroundAFile))
            return HttpStatusCode.TooManyRequests;
        if (await ReadForm(request) is not { } form || form.Files["file"] is not { Length: <= LargestFile } file)
            return HttpStatusCode.BadRequest;
        return await server.UploadTurns.Take(request.HttpContext, () => Receive(server, request, form, file));
    }

    private static HttpStatusCode Receive(
        DevelopmentServer server,
        HttpRequest request,
        IFormCollection form,
        IFormFile file
    )
    {
        if (!IsSigned(server.Options.Settings, form) || !IsAllowed(form["policy"].ToString(), file.Length))
            return HttpStatusCode.Forbidden;
        if (
            form["key"].ToString().Split('/', 2) is not [var folder, var name]
            || !IsOwner(server, request, folder, name)
        )
        {
            return HttpStatusCode.Forbidden;
        }
        if (folder == ObjectStore.Thumbnails && file.Length > Aliyun.LargestThumbnail)
            return HttpStatusCode.BadRequest;

        var content = new MemoryStream();
        file.CopyTo(content);
        var bytes = content.ToArray();
        if (folder != ObjectStore.Maps)
        {
            server.Storage.Write(folder, name, bytes);
            return HttpStatusCode.NoContent;
        }
        return ReceiveMap(server, name, bytes);
    }

    private static HttpStatusCode ReceiveMap(DevelopmentServer server, string no, byte[] file)
    {
        try
        {
            // Other players will download it, and their games must take it.
            MapArchive.Read(file);
        }
        catch (Exception error) when (error is InvalidDataException or IOException)
        {
            return HttpStatusCode.BadRequest;
        }
        server.Maps.Receive(no, file);
        return HttpStatusCode.NoContent;
    }

    /// <summary>Whether the object belongs to the player whose login token is in the header "token".</summary>
    private static bool IsOwner(DevelopmentServer server, HttpRequest request, string folder, string name)
    {
        var owner = folder switch
        {
            ObjectStore.Records => name,
            ObjectStore.Maps => server.Maps.Find(name)?.Owner,
            ObjectStore.Thumbnails when name.Split('.') is [var no, "png"] => server.Maps.Find(no)?.Owner,
            _ => null,
        };
        var player = server.Accounts.FindByToken(TokenKind.Login, request.Headers["token"]);
        return player is not null && player.Id == owner;
    }

    private static async Task<IFormCollection?> ReadForm(HttpRequest request)
    {
        try
        {
            return request.HasFormContentType ? await request.ReadFormAsync(FormLimits) : null;
        }
        catch (Exception error) when (error is InvalidDataException or IOException)
        {
            // The form is malformed, cut off or too large.
            return null;
        }
    }

    private static bool IsSigned(ServerSettings settings, IFormCollection form)
    {
        var signature = Aliyun.ComputeSignaturePolicy(settings.AccessKeySecret, form["policy"].ToString());
        return form["OSSAccessKeyId"] == settings.AccessKeyId
            && Secrets.AreEqual(form["Signature"].ToString(), signature);
    }

    /// <summary>Whether the policy allows a file of this size. It expires by the player's clock, which may be years behind.</summary>
    private static bool IsAllowed(string encodedPolicy, long size)
    {
        var bytes = new byte[encodedPolicy.Length];
        if (
            !Convert.TryFromBase64String(encodedPolicy, bytes, out var length)
            || !Json.TryParse(Encoding.UTF8.GetString(bytes, 0, length), out var policy)
        )
        {
            return false;
        }

        var ranges = policy["conditions"].Where(condition => condition[0].Text == "content-length-range");
        return ranges.All(range => range[1].Long <= size && size <= range[2].Long);
    }
}

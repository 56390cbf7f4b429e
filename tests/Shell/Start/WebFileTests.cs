/*
 * Checks the services that read from the file host, with a FileServer over the "host" folder in
 * its place. A test puts a file there under the path the service will ask for, starts the request
 * through GameCenter, and lets Frames.Answer step frames until the callback brings the result. Put
 * writes under plain names, and PutList under the encrypted names used for address, status and map
 * files. The host settings and the program version are static, so the constructor replaces them
 * and Dispose restores them.
 */
namespace Hexmarch.Tests;

using System.IO.Compression;
using System.Text;
using global::Core;
using Hexmarch.Engine;
using Kiv;
using MessagePack;

/// <summary>The files that the shell fetches from the file host: version manifest, lists and pictures.</summary>
public sealed class WebFileTests : ShellTest
{
    /// <summary>
    /// The helpers encrypt with the same key that the constructor gives to the service; if the two
    /// differed, no list could be read.
    /// </summary>
    private const string Key = "testkey1testiv01";

    private readonly OfflineDataSettings _before = ZoneLatencyService.Settings;
    private readonly string _version = Machine.Version;
    private readonly FileServer _server;

    public WebFileTests()
    {
        _server = new(Directory.CreateDirectory(Folder.At("host")).FullName);
        ZoneLatencyService.Settings = new()
        {
            Url = _server.Address.TrimEnd('/'),
            Key = Key,
            Service = "game",
            Env = "dev",
        };
        ChannelManager.Init();
        // The version that the manifests below are compared with.
        Machine.Version = "1.9.3";
    }

    private static GameCenter Center => GameCenter.single;

    public override void Dispose()
    {
        base.Dispose();
        Project.Shutdown();
        _server.Dispose();
        ZoneLatencyService.Settings = _before;
        Machine.Version = _version;
    }

    [Theory]
    [InlineData("""{"version":"1.10.0"}""", "upgrade forced")]
    [InlineData("""{"version":"1.9.3.0","forceUpgrade":false,"androidSize":"9 MB"}""", "9 MB")]
    [InlineData(
        """{"version":"2","forceUpgrade":false,"platforms":{"Desktop":"A"},"android":"B","url":"C"}""",
        "upgrade C"
    )]
    [InlineData("""{"platforms":{"mi":"A"},"android":"B","releaseNotes":{"fr":"y","en":"x"}}""", "forced B x")]
    [InlineData("""{"version":"2.beta"}""", "none")]
    [InlineData("<html>", "none")]
    [InlineData(null, "none")]
    public void TheVersionManifestIsRead(string? manifest, string expected)
    {
        if (manifest is not null)
            Put("game-version/Desktop_manifest.json", Encoding.UTF8.GetBytes(manifest));
        var notices = 0;
        AppVersionService.OnUpgradeRequired = _ => notices++;

        var result = Frames.Answer<VersionCheckResult?>(done =>
            Center.StartRoutine(AppVersionService.CheckVersion(done))
        );
        // Gathers the result into words and drops the empty ones, so a row names just what it
        // expects to be set.
        string[] facts = result is null
            ? ["none"]
            :
            [
                result.needUpgrade ? "upgrade" : "",
                result.forceUpgrade ? "forced" : "",
                AppVersionService.GetUpgradeUrl(result),
                result.releaseNotes,
                result.size,
            ];
        Assert.Equal(expected, string.Join(' ', facts.Where(fact => fact != "")));
        // The notice depends on the upgrade alone: the row "forced B x" is forced but needs no
        // upgrade, so it raises none.
        Assert.Equal(expected.StartsWith("upgrade") ? 1 : 0, notices);
    }

    [Theory]
    [InlineData("near.test:81", "ws://near.test:81/play?x=1")]
    [InlineData("near.test", "ws://near.test:9/play?x=1")]
    [InlineData("https://near.test/", "ws://near.test:443/play?x=1")]
    [InlineData("http://near.test:82/other", "ws://near.test:82/other")]
    [InlineData("near.test:port", null)]
    [InlineData(null, null)]
    public void AnAddressListRedirectsLaterConnections(string? entry, string? dialled)
    {
        var address = new Uri("ws://far.test:9/play?x=1");
        if (entry is not null)
            PutList("settings", "domain://far.test", Encrypted(entry));

        var resolved = Frames.Answer<Uri>(done => Center.GetAddress(address, done));
        Assert.Equal(dialled is null ? "far.test" : "near.test", resolved.Host);
        // This overload answers at once from what the request above has stored, and gives null
        // when no redirect was found.
        Assert.Equal(dialled, Center.GetAddress(address)?.ToString());
    }

    [Fact]
    public void StatusAndMapFilesAreDecodedOrAnsweredWithNull()
    {
        PutList("status", "domain://a", Encrypted("back at six"));
        // A status that decodes to an empty text is to be answered with null.
        PutList("status", "domain://b", Encrypted(""));
        Assert.Equal("back at six", Frames.Answer<string?>(done => Center.GetServiceStatus("a", done)));
        Assert.Null(Frames.Answer<string?>(done => Center.GetServiceStatus("b", done)));

        // A negative number and one above 255 show that coordinates are not cut down to single
        // bytes.
        Vector2Int[] road = [new(1, -2), new(300, 4)];
        PutList("roadmap/dev", "7/build/", Packed(new[] { SerializeByte.Vector2Byte(road) }));
        Assert.Equal(road, Assert.Single(Frames.Answer<Vector2Int[][]?>(done => Center.GetRoadmap("7", done))!));

        // The null row must survive packing and reading, without becoming an empty array or being
        // dropped.
        PutList("hotmap/dev", "7/fight/", Packed(new byte[]?[] { [1, 2], null }));
        Assert.Equal(
            [
                [1, 2],
                null,
            ],
            Frames.Answer<byte[]?[]?>(done => Center.GetHotmap("7", "fight", done))
        );
        // Three bytes that are no gzip data give null and a logged error, not an exception to the
        // caller.
        PutList("hotmap/dev", "8/fight/", [1, 2, 3]);
        Assert.Null(Frames.Answer<byte[]?[]?>(done => Center.GetHotmap("8", "fight", done)));
        Errors.Expect("cannot be read");
    }

    [Fact]
    public void OnlyAWholePictureIsCached()
    {
        // The host answers properly here, but with a page in place of a picture. It must not be
        // kept, or the later load would find it.
        Put("flag.png", "<html>not found</html>"u8.ToArray());
        Assert.Null(LoadFlag());
        Put("flag.png", new Picture(3, 2).ToPng());
        _server.Broken = "flag";
        Assert.Null(LoadFlag());

        _server.Broken = null;
        Assert.Equal(3, LoadFlag()!.Width);
        Assert.Equal(3, LoadFlag()!.Width);
        // Four loads were made and three served. The page and the broken picture were therefore
        // asked for anew, and the fourth load came from the cache.
        Assert.Equal(3, _server.Served);

        Texture? LoadFlag() =>
            Frames.Answer<Texture?>(done =>
                Center.LoadImage(_server.Address + "flag.png", (_, picture, _) => done(picture))
            );
    }

    [Fact]
    public void AnUploadIsASignedForm()
    {
        var form = "";
        using var storage = new LocalServer(async call =>
        {
            var boundary = call.Request.ContentType!.Split("boundary=")[1];
            // The boundary is not known in advance, so it is replaced by "|" to compare the form
            // with a fixed text. The closing mark then reads "|--".
            form = (await new StreamReader(call.Request.InputStream).ReadToEndAsync()).Replace("--" + boundary, "|");
            call.Response.Close();
        });
        Put("note.txt", "hello"u8.ToArray());
        var ticket = Json.Parse(
            """{"key":"k","OSSAccessKeyId":"i","policy":"p","signature":"s","url":"http://files.test/{key}"}"""
        );

        // The ticket gets the address of the local storage as its host. The result is the ticket's
        // url with {key} filled in as "k", so it does not show where the upload went.
        var address = Frames.Answer<string?>(done =>
            Center.UploadOSS(
                Folder.At("host/note.txt"),
                ticket.With("host", storage.Address),
                "text/plain",
                (_, url, _) => done(url)
            )
        );
        Assert.Equal("http://files.test/k", address);
        // The order counts: the signed fields come first and the file last. The ticket's
        // "signature" is sent as "Signature".
        Assert.Equal(
            "| name=\"key\" k | name=\"OSSAccessKeyId\" i | name=\"policy\" p | name=\"Signature\" s "
                + "| name=\"file\"; filename=\"note.txt\" Content-Type: text/plain hello |-- ",
            form.Replace("Content-Disposition: form-data; ", "").Replace("\r\n\r\n", " ").Replace("\r\n", " ")
        );
    }

    [Fact]
    public void TheLastRecordOfTheChannelCountsAndAnUnknownChannelAllowsNothing()
    {
        // Three records share the id "shop". The name "New" comes from Default, while needReal and
        // the one social platform come from the second record, so a later record does not wipe out
        // what it leaves unset.
        var settings = new ChannelSettings
        {
            channels =
            [
                new() { id = "shop" },
                new()
                {
                    id = "shop",
                    channel = "Old",
                    needReal = true,
                    social = [SocialPlatform.Steam],
                },
            ],
            Default = new() { id = "shop", channel = "New" },
        };
        ChannelManager.Init(settings);
        // Clears the list that was handed out. The count is still 1 afterwards, so callers cannot
        // change the channel through it.
        Project.Channel.social!.Clear();
        Assert.Equal(
            ("New", true, 1),
            (Project.Channel.channel, Project.Channel.needReal, Project.Channel.social!.Count)
        );

        // No record in channels has the id "other", so the name is empty and nothing of "shop" may
        // remain from the first Init.
        settings.Default.id = "other";
        ChannelManager.Init(settings);
        Assert.Equal(
            ("", false, 0),
            (ChannelManager.Channel(), Project.Channel.needReal, Project.Channel.social!.Count)
        );
    }

    /// <summary>
    /// Builds a list file as the service expects it: DES over the ASCII bytes, then Base64 text.
    /// </summary>
    private static byte[] Encrypted(string text) =>
        Encoding.ASCII.GetBytes(Convert.ToBase64String(CryptoTools.EncryptDES(Encoding.ASCII.GetBytes(text), Key)));

    private static byte[] Packed<T>(T value)
    {
        var file = new MemoryStream();
        // The gzip stream must be closed before the bytes are taken, because it writes its last
        // block and trailer on closing. ToArray still works on the memory stream that is closed
        // with it.
        using (var gzip = new GZipStream(file, CompressionMode.Compress))
            gzip.Write(MessagePackSerializer.Serialize(value));
        return file.ToArray();
    }

    /// <summary>
    /// Uses the service's own name encryption, so the file lies where the service looks for it. The
    /// name must match to the last slash, as in "7/build/".
    /// </summary>
    private void PutList(string folder, string name, byte[] bytes) =>
        Put($"{folder}/{ZoneLatencyService.EncryptFileName(name)}", bytes);

    private void Put(string path, byte[] bytes) => SafeFile.Write(Folder.At("host/" + path), bytes);
}

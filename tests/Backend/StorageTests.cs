namespace Hexmarch.Tests;

using System.IO.Compression;
using System.Net.Sockets;
using System.Text;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using Microsoft.AspNetCore.Http;

public sealed class StorageTests : BackendTest
{
    [Fact]
    public void OnlyItsPlayerWritesAndReadsARecord()
    {
        var ann = LogIn("ann");
        Assert.Equal((false, null), LoadRecord());
        Errors.Expect("HTTP 404");
        Assert.Equal((true, "success"), SaveRecord("{'gold':5}"));

        foreach (var becomeStranger in (Action[])[() => LogIn("mallory"), Auth.Logout])
        {
            becomeStranger();
            Assert.Contains("403", SaveRecord("{'gold':0}").Detail);
            Assert.Equal((false, null), LoadRecord());
        }
        Errors.Expect("HTTP 403");

        LogIn("ann");
        AssertJson("{'gold':5}", LoadRecord().Record);

        (bool, string Detail) SaveRecord(string record) =>
            Answer<bool, string>(done => Aliyun.SaveRecord(J(record), ann, done));

        (bool, Json? Record) LoadRecord() => Answer<bool, Json?>(done => Aliyun.LoadRecord(ann, done));
    }

    /// <summary>The whole form would go to the disk first, and a client may take hours to send it.</summary>
    [Theory]
    [InlineData(false, 100_000, "403")]
    [InlineData(true, 1L << 41, "413")]
    public async Task AFormOfAStrangerOrATooLargeOneIsRefusedBeforeItHasCome(bool isPlayer, long length, string status)
    {
        using var server = DevelopmentServer.Start(new(Folder.At("others")));
        var player = server.Accounts.SignInGuest("ada");
        var token = isPlayer ? server.Tokens.Issue(TokenKind.Login, player.Id) : "none";
        using var client = new TcpClient();
        await client.ConnectAsync(server.EndPoint);
        var stream = client.GetStream();
        await stream.WriteAsync(
            Encoding.ASCII.GetBytes(
                $"POST /store HTTP/1.1\r\nHost: here\r\ntoken: {token}\r\nContent-Type: multipart/form-data; boundary=b\r\nContent-Length: {length}\r\n\r\n--b"
            )
        );
        using var answer = new StreamReader(stream);
        Assert.Contains(status, await answer.ReadLineAsync().WaitAsync(TimeSpan.FromSeconds(60)));
    }

    [Fact]
    public void AnObjectComesBackUnderAnAwkwardName()
    {
        const string Name = "store:安 a+b%2F";
        Server.Storage.Write("version", Name, [7]);

        Assert.Equal([7], Answer<bool, byte[]>(done => Manager.Download(Name, "version", done)).Detail);
    }

    [Fact]
    public void StorageAtAnotherAddressNeverSeesTheLoginToken()
    {
        var ann = LogIn();
        Ashwyrm.settings.Api = "http://127.0.0.1:1";

        Answer<bool, string>(done => Aliyun.SaveRecord(J("{}"), ann, done));
        Answer<bool, Json?>(done => Aliyun.LoadRecord(ann, done));

        Assert.Equal([null, null], Seen[^2..].Select(request => request.Header("token")));
        Errors.Expect("HTTP 403");
    }

    [Theory]
    [InlineData("thumb", "../../outside")]
    [InlineData("thumb", "..\\outside")]
    [InlineData("thumb", "..")]
    [InlineData("thumb", "")]
    [InlineData("..", "servers.db")]
    [InlineData("pending", "101")]
    [InlineData("version", "1.0.zip")]
    [InlineData("", "tmp/outside")]
    public void AnUploadCannotLeaveItsFolder(string folder, string name)
    {
        LogIn();
        var before = Folder.Files.Order().ToArray();

        Assert.False(Answer<bool, string>(done => Aliyun.UploadOSS(name, "", folder, [1], "text/plain", done)).Value);

        Assert.Equal(before, Folder.Files.Order());
        Errors.Expect("[HttpTools] Request failed");
    }

    [Fact]
    public void ADownloadCannotLeaveItsFolder()
    {
        Assert.False(Answer<bool, byte[]>(done => Manager.Download("../../servers.db", "map", done)).Value);
        Errors.Expect("HTTP 404");
    }

    [Fact]
    public void AnUploadNeedsTheRightKeyAndNoRightClock()
    {
        var player = LogIn();
        // The battery on the player's mainboard is empty.
        Time.Shift = TimeSpan.FromDays(3000);
        Assert.Equal("success", Upload());

        Aliyun.settings.AccessKeySecret = "guess";
        Assert.Contains("403", Upload());
        Errors.Expect("HTTP 403");

        string Upload() => Answer<bool, string>(done => Aliyun.SaveRecord(J("{}"), player, done)).Detail;
    }

    [Fact]
    public void APackageIsDownloadedOnceAndThenReadFromItsCache()
    {
        Server.Storage.Write("version", "1.0.zip", Archives.Of(("tables/unit", "rows")));

        Assert.Equal(["unit"], LoadPackage()!.Keys);
        Assert.Equal(["unit"], LoadPackage()!.Keys);
        Assert.True(Result<bool>(done => Manager.DownloadMap("any", Folder.At("cache/1.0"), (ok, _) => done(ok))));

        Assert.Single(Seen);
    }

    [Theory]
    [InlineData("cut")]
    [InlineData("html")]
    [InlineData("bomb")]
    [InlineData("short entry")]
    public void AnUnsoundDownloadIsNotKeptSoTheNextOneCanSucceed(string kind)
    {
        RequestDelegate unsound = http => http.Response.Body.WriteAsync(Archives.Unsound(kind)).AsTask();
        Script(unsound, unsound, Drop);

        Assert.Null(LoadPackage());
        Assert.False(DownloadMap());
        Assert.False(DownloadMap());
        Assert.False(Directory.Exists(Folder.At("cache")));

        Assert.True(DownloadMap());
        Errors.Expect("Failed to load ZIP: ");
        Errors.Expect("[HttpTools] Request failed");

        bool DownloadMap() =>
            Result<bool>(done => Manager.DownloadMap("101", Folder.At("cache/101"), (ok, _) => done(ok)));
    }

    [Fact]
    public void ASaveThatFailsLeavesTheOldMap()
    {
        var file = Folder.At("maps/1");
        using var log = PlatformLog.Capture();
        Manager.SaveToZip(
            file,
            new Dictionary<string, byte[]>
            {
                ["info"] = [1],
                [""] = [2],
                ["data"] = null!,
            }
        );
        Assert.Equal(["Skipping invalid entry: ", "Skipping invalid entry: data"], log.Texts);

        // Nothing can be written beside the map any more, as on a full disk.
        Directory.CreateDirectory(file + ".new");
        Assert.NotNull(Record.Exception(() => Manager.SaveToZip(file, new SavedMap { ["info"] = [9] })));

        Assert.Equal([1], Assert.Single(Load(file)).Value);
    }

    [Fact]
    public void ReadingDropsFoldersAndAlwaysCallsBack()
    {
        SafeFile.Write(Folder.At("zip"), Archives.Of(("maps/", ""), ("a/b.bin", "first"), ("c/b.bin", "second")));
        Manager.Copy(Folder.At("zip"), Folder.At("zip"));
        SafeFile.Write(Folder.At("cut"), Archives.Unsound("cut"));

        var (name, bytes) = Assert.Single(Load(Folder.At("zip")));
        Assert.Equal(("b.bin", "second"), (name, Encoding.UTF8.GetString(bytes)));
        Assert.Contains("data", Load($"{Aliyun.settings.OSSHost}/map/101").Keys);

        foreach (
            var unreadable in (string[])
                [Folder.At("missing"), Folder.At("cut"), $"{Aliyun.settings.OSSHost}/map/missing"]
        )
        {
            Assert.Empty(Load(unreadable));
            Errors.Expect("Failed to load ZIP: ");
        }
    }

    [Fact]
    public void AFolderIsPackedAndUnpackedButNoEntryEscapes()
    {
        foreach (var name in (string[])["a.txt", "a.txt.meta", "sub/b.bin"])
            SafeFile.Write(Folder.At($"from/{name}"), [1]);
        Manager.PackDirectoryToZip(Folder.At("from"), Folder.At("zip"));
        using (var zip = ZipFile.Open(Folder.At("zip"), ZipArchiveMode.Update))
        {
            zip.CreateEntry("../to-the-side/x");
            zip.CreateEntry(Folder.At("unpacked/absolute"));
        }

        Host.RunToEnd(
            Manager.LoadZip(Folder.At("zip"), entry => Manager.SaveZipToLocal(Folder.At("unpacked/to"), entry))
        );

        var unpacked = Directory.GetFiles(Folder.At("unpacked"), "*", SearchOption.AllDirectories);
        Assert.Equal([Folder.At("unpacked/to/a.txt"), Folder.At("unpacked/to/sub/b.bin")], unpacked.Order());
    }

    private SavedMap Load(string file) => Result<SavedMap>(done => Manager.LoadWithZip(file, done));

    private SavedMap? LoadPackage() =>
        Answer<SavedMap?>(done =>
            Manager.LoadCachedZip("1.0.zip", Aliyun.settings.VersionDir, Folder.At("cache/1.0"), done)
        );
}

namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;
using static Kiv.PermissionResult;

public sealed class AndroidTests : PlatformTest
{
    private const PermissionDefine Storage = PermissionDefine.ExternalStorageWrite;
    private static readonly byte[] Package = "a newer program"u8.ToArray();

    private readonly LocalServer _server = new(call =>
    {
        call.Response.StatusCode = call.Request.RawUrl!.Contains("gone") ? 404 : 200;
        call.Response.Close(Package, willBlock: true);
        return Task.CompletedTask;
    });

    public override void Dispose()
    {
        base.Dispose();
        _server.Dispose();
    }

    [Theory]
    [InlineData("app/game-1.2.apk?key=a/b", "game-1.2.apk")]
    [InlineData("app/..%5C..%2Fgame.apk", "....game.apk")]
    [InlineData("settings.json", "settings.json.apk")]
    public void APackageIsSavedInTheDataFolderUnderAHarmlessName(string address, string name)
    {
        var path = Download(address);

        Assert.Equal(Path.Combine(Machine.DataFolder, name), path);
        Assert.Equal(Package, File.ReadAllBytes(path!));
    }

    [Fact]
    public void NoFailureKeepsTheNextDownloadFromWorking()
    {
        Directory.CreateDirectory(Path.Combine(Machine.DataFolder, "blocked.apk"));
        Assert.Null(Download("blocked.apk"));
        Errors.Expect("cannot be written");
        Assert.Null(Download("gone.apk"));

        var paths = new List<string?>();
        for (var i = 0; i < 2; i++)
            GameCenter.single.StartRoutine(AndroidDownload.Download(_server.Address + "game.apk", paths.Add));
        Frames.Until(() => paths.Count == 2);
        Assert.Equal([null, "game.apk"], paths.Select(Path.GetFileName));
        Assert.Equal(0, AndroidDownload.Process());
    }

    [Theory]
    [InlineData("a newer program", true)]
    [InlineData("another program", false)]
    [InlineData(null, false)]
    public void OnlyTheAnnouncedPackageIsInstalled(string? announced, bool isInstalled)
    {
        Errors.Allow("does not match");
        Resource.info.androidSha256 = announced is null ? "" : Digest.Of(System.Text.Encoding.UTF8.GetBytes(announced));
        var path = Download("game.apk")!;

        Assert.Equal(isInstalled, AndroidDownload.Install(path));
        Assert.Equal(isInstalled, File.Exists(path));
        Assert.Equal(isInstalled ? ["InstallApk.GetInstance()", $"GetInstance.installApp({path})"] : [], Phone.Calls);
    }

    [Fact]
    public void ASeriesOfPermissionsEndsOnceTheyAreGranted()
    {
        var heard = new List<PermissionResult>();
        Assert.Equal(Try, AndroidPermission.Has(Storage, inline: false));
        AndroidPermission.BindCallback(Storage, heard.Add);
        AndroidPermission.BindCallback(Storage, heard.Add);
        Resume();
        Phone.IsGranted = true;
        Resume();
        Resume();

        Assert.Equal([Again, Ok], heard);
        Assert.Equal(["ask android.permission.WRITE_EXTERNAL_STORAGE"], Phone.Calls);
    }

    [Fact]
    public void ARefusedPermissionIsNotAskedAgainAndADesktopRefusesAtOnce()
    {
        Assert.Equal([Try, Again, Refuse], Enumerable.Range(0, 3).Select(_ => AndroidPermission.Has(Storage, false)));
        AndroidPermission.Request(Storage);
        Assert.Empty(Phone.Calls);

        Plugins.Host = null;
        Assert.Equal(Refuse, Frames.Answer<PermissionResult>(done => AndroidPermission.BindCallback(Storage, done)));
    }

    [Theory]
    [InlineData(29, false, "ask android.permission.WRITE_EXTERNAL_STORAGE")]
    [InlineData(30, false, "ask android.permission.MANAGE_EXTERNAL_STORAGE")]
    [InlineData(30, true, null)]
    public void SavingPicturesAsksForWhatTheAndroidVersionNeeds(int level, bool isGranted, string? question)
    {
        Phone.Results["SDK_INT"] = level;
        Phone.IsGranted = isGranted;
        GameCenter.NeedSaveImage();
        Assert.Equal(question, Phone.Calls.SingleOrDefault());
    }

    [Fact]
    public void TheStatusBarFollowsATurnOfThePhone()
    {
        var canvas = new SceneObject("canvas").Add<CanvasSize>();
        Phone.Calls.Clear();
        foreach (
            var turned in new[]
            {
                ScreenOrientation.Portrait,
                ScreenOrientation.Portrait,
                ScreenOrientation.LandscapeLeft,
            }
        )
        {
            Display.Orientation = turned;
            canvas.Refresh(new(1920, 1080));
        }

        Assert.Equal(
            ["getWindow.addFlags(2048)", "getWindow.clearFlags(2048)"],
            Phone.Calls.Where(call => call != "activity.getWindow()")
        );
    }

    private string? Download(string address) =>
        Frames.Answer<string?>(done =>
            GameCenter.single.StartRoutine(AndroidDownload.Download(_server.Address + address, done))
        );

    private static void Resume()
    {
        App.NoteSuspension();
        App.Step(isFocused: true);
    }
}

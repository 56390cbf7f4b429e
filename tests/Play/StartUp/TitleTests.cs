namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;
using Kiv.Ashwyrm;
using project.core.view;
using static GameDriver;

/// <summary>From the start of the program to the title, and from scene to scene, without a server.</summary>
public sealed class TitleTests
{
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AFirstStartReachesTheTitleInTheSystemsLanguage(string language)
    {
        using var game = new GameDriver(language);
        game.Launch();
        game.Expect("START_LOADING");
        game.Screenshot("start-up");
        game.WaitForScene("Login");
        Assert.Equal((language, 60), (GameCenter.single.GetLanguage(), Display.FrameRate));

        game.Run(1);
        Assert.False(game.Shows("DIALOG_CHANGELOG_DETAIL"), "a new player got news");
        game.Screenshot("title");
        Assert.False(game.Shows("LOGIN_OFFLINE") || game.Shows("LOGIN_TERMS"), "a button leads nowhere");
        game.Resize(900, 900);
        game.Click("设置");
        game.Screenshot("settings-square");
    }

    [Fact]
    public void AStoredWindowThatNoLongerFitsTheScreenIsMadeSmaller()
    {
        using var game = Start();
        CacheTools.SetVal(CacheKey.SIZE, "9000x5000", player: false);
        game.Restart();
        Assert.Equal(Display.LargestWindow, Display.Size);
    }

    [Fact]
    public void TheNewsComeOnceAfterAnUpdate()
    {
        using var game = Start();
        game.Run(1);
        var firstVersion = CacheTools.GetVal(ChangelogDialog.ViewedPrefsKey, "", player: false);
        Assert.Equal(ChangelogEntry.LoadAll()[0].Version, firstVersion);

        CacheTools.SetVal(ChangelogDialog.ViewedPrefsKey, "0.9.0", player: false);
        game.Restart();
        game.Expect("DIALOG_CHANGELOG_DETAIL");
        game.CloseNews();

        game.Restart();
        game.Run(1);
        Assert.False(game.Shows("DIALOG_CHANGELOG_DETAIL"), "the news came twice");
    }

    [Fact]
    public void EveryHandlerOfTheTitleAndTheSharedPanelsHasAControl()
    {
        using var game = Start();
        HandlerCheck.ExpectEveryHandlerHasAControl(game.Page, HandlerCheck.CommonExcuses);
    }

    [Fact]
    public void ScenesStackUpWithTheirParameters()
    {
        using var game = Start();
        var parameter = Json.Object().With("map", 3);
        History.Jump("Ready", parameter);
        History.Jump("Ready");
        game.WaitForScene("Ready");
        Assert.Equal((parameter, "Login", 2), (game.Page.param, game.Page.PrevScene, History.TargetIndex));

        game.Page.Trigger(SystemEvent.ReplaceScene);
        game.WaitForScene("Ready");
        Assert.Equal((true, 2), (game.Page.param.IsMissing, History.TargetIndex));

        game.Page.Trigger(SystemEvent.BackScene);
        game.WaitForScene("Login");
        Assert.Equal(("Ready", 1), (game.Page.PrevScene, History.TargetIndex));
        game.CloseNews();
        game.Click("设置");
        game.Expect("SETTING_SOUND");
    }

    [Theory]
    [InlineData("jump", "there is no scene \"Nowhere\"")]
    [InlineData("replace", "there is no scene \"Nowhere\"")]
    [InlineData("jump whose bundle load throws", "the disk is gone")]
    public void ASceneThatCannotBeOpenedLeavesTheGamePlayable(string change, string error)
    {
        using var game = Start();
        var ticks = 0;
        GameCenter.single.SceneLoop(0.1f, () => ticks++);
        var isBundleBroken = change.Contains("bundle");
        if (isBundleBroken)
            game.Page.Receive(SystemMessage.LoadedScene, () => throw new IOException("the disk is gone"));
        game.Common.ReadyJump();
        game.Page.Trigger(
            change == "replace" ? SystemEvent.ReplaceScene : SystemEvent.JumpScene,
            isBundleBroken ? "Main" : "Nowhere"
        );
        game.ExpectToast(History.ChangeFailed);
        Errors.Expect(error);
        game.ExpectGone("LOADING");
        Assert.Equal(("Login", "Ready", 1), (game.Scene, History.Prev(), History.TargetIndex));
        ticks = 0;
        game.Run(1);
        Assert.InRange(ticks, 8, 11);

        game.Page.Receive(SystemMessage.LoadedScene, () => { });
        game.Page.Trigger(SystemEvent.BackScene);
        game.WaitForScene("Ready");
        ticks = 0;
        game.Run(1);
        Assert.Equal(0, ticks);
    }

    [Fact]
    public void AFailedLoadOfTheGameLogicIsTriedAgain()
    {
        using var game = new GameDriver();
        game.Launch();
        Assert.SkipUnless(GameCenter.single.CheckNetwork(), "without any network the game does not try again");
        game.BeforeStop(() => Resource.Settings.ScriptVmLocal = true);
        Resource.Settings.ScriptVmLocal = false;
        game.Expect("START_RETRYING");
        Errors.Allow("the script Project/project.game is not loaded");

        Resource.Settings.ScriptVmLocal = true;
        game.WaitForScene("Login");
    }

    [Fact]
    public void NewerContentIsFetchedWithItsProgressAndTheGameStartsFromIt()
    {
        using var game = new GameDriver();
        var installed = File.ReadAllText(Path.Combine(Machine.ContentFolder, "manifest.json"));
        using var files = LaunchWithUpdates(game, installed);
        var package = Path.Combine(Machine.ContentFolder, "Namespace");
        foreach (var file in Directory.EnumerateFiles(package, "*", SearchOption.AllDirectories))
            SafeFile.Write(game.Folder.At("files/v2/" + Path.GetRelativePath(package, file)), File.ReadAllBytes(file));
        var offer = Json.Object().With("version", "20990101").With("url", files.Address + "v2");
        var offerFile = $"files/{Json.Parse(installed)["version"].Text}/namespace/main.json";
        SafeFile.Write(game.Folder.At(offerFile), System.Text.Encoding.UTF8.GetBytes(offer.ToString()));

        game.RunUntil(() => game.Texts.Contains(Local("START_DOWNLOADING", 0)), "the download");
        game.Screenshot("start-up-download");
        game.WaitForScene("Login");
        Assert.Equal("20990101", Resource.GetNamespace("").Version);
    }

    [Fact]
    public void ADamagedInstallationIsNamedAndCanBeLeft()
    {
        using var game = new GameDriver();
        var installed = Machine.ContentFolder;
        game.BeforeStop(() => Machine.ContentFolder = installed);
        var package = Path.Combine(installed, "Namespace");
        foreach (var file in Directory.EnumerateFiles(package, "*", SearchOption.AllDirectories))
        {
            var bytes = File.ReadAllBytes(file);
            var whole = !Path.GetFileName(file).StartsWith("common_");
            SafeFile.Write(
                game.Folder.At("damaged/Namespace/" + Path.GetRelativePath(package, file)),
                whole ? bytes : bytes[..^20]
            );
        }
        // A scene of documents may have left the bundle open.
        Resource.Reset();
        game.Launch();
        Machine.ContentFolder = game.Folder.At("damaged");

        game.RunUntil(() => game.Texts.Contains(Local("START_DAMAGED", "common")), "the sentence");
        game.Screenshot("start-up-damaged");
        game.Press(Key.Escape);
        game.Run(0.5f);
        Assert.NotNull(App.ExitCode);
        Errors.Expect("The installed bundle \"common\" cannot be used: the content bundle is cut off");
        Errors.Allow("cannot be used: it is missing");
    }

    [Fact]
    public void WithoutAnAnswerFromTheUpdateServerTheGameStartsFromWhatIsInstalled()
    {
        using var game = new GameDriver();
        using var files = LaunchWithUpdates(game, """{"version":"9.0","date":"some day"}""");

        game.WaitForScene("Login");

        Errors.Expect("is no date");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ANewerProgramStopsTheStartAndOffersItsAddress(string language)
    {
        using var game = new GameDriver(language);
        using var files = LaunchWithUpdates(
            game,
            """{"version":"9.0","date":"2099-01-01","android":"http://127.0.0.1/get"}"""
        );
        game.Find("START_DOWNLOAD");
        game.Screenshot("start-up-upgrade");
        game.Run(3);
        Assert.Equal("Ready", game.Scene);
    }

    [Theory]
    [InlineData("""{"gameLink":"127.0.0.1:9","protocol":"ws"}""", "", "127.0.0.1:9", "")]
    [InlineData("""{"gameLink":"127.0.0.1:9"}""", "localhost:7", "localhost:7", "")]
    [InlineData("""{"gameLink":"host/path:9"}""", "", "", "is not HOST:PORT")]
    [InlineData("gameLink = 5", "", "", "is no JSON object")]
    public void TheSwitchOrTheSettingsFileNamesTheServer(string file, string switchValue, string server, string error)
    {
        using var game = new GameDriver(English, switchValue);
        File.WriteAllText(Path.Combine(Machine.DataFolder, Project.environmentFile), file);
        game.Launch();
        game.WaitForScene("Login");
        Assert.Equal(server == "" ? "" : $"http://{server}", Ashwyrm.settings.Api);
        Assert.Equal((server == "", server != ""), (Project.Single, game.Shows("LOGIN_OFFLINE")));
        if (error != "")
            Errors.Expect(error);
    }

    [Theory]
    [InlineData("", "", "")]
    [InlineData("-editor", "", "")]
    [InlineData("-server 10.0.0.2:9100", "10.0.0.2:9100", "")]
    [InlineData("-server [::1]:9100 -help", "[::1]:9100", "")]
    [InlineData("-server", "", "HOST:PORT")]
    [InlineData("-server localhost", "", "HOST:PORT")]
    [InlineData("-server localhost:70000", "", "HOST:PORT")]
    [InlineData("-server http://localhost:9100", "", "HOST:PORT")]
    [InlineData("-sever localhost:9100", "", "no switch \"-sever\"")]
    public void TheCommandLineIsUnderstoodOrRefused(string line, string server, string error)
    {
        var options = CommandLine.Parse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries));
        Assert.Equal(
            (server, error == "", line.Contains("-help")),
            (options.Server, options.Error == "", options.WantsHelp)
        );
        Assert.Contains(error, options.Error);
    }

    private static FileServer LaunchWithUpdates(GameDriver game, string manifest)
    {
        var files = new FileServer(Directory.CreateDirectory(game.Folder.At("files")).FullName);
        File.WriteAllText(game.Folder.At("files/manifest.json"), manifest);
        game.BeforeStop(() => (Resource.Settings.Update, Resource.Settings.AppInfoPath) = (false, ""));
        Resource.Settings.Update = true;
        Resource.Settings.AppInfoPath = files.Address;
        game.Launch();
        return files;
    }
}

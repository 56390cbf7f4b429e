using BenchmarkDotNet.Attributes;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.page;

/// <summary>
/// What does a frame of the main menu cost at rest, and what does opening a page add to it? It needs a screen. With
/// software GL most of a frame is the stage's geometry and shadows, even in this tiny window.
/// </summary>
[MemoryDiagnoser]
public class MenuBenchmark
{
    private const float FrameTime = 1 / 60f;

    private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory("hexmarch-menu");

    private static BasePage Page => Project.CurrentPage!;

    [GlobalSetup]
    public void OpenMenu()
    {
        Machine.DataFolder = _data.CreateSubdirectory($"{Guid.NewGuid()}").FullName;
        if (!GameWindow.Open("Menu", 320, 180))
        {
            throw new InvalidOperationException("this benchmark needs a screen: run it under xvfb-run");
        }
        ClientProgram.Start(server: "");
        WaitForScene("Login");
        ((LoginPage)Page.rootPage!).LoginLocally();
        Game.Managers.GameSingleManager.single.SetGuideDone("new-tip");
        Game.Managers.GameSingleManager.single.SetGuideDone("first-tip");
        CacheTools.SetVal("first-challenge", true, player: false);
        Page.Trigger(SystemEvent.JumpScene, "Main");
        WaitForScene("Main");
        GameWindow.Resize(320, 180);
    }

    [GlobalCleanup]
    public void Close()
    {
        ClientProgram.Stop();
        GameWindow.Close();
        _data.Delete(recursive: true);
    }

    /// <summary>Five seconds, so that the profile's periodic save is among the frames.</summary>
    [Benchmark(Baseline = true, OperationsPerInvoke = 300)]
    public void FrameAtRest()
    {
        for (var frame = 0; frame < 300; frame++)
        {
            Frame();
        }
    }

    /// <summary>A page costs most when it is first opened in a scene.</summary>
    [IterationSetup(Targets = [nameof(OpenPage), nameof(OpenFirstEntry)])]
    public void EnterMenuAnew()
    {
        History.Replace("Main");
        WaitForScene("Main");
        Frame();
    }

    /// <summary>The click and the frame that shows the page.</summary>
    [Benchmark]
    [Arguments("showMapPage")]
    [Arguments("showChallengePage")]
    [Arguments("showInstallInfo")]
    [Arguments("selectBattleMap")]
    [Arguments("showUnlock")]
    [Arguments("showUnitListPage")]
    [Arguments("showHeroListPage")]
    [Arguments("showBuildPage")]
    [Arguments("showTaskPage")]
    [Arguments("showAchievementPage")]
    [Arguments("showRankPage")]
    [Arguments("showPreSelectPage")]
    public void OpenPage(string eventKey)
    {
        Page.Click(eventKey);
        Frame();
    }

    /// <summary>The page of one commander or hero, with its model.</summary>
    [Benchmark]
    [Arguments("showUnitListPage")]
    [Arguments("showHeroListPage")]
    public void OpenFirstEntry(string eventKey)
    {
        Page.Click(eventKey);
        Page.Click(eventKey, 0);
        Frame();
    }

    private static void Frame() => GameWindow.Turn(Stage.Step, FrameTime);

    private static void WaitForScene(string scene)
    {
        Stage.IsSeen = false;
        for (var framesThere = 0; framesThere < 180; Stage.Step(FrameTime))
        {
            framesThere += History.CurrentScene == scene && !History.wait ? 1 : 0;
        }
        Stage.IsSeen = true;
    }
}

using System.Diagnostics;
using System.Runtime.InteropServices;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.page;

/// <summary>
/// How long does the main menu stand still when a page is opened, and how much garbage does it make at rest? A page is
/// opened for the first time only once in a process, so this is a plain run and no repeated benchmark. It needs a screen.
/// </summary>
public static class MenuMeasure
{
    private const float FrameTime = 1 / 60f;
    private const int ThreadClock = 3;

    /// <summary>Pictures and models may arrive some frames after the click. The slowest of these frames counts.</summary>
    private const int FramesOfAnOpening = 6;

    /// <summary>Each is the event key of a button at home, and with a row, an entry of the list that it opens.</summary>
    private static readonly (string Name, string Key, int? Row)[] Pages =
    [
        ("lessons", "newGuide", null),
        ("campaign", "showMapPage", null),
        ("challenges", "showChallengePage", null),
        ("handbook", "showInstallInfo", null),
        ("modes", "selectBattleMap", null),
        ("commanders", "showUnitListPage", null),
        ("one commander", "showUnitListPage", 1),
        ("heroes", "showHeroListPage", null),
        ("one hero", "showHeroListPage", 0),
        ("buildings", "showBuildPage", null),
        ("tasks", "showTaskPage", null),
        ("achievements", "showAchievementPage", null),
        ("ranks", "showRankPage", null),
        ("loadout", "showPreSelectPage", null),
        ("workshop", "showWorkShopPage", null),
        ("replays", "showRecord", null),
        ("profile", "showSelfInfo", null),
        ("settings", "showSetting", null),
    ];

    private static double _drawingBegan;

    private static BasePage Page => Project.CurrentPage!;

    /// <summary>The processor time of this thread in milliseconds. Where the system does not tell it, the real time.</summary>
    private static double ThreadTime =>
        OperatingSystem.IsLinux() && ClockTime(ThreadClock, out var time) == 0
            ? time.Seconds * 1e3 + time.Nanoseconds / 1e6
            : Stopwatch.GetElapsedTime(0).TotalMilliseconds;

    /// <param name="size">of the window, in pixels</param>
    public static void Run(Vector2Int size)
    {
        var data = Directory.CreateTempSubdirectory("hexmarch-menu");
        Machine.DataFolder = data.FullName;
        EnterMenu(size);
        Stage.At(FrameStep.Drawing, static () => _drawingBegan = ThreadTime, order: -1000);
        var first = Array.ConvertAll(Pages, Open);
        var again = Array.ConvertAll(Pages, Open);
        var rest = Enumerable.Range(0, 21).Select(_ => Measure(DrawnFrame)).OrderBy(cost => cost.Thread).ElementAt(10);

        Console.WriteLine("Milliseconds of the main thread's processor time (and of real time).");
        Console.WriteLine(
            "Left: the click, binding and layout. Right: the slowest frame, with painting by the GL driver."
        );
        Console.WriteLine($"{"", -16}{"first time", -26}again");
        foreach (var (index, page) in Pages.Index())
            Console.WriteLine($"{page.Name, -16}{first[index], -26}{again[index]}");
        Console.WriteLine($"A frame at rest: {rest} ms, {GarbageAtRest()} bytes of garbage.");
        ClientProgram.Stop();
        GameWindow.Close();
        data.Delete(recursive: true);
    }

    private static void EnterMenu(Vector2Int size)
    {
        if (!GameWindow.Open("Menu", size.X, size.Y))
            throw new InvalidOperationException("this needs a screen: run it under xvfb-run");
        ClientProgram.Start(server: "");
        WaitForScene("Login");
        ((LoginPage)Page.rootPage!).LoginLocally();
        Game.Managers.GameSingleManager.single.SetGuideDone("new-tip");
        Game.Managers.GameSingleManager.single.SetGuideDone("first-tip");
        CacheTools.SetVal("first-challenge", true, player: false);
        Page.Trigger(SystemEvent.JumpScene, "Main");
        WaitForScene("Main");

        // Software GL spends more on the stage than any page costs, and a GPU next to nothing. So it stays out.
        Camera.Main!.IsEnabled = false;
        DrawnFrame();
    }

    private static string Open((string Name, string Key, int? Row) page)
    {
        Action click = () => Page.Click(page.Key);
        if (page.Row is { } row)
        {
            click();
            DrawnFrame();
            click = () => Page.Click(page.Key, row);
        }
        var start = ThreadTime;
        List<Cost> frames = [Measure(click + DrawnFrame)];
        var building = _drawingBegan - start;
        while (frames.Count < FramesOfAnOpening || Scenes.Find<MapPictures>()!.IsLoading)
            frames.Add(Measure(DrawnFrame));

        GoBack();
        if (page.Row is not null)
            GoBack();
        DrawnFrame();
        return $"{building, -10:0}{frames.MaxBy(frame => frame.Thread)}";
    }

    private static void GoBack()
    {
        Pass(20);
        InputState.Press(Key.Escape);
        Pass(1);
        InputState.Release(Key.Escape);
        Pass(20);
    }

    /// <summary>Over five seconds, so that the profile's periodic save is among the frames. The stage is drawn.</summary>
    private static long GarbageAtRest()
    {
        const int Frames = 300;
        Scenes.FindAll<Camera>().Find(camera => camera.IsMain)!.IsEnabled = true;
        GameWindow.Resize(320, 180);
        for (var frame = 0; frame < 10; frame++)
            DrawnFrame();
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var frame = 0; frame < Frames; frame++)
            DrawnFrame();
        return (GC.GetAllocatedBytesForCurrentThread() - before) / Frames;
    }

    private static Cost Measure(Action work)
    {
        var start = Stopwatch.GetTimestamp();
        var threadStart = ThreadTime;
        work();
        return new(ThreadTime - threadStart, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
    }

    private static void DrawnFrame() => GameWindow.Turn(Stage.Step, FrameTime);

    private static void Pass(int frames)
    {
        Stage.IsSeen = false;
        for (var frame = 0; frame < frames; frame++)
            Stage.Step(FrameTime);
        Stage.IsSeen = true;
    }

    /// <summary>Until the loading view has gone. These frames are drawn, as a player's are.</summary>
    private static void WaitForScene(string scene)
    {
        while (History.CurrentScene != scene || History.wait)
            Pass(1);
        for (var frame = 0; frame < 40; frame++)
            GameWindow.Turn(Stage.Step, 0.05f);
    }

    [DllImport("libc", EntryPoint = "clock_gettime")]
    private static extern int ClockTime(int clock, out TimeSpec time);

    private record struct TimeSpec(long Seconds, long Nanoseconds);

    private readonly record struct Cost(double Thread, double Real)
    {
        public override string ToString() => $"{Thread:0} ({Real:0})";
    }
}

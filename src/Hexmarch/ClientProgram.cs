namespace Hexmarch;

using System.Diagnostics;
using Game.Managers;
using Hexmarch.Engine;
using Kiv;

/// <summary>Puts the game together in an open window. The program and the tests that play it both start here.</summary>
public static class ClientProgram
{
    /// <summary>What the program logs when its window is open and when it has drawn the title, each with the time since its start.</summary>
    public const string WindowLine = "window open after",
        TitleLine = "title shown after";

    /// <summary>The program's first line starts it. The process is older: ./play has built the game in it.</summary>
    public static readonly Stopwatch SinceStart = new();

    private const string FirstScene = "Ready";
    private const string TitleScene = "Login";

    private static long _framesOfTitle;

    /// <summary>Work that another thread can do while the window opens. Wait for it before <see cref="Start"/>.</summary>
    public static Task Preload() => Task.Run(ReadFirstScenes);

    public static void LogTimeSinceStart(string line) =>
        PlatformLog.Info($"{line} {SinceStart.ElapsedMilliseconds} ms");

    /// <summary>One frame of the game.</summary>
    public static void Step(float seconds)
    {
        // A scene opens at the end of a frame. The next frame draws it, and the one after that finds it on the screen.
        if (History.CurrentScene == TitleScene && ++_framesOfTitle == 2)
            FinishStart();
        Stage.Step(seconds);
        ContentReload.Check();
    }

    /// <param name="server">"HOST:PORT"; empty for the server of "settings.json", or none.</param>
    /// <param name="isEditor">the menu leads to the game's own maps in the map editor, and to the makers' tools</param>
    public static void Start(string server, bool isEditor = false)
    {
        Project.Editor = isEditor;
        Stage.Begin();
        GameWindow.ShowStage();
        Composition.ClientManagers = [GameSingleManager.single];
        BaseUISpace.StartUp = new SceneStartUp();
        Project.Server = server;
        Project.Init(FirstScene);
        GameCenter.single.StartRoutine(Project.CheckConnection());
        Scenes.Open(FirstScene);
    }

    /// <summary>
    /// Runs frames until the backend has answered the profile's pending upload, or the limit has passed, so that the player
    /// finds everything on another device too.
    /// </summary>
    public static void FinishUpload(Action runFrame, TimeSpan limit)
    {
        var isAnswered = false;
        UpdateQueueManager.single.FlushUpdates(_ => isAnswered = true);
        var start = Stopwatch.GetTimestamp();
        while (!isAnswered && Stopwatch.GetElapsedTime(start) < limit)
        {
            runFrame();
            Thread.Sleep(1);
        }
    }

    public static void Stop()
    {
        Stage.End();
        GameSingleManager.single.Logout();
        Project.Shutdown();
    }

    private static void FinishStart()
    {
        // First, because StartBenchmark ends the program as soon as it reads the line.
        JitProfile.Save();
        LogTimeSinceStart(TitleLine);
    }

    /// <summary>The resources are not thread-safe: until this has ended, no other thread may use them.</summary>
    private static void ReadFirstScenes()
    {
        Stage.Preload();
        Resources.AddFolder(Machine.ContentFolder);
        Scenes.Read(FirstScene);
        Scenes.Read(TitleScene);
    }
}

namespace Hexmarch;

using System.Diagnostics;
using Game.Managers;
using Hexmarch.Engine;
using Kiv;

/// <summary>Puts the game together in an open window. The program and the tests that play it both start here.</summary>
public static class ClientProgram
{
    /// <summary>The line that the program logs when it has drawn the title, followed by the time since its start.</summary>
    public const string TitleLine = "title shown after";

    private const string FirstScene = "Ready";
    private const string TitleScene = "Login";

    private static bool _hasShownTitle;

    /// <summary>Work that other threads can do while the window opens. Wait for it before <see cref="Start"/>.</summary>
    public static Task Preload() => Task.WhenAll(Task.Run(Stage.Preload), Task.Run(WarmUpSettingsReader));

    /// <summary>One frame of the game.</summary>
    public static void Step(float seconds)
    {
        Stage.Step(seconds);
        if (_hasShownTitle || History.CurrentScene != TitleScene)
            return;
        _hasShownTitle = true;
        using var process = Process.GetCurrentProcess();
        PlatformLog.Info($"{TitleLine} {(DateTime.Now - process.StartTime).TotalMilliseconds:F0} ms");
    }

    /// <param name="server">"HOST:PORT"; empty for the server of "settings.json", or none.</param>
    public static void Start(string server)
    {
        Stage.Begin();
        GameWindow.ShowStage();
        Composition.ClientManagers = [GameSingleManager.single];
        BaseUISpace.StartUp = new SceneStartUp();
        Project.Server = server;
        Project.Init(FirstScene);
        Scenes.Open(FirstScene);
    }

    public static void Stop()
    {
        Stage.End();
        GameSingleManager.single.Logout();
        Project.Shutdown();
    }

    /// <summary>The first file that the JSON serialiser reads costs some 40 ms, whatever it holds.</summary>
    private static void WarmUpSettingsReader() => SettingsFile.Read<Material>("{}"u8.ToArray());
}

namespace Hexmarch.Tests;

using System.Diagnostics;
using Hexmarch.Backend;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using project.core.component;
using project.core.page;
using project.game.page;

/// <summary>
/// Plays the real game in this process, with a data folder of its own. It does what a player does: it reads the screen
/// and uses pointer and keys. Frames are stepped without drawing; only a screenshot draws. Dispose it.
/// </summary>
public sealed partial class GameDriver : IDisposable
{
    public const string Chinese = "中文";
    public const string English = "English";

    private const float FrameTime = 1 / 60f;

    /// <summary>
    /// How long a wait goes on once its game time is used up: servers, threads and other processes are slow on a busy machine. So are
    /// frames, and the game itself waits up to 15 seconds for others, so this much of its time passes too.
    /// </summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(60);
    private const float PatienceOfGame = 20;

    private readonly (string Language, bool Log) _before = (Machine.Language, LogTools.debug);
    private string _server;
    private readonly Stopwatch _sinceStep = Stopwatch.StartNew();
    private Action? _beforeStop;
    private bool _isRunning;
    private bool _hasJustOpened;

    /// <summary>A game that is not started yet: prepare <see cref="Folder"/>, then call <see cref="Launch"/>.</summary>
    /// <param name="language">The system's language.</param>
    /// <param name="server">"HOST:PORT" of a development server, as after -server.</param>
    public GameDriver(string language = English, string server = "")
    {
        _server = server;
        // A test stays on this machine. Only a player with a network of their own looks for others.
        if (!Online.PlayerProcess.IsLocal)
            ConnectManager.DiscoveryPorts = [];
        Machine.Language = language == Chinese ? "zh_CN" : "en_US";
        if (!GameWindow.IsOpen)
            Assert.True(GameWindow.Open("Hexmarch under test"), "no window opened");
        // A small window is quick to draw without a GPU.
        CacheTools.LoadData();
        CacheTools.SetVal(CacheKey.SIZE, "1280x720", player: false);
        Display.Quality = 2;
        Display.SetSize(1280, 720, fullScreen: false);
    }

    public DataFolder Folder { get; } = new();

    /// <summary>Frames take the time that they stand for. A game that plays with other processes needs that.</summary>
    public bool IsRealTime { get; set; }

    /// <summary>Seconds. In real time, the game's clock loses what a frame takes longer, as that of a window does.</summary>
    public float LongestFrame { get; set; } = float.MaxValue;

    /// <summary>The game starts with "-editor".</summary>
    public bool IsInEditorMode { get; init; }

    /// <summary>The name of the scene whose page has started last.</summary>
    public string Scene => History.CurrentScene;
    public BasePage Page => Project.CurrentPage!;
    public CommonComponent Common => GlobalComponentManager.single.Find<CommonComponent>()!;

    /// <summary>Starts the game and waits for the title.</summary>
    public static GameDriver Start(string language = English, string server = "") =>
        Begin(new(language, server), game => game.WaitForScene("Login"));

    /// <summary>At the title, with a new local player logged in. Change the profile, then <see cref="JumpTo"/>.</summary>
    public static GameDriver LoggedIn(string language = English) => Begin(new(language), game => game.LogInLocally());

    /// <summary>A new local player in this scene, after its loading view has gone.</summary>
    /// <param name="prepare">Runs after the login and before the jump: choose a map, give gold.</param>
    public static GameDriver InScene(string scene, string language = English, Action? prepare = null) =>
        Begin(
            new(language),
            game =>
            {
                game.LogInLocally();
                prepare?.Invoke();
                game.JumpTo(scene);
            }
        );

    /// <summary>Starts the program. No frame has run yet.</summary>
    public void Launch()
    {
        InputState.LetGo();
        // A new process has no player's store open. A change of language at the title would save it into this game's folder.
        CacheTools.LoadPlayer("");
        _isRunning = true;
        ClientProgram.Start(_server, IsInEditorMode);
        // On a busy machine the servers may take longer than the game waits for them.
        VorlanRoomService.Listener.proxy!.LocalTimestamp = () => 0;
        ConnectManager.GameClient.ReplyTimeout = (long)TimeSpan.FromHours(1).TotalMilliseconds;
        DiamondShop.LongestCover = static () => Task.Delay(Timeout.Infinite);
        Scenes.Opened += _ => _hasJustOpened = true;
    }

    /// <summary>Ends the program and starts it again with the same data folder, up to the title.</summary>
    public void Restart(string? server = null)
    {
        Stop();
        _server = server ?? _server;
        Launch();
        WaitForScene("Login");
    }

    /// <summary>At the title: what Play does offline, without going on to the menu, and with its guides already seen.</summary>
    public void LogInLocally()
    {
        WaitForScene("Login");
        ((LoginPage)Page.rootPage!).LoginLocally();
        MenuSteps.SkipHints();
    }

    /// <summary>Leaves for a scene as pages do, and waits until it can be played.</summary>
    public void JumpTo(string scene)
    {
        Common.ReadyJump();
        Page.Trigger(SystemEvent.JumpScene, scene);
        WaitForScene(scene);
    }

    /// <summary>Until the scene's page has started and its loading view, if it shows one, has gone.</summary>
    public void WaitForScene(string scene)
    {
        RunUntil(() => Scene == scene && !History.wait, $"the scene {scene}");
        Frames(2);
        RunUntil(
            () => !Page.state["common"]["readyJumpShow"].Flag && !Page.state["common"]["loadingEnd"].Flag,
            $"the end of {scene}'s loading view"
        );
        Frames(1);
    }

    public void Frames(int count)
    {
        Stage.IsSeen = false;
        // A scene that has just opened is bound before it is first drawn: no player sees it as it is now.
        for (var i = 0; i < count || _hasJustOpened; i++)
        {
            _hasJustOpened = false;
            Step(FrameTime);
        }
    }

    /// <summary>Draws a frame in which no time passes.</summary>
    public void Draw() => GameWindow.Turn(Step, 0);

    public void Run(float seconds) => Frames((int)MathF.Ceiling(seconds / FrameTime));

    /// <summary>Steps frames until the condition holds. After so much game time it goes on slowly for a while, then fails.</summary>
    public void RunUntil(Func<bool> holds, string what, float seconds = 3)
    {
        Stopwatch? overtime = null;
        for (var passed = 0f; !holds(); passed += FrameTime)
        {
            if (passed > seconds)
            {
                overtime ??= Stopwatch.StartNew();
                if (overtime.Elapsed > Patience && passed > seconds + PatienceOfGame)
                    Fail($"waited in vain for {what}");
                Thread.Sleep(10);
            }
            Frames(1);
        }
    }

    /// <summary>Puts back something that the test has changed, when the program ends.</summary>
    public void BeforeStop(Action undo) => _beforeStop += undo;

    /// <summary>Switches every level of the log on, and collects the lines.</summary>
    public LogCapture LogEverything()
    {
        var levels = LogTools.settings;
        var before = (levels.process, levels.data, levels.info, levels.action, levels.warn, levels.error);
        BeforeStop(() => (levels.process, levels.data, levels.info, levels.action, levels.warn, levels.error) = before);
        LogTools.debug = levels.process = levels.data = levels.info = levels.action = levels.warn = levels.error = true;
        return PlatformLog.Capture();
    }

    public void Dispose()
    {
        Stop();
        Machine.Language = _before.Language;
        LogTools.debug = _before.Log;
        Folder.Dispose();
        // The collector does not see the native memory behind a game's pictures, and would let it pile up.
        GC.Collect();
    }

    private static GameDriver Begin(GameDriver game, Action<GameDriver> steps)
    {
        try
        {
            game.Launch();
            steps(game);
            return game;
        }
        catch
        {
            game.Dispose();
            throw;
        }
    }

    private void Step(float seconds)
    {
        if (IsRealTime)
        {
            Thread.Sleep(TimeSpan.FromSeconds(Math.Max(0, seconds - _sinceStep.Elapsed.TotalSeconds)));
            seconds = Math.Min((float)_sinceStep.Elapsed.TotalSeconds, LongestFrame);
            _sinceStep.Restart();
        }
        if (IsInLockStep)
            StepBetweenMatchFrames(seconds);
        else
            Stage.Step(seconds);
        WaitForFrameThread();
    }

    /// <summary>Also forgets what the end of a process would take with it.</summary>
    private void Stop()
    {
        if (!_isRunning)
            return;
        _isRunning = false;
        _beforeStop?.Invoke();
        _beforeStop = null;
        ClientProgram.Stop();
        PendingRequests.GiveUp();
        Localization.Instance.Refresh(Chinese);
        Resource.Reset();
        LocalTools.Clear();
        SystemInput.dialogOpen = false;
        Stage.IsSeen = true;
    }

    public void Fail(string message)
    {
        // A logged error is usually the cause.
        Errors.ExpectNone();
        Assert.Fail($"{message}. The scene {Scene} says: {string.Join(" | ", Texts)}");
    }
}

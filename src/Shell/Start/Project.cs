namespace Kiv;

using System.Reflection;
using System.Runtime.Loader;
using Game;
using Kiv.Halvex;
using Kiv.ScriptVmExt;

/// <summary>
/// The application shell of a client: it starts the program, knows the page that is shown, and reaches the game's own
/// classes by name. For the main thread.
/// </summary>
public static partial class Project
{
    /// <summary>The namespace of the game's hooks (<c>Global</c>) and of its pages (<c>page.NAMEPage</c>).</summary>
    public const string MainProject = "project.game";

    private static bool init;
    private static Task _channelReady = Task.CompletedTask;

    /// <summary>Null before the first scene has its page; messages of that time are dropped.</summary>
    public static BasePage? CurrentPage { get; private set; }

    /// <summary>A copy of the distribution channel's record.</summary>
    public static ChannelInfo Channel => ChannelManager.Info();

    /// <summary>The game runs without a game server.</summary>
    public static bool Single { get; private set; }

    /// <summary>The menu leads to the game's own maps in the map editor. The command line decides it.</summary>
    public static bool Editor { get; set; }

    /// <summary>Debug mode: the levelled log is written, and no purchases are reported.</summary>
    public static bool Debug
    {
        get;
        set
        {
            field = value;
            AnalyticsManager.Ignore = value;
            LogTools.debug = Editor || value;
            LogTools.Info("Change Debug status:" + value);
        }
    }

    /// <summary>Starts the game centre and the services. Only the first call of a run does anything.</summary>
    /// <returns>Ends when the channel is known.</returns>
    public static Task Init(string scene)
    {
        if (init)
            return _channelReady;
        init = true;
        initProcess = 0;
        GameCenter.Init();
        GameCenter.single.OnLanguageEvent += ChangeLocation;
        t = GameCenter.single.GlobalLoop(RetrySeconds, Retry);
        t.Stop();
        ApplyServerAddress();
        if (GameCenter.DefaultCustomIpSettings(""))
            ConnectManager.Custom = GameCenter.single;

        if (Global.IsServerMode)
        {
            LogTools.Log("Project skip channel init (ClientServer mode)");
            Debug = Resource.Settings.Debug;
            Single = Resource.Settings.Single;
        }
        else
        {
            _channelReady = StartChannel();
        }

        LogTools.Log("Project start " + scene);
        BindGameServerEvent();
        return _channelReady;
    }

    /// <summary>Resets all state after the stage has ended, so that <see cref="Init"/> can run again.</summary>
    public static void Shutdown()
    {
        init = false;
        CurrentPage = null;
        _channelReady = Task.CompletedTask;
        ResetFlow();
        ResetPlatform();
        Projects.Reset();
        History.Clear();
        ForgetLogin();
        ForgetServerAddress();
        ProjectUpdateManager.single.Queue.Clear();
        SaveWarning.Reset();
        AppVersionService.OnUpgradeRequired = null;
    }

    /// <param name="runtime">Also creates the page controller of the current scene, if it has one.</param>
    public static void SetPage(BasePage? page, bool runtime = false, string? project = null)
    {
        CurrentPage = page;
        if (!runtime)
            return;
        var controller = $"{(string.IsNullOrEmpty(project) ? MainProject : project)}.page.{History.CurrentScene}Page";
        LogTools.Info("setPage:" + controller);
        Instance(controller, [page]);
        if (TapTap.TapTap.ImSuccess)
            ProjectUpdateManager.single.Send(SystemMessage.ConnectChat);
    }

    /// <summary>Creates an object of the class with this full name; null when there is no such class.</summary>
    public static object? Instance(string cls, object?[] param)
    {
        const BindingFlags Constructors =
            BindingFlags.Public | BindingFlags.Instance | BindingFlags.DoNotWrapExceptions;
        return FindType(cls) is { } type ? Activator.CreateInstance(type, Constructors, null, param, null) : null;
    }

    /// <summary>Calls a public static method of the class with this full name; null when there is no such class.</summary>
    public static object? StaticMethod(string cls, string method, object?[]? param)
    {
        if (FindType(cls) is not { } type)
            return null;
        var found =
            type.GetMethod(method, BindingFlags.Public | BindingFlags.Static)
            ?? throw new MissingMethodException(cls, method);
        return found.Invoke(null, BindingFlags.DoNotWrapExceptions, null, param, null);
    }

    private static object? CallHook(string name, params object?[] arguments) =>
        StaticMethod(MainProject + ".Global", name, arguments);

    /// <summary>A script's class takes the place of the compiled one with the same name.</summary>
    private static Type? FindType(string fullName) =>
        Projects.FindType(fullName) ?? Projects.FindType(AssemblyLoadContext.Default, fullName);
}

namespace project.game;

using Hexmarch;
using Kiv;
using Kiv.Halvex;
using project.core.request;
using project.game.define;
using project.game.request;

/// <summary>Where the game plugs into the shell and the shared menu components. Start-up calls these hooks.</summary>
public static partial class Global
{
    public static readonly int[] unitTargetList = [0, 1, 2];

    private const string CommonBundle = "Common";

    static Global() => InitDefine();

    /// <summary>Runs once the bundles of <see cref="BaseBundle"/> are loaded, before the first menu.</summary>
    public static void OnInit()
    {
        LogTools.Process("Global Init");
        ConnectManager.OnError = OnError;
        core.page.LoginPage.OnStartOverride = core.page.LoginPage.StartOnDesktop;
        InitRoomFormat();
        DataLoad();
    }

    public static BundleLoad[] BaseBundle() => [new(CommonBundle), new("LocalData"), new("OnlineData")];

    /// <summary>The bundles that a scene needs; null for none.</summary>
    public static BundleLoad[]? OnScene(string scene, Json? param) =>
        scene switch
        {
            "Login" => [new(scene)],
            "Main" or "Single" or "PVP" or "PVE" => [new(CommonBundle), new(scene)],
            _ => null,
        };

    public static void OnSocial() { }

    public static void OnConnectSuccess() => LogTools.Log("OnConnectSuccess");

    public static void OnLoginSuccess() => LogTools.Log("OnLoginSuccess");

    /// <summary>Hands a connection error or a refused request to the page, which shows it.</summary>
    public static void OnError(string message)
    {
        LogTools.Error("error: {0}", [message]);
        var key = message == "timeout" ? SystemMessage.HalvexTimeout : SystemMessage.HalvexError;
        Project.CurrentPage?.Send(key, message);
    }

    /// <summary>Gives the account screens the game's profile, record schemas and guides.</summary>
    public static void InitDefine()
    {
        CoreRequest.CoreApi = new GameCoreApi();
        GameSchemas.Install();
        InitGuide();
    }

    /// <summary>Loads the tables that the menus look rows up in.</summary>
    public static void DataLoad() => GameSchemas.LoadTables();
}

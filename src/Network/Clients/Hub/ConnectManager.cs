namespace Kiv.Halvex;

using System.Diagnostics;
using Hexmarch;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// Owns the process's three connections: game server, centre and local network. The last two exclude each other, and
/// whichever runs carries the rooms. For the main thread.
/// </summary>
public static partial class ConnectManager
{
    public const string DefaultSettingsAssetFile = "HalvexServerSettings";
    public const int LocalNetworkPort = 8081;

    private static readonly long StartedAt = Stopwatch.GetTimestamp();

    public static readonly Dravin GameClient = new();
    public static readonly Vorlan CenterClient = new();
    public static readonly P2PServer P2PServer = new();

    public static ClientIpCustom? Custom { get; set; }
    public static HalvexServerSettings? ServerSettings { get; set; }
    public static LogLevel logLevel { get; set; }
    public static bool isOfflineMode { get; internal set; } = true;

    /// <summary>
    /// Where other devices are looked for. A host whose port is taken listens on one of the next ones. With none, nothing
    /// is broadcast.
    /// </summary>
    public static int[] DiscoveryPorts { get; set; } =
    [.. Enumerable.Range(LocalNetworkPort, UdpServer.SparePorts + 1)];

    /// <summary>Asks the application for a player's record.</summary>
    public static Action<GamePlayer>? OnPlayerInit
    {
        get => GamePlayer.OnPlayerInit;
        set => GamePlayer.OnPlayerInit = value;
    }
    public static Func<GamePlayer, Task>? OnPlayerInitTask
    {
        get => GamePlayer.OnPlayerInitTask;
        set => GamePlayer.OnPlayerInitTask = value;
    }
    public static Action<TeamPlayer, object?[]>? OnTeamChangeInfoPlayer { get; set; }
    public static Func<object?[], Json>? OnTeamChangeInfo { get; set; }

    /// <summary>Shows an error text to the player.</summary>
    public static Action<string>? OnError { get; set; }

    public static VorlanRoomService VorlanRoomService => VorlanRoomService.Listener;
    public static P2PRoomService P2PRoomService => P2PRoomService.Listener;
    public static IRoomService RoomService => P2PServer.IsRuning ? P2PRoomService : VorlanRoomService;
    public static RoomRuntimeAction RoomRuntimeAction => RoomService;

    /// <summary>The player is in a room.</summary>
    public static bool RoomRuntime => RoomService.CurrentRoom is not null;
    public static bool RoomRuntimeMaster => RoomService.IsMaster();
    public static bool RoomRuntimeRunning => RoomService.IsRunning();

    public static string GameServerAddress =>
        ServerSettings is { } settings ? UrlOf(settings.GetGameServerAddress()) : "";
    public static string CenterServerAddress =>
        ServerSettings is { } settings ? UrlOf(settings.GetCenterServerAddress()) : "";

    /// <summary>Starts the pump.</summary>
    public static void Init() => DispatchManager.Start();

    /// <summary>Milliseconds since the first use of the network.</summary>
    public static long LocalTimestamp() => (long)Stopwatch.GetElapsedTime(StartedAt).TotalMilliseconds;

    /// <summary>Applies the settings. Without any, the game is offline.</summary>
    public static void UpdateSetting()
    {
        var settings = ServerSettings ?? new();
        if (logLevel == LogLevel.Error)
            logLevel = settings.Logging;
        if (GameClient.logLevel == LogLevel.Error)
            GameClient.logLevel = settings.NetworkLogging;
        GameClient.SetApp(settings.AppId, settings.Version, settings.Token);
        CenterClient.SetApp(settings.AppId, settings.Version, settings.Token);
        isOfflineMode = settings.HostType == HostingOption.OfflineMode;
    }

    /// <summary>A value that is empty or "NULL" keeps the old one.</summary>
    public static void UpdateLink(string? gameLink, string? centerLink, string? protocol)
    {
        if (ServerSettings is not { } settings)
            return;
        settings.GameServerLink = Given(gameLink) ?? settings.GameServerLink;
        settings.CenterServerLink = Given(centerLink) ?? settings.CenterServerLink;
        settings.ProtocolPrefix = Given(protocol) ?? settings.ProtocolPrefix;

        static string? Given(string? value) => value is "" or "NULL" ? null : value;
    }

    public static void SetGameListener(NetworkListener listener)
    {
        if (ServerSettings is null)
            LogTools.Error("Can't connect: the settings asset HalvexServerSettings is missing");
        else if (GameClient.State != ConnectionState.Disconnected)
            LogTools.Warn("Connect refused: the client is not disconnected. Current state: " + GameClient.State);
        else if (!isOfflineMode)
            Bind(GameClient, listener);
    }

    public static void SetCenterListener(NetworkListener listener) => Bind(CenterClient, listener);

    public static bool Connect() => isOfflineMode || GameClient.Connect(GameServerAddress);

    public static void StartCenter()
    {
        LogTools.Process("[ConnectManager] 启动Center...{0} {1}", [CenterClient.IsRuning, P2PServer.IsRuning]);
        if (CenterClient.IsRuning)
            return;
        CenterClient.Custom = Custom;
        StopP2p();
        CenterClient.Connect();
    }

    public static void StopCenter()
    {
        if (CenterClient.IsStarting)
            CenterClient.Close();
    }

    public static void StartP2p()
    {
        if (P2PServer.IsRuning)
            return;
        StopCenter();
        P2PServer.StartServer(LocalNetworkPort, DiscoveryPorts);
        P2PRoomService.proxy?.Join();
    }

    public static void StopP2p()
    {
        if (!P2PServer.IsRuning)
            return;
        if (P2PRoomService.CurrentRoom is not null)
            P2PRoomService.Leave();
        P2PServer.Close();
    }

    /// <summary>
    /// Leaves a running match as a broken line would. Without a goodbye, the centre, or the host on the local network, keeps the
    /// player's seat for a while.
    /// </summary>
    public static void AbandonMatch()
    {
        if (VorlanRoomService.IsRunning())
            CenterClient.Abandon();
        if (P2PRoomService.IsRunning() && !P2PRoomService.IsMaster())
            P2PServer.Close();
    }

    public static void SimulateDisconnect() => CenterClient.SimulateDisconnect();

    internal static string UrlOf(string address) => $"{ServerSettings?.ProtocolPrefix}://{address}";

    private static void Bind<T>(T client, NetworkListener listener)
        where T : Network.Client, ClientListener
    {
        client.listener = listener;
        client.Custom = Custom;
        listener.Add(client);
    }
}

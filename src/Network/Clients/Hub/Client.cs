namespace Kiv.Halvex;

using Hexmarch;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// The application's door to the network. Its first use wires the clients and services together and starts the pump.
/// </summary>
public static class Client
{
    public const string version = "1.1";

    /// <summary>The events of the game-server connection.</summary>
    public static readonly NetworkListener Listener = new();
    public static readonly NetworkListener CenterListener = new();

    static Client()
    {
        ConnectManager.Init();
        ChatService.Register(ConnectManager.CenterClient, ServiceNumber.Chat);
        VorlanRoomService.Register(ConnectManager.CenterClient, ServiceNumber.Rooms);
        VorlanMatchService.Register(ConnectManager.CenterClient, ServiceNumber.Matchmaking);
        P2PRoomService.Register(ConnectManager.P2PServer, ServiceNumber.Rooms);
        DefaultSettings("");
    }

    public static Action<GamePlayer>? OnPlayerInit
    {
        get => ConnectManager.OnPlayerInit;
        set => ConnectManager.OnPlayerInit = value;
    }
    public static Func<GamePlayer, Task>? OnPlayerInitTask
    {
        get => ConnectManager.OnPlayerInitTask;
        set => ConnectManager.OnPlayerInitTask = value;
    }
    public static Action<TeamPlayer, object?[]>? OnTeamChangeInfoPlayer
    {
        get => ConnectManager.OnTeamChangeInfoPlayer;
        set => ConnectManager.OnTeamChangeInfoPlayer = value;
    }
    public static Func<object?[], Json>? OnTeamChangeInfo
    {
        get => ConnectManager.OnTeamChangeInfo;
        set => ConnectManager.OnTeamChangeInfo = value;
    }
    public static Action<string>? OnError
    {
        get => ConnectManager.OnError;
        set => ConnectManager.OnError = value;
    }

    /// <summary>Offline, the game server counts as connected and no link to a server is driven.</summary>
    public static bool OfflineMode
    {
        get => ConnectManager.isOfflineMode;
        set
        {
            if (value == OfflineMode)
                return;
            if (value && Game.IsRuning)
            {
                LogTools.Error("Can't start OFFLINE mode while connected!");
                return;
            }
            if (Game.State != ConnectionState.Disconnected)
                Game.Close();
            ConnectManager.isOfflineMode = value;
        }
    }

    public static bool Connected => OfflineMode || Game.IsConnected;
    public static bool IsRunning => OfflineMode || Game.IsRuning;

    /// <summary>The game server's clock; offline, a local one that wraps at 32 bits.</summary>
    public static long ServerMillisecond =>
        OfflineMode ? unchecked((int)ConnectManager.LocalTimestamp()) : Game.ServerTimestamp;
    public static long LocalMillisecond => Game.LocalTimestamp();
    public static long PingTime => Game.PingTime;

    // These three are seconds.
    public static long LocalTimestamp => LocalMillisecond / 1000;
    public static long LastPingTimestamp => Game.LastPingTimestamp / 1000;
    public static long LastTimestamp => Game.LastTimestamp / 1000;

    public static RoomRuntimeAction RoomRuntimeAction => ConnectManager.RoomRuntimeAction;
    public static bool RoomRuntimeMaster => ConnectManager.RoomRuntimeMaster;

    private static Dravin Game => ConnectManager.GameClient;
    private static Vorlan Centre => ConnectManager.CenterClient;

    /// <summary>
    /// Loads and applies the settings of that name, the usual ones for an empty name. Null when they are missing.
    /// </summary>
    public static HalvexServerSettings? DefaultSettings(string? file = "")
    {
        var name = string.IsNullOrEmpty(file) ? ConnectManager.DefaultSettingsAssetFile : file;
        ConnectManager.ServerSettings = BuiltIn.Load<HalvexServerSettings>(name);
        ConnectManager.UpdateSetting();
        return ConnectManager.ServerSettings;
    }

    public static void UpdateLink(string? gameLink, string? centerLink, string? protocol) =>
        ConnectManager.UpdateLink(gameLink, centerLink, protocol);

    public static void BindCustom(ClientIpCustom? custom) => ConnectManager.Custom = custom;

    /// <param name="address">Host and port, without a scheme.</param>
    public static void BindCenter(string address) => Centre.SwitchConnect(ConnectManager.UrlOf(address));

    public static void SetStatic(bool on) => ConnectManager.SetStatic(on);

    public static void Stat() => ConnectManager.Stat();

    public static Namespace Of(byte ns) => Game.Of(ns);

    /// <summary>
    /// Connects to the game server. The centre is only prepared: it opens when one of its services joins.
    /// </summary>
    public static bool Connect()
    {
        if (Centre.url.Length == 0)
            Centre.SwitchConnect(ConnectManager.CenterServerAddress);
        ConnectManager.SetGameListener(Listener);
        ConnectManager.SetCenterListener(CenterListener);
        return ConnectManager.Connect();
    }

    public static bool Reconnect() => Game.Reconnect();

    public static bool ReconnectCenter() => Centre.Reconnect();

    public static void Close()
    {
        Game.Close();
        Centre.Close();
    }

    /// <summary>Offline, this only leaves offline mode.</summary>
    public static void Disconnect()
    {
        if (OfflineMode)
            OfflineMode = false;
        else
            Close();
    }

    /// <summary>Server seconds as local seconds.</summary>
    public static long FixTimestamp(long timestamp) => timestamp - Game.DiffTimestamp / 1000;

    public static long FixMillisecond(long millisecond) => millisecond - Game.DiffTimestamp;
}

namespace Kiv.Halvex.Logic;

using global::Core;
using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>
/// The client of the centre's feed of map nodes. It joins one shared map and hears of the blocks that it registers.
/// <see cref="CooperateConnect"/> drives it; any thread may call.
/// </summary>
public partial class ChessService : NetworkListener, ServiceListener, MapNodeFeed, ServiceAuthPlugin
{
    public static readonly ChessService Listener = new();

    private static readonly Lock RegisterLock = new();
    private static readonly List<Vector2Int> RegisterList = [];

    /// <summary>Changes of the list that wait for the connection, or for its token to be accepted.</summary>
    private static readonly Queue<(ChessEvent What, Vector2Int Position)> Unsent = [];
    private static VorlanProxy _proxy = null!;
    private static ServiceAuthPlugin? _plugin;
    private static ChessDataListener? _data;
    private static ChessStatusListener? _status;
    private static Action<bool>? _joinCallback;
    private static Vector2Int _block;
    private static byte _level;

    protected ChessService() { }

    public static string MapId { get; set; } = "";

    public static void Register(Vorlan vorlan, byte no) => Attach(vorlan, no, Listener);

    public static void Plugin(ServiceAuthPlugin? plugin) => _plugin = plugin;

    public static void RefreshToken(string token) => _proxy.Auth(token);

    public static bool IsConnect() => _proxy.IsConnected;

    /// <param name="callback">Once the connection has been asked for, it runs again with every reconnect.</param>
    public static void Join(string mapNoId, Vector2Int block, ChessDataListener? listener, Action<bool> callback)
    {
        ClearRegistrations();
        if (mapNoId != MapId || !_proxy.IsRuning || !_proxy.join)
        {
            MapId = mapNoId;
            _block = block;
            _data = listener;
            if (!ConnectManager.isOfflineMode && !(_proxy.join && _proxy.IsConnected))
            {
                _joinCallback = callback;
                _proxy.Join();
                return;
            }
        }
        else if (!_proxy.IsConnected)
        {
            ConnectManager.CenterClient.Reconnect();
        }

        callback(true);
    }

    /// <summary>Announces map, block and level to the server.</summary>
    public static void Switch(ChessStatusListener? listener)
    {
        LogTools.Info("[ Chess ] switch {0}", [RegisterList.Count]);
        if (!_proxy.IsConnected)
            return;
        _status = listener;
        Send(ChessEvent.SwitchMap, MapId, SerializeByte.Vector2Byte(_block));
        listener?.SwitchMap(MapId);
        SendLevel();
    }

    /// <summary>Drops all registrations. Without a connection the level goes out with the next switch.</summary>
    public static void Level(byte level)
    {
        if (level == _level)
            return;
        LogTools.Info("[ Chess ] level {0}", [level]);
        _level = level;
        if (!_proxy.IsConnected)
            return;
        ClearRegistrations();
        SendLevel();
    }

    public static void Leave()
    {
        _proxy.Leave();
        ClearRegistrations();
        _status?.Leave();
    }

    /// <summary>Asks for the notices of the block with this centre.</summary>
    public static void Register(Vector2Int position)
    {
        lock (RegisterLock)
        {
            if (RegisterList.Contains(position))
                return;
            RegisterList.Add(position);
            Unsent.Enqueue((ChessEvent.Register, position));
            SendRegistrations();
        }
    }

    public static void UnRegister(Vector2Int position)
    {
        lock (RegisterLock)
        {
            if (!RegisterList.Remove(position))
                return;
            Unsent.Enqueue((ChessEvent.UnRegister, position));
            SendRegistrations();
        }
    }

    /// <summary>Sends every registration again.</summary>
    public static void RegisterInit()
    {
        lock (RegisterLock)
        {
            RegisterList.ForEach(position => Unsent.Enqueue((ChessEvent.Register, position)));
            SendRegistrations();
        }
    }

    public override void OnConnect(bool success)
    {
        _joinCallback?.Invoke(success);
        SendRegistrations();
    }

    public override void OnReconnect(bool success)
    {
        ClearRegistrations();
        _joinCallback?.Invoke(success);
    }

    protected static void Attach(Vorlan vorlan, byte no, ChessService listener)
    {
        _proxy = vorlan.Register(no, listener);
        _proxy.Plugin(listener);
    }

    private static void SendLevel()
    {
        Send(ChessEvent.SwitchLevel, _level);
        _status?.SwitchLevel(_level);
    }

    private static void SendRegistrations()
    {
        lock (RegisterLock)
        {
            while (_proxy.IsConnected && !_proxy.waitAuth && Unsent.TryDequeue(out var change))
            {
                LogTools.Info("[ Chess ] {0}:{1}", [change.What, change.Position]);
                Send(change.What, SerializeByte.Vector2Byte(change.Position));
            }
        }
    }

    private static void ClearRegistrations()
    {
        lock (RegisterLock)
        {
            RegisterList.Clear();
            Unsent.Clear();
        }
    }

    // All in one way of sending, or a change of level could overtake a registration of the level before.
    private static void Send(ChessEvent what, params object[] values) => _proxy.Send((byte)what, Wire.Encode(values));

    void ServiceAuthPlugin.OnAuthSuccess()
    {
        SendRegistrations();
        _plugin?.OnAuthSuccess();
    }

    void ServiceAuthPlugin.OnAuthRefresh(string reason) => _plugin?.OnAuthRefresh(reason);

    void ServiceAuthPlugin.OnAuthWait() => _plugin?.OnAuthWait();

    void MapNodeFeed.Register(Vorlan vorlan, byte no) => Attach(vorlan, no, this);

    void MapNodeFeed.Plugin(ServiceAuthPlugin plugin) => Plugin(plugin);

    void MapNodeFeed.RefreshToken(string token) => RefreshToken(token);

    void MapNodeFeed.Join(string mapNoId, Vector2Int block, ChessDataListener? listener, Action<bool> callback) =>
        Join(mapNoId, block, listener, callback);

    void MapNodeFeed.Switch(ChessStatusListener? listener) => Switch(listener);

    void MapNodeFeed.Level(byte level) => Level(level);

    void MapNodeFeed.Leave() => Leave();
}

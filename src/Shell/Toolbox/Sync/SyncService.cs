namespace Kiv.Halvex.Logic;

using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv.Halvex.Network;

/// <summary>
/// Keeps the networked entities of the players in one area in step, through the centre. All of it runs on the main
/// thread: what the network reports on another one is handed over.
/// </summary>
public sealed partial class SyncService : NetworkListener, ServiceListener, FrameDispatch, ObjectSync, ServiceAuthPlugin
{
    public static readonly SyncService Listener = new();

    private static VorlanProxy _proxy = null!;
    private static ServiceAuthPlugin? _plugin;
    private static PlayerFactory? _players;
    private static SyncListener? _areaListener;
    private static BroadcastListener? _broadcastListener;
    private static TimeListener? _timeListener;
    private static ClusterListener? _clusterListener;
    private static Action<bool>? _joinCallback;
    private static EntityWorld? _entityWorld;

    private SyncService()
    {
        ConnectManager.RegisterFrame(this);
        OnConnectEvent += success => OnMainThread(() => OnConnected(success));
        OnReconnectingEvent += () => OnMainThread(OnLineLost);
        OnReconnectEvent += success => OnMainThread(() => OnReconnected(success));
        OnDisconnectEvent += () => OnMainThread(() => Leave(force: true));
    }

    public static bool area { get; private set; }

    /// <summary>Offline, entities are completed at once and nothing is sent.</summary>
    public static bool online { get; private set; }

    /// <summary>The block size that the server has announced.</summary>
    public static int gap { get; private set; }
    public static GamePlayer? localPlayer { get; private set; }

    /// <summary>Where linked entities live: the stage's world, unless another one is set.</summary>
    internal static EntityWorld? EntityWorld => _entityWorld ?? Stage.World;

    public static void Register(Vorlan vorlan, byte no)
    {
        _proxy = vorlan.Register(no, Listener);
        _proxy.Plugin(Listener);
    }

    public static void RefreshToken(string token) => _proxy.Auth(token);

    public static void SetEntityWorld(EntityWorld? world) => _entityWorld = world;

    /// <summary>Inside an area it only calls back.</summary>
    public static void Join(PlayerFactory players, bool online, Action<bool>? callback)
    {
        var needsCentre = online && !ConnectManager.isOfflineMode;
        if (!area)
        {
            _players = players;
            localPlayer = players.GetLocalPlayer();
            SyncService.online = needsCentre;
            _nextPassTime = 0;
            ConnectManager.frameStatus = true;
        }

        // Last, because the callback may enter an area at once.
        if (needsCentre && !(_proxy.join && _proxy.IsConnected))
        {
            _joinCallback = callback;
            _proxy.Join();
        }
        else
        {
            callback?.Invoke(true);
        }
    }

    /// <summary>A listener that hears no broadcasts or timed events leaves them with the one before.</summary>
    public static void StartInit(SyncListener listener)
    {
        _areaListener = listener;
        _broadcastListener = listener as BroadcastListener ?? _broadcastListener;
        _timeListener = listener as TimeListener ?? _timeListener;
        _clusterListener = listener as ClusterListener ?? _clusterListener;
        foreach (var esse in Registry.Values)
            esse.ForgetSentInfo();
    }

    /// <summary>No message of the present servers leads here: an area is one bucket.</summary>
    public static void OnSwitchBucket() => _clusterListener?.OnSwitchBucket();

    /// <param name="vision">0 leaves it to the server.</param>
    public static void SwitchArea(string areaId, SyncMode mode, int vision) =>
        SwitchArea(Wire.EncodeShort(vision > 0 ? [areaId, (byte)mode, vision] : [areaId, (byte)mode]));

    public static void SwitchArea(byte[] configuration)
    {
        Pass(isFull: true);
        LeaveEntities();
        area = true;
        SendBytes(SyncEvent.Switch, configuration);
    }

    /// <param name="force">Also gives up the connection, unless another service needs it.</param>
    public static void Leave(bool force)
    {
        ConnectManager.frameStatus = false;
        Pass(isFull: true);
        LeaveEntities();
        area = false;
        if (!force || !_proxy.join)
            return;
        // What still waits would miss the closing connection, and leave with the next one.
        _proxy.OutQueue();
        _proxy.Leave();
    }

    /// <summary>Asks for the block size.</summary>
    public static void SyncGap() => Send(SyncEvent.Setting, (byte)SettingType.Gap);

    /// <summary>The shown objects with a component of this class or interface, each once.</summary>
    public static HashSet<SceneObject> FindSceneObjects<T>()
        where T : class => [.. Scenes.FindAll<T>().OfType<Component>().Select(component => component.SceneObject)];

    internal static bool IsLocal(string? userId) => userId is not null && userId == localPlayer?.UserId;

    private static GamePlayer? GetPlayer(string userId) => userId.Length == 0 ? null : _players?.GetPlayer(userId);

    private static void OnConnected(bool success)
    {
        if (success)
            SyncGap();
        var callback = _joinCallback;
        _joinCallback = null;
        callback?.Invoke(success);
    }

    private static void OnLineLost()
    {
        ConnectManager.frameStatus = false;
        LeaveEntities();
    }

    private static void OnReconnected(bool success)
    {
        if (!success)
            return;
        ConnectManager.frameStatus |= area;
        SyncGap();
    }

    private static void Send(SyncEvent what, params object?[] values) => SendBytes(what, Wire.EncodeShort(values));

    // All as packets, because the proxy keeps the order only within one way of sending.
    private static void SendBytes(SyncEvent what, byte[] body)
    {
        if (online)
            _proxy.SendObject((byte)what, new EncodedPacket(body));
    }

    private static void OnMainThread(Action work)
    {
        if (Stage.MainThread.IsCurrent)
            work();
        else
            Stage.MainThread.Post(work);
    }

    void ServiceAuthPlugin.OnAuthSuccess() => OnMainThread(() => _plugin?.OnAuthSuccess());

    void ServiceAuthPlugin.OnAuthRefresh(string reason) => OnMainThread(() => _plugin?.OnAuthRefresh(reason));

    void ServiceAuthPlugin.OnAuthWait() => OnMainThread(() => _plugin?.OnAuthWait());

    Type ObjectSync.SceneObjectType => typeof(SceneObject);

    void ObjectSync.Register(Vorlan vorlan, byte no) => Register(vorlan, no);

    void ObjectSync.RefreshToken(string token) => RefreshToken(token);

    void ObjectSync.Plugin(ServiceAuthPlugin plugin) =>
        OnMainThread(() =>
        {
            _plugin = plugin;
            // A game room gives no token of its own: there the one of the centre's room service counts.
            if (!online || !_proxy.waitAuth)
                plugin.OnAuthSuccess();
        });

    void ObjectSync.Join(PlayerFactory players, bool online, Action<bool> callback) =>
        OnMainThread(() => Join(players, online, callback));

    void ObjectSync.StartInit(SyncListener listener) => OnMainThread(() => StartInit(listener));

    void ObjectSync.SwitchArea(string areaId, SyncMode mode, int vision) =>
        OnMainThread(() => SwitchArea(areaId, mode, vision));

    void ObjectSync.SwitchArea(byte[] configuration) => OnMainThread(() => SwitchArea(configuration));

    void ObjectSync.Leave(bool force) => OnMainThread(() => Leave(force));

    void ObjectSync.Bind(SyncedEntity entity) => Bind((NetworkEsse)entity);

    uint ObjectSync.NetworkIdOf(object sceneObject) => Find((SceneObject)sceneObject)?.Id ?? 0;

    object? ObjectSync.FindSceneObject(uint networkId) => Get(networkId)?.syncSceneObject;

    GamePlayer? ObjectSync.GetPlayer(string userId) => GetPlayer(userId);

    private sealed record EncodedPacket(byte[] Body) : DataPacket
    {
        public void Packet(Stream stream) => stream.Write(Body);
    }
}

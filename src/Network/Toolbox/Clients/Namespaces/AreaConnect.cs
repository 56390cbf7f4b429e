/*
 * Drives one connection to the game server through a shared area's life: connect, join, edit or
 * exchange data, leave. Connect moves the status to Wait or Ready, Join sends the token, and the
 * server's OnJoin notice brings the status to In through Enter, which also takes the area's flags
 * from the notice. Object synchronisation runs alongside: it is prepared in Join, joined in Enter
 * and left in Leave. The state is static, so there is one area, one listener and one bound entity
 * at a time.
 */
namespace Kiv.Halvex.Logic;

using System.Numerics;
using Kiv.Halvex.Network;

/// <summary>
/// The values are the codes of the messages, Join being 0 and OnJoin 6, so inserting or reordering
/// members changes the protocol.
/// </summary>
public enum AreaEvent : byte
{
    Join,
    Leave,
    Auth,
    Load,
    Edit,
    Process,
    OnJoin,
}

public enum GameAreaStatus : byte
{
    /// <summary>
    /// Holds only until the first Connect.
    /// </summary>
    None,
    Wait,
    Ready,
    In,
}

public enum GameAreaType : byte
{
    Small,
    World,
}

public interface GameAreaListener : SyncListener
{
    void OnEnterArea(GameAreaType type, Vector3 position);

    /// <summary>The items as they came; for a peer's message that is one item, its MessagePack bytes.</summary>
    void OnProcessArea(object?[] data);
}

/// <summary>
/// Takes the player into a shared area of the game server: a place whose content is loaded and edited by position, and
/// whose objects are kept in step. A step in the wrong status throws.
/// </summary>
public sealed class AreaConnect : NamespaceClient
{
    /// <summary>
    /// Static initialisers run in textual order, so StatusLock is still null while this constructor
    /// runs; the constructor may subscribe but must not take the lock.
    /// </summary>
    public static readonly AreaConnect Listener = new();

    private static readonly Lock StatusLock = new();
    private static GameAreaListener? _area;

    /// <summary>Whose position is reported on leaving.</summary>
    private static SyncedEntity? _core;

    private AreaConnect()
        : base(number: 10) => OnConnectEvent += OnConnected;

    public static GameAreaStatus Status { get; private set; }
    public static bool NeedSync { get; private set; }
    public static bool CanEdit { get; private set; }

    /// <summary>The area remembers where the player leaves it.</summary>
    public static bool UpdateLocation { get; private set; }

    private static PositionSerializeFormatter Positions => PositionSerializeFormatter.instance;

    /// <summary>When the callback gets true, an area can be joined.</summary>
    public static void Connect(string versionToken, Action<bool>? callback)
    {
        lock (StatusLock)
        {
            // Set before ConnectOnce, because OnConnected raises only Wait to Ready and a success
            // must find Wait here.
            Status = Listener.n.IsConnected ? GameAreaStatus.Ready : GameAreaStatus.Wait;
            NeedSync = CanEdit = UpdateLocation = false;
        }
        Listener.ConnectOnce("token=" + versionToken, callback);
    }

    public static void Join(string token, GameAreaListener listener)
    {
        // Offline mode skips the status check.
        if (Status != GameAreaStatus.Ready && !ConnectManager.isOfflineMode)
            throw new InvalidOperationException("[ Area ] status need Ready， now:" + Status);
        // Stored before the request goes out, since the answer reaches the game through this
        // field.
        _area = listener;
        ConnectManager.ObjectSync.StartInit(listener);
        Listener.Emit(AreaEvent.Join, [token]);
    }

    public static void Leave(Action? callback)
    {
        Vector3? position;
        lock (StatusLock)
        {
            if (Status != GameAreaStatus.In)
                throw new InvalidOperationException("[ Area ] not in");
            Status = GameAreaStatus.Ready;
            // Null only if the area wants the location and no entity is bound; an area that does
            // not want it gets zero.
            position = UpdateLocation ? _core?.position : Vector3.Zero;
        }
        if (position is null)
        {
            LogTools.Error("[ Area ] need update location, but not bind esse");
            return;
        }
        ConnectManager.ObjectSync.Leave(force: true);
        // Reply and error both end in Left, so a refused request still disconnects and runs the
        // callback.
        Listener.Ask(AreaEvent.Leave, [Positions.Serialize(position)], _ => Left(), _ => Left());

        void Left()
        {
            Listener.n.Disconnect();
            Clear(callback);
        }
    }

    /// <summary>The callback is not called after an error.</summary>
    public static void Load(Vector3 position, Action<byte[]?> callback) =>
        Listener.Ask(AreaEvent.Load, [Positions.Serialize(position)], reply => callback(reply[0] as byte[]));

    public static void Edit(Vector3 position, byte[] content)
    {
        // Without the edit right the call is dropped silently, whereas Process throws in the wrong
        // status.
        if (CanEdit)
            Listener.Emit(AreaEvent.Edit, [Positions.Serialize(position), content]);
    }

    public static void Process(object?[] data)
    {
        if (Status != GameAreaStatus.In)
            throw new InvalidOperationException("[ Area ] status need in, now:" + Status);
        Listener.Emit(AreaEvent.Process, [Wire.Encode(data)]);
    }

    public static void Bind(SyncedEntity esse)
    {
        // Kept so that Leave can read the position at the moment of leaving.
        _core = esse;
        ConnectManager.ObjectSync.Bind(esse);
    }

    public static void Clear(Action? callback)
    {
        _core = null;
        callback?.Invoke();
    }

    protected override void OnNotice(byte eb, object?[] param)
    {
        switch ((AreaEvent)eb)
        {
            case AreaEvent.Auth:
                ConnectManager.ObjectSync.RefreshToken(new Items(param).Text(0));
                break;
            case AreaEvent.Process:
                _area?.OnProcessArea(param);
                break;
            case AreaEvent.OnJoin:
                Enter(new(param));
                break;
            default:
                LogTools.Error("AreaEvent is error:" + eb);
                break;
        }
    }

    private void OnConnected(bool success)
    {
        lock (StatusLock)
        {
            // A success in any other status changes nothing, so a player who is In stays In.
            if (success && Status == GameAreaStatus.Wait)
                Status = GameAreaStatus.Ready;
        }
        OnConnectAction?.Invoke(success);
    }

    /// <summary>
    /// Items: 0 type, 1 edit, 2 sync, 3 location, 4 configuration, 5 entry position. Item 5 is read
    /// only if flag 3 is set; otherwise the entry is zero.
    /// </summary>
    private void Enter(Items items)
    {
        var type = (GameAreaType)items.Byte(0);
        var configuration = items.Bytes(4);
        var entry = items.Flag(3) ? (Vector3)Positions.Deserialize(items.Bytes(5)) : Vector3.Zero;
        lock (StatusLock)
        {
            CanEdit = items.Flag(1);
            NeedSync = items.Flag(2);
            UpdateLocation = items.Flag(3);
            Status = GameAreaStatus.In;
        }
        ConnectManager.ObjectSync.Join(
            AuthConnect.factory,
            NeedSync,
            success =>
            {
                if (!success)
                {
                    // A failed join of the synchronisation is reported like a failed connection,
                    // and OnEnterArea is not called.
                    OnConnected(false);
                    return;
                }
                // The configuration is applied first, so the listener enters after the switch was
                // requested.
                ConnectManager.ObjectSync.SwitchArea(configuration);
                _area?.OnEnterArea(type, entry);
            }
        );
    }
}

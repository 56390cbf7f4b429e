/*
 * Holds the state of the shared map this client is on and turns server notices into calls on the
 * bound listeners. Connect binds listeners and opens the line, SwitchMap asks for a map and
 * receives its block, and Join enters the feed with both. OnFeedJoined and OnAuthSuccess may come
 * in either order; both end in ReportWhenReady, which reports once the two have happened. Other
 * server messages arrive in OnNotice, which picks the listener by event number. A lost line leaves
 * the feed and clears the readiness flags, so both events are needed again.
 */
namespace Kiv.Halvex.Logic;

using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>
/// The values travel as bytes, so position matters: RegisterAccount is 0 and IdleManager 21. A new
/// member in the middle of a run would shift those after it, up to the next explicit number, and
/// break the match with the server.
/// </summary>
public enum CooperateEvent : byte
{
    RegisterAccount,
    ApplyAccount,
    SwitchMap,
    OperateData,
    GetData,
    ListData,
    PartData,
    Register,
    UnRegister,
    AddSchedule,
    TaskDistttp,
    GetTasks,
    FinishTask,
    AddTask,
    PathFinding,
    DataPathFinding,
    QueryPathFinding,
    QueryMap,
    RefreshAuth,
    ApplyManager,
    OnReleaseManager,
    IdleManager,
    OnSwitchManager,
    OnAllocManager,
    OnNoticeNode = 120,
    OnAccount,
    OnAuth,
    OnNoticeCreate = 126,
    OnNoticeUpdate,
    OnNoticeDelete,
    OnManagerCreate,
    OnManagerUpdate,
    OnManagerDelete,
    OnTask = 140,
}

/// <summary>
/// Read from the first byte of the reply to a switch, so the numbers are fixed by the protocol.
/// Empty is also what the caller gets when the request itself fails.
/// </summary>
public enum MapStatus : byte
{
    Empty,
    Stop,
    Wait,
    Success,
    Fail,
}

/// <summary>
/// The client of shared maps: accounts, operations and tasks go through the game server, while the live nodes of a map
/// come from the centre's feed, which this client joins and authenticates.
/// </summary>
public sealed partial class CooperateConnect : NamespaceClient, ServiceAuthPlugin
{
    /// <summary>
    /// The constructor is private, so the static methods and the feed's plugin calls work on this
    /// one instance.
    /// </summary>
    public static readonly CooperateConnect Listener = new();

    /// <summary>
    /// Makes testing _isAuth and _waitReady and clearing the latter one step, since their events
    /// may come on different threads.
    /// </summary>
    private readonly Lock _lock = new();
    private CooperateAccountListener? _account;
    private CooperateRenderListener? _render;
    private CooperateNoticeListener? _notices;
    private CooperateManagerNoticeListener? _manager;
    private CooperateTaskListener? _tasks;
    private ChessDataListener? _data;
    /// <summary>
    /// X is the size and Y the gap. It is zero until a switch succeeds, and again after Disconnect.
    /// </summary>
    private Vector2Int _block;
    private string? _mapNoId;

    /// <summary>The feed has accepted its token.</summary>
    private bool _isAuth;

    /// <summary>The feed was joined before that.</summary>
    private bool _waitReady;

    /// <summary>The last switch named the map that was current already.</summary>
    private bool _reconnect;

    private CooperateConnect()
        : base(number: 4)
    {
        // First connection and reconnection report to the same action, so its receiver cannot tell
        // them apart.
        OnConnectEvent += success => OnConnectAction?.Invoke(success);
        OnReconnectEvent += success => OnConnectAction?.Invoke(success);
        OnReconnectingEvent += OnLineLost;
    }

    public static int Size => Listener._block.X;
    public static int Gap => Listener._block.Y;
    public static string? MapNoId => Listener._mapNoId;

    private static MapNodeFeed Feed => ConnectManager.MapNodeFeed;

    /// <summary>
    /// Null removes the listener here, unlike in the Bind methods, where null keeps the one before.
    /// The feed gets it at the next Join.
    /// </summary>
    public static void SetChess(ChessDataListener? listener) => Listener._data = listener;

    public static void BindUpdateNotice(CooperateNoticeListener? listener) =>
        Listener._notices = listener ?? Listener._notices;

    public static void BindTask(CooperateTaskListener? listener) => Listener._tasks = listener ?? Listener._tasks;

    /// <summary>
    /// A missing listener keeps the one from before. With a manager's listener, the client offers to manage maps.
    /// </summary>
    public static void Connect(
        CooperateAccountListener? account,
        CooperateRenderListener? render,
        CooperateManagerNoticeListener? manager,
        Action<bool>? callback
    )
    {
        Listener._account = account ?? Listener._account;
        Listener._render = render ?? Listener._render;
        Listener._manager = manager ?? Listener._manager;
        // The plugin is set before the connection is opened, so the feed's authentication calls
        // have a receiver by then.
        Feed.Plugin(Listener);
        // The query depends on the manager passed in this call, not on one kept from an earlier
        // call.
        Listener.ConnectOnce(manager is null ? "" : "&server=1", callback);
    }

    public static void Disconnect()
    {
        // Forgetting the map makes a later switch to the same name count as a new entry. The
        // listeners stay bound.
        Listener._mapNoId = null;
        Listener._block = default;
        Listener.n.Disconnect();
        Feed.Leave();
    }

    public static void SwitchMap(string? mapNoId, bool tmp, Action<MapStatus, int, int> callback)
    {
        // Must come before the assignment below, or it would be true for any map. With "a"
        // current, a switch to "a" gives true and one to "b" gives false.
        Listener._reconnect = mapNoId == MapNoId;
        // Set when the switch is asked for, so MapNoId names the new map before the server has
        // answered.
        Listener._mapNoId = mapNoId;
        LogTools.Process("Cooperate switch:" + mapNoId);
        Listener.Ask(
            CooperateEvent.SwitchMap,
            [mapNoId ?? "", tmp],
            reply => OnSwitched(reply, callback),
            Reporting(_ => callback(MapStatus.Empty, 0, 0))
        );
    }

    /// <summary>
    /// Joins the feed of the current map. Readiness is reported once it is joined and has accepted its token.
    /// </summary>
    public static void Join() => Feed.Join(MapNoId ?? "", Listener._block, Listener._data, Listener.OnFeedJoined);

    public static void Leave() => Feed.Leave();

    public static void ChangeLevel(byte level) => Feed.Level(level);

    /// <summary>
    /// Holds back the ready report until the next OnAuthSuccess.
    /// </summary>
    public void OnAuthWait() => _isAuth = false;

    /// <summary>
    /// The new token reaches the feed through RefreshAuth; acceptance is then expected to come back
    /// as OnAuthSuccess.
    /// </summary>
    public void OnAuthRefresh(string reason)
    {
        _isAuth = false;
        RefreshAuth();
    }

    public void OnAuthSuccess()
    {
        lock (_lock)
            _isAuth = true;
        ReportWhenReady();
    }

    protected override void OnNotice(byte eb, object?[] param)
    {
        var items = new Items(param);
        switch ((CooperateEvent)eb)
        {
            case CooperateEvent.OnReleaseManager:
                _manager?.OnManagerRelease(items.Text(0));
                break;
            case CooperateEvent.OnSwitchManager:
                _manager?.OnSwitchManager(items.Text(0));
                break;
            case CooperateEvent.OnAllocManager:
                _manager?.OnAllocManager(items.Text(0));
                break;
            case CooperateEvent.OnNoticeNode:
                // Nodes are taken from the feed.
                break;
            // Must stand before the plain OnAccount case, which would otherwise take the notices
            // without an account too.
            case CooperateEvent.OnAccount when items.Optional(0) is null:
                _account?.OnRegister();
                break;
            case CooperateEvent.OnAccount:
                _account?.OnAccount(items.Array(0));
                break;
            // Here the server hands over a token unasked; RefreshAuth fetches one on request.
            case CooperateEvent.OnAuth:
                Feed.RefreshToken(items.Text(0));
                break;
            case CooperateEvent.OnNoticeCreate:
                _notices?.OnCreate(items.Int(0), items.Byte(1), items[2], items.Array(3));
                break;
            case CooperateEvent.OnNoticeUpdate:
                _notices?.OnUpdate(items.Int(0), items.Byte(1), items[2], items.Array(3));
                break;
            // A deletion may come without its object: a missing or different fourth item is passed
            // on as null, whereas creation and update read it as an array.
            case CooperateEvent.OnNoticeDelete:
                _notices?.OnDelete(items.Int(0), items.Byte(1), items[2], items.Optional(3) as object?[]);
                break;
            case CooperateEvent.OnManagerCreate:
                _manager?.OnManagerCreate(
                    items.Text(0),
                    items.Byte(1),
                    items[2],
                    items.Byte(3),
                    items[4],
                    items.Array(5)
                );
                break;
            case CooperateEvent.OnManagerUpdate:
                _manager?.OnManagerUpdate(
                    items.Text(0),
                    items.Byte(1),
                    items[2],
                    items.Byte(3),
                    items[4],
                    items.Array(5)
                );
                break;
            case CooperateEvent.OnManagerDelete:
                _manager?.OnManagerDelete(
                    items.Text(0),
                    items.Byte(1),
                    items[2],
                    items.Byte(3),
                    items[4],
                    items.Optional(5) as object?[]
                );
                break;
            case CooperateEvent.OnTask:
                _tasks?.OnTask(ReadTasks(items.Nested(0)));
                break;
            default:
                LogTools.Error("Cooperate is error:" + eb);
                break;
        }
    }

    /// <summary>
    /// A null entry stays null in its place, so positions match those the server sent. An empty
    /// list gives an empty array.
    /// </summary>
    private static TaskItem?[] ReadTasks(Items tasks) =>
        [
            .. Enumerable
                .Range(0, tasks.Count)
                .Select(index => tasks[index] is null ? null : new TaskItem(tasks.Array(index))),
        ];

    /// <summary>
    /// The reply holds the status, the block's size and gap, and two numbers for the caller. Size
    /// and gap are read on Success alone.
    /// </summary>
    private static void OnSwitched(Items reply, Action<MapStatus, int, int> callback)
    {
        var status = (MapStatus)reply.Byte(0);
        var block = status == MapStatus.Success ? new Vector2Int(reply.Byte(1), reply.Byte(2)) : default;
        // A success whose size and gap are both zero counts as Fail: a reply starting 3, 0, 0
        // gives Fail, 0, 0. One starting 3, 20, 2 goes on with the block (20, 2). The stored block
        // is not touched on this path.
        if (block == default)
        {
            callback(status == MapStatus.Success ? MapStatus.Fail : status, 0, 0);
            return;
        }
        // Stored before the callback, so that a callback which calls Join passes the new block to
        // the feed.
        Listener._block = block;
        Listener._render?.BindBlock(block);
        callback(status, reply.Int(3), reply.Int(4));
    }

    private void OnFeedJoined(bool success)
    {
        if (!success)
            return;
        // The feed gets the render listener before readiness can be reported, so OnReady does not
        // come ahead of this step.
        Feed.Switch(_render);
        lock (_lock)
            _waitReady = true;
        ReportWhenReady();
    }

    private void ReportWhenReady()
    {
        lock (_lock)
        {
            if (!_isAuth || !_waitReady)
                return;
            // Cleared under the same lock as the test, so that when both events arrive together
            // one thread reports and the other returns. _isAuth stays set, so a later join can
            // report at once.
            _waitReady = false;
        }
        // Outside the lock, so that a listener may take its time or call back into this class
        // without holding it.
        _render?.OnReady(_reconnect);
        _notices?.OnRender(_reconnect);
    }

    private void OnLineLost()
    {
        Feed.Leave();
        // The map name is kept, so switching to the same map after the loss sets _reconnect again
        // and the listeners hear of a re-entry.
        lock (_lock)
            _isAuth = _waitReady = _reconnect = false;
        OnConnectAction?.Invoke(false);
    }
}

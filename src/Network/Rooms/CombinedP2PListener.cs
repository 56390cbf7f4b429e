namespace Kiv.Halvex.Network;

using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;

/// <summary>
/// Hands what happens in a room to the application's subscribers, the game-room listener and the running match, with
/// members turned into players. The centre and the local network share one. Events come on the main thread or on a
/// receive thread; an exception in a receiver ends that event and never reaches the room logic.
/// </summary>
public sealed partial class CombinedP2PListener
{
    public static readonly CombinedP2PListener Instance = new(() => ConnectManager.RoomService);

    private readonly Func<IRoomService> _activeService;
    private readonly ConcurrentDictionary<RoomClient, RoomClientWrapper> _players = [];

    /// <summary>
    /// Who has left the running room, who leads it now, and whether it is still there. While the match is being loaded, the news
    /// waits here.
    /// </summary>
    private readonly ConcurrentQueue<Action<RoomRuntimeListener>> _newsForMatch = [];

    /// <param name="activeService">The room service that is in use.</param>
    public CombinedP2PListener(Func<IRoomService> activeService)
    {
        _activeService = activeService;
        LocalClientWrapper = new(LocalClient, isLocal: true);
    }

    /// <summary>A create or a join has ended; the reason is empty for a success.</summary>
    public event Action<string>? OnConnectEvent;

    /// <summary>Raised on the master only.</summary>
    public event Action<GamePlayer>? OnJoinPlayerEvent;
    public event Action<GamePlayer>? OnLeavePlayerEvent;
    public event Action<GamePlayer>? OnReadyPlayerEvent;
    public event Action<GamePlayer>? OnKickPlayerEvent;
    public event Action<GamePlayer>? OnChangePlayerEvent;
    public event Action<RoomInfo>? OnChangeRoomEvent;
    public event Action<RoomInfo>? OnFindRoomEvent;
    public event Action<List<RoomInfo>>? OnGetRoomAllEvent;
    public event Action<List<GamePlayer>>? OnGetClientAllEvent;
    public event Action<RoomInfo>? OnStartRoomEvent;
    public event Action? OnDisbandEvent;

    /// <summary>This device was kicked.</summary>
    public event Action? OnKickEvent;
    public event Action<RoomInfo>? OnCreateRoomEvent;
    public event Action<RoomInfo>? OnJoinRoomEvent;

    /// <summary>With whether the room plays.</summary>
    public event Action<bool>? OnBecomeMasterEvent;

    /// <summary>Success, the new master's id, the error code.</summary>
    public event Action<bool, string?, string?>? OnTransferMasterResultEvent;
    public event Action<RoomInfo>? OnEndRoomEvent;

    /// <summary>The sender's id and the value.</summary>
    public event Action<string, object?>? OnReceiveChatEvent;

    /// <summary>
    /// The id of a member whose line has broken, or with true works again. It is empty for the host of a waiting room on the
    /// local network.
    /// </summary>
    public event Action<string, bool>? OnLineEvent;

    public RoomClient LocalClient { get; } = new();
    public RoomClientWrapper LocalClientWrapper { get; }
    internal GameReadyListener? gameRoomListener { get; set; }

    /// <summary>The running match, once it has been loaded.</summary>
    internal RoomRuntimeListener? RuntimeListener { get; set; }

    public void OnCreateRoom(RoomInfo room) =>
        Guard(() =>
        {
            LogRoom("Room Created", room);
            AddLocalPlayer();
            OnConnectEvent?.Invoke("");
            OnCreateRoomEvent?.Invoke(room);
        });

    public void OnJoinResponse(string reason, RoomInfo? room) =>
        Guard(() =>
        {
            LogTools.Process(
                "[ Combined P2P Listener ] >>> OnJoinResponse: reason={0}, roomId={1}, running={2}",
                [reason, room?.identity, room?.running]
            );
            OnConnectEvent?.Invoke(reason);
            if (reason != "" || room is null)
            {
                TellMatch(match => match.OnError(reason));
                return;
            }
            AddLocalPlayer();
            if (room.running)
            {
                LogTools.Process("[ Combined P2P Listener ] Reconnect join, skip room events");
                return;
            }
            OnJoinRoomEvent?.Invoke(room);
            gameRoomListener?.OnPlayerJoin(LocalClientWrapper);
        });

    public void OnJoin(RoomClient client) =>
        Guard(() =>
        {
            LogTools.Process("[ Combined P2P Listener ] >>> OnJoin: clientId={0}", [client.clientId]);
            var player = _players[client] = new(client, isLocal: false);
            gameRoomListener?.OnPlayerJoin(player);
            if (_activeService().IsMaster())
                OnJoinPlayerEvent?.Invoke(player);
        });

    public void OnLeave(RoomClient client, byte exitSubType) =>
        WithPlayer(
            client,
            player =>
            {
                LogTools.Process(
                    "[ Combined P2P Listener ] >>> OnLeave: clientId={0}, exitSubType={1}",
                    [client.clientId, exitSubType]
                );
                _players.TryRemove(client, out _);
                gameRoomListener?.OnPlayerLeave(player);
                OnLeavePlayerEvent?.Invoke(player);
                if (_activeService().IsRunning())
                    TellMatch(match => match.OnPlayerLeave(player, exitSubType));
            }
        );

    public void OnReady(RoomClient client) =>
        WithPlayer(
            client,
            player =>
            {
                player.RefreshInstance();
                gameRoomListener?.OnReadyPlayer(player);
                OnReadyPlayerEvent?.Invoke(player);
            }
        );

    public void OnChange(RoomClient client) =>
        WithPlayer(
            client,
            player =>
            {
                player.RefreshInstance();
                OnChangePlayerEvent?.Invoke(player);
            }
        );

    /// <summary>On the master who kicks.</summary>
    public void OnKick(RoomClient client) => WithPlayer(client, player => OnKickPlayerEvent?.Invoke(player));

    public void OnKickRoom() => Guard(() => OnKickEvent?.Invoke());

    public void OnDisbandRoom() =>
        Guard(() =>
        {
            OnDisbandEvent?.Invoke();
            TellMatch(match => match.OnError("disband"));
        });

    public void OnChangeRoom(RoomInfo room) => Raise(OnChangeRoomEvent, "Room updated", room);

    public void OnStartRoom(RoomInfo room)
    {
        _newsForMatch.Clear();
        Raise(OnStartRoomEvent, "Room Start", room);
    }

    public void OnEnd(RoomInfo room) => Raise(OnEndRoomEvent, "Room End", room);

    public void OnFindRoom(RoomInfo room) => Raise(OnFindRoomEvent, "Found room", room);

    public void OnGetAllRoom(List<RoomInfo> rooms) => Guard(() => OnGetRoomAllEvent?.Invoke(rooms));

    public void OnGetAllClients(List<RoomClient> clients) =>
        Guard(() =>
        {
            var players = clients
                .Select(client => _players.GetValueOrDefault(client))
                .OfType<RoomClientWrapper>()
                .ToList();
            players.ForEach(player => player.RefreshInstance());
            OnGetClientAllEvent?.Invoke([.. players]);
        });

    public void OnMasterSwitch(RoomClient newMaster, bool isRunning) =>
        Guard(() =>
        {
            var isSelf = newMaster.clientId == LocalClient.clientId;
            LogTools.Process(
                "[ Combined P2P Listener ] Master switch: newMaster={0}, isSelf={1}, isRunning={2}",
                [newMaster.clientId, isSelf, isRunning]
            );
            if (!isSelf)
                return;
            OnBecomeMasterEvent?.Invoke(isRunning);
            if (isRunning)
                TellMatch(match => match.OnMasterSwitch(LocalClientWrapper));
        });

    public void OnTransferMasterResult(bool success, string? newMasterId, string? errorCode) =>
        Guard(() => OnTransferMasterResultEvent?.Invoke(success, newMasterId, errorCode));

    public void OnReceiveFromClient(RoomClient client, object? data) =>
        WithPlayer(client, player => RuntimeListener?.ReceiveFromClient(player, data));

    public void OnReceiveFromMaster(object? data) => Guard(() => RuntimeListener?.ReceiveFromMaster(data));

    public void OnReceiveChat(string senderId, object? data) =>
        Guard(() =>
        {
            OnReceiveChatEvent?.Invoke(senderId, data);
            RuntimeListener?.ReceiveChat(senderId, data);
        });

    public void OnLine(string clientId, bool works) => Guard(() => OnLineEvent?.Invoke(clientId, works));

    public void OnFrameReceived(FrameData frame) => Guard(() => Deliver(frame));

    public void OnFrameSyncResponse(SyncFrameResponse response) =>
        Guard(() =>
        {
            var frames = response.frames ?? [];
            LogTools.Process(
                "[ Combined P2P Listener ] Frame sync response: startFrame={0}, endFrame={1}, frameCount={2}",
                [response.startFrame, response.endFrame, frames.Length]
            );
            foreach (var frame in frames.OfType<FrameData>())
                Deliver(frame);
            // A long answer comes in parts, of which only an empty one is surely the last.
            if (response.endFrame < response.startFrame)
                RuntimeListener?.ReceiveFrameCount(response.startFrame);
        });

    public void OnMatchTooLarge() => Guard(() => RuntimeListener?.OnError("match_too_large"));

    /// <summary>A running room has taken this device back after a broken line.</summary>
    public void OnReconnect() => Guard(() => TellMatch(match => match.OnReconnect()));

    public void OnClear()
    {
        _players.Clear();
        _newsForMatch.Clear();
    }

    /// <summary>Tells a match that has just been loaded what it has missed.</summary>
    public void ReportMissedNews()
    {
        while (RuntimeListener is { } match && _newsForMatch.TryDequeue(out var tell))
            tell(match);
    }

    private void TellMatch(Action<RoomRuntimeListener> tell)
    {
        _newsForMatch.Enqueue(tell);
        ReportMissedNews();
    }

    private void Deliver(FrameData frame)
    {
        frame.data ??= [];
        RuntimeListener?.ReceiveFrame(frame);
    }

    private void AddLocalPlayer()
    {
        _players[LocalClient] = LocalClientWrapper;
        LocalClientWrapper.RefreshInstance();
    }

    private void WithPlayer(RoomClient client, Action<RoomClientWrapper> raise, [CallerMemberName] string handler = "")
    {
        if (_players.TryGetValue(client, out var player))
            Guard(() => raise(player), handler);
        else
            LogTools.Warn("[ Combined P2P Listener ] Client not found in map for {0}: {1}", [handler, client.clientId]);
    }

    private static void Raise(
        Action<RoomInfo>? subscribers,
        string what,
        RoomInfo room,
        [CallerMemberName] string handler = ""
    )
    {
        LogRoom(what, room);
        Guard(() => subscribers?.Invoke(room), handler);
    }

    private static void LogRoom(string what, RoomInfo room) =>
        LogTools.Process(
            "[ Combined P2P Listener ] {0}: (ID: {1}, Players: {2}/{3})",
            [what, room.identity, room.clients, room.number]
        );

    private static void Guard(Action raise, [CallerMemberName] string handler = "")
    {
        try
        {
            raise();
        }
        catch (Exception error)
        {
            NetworkLog.Caught("[ Combined P2P Listener ] Error in " + handler, error);
        }
    }
}

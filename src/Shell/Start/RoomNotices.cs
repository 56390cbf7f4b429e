namespace Kiv;

using System.Collections;
using System.Diagnostics;
using System.Text;
using Hexmarch;
using Hexmarch.Engine;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// Room and matchmaking events as messages to the page. Records are decoded on the main thread, which the schemas belong
/// to.
/// </summary>
internal static class RoomNotices
{
    private const int LoggedBytes = 64;
    private const string ReadingList = "reading the list of rooms";

    /// <summary>
    /// After so long, the rest of the list waits for the next frame. Strangers can list rooms that take a tenth of a second together.
    /// </summary>
    private static readonly TimeSpan ListTimeInAFrame = TimeSpan.FromMilliseconds(2);

    private static string? _listFailure;

    private static ProjectUpdateManager Queue => ProjectUpdateManager.single;

    /// <summary>Call once per process: the listeners are never removed.</summary>
    public static void Bind()
    {
        BindRooms();
        BindMatchmaking();
    }

    private static void BindRooms()
    {
        VorlanRoomService.Plugin(new TokenListener());
        var rooms = CombinedP2PListener.Instance;
        rooms.OnConnectEvent += reason =>
        {
            if (reason == "")
                Queue.Send(SystemMessage.RoomConnectSuccess);
            else
                Queue.Send(SystemMessage.RoomConnectFail, reason);
        };
        rooms.OnKickEvent += () => Queue.Send(SystemMessage.RoomConnectFail, "kick");
        rooms.OnDisbandEvent += () => Queue.Send(SystemMessage.RoomConnectFail, "disband");

        rooms.OnJoinPlayerEvent += PlayerNews(SystemMessage.RoomJoinPlayer);
        rooms.OnKickPlayerEvent += PlayerNotice(SystemMessage.RoomKickPlayer);
        rooms.OnLeavePlayerEvent += PlayerNotice(SystemMessage.RoomLeavePlayer);
        rooms.OnChangePlayerEvent += PlayerNews(SystemMessage.RoomChangeInfoPlayer);
        rooms.OnReadyPlayerEvent += Queue.OnMainThread<GamePlayer>(player =>
        {
            var record = PlayerRecord(player);
            Project.CurrentPage?.Send(
                record["isReady"].Flag ? SystemMessage.RoomReadyPlayer : SystemMessage.RoomCancelPlayer,
                record
            );
        });
        rooms.OnGetClientAllEvent += Queue.OnMainThread<List<GamePlayer>>(players =>
            Project.CurrentPage?.Send(SystemMessage.RoomPlayerList, Json.List(players.Select(PlayerRecord)))
        );

        rooms.OnCreateRoomEvent += RoomNotice(SystemMessage.RoomCreate);
        rooms.OnJoinRoomEvent += RoomNotice(SystemMessage.RoomJoin, LeaveUnreadableRoom);
        rooms.OnChangeRoomEvent += RoomNotice(SystemMessage.RoomChangeInfo, isOutdated: IsOlderThanOwn);
        rooms.OnStartRoomEvent += RoomNotice(SystemMessage.RoomStart);
        rooms.OnEndRoomEvent += RoomNotice(SystemMessage.RoomEnd);
        rooms.OnFindRoomEvent += RoomNotice(SystemMessage.RoomFind);
        rooms.OnGetRoomAllEvent += found =>
        {
            var copies = found.ConvertAll(CopyOf);
            Queue.Post(() =>
            {
                // One that comes meanwhile is left out: there is another each second.
                if (!Stage.Routines.IsRunning(ReadingList))
                    Stage.Routines.Start(ReadList(copies), ReadingList);
            });
        };

        rooms.OnBecomeMasterEvent += isRunning =>
            Queue.Send(SystemMessage.RoomBecomeMaster, Json.Object().With("isRunning", isRunning));
        rooms.OnTransferMasterResultEvent += (success, newMasterId, errorCode) =>
        {
            var result = Json.Object().With("success", success);
            Queue.Send(
                SystemMessage.RoomTransferMasterResult,
                success ? result.With("newMasterId", newMasterId) : result.With("errorCode", errorCode)
            );
        };
        rooms.OnLineEvent += (memberId, works) =>
            Queue.Send(OnlineMessage.RoomLine, Json.Object().With("id", memberId).With("works", works));
        rooms.OnReceiveChatEvent += (senderId, data) =>
            Queue.Send(
                SystemMessage.RoomChat,
                Json.Object().With("senderId", senderId).With("message", data?.ToString())
            );
    }

    private static void BindMatchmaking()
    {
        var matchmaking = VorlanMatchService.Listener;
        matchmaking.OnMatchStatusEvent += info =>
        {
            var status = Json.Object()
                .With("status", info.Status)
                .With("queueCount", info.QueueCount)
                .With("waitTime", info.WaitTime);
            Queue.Send(SystemMessage.MatchStatus, status);
        };
        matchmaking.OnMatchSuccessEvent += Queue.OnMainThread<MatchResult>(OnMatchSuccess);
        matchmaking.OnMatchFailedEvent += info => Queue.Send(SystemMessage.MatchFailed, info.Reason);
    }

    private static void OnMatchSuccess(MatchResult result)
    {
        var playerId = VorlanMatchService.Listener.PlayerId;
        LogTools.Process(
            "[Project] MatchSuccess: roomId={0}, mode={1}, mapId={2}, players={3}, clientId={4}",
            [result.RoomId, result.Mode, result.MapId, result.Players.Length, playerId ?? "null"]
        );
        if (Project.CurrentPage is not { } page)
            return;
        Json match;
        try
        {
            match = MatchRecord(result, playerId);
            VorlanRoomService.Listener.SetMatchRoom(result.RoomId, playerId);
        }
        catch (Exception error)
        {
            PlatformLog.Error($"[Project] MatchSuccess failed, treating as MatchFailed: {error}");
            page.Send(SystemMessage.MatchFailed, "match_failed");
            return;
        }
        page.Send(SystemMessage.MatchSuccess, match);
    }

    private static Json MatchRecord(MatchResult result, string? playerId)
    {
        if (result.RoomId == "")
            throw new InvalidDataException("roomId is empty");
        if (result.RoomData is not { Length: > 0 })
            throw new InvalidDataException("roomData is empty");
        if (string.IsNullOrEmpty(playerId))
            throw new InvalidDataException("PlayerId is empty");
        return Json.Object()
            .With("roomId", result.RoomId)
            .With("mode", result.Mode == "" ? "match" : result.Mode)
            .With("mapId", result.MapId)
            .With("roomInfo", DecodeRoom(result.RoomData));
    }

    private static Action<GamePlayer> PlayerNotice(SystemValue message) =>
        Queue.OnMainThread<GamePlayer>(player => Project.CurrentPage?.Send(message, PlayerRecord(player)));

    /// <summary>Whoever brings a record that nobody can read would hold a place without a seat, and is sent away.</summary>
    private static Action<GamePlayer> PlayerNews(SystemValue message) =>
        Queue.OnMainThread<GamePlayer>(player =>
        {
            var record = PlayerRecord(player);
            if (record["user"].IsObject)
                Project.CurrentPage?.Send(message, record);
            else
                ConnectManager.RoomService.Kick(player.UserId);
        });

    /// <summary>
    /// The record comes from the player's own device. Who it is about is known from the connection: commands and messages of
    /// the match are told apart by that id.
    /// </summary>
    private static Json PlayerRecord(GamePlayer player)
    {
        var record = Json.Object();
        try
        {
            record = player.Instance ?? record;
            // Some bytes have six as text, and the result of a match is text. Nobody would hear of a room or a result that is too large.
            if (Encoding.UTF8.GetByteCount(record.ToString()) > RoomLimits.Member)
                throw new InvalidDataException("it is too large");
        }
        catch (Exception error)
        {
            record = Json.Object();
            PlatformLog.Warning($"[Project] the record of player {player.UserId} cannot be read: {error.Message}");
        }
        if (record["user"].IsObject)
            record["user"]["id"] = player.UserId;
        return record.With("id", player.UserId).With("isUser", true);
    }

    /// <summary>Its page would be empty.</summary>
    private static void LeaveUnreadableRoom()
    {
        ConnectManager.RoomService.Leave();
        Project.CurrentPage?.Send(SystemMessage.RoomConnectFail, "disband");
    }

    /// <summary>
    /// A record that the master's page has sent comes back to it behind the news of members. If one has left meanwhile, the page has
    /// sent a newer record by then, and the older one would bring the leaver back.
    /// </summary>
    private static bool IsOlderThanOwn(RoomInfo changed) =>
        ConnectManager.RoomService is var rooms && rooms.IsMaster() && rooms.CurrentRoom?.data != changed.data;

    private static Action<RoomInfo> RoomNotice(
        SystemValue message,
        Action? unreadable = null,
        Func<RoomInfo, bool>? isOutdated = null
    ) =>
        room =>
        {
            var copy = CopyOf(room);
            Queue.Post(() =>
            {
                if (isOutdated?.Invoke(copy) == true)
                    return;
                if (TryRoomRecord(copy) is { } record)
                    Project.CurrentPage?.Send(message, record);
                else
                    unreadable?.Invoke();
            });
        };

    /// <summary>The room service goes on changing its own object while the notice waits in the queue.</summary>
    private static RoomInfo CopyOf(RoomInfo room) => room.WithData(room.data);

    /// <summary>Anybody may list a room, also one that is none. Such rooms are left out.</summary>
    private static IEnumerator ReadList(List<RoomInfo> rooms)
    {
        var list = Json.List();
        Exception? failure = null;
        var failed = 0;
        var inThisFrame = Stopwatch.StartNew();
        foreach (var (index, room) in rooms.Index())
        {
            if (inThisFrame.Elapsed > ListTimeInAFrame)
            {
                yield return null;
                inThisFrame.Restart();
            }
            try
            {
                list.Add(ListedRoom(room));
            }
            catch (Exception error)
            {
                failure = error;
                failed = index;
            }
        }
        // The list is replaced every second, and mostly has the same rooms.
        if (failure is not null && failure.Message != _listFailure)
            LogUnreadable(rooms[failed], failed, failure);
        _listFailure = failure?.Message;
        Project.CurrentPage?.Send(SystemMessage.RoomList, list);
    }

    private static void LogUnreadable(RoomInfo room, int index, Exception error)
    {
        var firstBytes = room.data is { } data ? BitConverter.ToString([.. data.Take(LoggedBytes)]) : "null";
        PlatformLog.Error(
            $"[Project] OnGetRoomAllEvent DecodeRoom FAILED room[{index}] id={room.identity ?? "null"} "
                + $"appVersion={room.appVersion ?? "null"} dataLen={room.data?.Length} firstBytes={firstBytes}\n"
                + $"  err={error.Message}\n  stack={error.StackTrace}"
        );
    }

    /// <summary>Of a room of another version only what every version tells: its data may have another form.</summary>
    private static Json ListedRoom(RoomInfo room)
    {
        var record =
            string.IsNullOrEmpty(room.appVersion) || room.appVersion == GameCenter.GetVersion()
                ? RoomRecord(room)
                : Json.Object()
                    .With("id", room.identity)
                    .With("running", room.running)
                    .With("version", ForeignText.Clean(room.appVersion, ForeignText.LongestName));
        return record.With("playerNumber", room.clients).With("playerTotal", room.number);
    }

    private static Json? TryRoomRecord(RoomInfo room)
    {
        try
        {
            return RoomRecord(room);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"[Project] the data of room {room.identity} cannot be read");
            return null;
        }
    }

    private static Json RoomRecord(RoomInfo room) =>
        DecodeRoom(room.data ?? []).With("id", room.identity).With("running", room.running);

    private static Json DecodeRoom(byte[] data) =>
        RoomDataSerializer.DecodeRoom(data) ?? throw new InvalidDataException("the data is no room");

    private sealed class TokenListener : ServiceAuthPlugin
    {
        public void OnAuthRefresh(string reason)
        {
            LogTools.Info("[ SOCKET ] the centre refuses the player: {0}", [reason]);
            // Another reason concerns an old token: a new one is on its way whenever the connection is opened.
            if (reason == "AUTH_SSO")
                Queue.Send(OnlineMessage.CenterReplaced);
        }

        public void OnAuthSuccess() { }

        public void OnAuthWait() { }
    }
}

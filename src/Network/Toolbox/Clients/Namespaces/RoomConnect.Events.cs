/*
 * Turns the room server's notices and the connection's events into stage changes and calls on the
 * bound listeners. OnNotice drops what arrives outside a room and sends the rest to a handler by
 * event. OnInfo moves a connected room on to Wait, or straight out again when its game is over.
 * Players are looked up or made by the shared factory, and the stage is changed under StageLock,
 * with listeners called after its release.
 */
namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

public sealed partial class RoomConnect
{
    protected override void OnNotice(byte eb, object?[] param)
    {
        if (!inRoom)
        {
            LogTools.Error("[ Room ] connect is error, need in room => {0}", [eb]);
            return;
        }
        var items = new Items(param);
        switch ((RoomEvent)eb)
        {
            case RoomEvent.Join:
                OnJoin(items.Text(0), isOnline: items.Bool(1), isReady: items.Bool(2));
                break;
            case RoomEvent.Leave:
                OnLeave(items.Text(0));
                break;
            case RoomEvent.Ready:
                OnReady(items.Text(0));
                break;
            case RoomEvent.ReadyAll:
                _ready?.OnReadyAll();
                break;
            case RoomEvent.Broadcast:
                LogTools.Error("[ Room ] Broadcast event is error:" + items.Byte(0));
                break;
            case RoomEvent.Process:
                _room?.OnProcessRoom(items.Packed(0));
                break;
            case RoomEvent.Finish:
                // Read before the stage changes, so a result that cannot be read leaves the stage
                // as it was.
                var result = items[0];
                lock (StageLock)
                    stage = GameRoomStage.Finish;
                _game?.OnFinish(result);
                break;
            case RoomEvent.Info:
                OnInfo((GameRoomStatus)items.Byte(1));
                break;
            default:
                LogTools.Error("[ Room ] GameEvent is error:" + eb);
                break;
        }
    }

    private void OnConnected(bool success)
    {
        // A successful connection does nothing more here; the stage moves on when Info arrives. A
        // failure resets the room before the listener is told, so the listener may call
        // ConnectGame again at once.
        if (!inRoom)
            LogTools.Error("[ Room ] connect is error, need in room");
        else if (!success)
            Clear(() => _room?.OnFailConnect());
    }

    private static void OnReconnected(bool success)
    {
        // Unlike a failed first connection, this keeps the stage and the players.
        if (!success)
            _room?.OnFailConnect();
    }

    private static void OnJoin(string userId, bool isOnline, bool isReady)
    {
        var player = factory.OnJoin(userId);
        // Joined sets the flag once a player is initialised, so a later join of the same player is
        // taken as a rejoin.
        if (player.IsInactive)
            _room?.OnPlayerRejoin(player);
        else
            player.Init(Joined);
        // Neither this check nor the next waits for Joined.
        if (!isOnline)
            OnLeave(userId);
        if (isReady)
            OnReady(userId);

        void Joined()
        {
            player.IsInactive = true;
            _room?.OnPlayerJoin(player);
        }
    }

    private static void OnLeave(string userId)
    {
        if (factory.OnLeave(userId) is { } player)
            _room?.OnPlayerLeave(player);
    }

    private static void OnReady(string userId)
    {
        if (factory.GetPlayer(userId) is { } player)
            _ready?.OnReadyPlayer(player);
    }

    private static void OnInfo(GameRoomStatus status)
    {
        lock (StageLock)
        {
            stage = status == GameRoomStatus.End ? GameRoomStage.Finish : GameRoomStage.Wait;
            // True for Readying, false for Processing and End. JoinGame later uses it to choose
            // between a fresh start and play under way.
            first = status is not (GameRoomStatus.Processing or GameRoomStatus.End);
        }
        // The stage is Finish by now, so LeaveGame disconnects without asking the server.
        if (status == GameRoomStatus.End)
            LeaveGame(exit: true, null);
        else
            _room?.OnEnterRoom(first);
    }
}

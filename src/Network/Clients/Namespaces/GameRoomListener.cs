namespace Kiv.Halvex.Logic;

// The game's side of a room on the game server, stage by stage. Calls may come on the receive thread.

public interface GameRoomListener
{
    /// <param name="first">Play has not begun yet.</param>
    void OnEnterRoom(bool first);
    void OnPlayerJoin(GamePlayer player);
    void OnPlayerLeave(GamePlayer player);
    void OnPlayerRejoin(GamePlayer player);
    void OnFailConnect();
    void OnProcessRoom(object?[] data);
}

public interface GameBeforeListener : GameRoomListener;

public interface GameReadyListener : GameRoomListener
{
    void OnReady();
    void OnReadyPlayer(GamePlayer player);
    void OnReadyAll();
}

public interface GameListener : SyncListener, GameRoomListener
{
    void OnInitGame();
    void OnStart();
    void OnFinish(object? result);
}

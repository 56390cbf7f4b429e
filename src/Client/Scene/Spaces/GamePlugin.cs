namespace Kiv;

using Kiv.Halvex.Logic;

/// <summary>
/// Names the services that a kind of scene needs, and hears what its space hears from a room. It ignores every notice
/// that it does not implement.
/// </summary>
public interface GamePlugin : GameListener, GameReadyListener
{
    /// <summary>Runs before the plug-in's services start.</summary>
    void OnInit(BaseGameSpace space);
    void OnDestroy() { }

    /// <summary>In the order in which they start and then update in every frame.</summary>
    GameService[] GetRequireService();
    void OnUpdate() { }

    void GameListener.OnInitGame() { }
    void GameListener.OnStart() { }
    void GameListener.OnFinish(object? result) { }
    void SyncListener.OnSwitchArea() { }
    void GameRoomListener.OnEnterRoom(bool first) { }
    void GameRoomListener.OnPlayerJoin(GamePlayer player) { }
    void GameRoomListener.OnPlayerLeave(GamePlayer player) { }
    void GameRoomListener.OnPlayerRejoin(GamePlayer player) { }
    void GameRoomListener.OnFailConnect() { }
    void GameRoomListener.OnProcessRoom(object?[] data) { }
    void GameReadyListener.OnReady() { }
    void GameReadyListener.OnReadyPlayer(GamePlayer player) { }
    void GameReadyListener.OnReadyAll() { }
}

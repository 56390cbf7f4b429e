namespace Kiv;

using System.Numerics;
using Kiv.Halvex.Logic;

/// <summary>
/// Names the services that a kind of scene needs, and receives the room notifications of its space. Notifications that
/// it does not implement are ignored.
/// </summary>
public interface GamePlugin : GameListener, GameReadyListener, InstanceListener, BroadcastListener, TimeListener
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
    void InstanceListener.OnInstance(
        int templateIndex,
        byte relation,
        GamePlayer? player,
        Vector3 position,
        bool isLocal,
        NetworkEsse? master,
        Action<InitSyncListener> callback
    ) { }
    void InstanceListener.OnDestroy(NetworkEsse instance, GamePlayer? player) { }
    void BroadcastListener.OnBroadcast(GamePlayer? player, byte code, Vector3 position, StreamReader reader) { }
    void TimeListener.OnTimeMove(
        int startTime,
        int endTime,
        StreamReader reader,
        Vector3[] positions,
        int index,
        Vector3 middlePosition
    ) { }
    void TimeListener.OnTimeProcess(int startTime, int endTime, StreamReader reader) { }
}

namespace Kiv.ClientServer;

using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>The game of one hosted room. All calls come on the main thread.</summary>
public interface IGameRoomLogic
{
    /// <summary>Raised with the room's id when the game is over.</summary>
    event Action<string>? OnGameEnd;

    /// <summary>Comes once, before <see cref="OnInitialize"/>.</summary>
    void SetRuntimeAction(RoomRuntimeAction action);

    void OnInitialize(string roomId, RoomInfo? roomInfo, byte[]? matchData);

    /// <summary>The centre has seated the players. It may come more than once.</summary>
    void OnGameStart();

    void OnUpdate(float deltaTime);
    void OnPlayerMessage(string? playerId, byte eventType, byte[] data);
    void OnPlayerDisconnect(string playerId);
    void OnPlayerReconnect(string playerId);
    void OnPlayerJoin(GamePlayer player);
    void OnPlayerLeave(GamePlayer player);
    void OnPlayerReady(GamePlayer player);
    void OnPlayerChange(GamePlayer player);
    void OnRoomChange(RoomInfo? roomInfo);
    void OnDestroy();
}

public interface IGameRoomLogicFactory
{
    /// <summary>Null when no game can be made for this room.</summary>
    IGameRoomLogic? Create(string roomId, RoomInfo? roomInfo, byte[]? matchData);
}

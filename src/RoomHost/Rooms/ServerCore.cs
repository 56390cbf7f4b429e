namespace Kiv.ClientServer;

using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>The base of a hosted room's game: it owns the event that tells the room manager of the game's end.</summary>
public abstract class ServerCore : IGameRoomLogic
{
    public event Action<string>? OnGameEnd;

    public abstract void SetRuntimeAction(RoomRuntimeAction action);
    public abstract void OnInitialize(string roomId, RoomInfo? roomInfo, byte[]? matchData);
    public abstract void OnGameStart();
    public abstract void OnUpdate(float deltaTime);
    public abstract void OnPlayerMessage(string? playerId, byte eventType, byte[] data);
    public abstract void OnPlayerDisconnect(string playerId);
    public abstract void OnPlayerLeave(GamePlayer player);
    public abstract void OnDestroy();

    // A game whose seats are fixed from the start has no use for these.
    public virtual void OnPlayerReconnect(string playerId) { }

    public virtual void OnPlayerJoin(GamePlayer player) { }

    public virtual void OnPlayerReady(GamePlayer player) { }

    public virtual void OnPlayerChange(GamePlayer player) { }

    public virtual void OnRoomChange(RoomInfo? roomInfo) { }

    protected void InvokeGameEnd(string roomId) => OnGameEnd?.Invoke(roomId);
}

namespace Kiv.Halvex.Network;

using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;

/// <summary>
/// What the application does with rooms. The answers come as events of <see cref="CombinedP2PListener"/>.
/// </summary>
public interface IRoomService : RoomRuntimeAction
{
    RoomInfo? CurrentRoom { get; }

    bool IsMaster();

    /// <summary>The id of the other member whom the centre has made the master; null when it has named none, or this device.</summary>
    string? NamedMaster { get; }

    /// <summary>The current room plays a match.</summary>
    bool IsRunning();

    /// <summary>
    /// This device cannot reach the others of its match. A master's match must not go on then: they could do nothing about what
    /// happens in it.
    /// </summary>
    bool IsCutOff { get; }

    /// <summary>The player has come back to this match with a new start of the game.</summary>
    bool HasReturned { get; }

    /// <summary>Asks for the seat of a returned player, once the match can take its frames.</summary>
    void Rejoin();

    /// <summary>Says who the local member is.</summary>
    void Init(string userid, byte[]? data);
    void CreateRoom(byte[]? data, int number, string? appVersion);

    /// <summary>What the player has typed for the room that is joined next; empty for none.</summary>
    string Password { set; }

    /// <summary>Joins one of the rooms that were found.</summary>
    void Join(string identity, string? appVersion);
    void Leave();
    void Ready();

    /// <summary>Takes back <see cref="Ready"/>.</summary>
    void Cancel();

    /// <summary>Which of the two the player has said last. The line may have broken before the room's record tells it.</summary>
    bool IsReady { get; }
    void Disband();
    void Kick(string userId);
    void TransferMaster(string targetClientId);

    /// <summary>Replaces the local member's data.</summary>
    void Change(byte[]? data);

    /// <summary>Replaces the room's data; only the master can.</summary>
    /// <param name="number">places; 0 for as many as before</param>
    void ChangeRoom(byte[]? data, int number = 0);
    void StartRoom();

    /// <summary>Returns to the room after a match.</summary>
    void Back();
    void EndRoom();

    /// <summary>Asks for rooms. The list so far is reported at once, and again with each answer.</summary>
    void RequestAllRooms();
    List<RoomInfo> GetAllDiscoveredRooms();

    /// <summary>The other members.</summary>
    List<RoomClient> GetAllClient();
    void SetGameRoomListener(GameReadyListener? listener);
}

namespace Kiv.Halvex.Network;

/// <summary>For room services of an application. Those of the game report a join with its answer, and readiness once.</summary>
public sealed partial class CombinedP2PListener
{
    public void OnJoinRoom(RoomInfo room) => Raise(OnJoinRoomEvent, "Room Joined", room);

    /// <summary>The master has taken note that this member is ready.</summary>
    public void OnReadyResponse(RoomClient client) =>
        WithPlayer(
            client,
            player =>
            {
                OnReadyPlayerEvent?.Invoke(player);
                gameRoomListener?.OnReadyPlayer(player);
            }
        );
}

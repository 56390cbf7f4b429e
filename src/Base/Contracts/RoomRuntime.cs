namespace Kiv.Halvex.Core;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// What a running match may ask of its room, whichever host runs the room: the centre, a player's device or the room
/// host.
/// </summary>
public interface RoomRuntimeAction
{
    /// <summary>To every member but the master.</summary>
    void BroadcastRoom(object? data);
    void SendToMaster(object? data);
    void SendToClient(string clientId, object? data);
    void SendChat(object? data);

    /// <summary>The one receiver of the room's traffic; none unbinds it.</summary>
    void BindRoomRuntimeListener(RoomRuntimeListener? listener);
    void SendFrame(long frameIndex, byte[] frameData);

    /// <summary>Asks for the frames from this one on; -1 means from the last one received.</summary>
    void RequestFrameSync(int frame);
}

/// <summary>What a room tells its match. Calls come on the thread that received the message.</summary>
public interface RoomRuntimeListener
{
    void ReceiveFromClient(GamePlayer player, object? message);
    void ReceiveFromMaster(object? message);
    void OnError(string reason);
    void OnMasterSwitch(GamePlayer newMaster);
    void OnPlayerLeave(GamePlayer player, byte exitSubType);
    void ReceiveChat(string senderId, object? message);
    void ReceiveFrame(FrameData frameData);

    /// <summary>
    /// The line was broken, and the room has taken this peer back. It is a member until told otherwise.
    /// </summary>
    void OnReconnect() { }
}

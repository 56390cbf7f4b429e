namespace Kiv.Halvex.Core;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// What a running match may ask of its room, whichever host runs the room: the centre, a player's device or the room
/// host.
/// </summary>
public interface RoomRuntimeAction
{
    /// <summary>Sends to every member except the master.</summary>
    void BroadcastRoom(object? data);
    void SendToMaster(object? data);
    void SendToClient(string clientId, object? data);
    void SendChat(object? data);

    /// <summary>Binds the single receiver of the room's messages; null unbinds it.</summary>
    void BindRoomRuntimeListener(RoomRuntimeListener? listener);
    void SendFrame(long frameIndex, byte[] frameData);

    /// <summary>Asks for the frames from this one on; -1 means from the last one received.</summary>
    void RequestFrameSync(int frame);
}

/// <summary>The room's callbacks to its match. They are called on the thread that received the message.</summary>
public interface RoomRuntimeListener
{
    void ReceiveFromClient(GamePlayer player, object? message);
    void ReceiveFromMaster(object? message);
    void OnError(string reason);
    void OnMasterSwitch(GamePlayer newMaster);
    void OnPlayerLeave(GamePlayer player, byte exitSubType);
    void ReceiveChat(string senderId, object? message);
    void ReceiveFrame(FrameData frameData);

    /// <summary>The room has no more frames than these: it has answered a request without any.</summary>
    void ReceiveFrameCount(long count) { }

    /// <summary>The connection dropped, and the room has accepted this peer again.</summary>
    void OnReconnect() { }
}

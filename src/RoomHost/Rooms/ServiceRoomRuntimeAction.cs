namespace Kiv.ClientServer;

using Kiv.Halvex.Core;
using Kiv.Halvex.Network;

/// <summary>A hosted room as its match sees it. The host is always the master, and everything goes through the centre.</summary>
public sealed class ServiceRoomRuntimeAction(string roomId, ServiceRoomManager manager) : RoomRuntimeAction
{
    private const byte FromMaster = 1;

    public string RoomId => roomId;

    public void BroadcastRoom(object? data) => SendToClient("", data);

    public void SendToClient(string clientId, object? data)
    {
        var message = new RoomMessage(Wire.Encode(data), false, clientId, FromMaster);
        manager.BroadcastToRoom(roomId, (int)RoomType.Process, Wire.Encode(message));
    }

    public void SendFrame(long frameIndex, byte[] frameData) =>
        manager.SendFrame(roomId, Wire.Encode(new FrameData(frameIndex, frameData)));

    public void SendToMaster(object? data) =>
        LogTools.Warn("[ServiceRoomRuntimeAction] 客户服务端是 Master，SendToMaster 将本地处理");

    /// <summary>The runner hands players' messages to the game itself, so nothing is passed to a listener.</summary>
    public void BindRoomRuntimeListener(RoomRuntimeListener? listener) { }

    public void SendChat(object? data) { }

    public void RequestFrameSync(int frame) { }
}

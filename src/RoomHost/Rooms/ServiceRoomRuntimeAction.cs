namespace Kiv.ClientServer;

using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>A hosted room as its match sees it. The host is always the master, and everything goes through the centre.</summary>
public sealed class ServiceRoomRuntimeAction(string roomId, ServiceRoomManager? manager) : RoomRuntimeAction
{
    private const byte FromMaster = 1;

    private RoomRuntimeListener? _listener;

    public string RoomId => roomId;

    public void BroadcastRoom(object? data) => Send("", data, "无法广播消息");

    public void SendToClient(string clientId, object? data) => Send(clientId, data, "无法发送消息");

    public void SendFrame(long frameIndex, byte[] frameData) =>
        ManagerOrLog("无法发送帧")?.SendFrame(roomId, Wire.Encode(new FrameData(frameIndex, frameData)));

    public void SendToMaster(object? data) =>
        LogTools.Warn("[ServiceRoomRuntimeAction] 客户服务端是 Master，SendToMaster 将本地处理");

    public void BindRoomRuntimeListener(RoomRuntimeListener? listener)
    {
        _listener = listener;
        LogTools.Process("[ServiceRoomRuntimeAction] 绑定监听器: roomId={0}", [roomId]);
    }

    public void DispatchFromClient(GamePlayer player, object? message) => _listener?.ReceiveFromClient(player, message);

    public void DispatchFrame(FrameData frame) => _listener?.ReceiveFrame(frame);

    public void DispatchError(string reason) => _listener?.OnError(reason);

    public void DispatchMasterSwitch(GamePlayer newMaster) => _listener?.OnMasterSwitch(newMaster);

    public void DispatchPlayerLeave(GamePlayer player, byte exitSubType) =>
        _listener?.OnPlayerLeave(player, exitSubType);

    public void SendChat(object? data) { }

    public void RequestFrameSync(int frame) { }

    private void Send(string clientId, object? data, string failure)
    {
        var message = new RoomMessage(Wire.Encode(data), false, clientId, FromMaster);
        ManagerOrLog(failure)?.BroadcastToRoom(roomId, (int)RoomType.Process, Wire.Encode(message));
    }

    private ServiceRoomManager? ManagerOrLog(string failure)
    {
        if (manager is null)
            LogTools.Error("[ServiceRoomRuntimeAction] Manager 未设置，{0}", [failure]);
        return manager;
    }
}

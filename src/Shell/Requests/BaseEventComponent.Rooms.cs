/*
 * Passes the page's room events on to the room service that is active when the event arrives.
 * BindRooms registers the handlers. Many of them call the service through Logged, which writes a
 * log line and returns the service, so the line is written before the request goes out. Player and
 * room data pass through RoomDataSerializer on the way.
 */
namespace Kiv;

using Hexmarch;
using Kiv.Halvex;
using Kiv.Halvex.Network;

// Requests to the active room service. None is answered here: the results reach the page as room messages.
public sealed partial class BaseEventComponent
{
    /// <summary>
    /// Read again at each use, so a request goes to the service that is active at that moment. A
    /// stored reference would miss a change of service.
    /// </summary>
    private static IRoomService Rooms => ConnectManager.RoomService;

    private void BindRooms()
    {
        Page.On(
            SystemEvent.RoomInitPlayer,
            (Json data) => Logged("RoomInitPlayer", data).Init(data["id"].Text, RoomDataSerializer.EncodePlayer(data))
        );
        // Set without Logged, so the password is not written to the log here.
        Page.On(OnlineEvent.RoomPassword, (string password) => Rooms.Password = password);
        Page.On(SystemEvent.RoomJoinPlayer, (string roomId) => JoinRoom(roomId));
        Page.On(SystemEvent.RoomStart, () => Logged("RoomStart").StartRoom());
        Page.On(SystemEvent.RoomEnd, () => Logged("RoomEnd").EndRoom());
        Page.On(SystemEvent.RoomKickPlayer, (string userId) => Logged("RoomKickPlayer", userId).Kick(userId));
        Page.On(
            SystemEvent.RoomTransferMaster,
            (string userId) => Logged("RoomTransferMaster", userId).TransferMaster(userId)
        );
        Page.On(SystemEvent.RoomLeavePlayer, () => Rooms.Leave());
        Page.On(SystemEvent.RoomReadyPlayer, () => Logged("RoomReadyPlayer").Ready());
        Page.On(SystemEvent.RoomCancelPlayer, () => Logged("RoomCancelPlayer").Cancel());
        Page.On(SystemEvent.RoomChangePlayer, (Json data) => Rooms.Change(RoomDataSerializer.EncodePlayer(data)));
        Page.On(SystemEvent.RoomSendChat, (string text) => Rooms.SendChat(text));
        Page.On(SystemEvent.RoomCreate, (Json data) => CreateRoom(data));
        Page.On(SystemEvent.RoomDisband, () => Logged("RoomDisband").Disband());
        Page.On(
            SystemEvent.RoomChange,
            (Json data) => Rooms.ChangeRoom(RoomDataSerializer.EncodeRoom(data), data["playerTotal"].Int)
        );
        Page.On(SystemEvent.RoomAll, RequestAllRooms);
        Page.On(SystemEvent.RoomBack, () => Rooms.Back());
        Page.On(SystemEvent.RoomAllPlayer, () => Rooms.GetAllClient());
    }

    private static IRoomService Logged(string request, object? argument = null)
    {
        // A request without an argument logs null in its place. IsMaster is asked before the
        // request runs, so the line shows the role the player had until then.
        LogTools.Action("Room {0}: {1}, IsMaster={2}", [request, argument, Rooms.IsMaster()]);
        return Rooms;
    }

    private static void JoinRoom(string roomId)
    {
        AnalyticsManager.Event("joinRoom");
        Logged("RoomJoin", roomId).Join(roomId, GameCenter.GetVersion());
    }

    private static void CreateRoom(Json data)
    {
        // The mask goes into a copy for the log. Written into data itself, it would reach
        // EncodeRoom, and the room would get "***" as its password.
        var shown = data.Copy();
        if (shown.Has("roomPassword"))
            shown["roomPassword"] = "***";
        Logged("RoomCreate", shown)
            .CreateRoom(RoomDataSerializer.EncodeRoom(data), data["playerTotal"].Int, GameCenter.GetVersion());
    }

    private static void RequestAllRooms()
    {
        // An exception from the call ends here in the log; this handler sends the page nothing
        // about it.
        try
        {
            Rooms.RequestAllRooms();
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "the list of rooms could not be requested");
        }
    }
}

namespace Kiv.ClientServer;

using Kiv.Halvex.Network;

/// <summary>One message of the room host to the centre. <c>Event</c> is the centre's event code.</summary>
public sealed record ServiceMessage(string RoomId, int Event, byte[]? Data)
{
    public static ServiceMessage Broadcast(string roomId, int eventType, byte[]? data) => new(roomId, eventType, data);

    public static ServiceMessage Frame(string roomId, byte[] frameData) => new(roomId, (int)RoomType.Frame, frameData);
}

public static class ServiceEventCode
{
    /// <summary>The centre's event code for commands about whole rooms.</summary>
    public const byte ServiceEvent = 10;
}

/// <summary>The first byte of a service event.</summary>
public enum ServiceSubType : byte
{
    CreateRoom = 0,
    CloseRoom = 1,
    Heartbeat = 2,
    Ready = 3,
    JoinRoom = 4,
    StartRoom = 5,

    /// <summary>No player of the room has a line. The next start command lets its game go on.</summary>
    HoldRoom = 7,
    RoomDataReady = 11,
}

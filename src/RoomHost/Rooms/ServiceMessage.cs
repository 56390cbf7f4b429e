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

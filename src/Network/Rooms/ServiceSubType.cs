namespace Kiv.ClientServer;

/// <summary>The first byte of a service event, with which the centre commands a room host.</summary>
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

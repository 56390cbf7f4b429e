namespace Kiv.Halvex.Network;

using MessagePack;

// The records that travel in the data of a room message.

[MessagePackObject]
public sealed record VorlanCreateRoomRequest(
    [property: Key(0)] int Number,
    [property: Key(1)] string AppVersion,
    [property: Key(2)] byte[] RoomData,
    [property: Key(3)] byte[] UserData
);

/// <summary>A joiner's data, and the password that the player has typed.</summary>
[MessagePackObject]
public sealed record LockedJoinRequest([property: Key(0)] byte[]? UserData, [property: Key(1)] string? Password);

[MessagePackObject]
public sealed record RoomListResponse([property: Key(0)] RoomInfo?[]? rooms);

/// <param name="lastFrame">The first frame wanted.</param>
/// <param name="frameCount">0 for all from there on.</param>
[MessagePackObject]
public sealed record SyncFrameRequest([property: Key(0)] long lastFrame, [property: Key(1)] long frameCount);

[MessagePackObject]
public sealed record SyncFrameResponse(
    [property: Key(0)] long startFrame,
    [property: Key(1)] long endFrame,
    [property: Key(2)] FrameData?[]? frames
);

/// <summary>A member's secret, and the port on which the host listens for its return.</summary>
[MessagePackObject]
public sealed record SeatGrant([property: Key(0)] ushort Port, [property: Key(1)] byte[]? Secret);

[MessagePackObject]
public sealed record FrameAckRequest([property: Key(0)] long confirmedFrame);

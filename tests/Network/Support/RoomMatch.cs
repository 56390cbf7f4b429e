namespace Hexmarch.Tests;

using global::Game.Defines;
using Kiv.Halvex.Core;

internal static class RoomMatch
{
    /// <summary>A real match core that talks through the room. Its match has no end, whoever is beaten.</summary>
    public static Device Enter(
        RoomRuntimeAction room,
        string id,
        string[] people,
        bool isMaster,
        bool thread = false,
        Action? whileLoading = null,
        bool isRunning = false
    )
    {
        var map = Device.Map<RoomMap>(people, category: "battle");
        map.EndType = "";
        return new(
            id,
            map,
            core =>
            {
                core.SyncModule.Bind(room);
                core.SetRoomMode(isMaster, online: true, room: true, waitPlayer: people.Length - 1);
                whileLoading?.Invoke();
            },
            thread,
            isRunning: isRunning
        );
    }

    /// <summary>
    /// The state after every tenth frame up to the given one. A frame that was skipped is missing here.
    /// </summary>
    public static int[] States(this Device device, int lastFrame) =>
        [.. Enumerable.Range(0, lastFrame / 10 + 1).Select(tenth => device.Hashes[10 * tenth])];
}

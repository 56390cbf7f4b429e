namespace Hexmarch.Servers;

using Core;
using Game;
using Kiv.Halvex.Network;

// What the log tells of battles: who has played, how it has ended, and why one was broken off.
public sealed partial class Rooms
{
    private static void LogStart(Room room)
    {
        foreach (var seat in room.Seats)
            room.Contestants[seat.Id] = seat.Session.Name;
        PlatformLog.Info($"[Servers] {KindOf(room)} begins: {string.Join(", ", room.Contestants.Values)}");
    }

    /// <summary>The master or the room host tells all players how the match has ended.</summary>
    private static void LogResult(Room room, RoomNote note)
    {
        // Two values, of which the first is a number of four bytes. Most messages are something else, and are not read here.
        if (room.Contestants.Count == 0 || note.Data is not [0x92, 0xd2, 0, 0, 0, (byte)SyncMessageType.Settlement, ..])
            return;
        if (!Json.TryParse(Pack.Read(note.Data).Text(1), out var match))
            return;
        // A changed game could push all else out of the log.
        var sides = match["playerList"].Take(RoomLimits.Places);
        var results = sides.OrderBy(side => side["detail"]["rank"].Int).Select(Describe);
        PlatformLog.Info($"[Servers] {KindOf(room)} has ended: {string.Join(", ", results)}");
        room.Contestants.Clear();

        string Describe(Json side)
        {
            var name = room.Contestants.GetValueOrDefault(side["user"]["id"].Text, "the computer");
            var detail = side["detail"];
            var hasWon = MatchSettlementHelper.ResultOf(side) == SideResult.Won;
            if (!detail["rank"].Exists)
                return hasWon ? $"{name} has won" : $"{name} has not won";
            var trophies = room.IsRanked ? $" {detail["trophy"].Int:+0;-0;+0}" : "";
            return $"{detail["rank"].Int}. {name}{trophies}";
        }
    }

    private static void LogBreak(Room room, string reason)
    {
        if (room.Contestants.Count > 0)
        {
            var players = string.Join(", ", room.Contestants.Values);
            PlatformLog.Warning($"[Servers] {KindOf(room)} of {players} is broken off: {reason}");
        }
        room.Contestants.Clear();
    }

    private static string KindOf(Room room) => room.IsRanked ? "a ranked match" : "a battle";
}

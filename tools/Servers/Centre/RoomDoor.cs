namespace Hexmarch.Servers;

using Kiv.Halvex.Network;

/// <summary>
/// Everything that a player says to a room comes through here before the rules see it. Whatever is too large or comes too often is
/// dropped, so that nobody can keep the master's game busy, cover the others' chat, or hold up their orders.
/// </summary>
public sealed class RoomDoor(Allowances spent)
{
    /// <summary>Bytes. A larger record of a player counts as several, since it goes down the master's home line.</summary>
    private const int UsualMember = 1 << 10;

    /// <summary>
    /// Bytes. The master's game answers each news of a guest with the whole room, so it counts for more when the room is larger. Eight usual
    /// players take less with their map; strangers can bring 3 KB each.
    /// </summary>
    private const double UsualRoom = 8 << 10;

    /// <summary>Throws when the message must not reach the room.</summary>
    public void Check(CentreSession player, RoomNote note)
    {
        if (note.Size > note.Largest)
        {
            // Whoever opens or joins a room waits for an answer.
            if (note.Act is RoomAct.Create or RoomAct.Join)
            {
                var answer = note.Act == RoomAct.Join ? RoomAct.JoinResponse : RoomAct.Create;
                player.Send(RoomNote.Refusal(answer, "invalid_request").ToFrame());
            }
            throw new InvalidDataException($"{note.Act} brings {note.Size} bytes");
        }
        if (player.Seat is { } seat && !MaySay(seat, note))
            throw new InvalidDataException($"{note.Act} comes too often");
    }

    /// <summary>False when others of the same address have come and gone too often.</summary>
    public bool MayJoin(Room room, CentreSession player) => spent.Take(Limits.RoomJoins, KeyOf(room, player));

    private bool MaySay(Seat seat, RoomNote note) =>
        note.Act switch
        {
            RoomAct.Ready or RoomAct.ChangeMember => spent.Take(
                Limits.RoomNews,
                KeyOf(seat.Room, seat.Session),
                Math.Max(1, seat.Room.Data.Length / UsualRoom) + note.Size / UsualMember
            ),
            RoomAct.Chat => spent.Take(Limits.RoomChat, seat.Id),
            RoomAct.FromMember => MaySpeakToMaster(seat, 1 + note.Size / RoomLimits.UsualFromMember),
            _ => true,
        };

    private bool MaySpeakToMaster(Seat seat, int amount) =>
        spent.Take(Limits.ToMasters, seat.Id, amount)
        && (!seat.Room.IsRanked || spent.Take(Limits.ToRoomHosts, seat.Address, amount));

    private static string KeyOf(Room room, CentreSession player) => $"{room.Id} {room.OriginOf(player)}";
}

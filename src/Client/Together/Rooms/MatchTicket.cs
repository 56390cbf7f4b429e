namespace project.game.component;

using Game.Managers;
using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex;
using Kiv.Halvex.Network;

/// <summary>
/// What it takes to return to the online match that this device plays. It is kept on the disk, so that the next start of
/// the game finds it when this one ends in the middle of the match.
/// </summary>
public sealed class MatchTicket
{
    private const string StorageKey = "runningMatch";

    private readonly Json _record;

    private MatchTicket(Json record) => _record = record;

    public string RoomId => _record["roomId"].Text;

    /// <summary>By which the others of the match know the player.</summary>
    public string PlayerId => Profile.GetUserIdIn(_record["match"]);

    /// <summary>The seat in a battle of the local network; null when a server keeps it.</summary>
    public LocalSeat? Seat =>
        _record["host"].Exists
            ? new(_record["host"].Text, _record["port"].Int, Convert.FromBase64String(_record["secret"].Text))
            : null;

    private static GameSingleManager Profile => GameSingleManager.single;
    private bool IsOfRoom => _record["mapType"].Text == MapTypes.Room;

    /// <summary>
    /// Keeps the match that begins. A room's record has its password. A battle of the local network runs on its host's
    /// device, which could not return.
    /// </summary>
    public static void Keep()
    {
        var seat = ConnectManager.P2PRoomService.OwnSeat;
        if (ConnectManager.RoomService.CurrentRoom is not { identity: { } roomId } room)
            return;
        if (ConnectManager.P2PServer.IsRuning && seat is null)
            return;
        var mapType = Profile.GetMapType();
        var match = mapType == MapTypes.Room ? Profile.GetRoomInfo() : Profile.GetMatchInfo();
        var record = Describe(roomId, room.number, mapType, match);
        if (seat is not null)
            record.With("host", seat.Host).With("port", seat.Port).With("secret", Convert.ToBase64String(seat.Secret));
        ProtectedStorage.Set(StorageKey, record.ToString());
    }

    /// <summary>Keeps the battle of a room that has begun after the player's game had ended there.</summary>
    /// <param name="start">The room's record, with which the others have begun.</param>
    public static void Keep(string roomId, byte[] start)
    {
        var room = RoomDataSerializer.DecodeRoom(start)!.With("id", roomId).With("running", true);
        // The master may start before it hears of a player who has just joined.
        if (project.game.Global.GetPlayer(room, Profile.GetUserId()) is null)
            return;
        var record = Describe(roomId, room["playerTotal"].Int, MapTypes.Room, room);
        ProtectedStorage.Set(StorageKey, record.ToString());
    }

    private static Json Describe(string roomId, int places, string mapType, Json match) =>
        Json.Object()
            .With("userId", Auth.UserId)
            .With("roomId", roomId)
            .With("places", places)
            .With("mapType", mapType)
            .With("match", match);

    /// <summary>
    /// The match that this player's last game has left; null when it has ended. One of the local network needs no account: its host knows
    /// the seat by the secret.
    /// </summary>
    public static MatchTicket? Find() =>
        Json.TryParse(ProtectedStorage.Get(StorageKey) ?? "", out var record)
        && (record["host"].Exists || record["userId"].Text == Auth.UserId)
            ? new(record)
            : null;

    public static void Discard() => ProtectedStorage.Remove(StorageKey);

    /// <summary>Chooses the match for the battle scene, which then asks the centre or the host for the seat. False when the host is gone.</summary>
    public bool Use(PlayerRoomComponent playerRoom)
    {
        var match = _record["match"];
        var room = new RoomInfo(_record["places"].Int, GameCenter.GetVersion(), null) { identity = RoomId };
        if (Seat is null)
            ConnectManager.VorlanRoomService.ReturnTo(room, PlayerId);
        else if (!ConnectManager.P2PRoomService.ReturnTo(room, PlayerId, Seat))
            return false;
        if (IsOfRoom)
        {
            playerRoom.ReturnTo(match);
            Profile.SelectRoomInfo(match);
        }
        else
        {
            Profile.SetMapType(_record["mapType"].Text);
            Profile.SaveMatchInfo(match);
        }
        return true;
    }
}

namespace Hexmarch.Servers;

using System.Buffers.Binary;
using System.Text;
using Core;
using Kiv.ClientServer;
using Kiv.Halvex.Network;

/// <summary>Ranked rooms, whose matches a room host plays.</summary>
public sealed partial class Rooms
{
    public IEnumerable<Room> AreHostedBy(CentreSession host) => _rooms.Values.Where(room => room.Host == host);

    /// <summary>Those that a room host still plays. Afterwards the players may read their report for as long as they like.</summary>
    public int CountRankedMatches(string address) =>
        _rooms.Values.Count(room =>
            room is { IsRanked: true, Host: not null } && room.Seats.Any(seat => seat.Address == address)
        );

    /// <summary>Asks a host to set up a match. Its answer is the room's data.</summary>
    /// <param name="describe">Gives the match data for the room's id.</param>
    public Room SetUp(CentreSession host, int places, Json settings, Func<string, object?[]> describe)
    {
        var room = new Room(NewId(), options.Time)
        {
            Places = places,
            Data = Encoding.UTF8.GetBytes(settings.ToString()),
            IsRanked = true,
            Host = host,
        };
        _rooms[room.Id] = room;
        Command(room, ServiceSubType.JoinRoom, Pack.Write(room.Listing), [], Pack.Write(describe(room.Id)));
        return room;
    }

    /// <summary>Seats the people, who send no join, and starts the match.</summary>
    /// <param name="invitation">Tells a player of the match.</param>
    public void Start(Room room, Frame invitation, IEnumerable<CentreSession> people)
    {
        room.IsRunning = true;
        foreach (var player in people)
            Seat(player, room, []).Invite(invitation);
        LogStart(room);
        Command(room, ServiceSubType.StartRoom);
    }

    /// <summary>Its match does not begin.</summary>
    public void Abandon(Room room) => Disband(room, reason: "");

    public void ReceiveFromHost(CentreSession host, string roomId, RoomEvent what, byte[] body)
    {
        if (!_rooms.TryGetValue(roomId, out var room) || room.Host != host)
        {
            // A host that has reconnected into a new session still plays the rooms of its old one.
            Command(host, roomId, ServiceSubType.CloseRoom);
            throw new InvalidDataException($"a room host sent {what} for a room that is not its own");
        }
        if (what == RoomEvent.Frame)
        {
            room.Relay(body);
            return;
        }
        var note = RoomNote.Read(what, body);
        if (note.Act == RoomAct.FromMaster)
        {
            NoteBeaten(room, note);
            LogResult(room, note);
            room.TellMembers(note);
        }
        else if (note.Act == RoomAct.Disband)
        {
            LogBreak(room, "the room host has closed it without a result");
            // Not passed on: it would reach the players' matches as an error, right behind their end.
            ReleaseHost(room);
        }
        else
        {
            throw new InvalidDataException($"{note.Act} from a room host is refused");
        }
    }

    /// <summary>
    /// Whoever is out may leave. But whoever surrenders at once, or falsifies the match, has spoilt it like a leaver: a duel is over then,
    /// and nobody can leave it any more.
    /// </summary>
    private void NoteBeaten(Room room, RoomNote note)
    {
        if (note is not { ClientId: not "", Data: { } data })
            return;
        var message = Pack.Read(data);
        var what = (SyncMessageType)message.Number(0);
        if (what is not (SyncMessageType.Die or SyncMessageType.Error) || !room.Beaten.Add(note.ClientId))
            return;
        // The flag says whether the player who is out has quit. Only whoever has falsified the match gets an error alone.
        if (what == SyncMessageType.Error || message.Flag(1))
            presence.SetQuit(note.ClientId, room.Now);
    }

    /// <summary>
    /// A host that has lost its link plays on, and sends what may be lost again. Here are the commands that may be: it carries
    /// out each of them once.
    /// </summary>
    public void OnHostBack(CentreSession host)
    {
        foreach (var room in AreHostedBy(host).Where(room => room.IsRunning))
        {
            Command(room, ServiceSubType.StartRoom);
            GoOn(room);
            foreach (var leaver in room.Leavers)
                TellHost(room, new(RoomAct.Leave, leaver));
        }
    }

    /// <summary>A host without a line makes no frames.</summary>
    public void OnHostLost(CentreSession host)
    {
        foreach (var room in AreHostedBy(host).Where(room => room.Frames.Count > 0))
            room.HeldSince ??= host.AwaySince;
    }

    /// <summary>The servers' own line may be out, or the router of all players. Nobody could act in the match.</summary>
    private void HoldWhileNobodyIsThere(Room room, DateTimeOffset now)
    {
        if (room is not { HasMatch: true, Host.Carrier: not null, Seats.Count: > 0 })
            return;
        if (room.Frames.Count <= room.FrameOfLeave)
            return;
        var isDeserted = room.Seats.All(seat => seat.AwaySince is not null || IsSilent(seat, now));
        if (isDeserted == room.HeldSince is not null)
            return;
        Command(room, isDeserted ? ServiceSubType.HoldRoom : ServiceSubType.StartRoom);
        if (isDeserted)
            room.HeldSince = now;
        else
            GoOn(room);
    }

    /// <summary>While the match stood still, nobody who is away has lost any time to come back.</summary>
    private static void GoOn(Room room)
    {
        if (room is not { HeldSince: { } since, Host.Carrier: not null })
            return;
        room.HeldSince = null;
        foreach (var absent in room.Seats.Select(seat => seat.Session).Where(session => session.Carrier is null))
        {
            var missed = since - absent.AwaySince;
            absent.AwaySince = missed > TimeSpan.Zero ? room.Now - missed : room.Now;
        }
    }

    /// <summary>
    /// The host names the quitters with the result. Until then, a quarter of an hour in a match of teams, they could spoil one match
    /// after the other.
    /// </summary>
    private void LeaveMatch(Room room, string playerId)
    {
        if (room.HasMatch && room.Frames.Count < RoomLimits.EarlyInMatch && !room.Beaten.Contains(playerId))
            presence.SetQuit(playerId, room.Now);
        room.Leavers.Add(playerId);
        TellHost(room, new(RoomAct.Leave, playerId));
        // The host lets the match go on for it. One frame may be on its way already.
        room.FrameOfLeave = room.Frames.Count + 1;
        GoOn(room);
    }

    private static void TellHost(Room room, RoomNote note) =>
        room.Host?.Send(Service.Rooms.Frame(note.Event, Pack.Write([room.Id, note.Event, note.ToBytes()])));

    /// <summary>Seats and frames stay until the players have left.</summary>
    private static void ReleaseHost(Room room)
    {
        Command(room, ServiceSubType.CloseRoom);
        GoOn(room);
        room.Host = null;
    }

    private static void Command(Room room, ServiceSubType command, params byte[][] fields) =>
        Command(room.Host, room.Id, command, fields);

    /// <summary>The command's byte, then the room's id and each further field behind its length.</summary>
    private static void Command(CentreSession? host, string roomId, ServiceSubType command, params byte[][] fields)
    {
        List<byte> body = [(byte)command];
        Span<byte> length = stackalloc byte[sizeof(int)];
        foreach (var field in fields.Prepend(Encoding.UTF8.GetBytes(roomId)))
        {
            BinaryPrimitives.WriteInt32BigEndian(length, field.Length);
            body.AddRange(length);
            body.AddRange(field);
        }
        host?.Send(Service.Rooms.Frame(RoomEvent.HostCommand, [.. body]));
    }
}

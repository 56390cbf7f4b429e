namespace Hexmarch.Servers;

using System.Text;
using Kiv.Halvex.Network;

/// <summary>
/// The centre's rooms: who may enter, who is master, and who gets which message. A sender is always the session's
/// player, whatever id its message claims.
/// </summary>
/// <param name="dropLinks">Makes a client reconnect.</param>
public sealed partial class Rooms(
    ServerOptions options,
    Allowances spent,
    Presence presence,
    Action<CentreSession> dropLinks
)
{
    private const int LongestVersion = 100;

    private readonly RoomDoor _door = new(spent);

    /// <summary>In the order in which they were opened. Else a new one could push away the row that somebody is about to click.</summary>
    private readonly OrderedDictionary<string, Room> _rooms = [];
    private (DateTimeOffset Time, byte[] Frame) _list;

    private IEnumerable<Room> PlayersRooms => _rooms.Values.Where(room => !room.IsRanked);

    public void Receive(CentreSession player, RoomEvent what, byte[] body)
    {
        if (what == RoomEvent.Frame)
        {
            var match = RequireMaster(player.Seat, what);
            if (match.IsRunning)
                match.Relay(body);
            // A frame may be overtaken by the end of its match. Later ones are of a match whose start was lost with one of the
            // master's links. Its client reconnects, asks for the seat, and is told so.
            else if (options.Time.GetUtcNow() - match.BusyUntil > options.Sockets.FrameGap)
                dropLinks(player);
            return;
        }
        var note = RoomNote.Read(what, body);
        _door.Check(player, note);
        switch (note.Act)
        {
            case RoomAct.Find:
                player.Send(List());
                break;
            case RoomAct.Create:
                Create(player, Pack.Read(note.Data ?? []));
                break;
            case RoomAct.Join when player.Seat is { } seat && seat.Room.Id == note.ClientId:
                Rejoin(seat);
                break;
            case RoomAct.Join when FindFormerSeat(player) is { } left && left.Room.Id == note.ClientId:
                Return(player, left);
                break;
            case RoomAct.Join:
                Join(player, note);
                break;
            case RoomAct.Back or RoomAct.Ready or RoomAct.ChangeRoom when player.Seat is null:
                // The servers have started again while the player waited or read the report of a battle, or the line was broken for long.
                player.Send(new RoomNote(RoomAct.Disband).ToFrame());
                break;
            case RoomAct.JoinResponse or RoomAct.Back or RoomAct.FrameAck:
                // A master's client answers every join notice, and an answer to its return would cost it its role.
                break;
            case RoomAct.Leave
            or RoomAct.Disband when player.Seat is null || note.Text != "" && note.Text != player.Seat.Room.Id:
                // Said again, or left over in the client's queue from an earlier session.
                break;
            case var _ when player.Seat is { } seat:
                ReceiveInRoom(seat, note);
                break;
            default:
                throw new InvalidDataException($"{note.Act} came from a player without a room");
        }
    }

    /// <summary>The session has ended.</summary>
    public void Forget(CentreSession session)
    {
        // All players of a ranked match have lost the line for good, so nobody wins.
        if (session.Seat?.Room is { HeldSince: { } since } empty && empty.Now - since > options.Sockets.SeatInMatch)
            Disband(empty, "all players have lost the line");
        else if (session.Seat is { } seat)
            Leave(seat);
        foreach (var room in AreHostedBy(session).ToList())
            Disband(room, "its room host has ended, or has lost the line");
    }

    public void Tick()
    {
        var now = options.Time.GetUtcNow();
        var tooMuch = PlayersRooms.Sum(room => room.Frames.Bytes) - options.Sockets.MatchBytes;
        PlayersRooms
            .LargestOfTheLargestUsers(room => room.Master?.Address, room => room.Frames.Bytes, tooMuch)
            .ForEach(room => Disband(room, "it needs too much memory"));
        // Each may have missed thousands of messages, so only one of an address hears them at a time.
        var late = _rooms.Values.SelectMany(room => room.Seats).Where(seat => seat.HasMissedRejoin(now));
        foreach (var seat in late.DistinctBy(seat => seat.Address).ToList())
            seat.Return();
        foreach (var room in _rooms.Values.ToList())
        {
            foreach (var seat in room.Seats)
            {
                seat.Tick();
                // In a waiting room a short break is no news.
                if (IsGone(seat, now) || (room.IsRunning && seat.AwaySince is not null))
                    room.TellLine(seat, works: false);
                else if (seat.AwaySince is null)
                    room.TellLine(seat, works: true);
            }
            HoldWhileNobodyIsThere(room, now);
            if (now - room.Frames.GapSince > options.Sockets.FrameGap)
                OnFramesLost(room);
            if (
                room.Master is { } master
                && CannotLead(room, master, now)
                && room.Successors.FirstOrDefault(seat => !IsSilent(seat, now)) is { } successor
            )
            {
                // A silent one has to come back as a member, and play the match again from the room's frames.
                if (master.AwaySince is null)
                    dropLinks(master.Session);
                room.ReplaceMaster(successor);
            }
        }
    }

    private bool IsGone(Seat seat, DateTimeOffset now) =>
        now - seat.AwaySince > options.Sockets.MasterAway || IsSilent(seat, now);

    /// <summary>After a match the master's seat is kept for the result, and nobody else could begin the next one.</summary>
    private bool CannotLead(Room room, Seat master, DateTimeOffset now) =>
        room.IsRunning
            ? IsGone(master, now) || IsIdle(room, now)
            : now - master.AwaySince > options.Sockets.SessionWithoutLink;

    /// <summary>The match stands still, or nearly so, though the master's link works: a changed client may hold the role.</summary>
    private bool IsIdle(Room room, DateTimeOffset now)
    {
        var patience = room switch
        {
            { Frames.Count: > 0 } => options.Sockets.IdleMaster,
            _ when room.Master == room.Starter => options.Sockets.LoadingStarter,
            _ => options.Sockets.LoadingMaster,
        };
        return now - room.BusyUntil > patience;
    }

    private bool IsSilent(Seat seat, DateTimeOffset now) =>
        now - seat.Session.Carrier?.LastHeard > options.Sockets.SilentMaster;

    private void ReceiveInRoom(Seat seat, RoomNote note)
    {
        var room = seat.Room;
        var signed = note with { ClientId = seat.Id };
        switch (note.Act)
        {
            case RoomAct.Leave:
                Leave(seat);
                break;
            case RoomAct.Ready or RoomAct.ChangeMember:
                seat.Data = note.Data ?? [];
                seat.IsReady = note.State;
                room.Master?.Tell(signed);
                break;
            case RoomAct.FromMember:
                room.Master?.Tell(signed);
                TellHost(room, signed);
                break;
            case RoomAct.Chat:
                Room.Tell(room.Seats, signed);
                break;
            case RoomAct.AskForFrames:
                CatchUp(seat, Pack.Read(note.Data ?? []));
                break;
            case RoomAct.End when room.IsRunning && seat.AwaySince is not null && seat != room.Master:
                // The line of this former master broke as the match ended, and another one leads it by now.
                Leave(seat);
                break;
            default:
                ReceiveFromMaster(RequireMaster(seat, note.Act), seat, note);
                break;
        }
    }

    private void ReceiveFromMaster(Room room, Seat master, RoomNote note)
    {
        switch (note.Act)
        {
            case RoomAct.FromMaster:
                LogResult(room, note);
                room.TellMembers(note);
                break;
            case RoomAct.Start:
                room.Start();
                LogStart(room);
                // A lost link may have swallowed the last change, and whoever begins with an older record plays another battle.
                Room.Tell(room.Seats, note with { ClientId = master.Id, Data = room.Data });
                break;
            case RoomAct.End:
                room.IsRunning = false;
                LogBreak(room, "its master has ended it");
                foreach (var seat in room.Seats)
                    seat.IsReady = false;
                Room.Tell(room.Seats, note);
                break;
            case RoomAct.ChangeRoom:
                room.Data = note.Data ?? [];
                // Another map may have more seats, or fewer.
                if (!room.IsRunning && int.TryParse(note.ClientId, out var places))
                    room.Places = Math.Clamp(places, room.Seats.Count, RoomLimits.Places);
                // Only a start begins a match. That of this one may be lost with one of the master's links.
                room.IsRunning &= note.State;
                Room.Tell(room.Members, note with { State = room.IsRunning });
                break;
            case RoomAct.Kick when room.Find(note.ClientId) is { } kicked && kicked != master:
                room.KeepOut(kicked);
                Dismiss(kicked, RoomAct.Kick);
                Leave(kicked);
                break;
            case RoomAct.Disband:
                room.Remove(master);
                Disband(room, "its master has closed the room");
                break;
            case RoomAct.TransferMaster when !room.IsRunning && room.Find(note.ClientId) is { } target:
                master.Tell(new(RoomAct.TransferMaster, target.Id, State: true));
                room.MakeMaster(target);
                break;
            case RoomAct.TransferMaster:
                // The old master would have to play the whole match again.
                master.Tell(RoomNote.Refusal(RoomAct.TransferMaster, room.IsRunning ? "running" : "target_not_found"));
                break;
            default:
                throw new InvalidDataException($"{note.Act} is refused");
        }
    }

    /// <summary>The same for all who ask in a short while.</summary>
    private byte[] List()
    {
        var now = options.Time.GetUtcNow();
        if (now - _list.Time <= options.Sockets.RoomListAge)
            return _list.Frame;
        List<object?[]> listings = [.. FitIntoList([.. PlayersRooms]).Select(room => room.Listing)];
        _list = (now, new RoomNote(RoomAct.RoomList, Data: Pack.Write([listings])).ToFrame().ToBytes());
        return _list.Frame;
    }

    /// <summary>
    /// All rooms, unless there are too many for a client. Then each address gets the same share of the list, for the smallest of
    /// its rooms. The first room of each address comes before anybody's second, so that nobody can bury the others' rooms.
    /// No address gets more than half: a game takes the whole list once a second, and four players may share a slow line.
    /// </summary>
    public static IEnumerable<Room> FitIntoList(IReadOnlyList<Room> rooms)
    {
        var bytes = 0;
        var listed = rooms
            .GroupBy(room => room.Master?.Address)
            .SelectMany(AddUp)
            .Where(entry => entry.BytesSoFar <= RoomLimits.List / 2)
            .OrderBy(entry => entry.BytesSoFar)
            .TakeWhile(entry => (bytes += entry.Room.ListedBytes) <= RoomLimits.List)
            .Select(entry => entry.Room)
            .ToHashSet();
        return rooms
            .Where(listed.Contains)
            .GroupBy(room => room.Master?.Address)
            .SelectMany(own => own.Index())
            .OrderBy(entry => entry.Index)
            .Select(entry => entry.Item);

        static IEnumerable<(Room Room, int BytesSoFar)> AddUp(IEnumerable<Room> own)
        {
            var sum = 0;
            foreach (var room in own.OrderBy(room => room.ListedBytes))
                yield return (room, sum += room.ListedBytes);
        }
    }

    private void Create(CentreSession player, Fields request)
    {
        var places = request.Number(0);
        if (
            places is < 1 or > RoomLimits.Places
            || request.Text(1).Length > LongestVersion
            || request.Bytes(2).Length > RoomLimits.Room
            || request.Bytes(3).Length > RoomLimits.Member
        )
        {
            player.Send(RoomNote.Refusal(RoomAct.Create, "invalid_request").ToFrame());
            return;
        }
        var room = new Room(NewId(), options.Time)
        {
            Places = (int)places,
            AppVersion = request.Text(1),
            Data = request.Bytes(2),
        };
        var master = Seat(player, room, request.Bytes(3));
        _rooms[room.Id] = room;
        master.Tell(new(RoomAct.Create, Data: Encoding.UTF8.GetBytes(room.Id), State: true));
        master.AssumeMaster();
        room.MakeMaster(master);
    }

    private void Join(CentreSession player, RoomNote request)
    {
        var room = _rooms.GetValueOrDefault(request.ClientId);
        var data = request.Data ?? [];
        var refusal = room switch
        {
            null or { IsRanked: true } => "room_not_found",
            { IsRunning: true } => "running",
            _ when room.KeepsOut(player) => "sent_away",
            _ when room.Seats.Count >= room.Places => "room is full",
            _ when !FollowsCaptainTo(room, player) && room.WhyLocked(player, request.Password) is { } reason => reason,
            _ => _door.MayJoin(room, player) ? null : RoomLimits.TooManyJoins,
        };
        if (room is null || refusal is not null)
        {
            Refusal.Log(spent, player.Address, $"{player.Name} cannot enter a room: {refusal}");
            player.Send(RoomNote.Refusal(RoomAct.JoinResponse, refusal!).ToFrame());
            return;
        }

        List<Seat> others = [.. room.Seats];
        var seat = Seat(player, room, data);
        seat.Tell(new(RoomAct.JoinResponse, seat.Id, room.Data, State: true));
        foreach (var other in others)
        {
            seat.Tell(other.JoinNotice);
            if (other.IsMissed)
                seat.Tell(new(RoomAct.Line, other.Id, State: false));
        }
        seat.TellMaster();
        Room.Tell(others, seat.JoinNotice);
    }

    /// <summary>A party needs no password to go where its captain is.</summary>
    private bool FollowsCaptainTo(Room room, CentreSession player) =>
        presence.PartyOf(player.PlayerId!) is { Captain: var captain } && room.Find(captain) is not null;

    /// <summary>Also a match that has ended meanwhile counts as running: the player has yet to see its end.</summary>
    private void Rejoin(Seat seat)
    {
        var isRunning = seat.IsAwaited;
        if (!isRunning && seat == seat.Room.Master)
        {
            // A master asks for the own seat only in a match. The start of this one was lost with a link, so nobody else plays it.
            seat.Session.Send(RoomNote.Refusal(RoomAct.JoinResponse, "start_lost").ToFrame());
            Leave(seat);
            return;
        }
        seat.Session.Send(
            new RoomNote(RoomAct.JoinResponse, isRunning ? "running" : seat.Id, seat.Room.Data, State: true).ToFrame()
        );
        seat.OnRejoined();
    }

    /// <summary>A game that has started anew does not know the other players of the match.</summary>
    private void Return(CentreSession player, Seat seat)
    {
        var room = seat.Room;
        seat.MoveTo(player);
        Rejoin(seat);
        if (room.IsRanked)
            return;
        foreach (var other in room.Seats.Where(other => other != seat))
            seat.Tell(other.JoinNotice);
        foreach (var joined in room.LeftMatch)
        {
            seat.Tell(joined);
            seat.Tell(new(RoomAct.Leave, joined.ClientId));
        }
    }

    /// <summary>That of a game which has ended in a match. The match may be over by now.</summary>
    private Seat? FindFormerSeat(CentreSession player) =>
        _rooms
            .Values.Select(room => room.Find(player.PlayerId!))
            .FirstOrDefault(seat => seat is not null && seat.Session != player);

    private static void CatchUp(Seat seat, Fields request)
    {
        var room = seat.Room;
        if (seat == room.Master)
            room.Frames.ForgetEarly();
        // A master who rejoins plays the whole match again, whatever frame it has received last as a member.
        var from = seat == room.Master && seat.HasRejoined ? 0 : request.Number(0);
        foreach (var answer in room.Frames.Answers(from, count: request.Number(1)))
            seat.Session.Send(answer.ToFrame());
        seat.OnCaughtUp();
    }

    private Seat Seat(CentreSession player, Room room, byte[] data)
    {
        if ((player.Seat ?? FindFormerSeat(player)) is { } former)
            Leave(former);
        return room.Admit(player, data);
    }

    private void Leave(Seat seat)
    {
        var room = seat.Room;
        room.Remove(seat);
        // The players of a ranked room know each other only from the match.
        if (room.IsRanked)
            LeaveMatch(room, seat.Id);
        else
            Room.Tell(room.Seats, new(RoomAct.Leave, seat.Id));
        if (room is { IsRunning: true, IsRanked: false })
            room.LeftMatch.Add(seat.JoinNotice);
        if (room.Seats.Count == 0)
            Disband(room, "all players have left");
        else if (seat == room.Master)
            room.MakeMaster(room.Successors.FirstOrDefault(room.Seats[0]));
    }

    /// <param name="reason">For the log, if a match is broken off.</param>
    private void Disband(Room room, string reason)
    {
        LogBreak(room, reason);
        foreach (var seat in room.Seats.ToList())
        {
            Dismiss(seat, RoomAct.Disband);
            room.Remove(seat);
        }
        ReleaseHost(room);
        _rooms.Remove(room.Id);
    }

    /// <summary>The farewell is kept as long as the player's session, so a master cannot add anything to it.</summary>
    private static void Dismiss(Seat seat, RoomAct why)
    {
        var farewell = new RoomNote(why, seat.Id).ToFrame();
        seat.Session.Send(farewell);
        seat.Session.Farewell = (farewell, seat.Room.Now);
    }

    /// <summary>
    /// Frames were lost with one of the sender's links, and nobody sends a frame twice. A master that reconnects starts
    /// again from the frames that the room has. A room host cannot, so its match is over.
    /// </summary>
    private void OnFramesLost(Room room)
    {
        PlatformLog.Warning($"[Servers] frame {room.Frames.Count} of room {room.Id} is lost");
        room.Frames.ForgetEarly();
        if (room.Master is { } master)
            dropLinks(master.Session);
        else
            Disband(room, "its room host has lost frames");
    }

    private static Room RequireMaster(Seat? seat, Enum what) =>
        seat is not null && seat == seat.Room.Master
            ? seat.Room
            : throw new InvalidDataException($"only the master may send {what}");

    private static string NewId() => Guid.NewGuid().ToString("N");
}

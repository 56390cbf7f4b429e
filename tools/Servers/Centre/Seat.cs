namespace Hexmarch.Servers;

/// <summary>
/// A player's place in a room. It keeps what the player misses while away, and delivers it after the frames have been
/// caught up: the end of a match and its settlement are sent only once.
/// </summary>
public sealed class Seat(Room room, CentreSession session, byte[] data)
{
    private const int MostKeptNotes = 4096,
        MostKeptBytes = 1 << 20;

    /// <summary>A client that is back and has not rejoined by then does not know that the match has begun.</summary>
    private static readonly TimeSpan RejoinTime = TimeSpan.FromSeconds(5);

    private readonly Queue<(RoomNote Note, DateTimeOffset At)> _kept = [];
    private DateTimeOffset _backAt;
    private string? _knownMaster;

    /// <summary>To a ranked match, until it has surely arrived.</summary>
    private (Frame Frame, DateTimeOffset At)? _invitation;

    public Room Room => room;
    public CentreSession Session { get; private set; } = session;
    public string Id { get; } = session.PlayerId!;

    public string Address => Session.Address;
    public byte[] Data { get; set; } = data;
    public bool IsReady { get; set; }

    /// <summary>Null while the player is here.</summary>
    public DateTimeOffset? AwaySince { get; private set; }

    /// <summary>The others have been told that the player is away.</summary>
    public bool IsMissed { get; set; }

    /// <summary>The player went away during a match, as far as the player knows.</summary>
    public bool MustRejoin { get; private set; }

    /// <summary>The player may come back to the match, or to its end.</summary>
    public bool IsAwaited => room.IsRunning || MustRejoin;

    /// <summary>The player has rejoined and not yet asked for frames.</summary>
    public bool HasRejoined { get; private set; }

    /// <summary>The record with which a match has begun, if the player may not have heard of it; else empty.</summary>
    public byte[] MissedStart =>
        _kept.FirstOrDefault(kept => kept.Note.Act is RoomAct.Start or RoomAct.End).Note?.Data ?? [];

    /// <summary>Of what may have to be delivered once more.</summary>
    public int KeptBytes { get; private set; }

    public RoomNote JoinNotice => new(RoomAct.Join, Id, Data, IsReady);

    public void Invite(Frame invitation)
    {
        Session.Send(invitation);
        _invitation = (invitation, room.Now);
    }

    public void Tell(RoomNote note)
    {
        if (AwaySince is null)
            Session.Send(note.ToFrame());
        // The end of the last match must not be delivered once more into this one.
        if (AwaySince is null && note.Act == RoomAct.Start)
            ForgetMatch();
        // A broken connection is noticed late, so a note is kept until it has surely arrived. It may then come twice,
        // which the client's requests do not bear.
        var mayComeTwice = note.Act is not (RoomAct.Create or RoomAct.JoinResponse or RoomAct.TransferMaster);
        if (AwaySince is not null || mayComeTwice)
            Keep(note);
    }

    /// <summary>Names the room's master, unless the player knows.</summary>
    public void TellMaster()
    {
        if (room.Master is not { } master || master.Id == _knownMaster)
            return;
        _knownMaster = master.Id;
        Session.Send(new RoomNote(RoomAct.MasterSwitch, master.Id).ToFrame());
    }

    /// <summary>For the creator, who is master without being told.</summary>
    public void AssumeMaster() => _knownMaster = Id;

    /// <param name="arrivedUntil">What was sent on the lost link before has arrived.</param>
    public void OnCarrierLost(DateTimeOffset now, DateTimeOffset arrivedUntil)
    {
        ForgetDelivered(arrivedUntil);
        _knownMaster = null;
        if (AwaySince is null && Session.Carrier is not null)
        {
            RepeatInvitation();
            DeliverKept();
            TellMaster();
            return;
        }
        AwaySince ??= now;
        MustRejoin |= room.IsRunning || _kept.Any(kept => kept.Note.Act == RoomAct.End);
        HasRejoined = false;
    }

    public void OnCarrierBack(DateTimeOffset now)
    {
        _backAt = now;
        RepeatInvitation();
        if (!MustRejoin)
            Return();
    }

    /// <summary>
    /// The client drops its master flag and asks for frames next. The master is named only behind those frames: a
    /// master who heard it sooner might go on before they have arrived.
    /// </summary>
    public void OnRejoined()
    {
        HasRejoined = true;
        _knownMaster = null;
    }

    /// <summary>The player has started the game anew, and plays the match from its first frame.</summary>
    public void MoveTo(CentreSession newSession)
    {
        Session.Seat = null;
        Session = newSession;
        newSession.Seat = this;
        // That game would take what came before the start for news, and the start for that of another match.
        while (MissedStart.Length > 0)
            KeptBytes -= _kept.Dequeue().Note.KeptSize;
        MustRejoin = true;
        _backAt = room.Now;
    }

    public void OnCaughtUp()
    {
        if (HasRejoined)
            Return();
    }

    /// <summary>The player is back, and will not ask for the seat any more.</summary>
    public bool HasMissedRejoin(DateTimeOffset now) =>
        AwaySince is not null && Session.Carrier is not null && now - _backAt > RejoinTime;

    /// <summary>The player hears what has been kept.</summary>
    public void Return()
    {
        if (AwaySince is not null)
        {
            if (!HasRejoined && _kept.Any(kept => kept.Note.Act == RoomAct.Start))
            {
                // Whoever has missed the whole match would wait for its first frame.
                if (!room.IsRunning)
                    ForgetMatch();
                // Whoever began with an older record would play another battle.
                Session.Send(new RoomNote(RoomAct.ChangeRoom, Data: room.Data).ToFrame());
            }
            DeliverKept();
        }
        AwaySince = null;
        MustRejoin = false;
        HasRejoined = false;
        TellMaster();
    }

    public void Tick()
    {
        if (Session.Carrier is { } carrier)
            ForgetDelivered(carrier.ArrivedUntil);
    }

    private void RepeatInvitation()
    {
        if (_invitation is { } lost)
            Invite(lost.Frame);
    }

    private void Keep(RoomNote note)
    {
        if (_kept.Count >= MostKeptNotes || KeptBytes + note.KeptSize > MostKeptBytes)
            return;
        _kept.Enqueue((note, room.Now));
        KeptBytes += note.KeptSize;
    }

    /// <summary>They stay kept, since this link may be as broken as the last.</summary>
    private void DeliverKept()
    {
        for (var left = _kept.Count; left > 0; left--)
        {
            var note = _kept.Dequeue().Note;
            Session.Send(note.ToFrame());
            _kept.Enqueue((note, room.Now));
        }
    }

    /// <summary>All but the news of who has come and gone.</summary>
    private void ForgetMatch()
    {
        for (var left = _kept.Count; left > 0; left--)
        {
            var kept = _kept.Dequeue();
            if (kept.Note.Act is RoomAct.Join or RoomAct.Leave)
                _kept.Enqueue(kept);
            else
                KeptBytes -= kept.Note.KeptSize;
        }
    }

    private void ForgetDelivered(DateTimeOffset arrivedUntil)
    {
        if (_invitation?.At < arrivedUntil)
            _invitation = null;
        while (AwaySince is null && _kept.TryPeek(out var oldest) && oldest.At < arrivedUntil)
            KeptBytes -= _kept.Dequeue().Note.KeptSize;
    }
}

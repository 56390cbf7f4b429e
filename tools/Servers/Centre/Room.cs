namespace Hexmarch.Servers;

using System.Text;
using Kiv.Halvex.Network;

/// <summary>
/// A room with its seats and frames. Its match is played by one of its players, the master, or for a ranked match by a
/// room host.
/// </summary>
public sealed class Room(string id, TimeProvider time)
{
    /// <summary>
    /// Twice as long as a frame of the match lasts, so nobody can play it at less than half its speed. A computer that draws only two
    /// pictures a second still makes enough frames.
    /// </summary>
    private static readonly TimeSpan TimeOfFrame = TimeSpan.FromSeconds(0.4);

    private readonly SentAway _sentAway = new(time);
    private readonly RoomLock _lock = new(time);

    /// <summary>In the order of joining, but for masters who have lost the role in a match.</summary>
    private readonly List<Seat> _seats = [];

    public string Id => id;
    public DateTimeOffset Now => time.GetUtcNow();
    public required int Places { get; set; }
    public string AppVersion { get; init; } = "";
    public required byte[] Data { get; set; }
    public bool IsRunning { get; set; }
    public bool IsRanked { get; init; }

    /// <summary>Null in a ranked room.</summary>
    public Seat? Master { get; private set; }

    /// <summary>The master who has started the match.</summary>
    public Seat? Starter { get; private set; }

    /// <summary>The room host, until it has closed the match.</summary>
    public CentreSession? Host { get; set; }

    /// <summary>Since when its host makes no frames, because nobody has a line, or the host has none.</summary>
    public DateTimeOffset? HeldSince { get; set; }

    /// <summary>Until this frame the match goes on, also when nobody is there: it has to play somebody's leave.</summary>
    public int FrameOfLeave { get; set; }
    public FrameLog Frames { get; } = new();

    /// <summary>Who plays the present match, as the log names them; empty when it has told the end.</summary>
    public Dictionary<string, string> Contestants { get; } = [];

    /// <summary>
    /// Each frame moves this on by <see cref="TimeOfFrame"/>, at most to now. A master who makes fewer falls behind, and counts as
    /// idle in the end.
    /// </summary>
    public DateTimeOffset BusyUntil { get; private set; }

    /// <summary>Who has left a ranked room. Its host may have missed that.</summary>
    public HashSet<string> Leavers { get; } = [];

    /// <summary>
    /// How those joined who have left a friends' match. Whoever returns to it with a new start of the game has not heard of them.
    /// </summary>
    public List<RoomNote> LeftMatch { get; } = [];

    /// <summary>Who is out of a ranked match, and may leave it.</summary>
    public HashSet<string> Beaten { get; } = [];

    /// <summary>A room host closes the match at its end, while the seats of a ranked room stay.</summary>
    public bool HasMatch => IsRunning && (!IsRanked || Host is not null);
    public IReadOnlyList<Seat> Seats => _seats;

    /// <summary>Everybody but the master.</summary>
    public IEnumerable<Seat> Members => _seats.Where(seat => seat != Master);

    /// <summary>As everybody may see it.</summary>
    public object?[] Listing => [Id, Places, _seats.Count, IsRunning, AppVersion, RoomLock.Hide(Data)];

    /// <summary>Of the listing: what its master has chosen.</summary>
    public int ListedBytes => Data.Length + Encoding.UTF8.GetByteCount(AppVersion);

    public Seat? Find(string playerId) => _seats.Find(seat => seat.Id == playerId);

    public Seat Admit(CentreSession player, byte[] data)
    {
        var seat = player.Seat = new(this, player, data);
        _seats.Add(seat);
        if (player.Carrier is null)
            seat.OnCarrierLost(Now, Now);
        return seat;
    }

    public void Remove(Seat seat)
    {
        _seats.Remove(seat);
        seat.Session.Seat = null;
    }

    public void KeepOut(Seat seat) => _sentAway.Add(seat.Id, seat.Address == Master?.Address ? "" : seat.Address);

    public bool KeepsOut(CentreSession player) => _sentAway.Contains(player.PlayerId!, player.Address);

    /// <inheritdoc cref="RoomLock.WhyRefused"/>
    public string? WhyLocked(CentreSession player, string password) =>
        _lock.WhyRefused(Data, password, OriginOf(player));

    /// <summary>
    /// Who counts for the limits of this room: an address with all its players, or at the master's own address each player. Strangers must
    /// not use up what the master's own household may do.
    /// </summary>
    public string OriginOf(CentreSession player) =>
        player.Address == Master?.Address ? player.PlayerId! : player.Address;

    public void MakeMaster(Seat seat)
    {
        Master = seat;
        BusyUntil = Now;
        Frames.ForgetEarly();
        foreach (var present in _seats.Where(present => present.AwaySince is null))
            present.TellMaster();
    }

    /// <summary>Its master begins a match.</summary>
    public void Start()
    {
        IsRunning = true;
        Starter = Master;
        BusyUntil = Now;
        Frames.Clear();
        LeftMatch.Clear();
    }

    /// <summary>The old master goes behind all others. Two idle ones could else pass the role to and fro.</summary>
    public void ReplaceMaster(Seat successor)
    {
        if (Master is { } former)
        {
            _seats.Remove(former);
            _seats.Add(former);
        }
        MakeMaster(successor);
    }

    /// <summary>The members who are here, in the order in which they get the role.</summary>
    public IEnumerable<Seat> Successors => Members.Where(seat => seat.AwaySince is null);

    public static void Tell(IEnumerable<Seat> seats, RoomNote note)
    {
        foreach (var seat in seats)
            seat.Tell(note);
    }

    /// <summary>The others see who is away.</summary>
    public void TellLine(Seat seat, bool works)
    {
        if (seat.IsMissed != works)
            return;
        // A game that still loads a ranked match does not know its players.
        if (IsRanked && (!HasMatch || Frames.Count == 0))
            return;
        seat.IsMissed = !works;
        Tell(_seats.Where(other => other != seat), new(RoomAct.Line, seat.Id, State: works));
    }

    /// <summary>A message of the match, to the member that it names or to all.</summary>
    public void TellMembers(RoomNote note) =>
        Tell(Members.Where(seat => note.ClientId == "" || note.ClientId == seat.Id), note);

    /// <summary>Keeps a frame and passes it on. Whoever is away asks for it later.</summary>
    public void Relay(byte[] record)
    {
        var fields = Pack.Read(record);
        var index = Frames.Count;
        Frames.Add(fields.Number(0), fields.Bytes(1), Now);
        var until = BusyUntil + (Frames.Count - index) * TimeOfFrame;
        BusyUntil = index == 0 || until > Now ? Now : until;
        for (; index < Frames.Count; index++)
        {
            var frame = Service.Rooms.Frame(RoomEvent.Frame, Pack.Write(Frames.Record(index))).ToBytes();
            foreach (var seat in Members)
                seat.Session.Carrier?.Send(frame);
        }
    }
}

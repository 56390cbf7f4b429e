/*
 * Plays one person in a room on the local network, hosting or joining over a simulated device.
 * Each Pump mends a break that is over, reads the host's queue, acts in the battle, the report or
 * the menu, and writes the queue. _reportEnds and the base class's battle state choose between
 * these three. _ticket carries the seat of a battle through a restart or a stall, so that
 * LookForHost can ask for the way back. Break and Restart disturb the player, while Problem and
 * Patience tell the test what is wrong and how long it may last.
 */
namespace Hexmarch.Tests;

using System.Net;
using Kiv.Halvex.Network;

/// <summary>A player of a room on the local network, with a computer in a simulated one.</summary>
internal sealed class LocalRoomPlayer : RoomPlayer
{
    private const int Port = 8081;

    /// <summary>Seconds, as the game's pages count them.</summary>
    private const double ShortStall = 2,
        NoticesCableAfter = 1.5,
        HostIsGoneAfter = 40,
        QuickestClicks = 0.5;

    /// <summary>The longest that passes until the next one.</summary>
    private static readonly TimeSpan FrameOfScreen = TimeSpan.FromMilliseconds(25);

    private readonly SimulatedNetwork _network;
    private readonly SimulatedDevice _device;
    private readonly Random _random;
    private readonly int _number;
    /// <summary>
    /// Counts upwards, so the player does not get an earlier address again soon.
    /// </summary>
    private int _addresses = 1;
    private P2PServer _host = null!;
    private P2PRoomService _rooms = null!;
    /// <summary>
    /// Unset times lie far in the past, so a new player is not busy and may create a room at once.
    /// </summary>
    private DateTimeOffset _brokenAt,
        _mendAt,
        _busyUntil,
        _leftAt;

    /// <summary>While the player reads the report of a battle, until when.</summary>
    private DateTimeOffset? _reportEnds;

    /// <summary>The player has gone without a word, and the others wait for a minute.</summary>
    private bool _isMissed;
    /// <summary>
    /// Stays set once it is found, so Problem still reports it after the battle.
    /// </summary>
    private string? _wrongFrame;
    /// <summary>
    /// Set when a battle starts with a seat for this player. It goes when the battle ends, the seat
    /// is refused, the search runs out or another room is entered.
    /// </summary>
    private Ticket? _ticket;

    public LocalRoomPlayer(SimulatedNetwork network, int number, int seed)
        : base(network, new(seed + number))
    {
        _network = network;
        _number = number;
        // The same seed and number repeat the same choices, and players of one test differ by
        // their number.
        _random = new(seed + number);
        _device = new(network, NextAddress());
        Begin();
    }

    public override string Id => _rooms.LocalClient.clientId;
    public override RoomService Rooms => _rooms;
    public override bool IsConnected => _host.IsConnected;

    /// <summary>
    /// The first complaint found wins, beginning with the base class's; null when there is none.
    /// </summary>
    public override string? Problem =>
        base.Problem
        ?? (
            IsInBattle != _rooms.IsRunning() ? $"is {(IsInBattle ? "" : "not ")}in a battle, and the room is not" : null
        )
        ?? (_ticket is not null && !IsInBattle ? "looks for the host of a battle" : null)
        ?? (IsWaitingGuest && !_rooms.LocalClient.isReady ? "is not ready" : null)
        ?? _wrongFrame;

    /// <summary>A battle waits for two minutes for its first frame.</summary>
    public override double Patience => _isMissed ? 130 : 25;

    /// <summary>By which all that this player says is late.</summary>
    public TimeSpan Latency
    {
        set => _device.Latency = value;
    }

    private bool IsWaitingGuest =>
        !IsInBattle && _reportEnds is null && !_rooms.IsMaster() && _rooms.CurrentRoom is { running: false };

    public override void Dispose()
    {
        LeaveBattle();
        _host.Close();
    }

    public override void Restart()
    {
        // The sockets close before anything else, and no room is left in due form, so the others
        // must find out by waiting.
        _device.CloseSockets();
        _isMissed = true;
        LeaveBattle();
        _reportEnds = null;
        IsAsking = SeeksRoom = false;
        // The ticket outlives the restart as a file would, but the search for the host now has an
        // end.
        _ticket?.SearchEnds = Now + TimeSpan.FromSeconds(HostIsGoneAfter);
        Begin();
        // The start takes two to seven seconds, during which Pump does nothing but mend.
        _busyUntil = Now + TimeSpan.FromSeconds(_random.Next(2, 8));
    }

    public override void Break(RoomStep step)
    {
        switch (step.Action)
        {
            case RoomAction.NewAddress or RoomAction.SecondAddress:
                // Or a goodbye of a moment ago has not arrived.
                _isMissed |= _network.HasMoves || !IsInBattle;
                // Set only after the line above has read it, so that line judges by earlier moves.
                _network.HasMoves |= step.Action == RoomAction.NewAddress;
                _device.AddAddress(NextAddress(), replacesOthers: step.Action == RoomAction.NewAddress);
                // A change of address is no outage, so it sets no time for mending.
                return;
            case RoomAction.Cut:
                _device.HasCable = false;
                break;
            case RoomAction.Silence:
                _device.IsMute = _device.IsDeaf = true;
                break;
            case RoomAction.Mute:
                _device.IsMute = true;
                break;
            case RoomAction.Deafen:
                _device.IsDeaf = true;
                break;
        }
        // Whoever has heard of the battle's end loses the seat soon, and a host who was not told so keeps it.
        _isMissed |= IsInBattle && step is { Action: RoomAction.Mute or RoomAction.Deafen, Outage: > 10 };
        IsBroken = true;
        _brokenAt = Now;
        // A second break moves the time for all of them: a cut of 20 seconds, followed after 15 by
        // 10 seconds of silence, ends as a whole at 25.
        _mendAt = Now + TimeSpan.FromSeconds(step.Outage);
    }

    /// <summary>Nobody takes the host's place here.</summary>
    public override bool KnowsAsMaster(RoomPlayer other) => true;

    public override void Create()
    {
        // Whoever is just joining the room that this player has left would come into the next one.
        if (SecondsSince(_leftAt) < QuickestClicks)
            return;
        BeforeRoom();
        base.Create();
    }

    protected override void Join(RoomInfo room)
    {
        BeforeRoom();
        base.Join(room);
    }

    /// <summary>A guest who waits for frames keeps the place, and looks for the way back.</summary>
    public override void Leave()
    {
        // Noted on each way out, since Create measures its pause from here.
        _leftAt = Now;
        if (!IsInBattle)
            _rooms.Leave();
        else if (_rooms.IsMaster())
            Forfeit();
        else
            GoToMenu(mayReturn: SecondsWithoutFrame > ShortStall);
    }

    public override void Start()
    {
        // Without guests the condition holds as well.
        if (!IsInBattle && _reportEnds is null && _rooms.GetAllClient().TrueForAll(guest => guest.isReady))
            _rooms.StartRoom();
    }

    public override void Pump()
    {
        // Before the check for being busy, so that a line recovers while the player loads.
        if (IsBroken && Now > _mendAt)
        {
            _device.HasCable = true;
            _device.IsMute = _device.IsDeaf = IsBroken = false;
        }
        // A loading computer neither reads nor writes, so to the others it looks stalled.
        if (Now < _busyUntil)
            return;
        _host.Refresh();
        _host.ReadQueue();
        if (IsInBattle)
            PlayBattle();
        else if (_reportEnds is null)
            DoInMenu();
        else if (Now > _reportEnds)
            LeaveReport();
        // After the player has acted, so that what was decided in this call leaves with it.
        _host.WriteQueue();
        // The ping and the search for lost connections are due once more than 1000 ms have passed.
        if (_host.LocalTimestamp() - _host.LastPingTimestamp <= 1000)
            return;
        _host.BroadcastPing();
        _host.OnTimeout();
    }

    private IPAddress NextAddress() => new([10, 77, (byte)_addresses++, (byte)(_number + 1)]);

    private void Begin()
    {
        // The listener is made before the service that it serves, so it looks _rooms up only when
        // called.
        CombinedP2PListener events = new(() => _rooms);
        _host = new() { Stack = _device, LocalTimestamp = () => Now.ToUnixTimeMilliseconds() };
        _rooms = new(events, _device);
        // Host and service share the simulated clock; otherwise their timeouts would not agree.
        _rooms.Attach(_host, 1).LocalTimestamp = _host.LocalTimestamp;
        // A new id, so after a restart the player is a stranger to the others, and only the ticket
        // knows the former one.
        _rooms.Init(NewId(), []);
        events.OnConnectEvent += _ => IsAsking = false;
        events.OnStartRoomEvent += OnStart;
        StartHost();
    }

    private void StartHost()
    {
        _host.StartServer(Port, [Port]);
        _rooms.proxy!.Join();
    }

    private void OnStart(RoomInfo room)
    {
        // A start can reach somebody who has no place in that room, and they leave instead of
        // loading.
        if (!HasPlaceIn(room))
        {
            _rooms.Leave();
            return;
        }
        // The ticket notes the present id, because Restart and BeforeRoom give the client another.
        if (_rooms.OwnSeat is { } seat)
            _ticket = new(room, Id, seat);
        Load(room.data!.GetString());
    }

    private void Load(string record)
    {
        var loading = TimeSpan.FromSeconds(_random.Next(4));
        Record = record;
        // The start still leaves with this frame of the screen.
        _network.CreateTimer(_ => _busyUntil = Now + loading, null, FrameOfScreen, Timeout.InfiniteTimeSpan);
        // Counted from now, while the player becomes busy one frame later: with three seconds of
        // loading, the frame is set for 3 s and the player is busy until 3.025 s.
        FrameAt = Now + loading;
    }

    /// <summary>Whoever enters a room gives up the battle that is left.</summary>
    private void BeforeRoom()
    {
        if (_ticket is { } ticket)
        {
            // Given up under the ticket's own id, and before Init replaces the client's.
            _rooms.GiveUpSeat(ticket.Seat, ticket.Id);
            // Assigned, not added: the others have been told, so the player is no longer missed,
            // unless a move may have kept the word from arriving.
            _isMissed = _network.HasMoves;
        }
        _ticket = null;
        _rooms.Init(NewId(), []);
    }

    private void DoInMenu()
    {
        if (_ticket is not null)
            LookForHost(_ticket);
        Seek();
        KeepRecord();
        if (IsWaitingGuest && !IsAsking && !_rooms.LocalClient.isReady)
            _rooms.Ready();
    }

    private void LookForHost(Ticket ticket)
    {
        // Taken out at once, so that one answer is acted on only once.
        var seconds = ticket.Answer;
        ticket.Answer = null;
        // The search ends when the player is in a room, the answer is 0, or the time is up with no
        // answer. An answer above 0 still counts after that time.
        if (_rooms.CurrentRoom is not null || seconds == 0 || (seconds is null && Now > ticket.SearchEnds))
        {
            _ticket = null;
        }
        else if (seconds > 0)
        {
            // The battle is loaded from the room in the ticket, as a restarted client has no other
            // record of it.
            if (_rooms.ReturnTo(ticket.Room, ticket.Id, ticket.Seat))
                Load(ticket.Room.data!.GetString());
            else
                _ticket = null;
        }
        else if (SecondsSince(ticket.AskedAt) >= 1)
        {
            ticket.AskedAt = Now;
            // The answer comes later and is written to this ticket, so it cannot disturb one that
            // has replaced it.
            _rooms.AskForSeat(ticket.Seat, ticket.Id, (answer, _) => ticket.Answer = answer);
        }
    }

    private void PlayBattle()
    {
        var record = Record!;
        // Read before Fight, to see below whether it has made a frame.
        var frame = Battle?.Frame;
        var hasEnded = Fight();
        var hasNoticed = !_device.HasCable && SecondsSince(_brokenAt) > NoticesCableAfter;
        // A host with guests must stand still once the missing cable is noticed. The frame must be
        // at least 0 beforehand, so the very first one is not held against it.
        if (_rooms.IsMaster() && hasNoticed && frame >= 0 && Battle?.Frame > frame && _rooms.GetAllClient().Count > 0)
            _wrongFrame = "has made frames without a network";
        if (!hasEnded && _rooms.CurrentRoom is not null)
            return;
        // The room is gone although the battle was not over, so the end is noted without a result.
        if (!hasEnded)
            Ends.Add((record, null, "put_out"));
        // If others still fight, there is no common end to report, and the player leaves for good.
        if (!HasEndedForAll)
        {
            GoToMenu(mayReturn: false);
            return;
        }
        _ticket = null;
        // The room itself remains for the report of up to four seconds, and LeaveReport goes back
        // to it.
        _rooms.EndRoom();
        _reportEnds = Now + TimeSpan.FromSeconds(_random.Next(5));
    }

    private void LeaveReport()
    {
        _reportEnds = null;
        _rooms.Back();
    }

    private void GoToMenu(bool mayReturn)
    {
        LeaveBattle();
        // The goodbye does not find somebody who has a new address.
        _isMissed |= mayReturn || _network.HasMoves;
        if (mayReturn)
            _ticket?.SearchEnds = Now + TimeSpan.FromSeconds(HostIsGoneAfter);
        else
            _ticket = null;
        // Before the host closes, since the goodbye needs its connections. Whoever may return
        // leaves silently and keeps the seat.
        if (!mayReturn && _rooms.CurrentRoom is not null)
            _rooms.Leave();
        // The host starts afresh, but the service and its id stay, unlike in Restart.
        _host.Close();
        StartHost();
    }

    /// <summary>What the game keeps on the disk.</summary>
    private sealed record Ticket(RoomInfo Room, string Id, LocalSeat Seat)
    {
        /// <summary>
        /// Without an end until a restart or a stall sets one. AskedAt begins in the far past, so
        /// the first question goes out at once.
        /// </summary>
        public DateTimeOffset SearchEnds = DateTimeOffset.MaxValue,
            AskedAt;
        /// <summary>
        /// Null while no answer is there, 0 for a refusal, and above 0 when the seat can be taken.
        /// </summary>
        public int? Answer;
    }
}

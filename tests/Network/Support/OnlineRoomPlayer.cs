namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>A player of a room on a server.</summary>
internal sealed class OnlineRoomPlayer : RoomPlayer
{
    private readonly IRoomComputer _computer;
    private readonly TimeProvider _time;
    private readonly Random _random;
    private readonly string _token;
    private DateTimeOffset _mendAt,
        _connectedAt,
        _loadedAt;

    /// <summary>The room of a battle that begins. It was reported on another thread.</summary>
    private volatile RoomInfo? _begun;

    /// <summary>
    /// The room of a battle that the game has left by ending, until the player is back there. Empty until a new start has asked whether
    /// one has begun without it.
    /// </summary>
    private string? _leftRoom;
    private bool _mustLeave,
        _hasReconnected;

    public OnlineRoomPlayer(string id, IRoomComputer computer, TimeProvider time, Random random)
        : base(time, random)
    {
        Id = id;
        _computer = computer;
        _time = time;
        _random = random;
        _token = computer.Server.Tokens.Issue(TokenKind.Centre, id);
        Peer = StartGame();
        Connect();
    }

    public override string Id { get; }
    public override RoomService Rooms => Peer.Rooms;
    public override bool IsConnected => Peer.IsAuthenticated && !_hasReconnected && _leftRoom is null;

    public override string? Problem =>
        base.Problem
        ?? (IsInBattle, Rooms.IsRunning()) switch
        {
            (true, false) => "is left in a battle",
            (false, true) => "is not in the room's battle",
            _ => null,
        };

    private Peer Peer { get; set; }

    /// <summary>Players of a room take steps. Returns what is wrong in the end, or null.</summary>
    /// <param name="wait">Lets a moment pass.</param>
    public static string? PlayRoom(
        DevelopmentServer server,
        Func<IRoomComputer> getComputer,
        TimeProvider time,
        Random random,
        Action wait,
        List<RoomStep> steps
    )
    {
        // Their order decides about a battle, and they are random.
        var ids = Enumerable
            .Range(0, RandomRoom.Players)
            .Select(_ => server.Accounts.SignInGuest(Guid.NewGuid().ToString()).Id)
            .Order();
        List<OnlineRoomPlayer> players = [.. ids.Select(id => new OnlineRoomPlayer(id, getComputer(), time, random))];
        using var room = new RandomRoom([.. players], time, wait);
        var mayBeLost =
            RoomStep.AbsenceIn(steps) > RoomStep.ShortAbsence
            || steps.Exists(step => step.Action == RoomAction.ServerRestarts);
        var problem = room.Play(steps) ?? room.FindWrongEnd(mayBeLost);
        return problem is null ? null : $"{problem}\n  {string.Join("\n  ", players)}\n";
    }

    /// <summary>What the player has heard since the game was started last.</summary>
    public override string ToString()
    {
        var heard = string.Join(", ", Peer.Heard.Where(line => !line.StartsWith("room is")));
        return $"{Id}: {heard}{(Battle is null ? "" : $"; in the battle: {Battle}")}";
    }

    public override void Dispose()
    {
        LeaveBattle();
        Peer.Dispose();
        _computer.Dispose();
    }

    public override void Leave()
    {
        LeaveBattle();
        Rooms.Leave();
        _begun = null;
    }

    public override void Start()
    {
        KeepRecord();
        Rooms.StartRoom();
    }

    /// <summary>The new start offers the way back to a battle.</summary>
    public override void Restart()
    {
        var record = Record;
        _leftRoom = IsInBattle ? Rooms.CurrentRoom?.identity ?? _leftRoom : "";
        Peer.Centre.Abandon();
        LeaveBattle();
        IsAsking = SeeksRoom = _mustLeave = _hasReconnected = false;
        _begun = null;
        _loadedAt = Now + TimeSpan.FromSeconds(3);
        Peer = StartGame();
        Record = record;
    }

    public override void Break(RoomStep step)
    {
        if (step.BreaksLine)
        {
            var mendAt = Now + TimeSpan.FromSeconds(step.Outage);
            _mendAt = IsBroken && _mendAt > mendAt ? _mendAt : mendAt;
            IsBroken = true;
        }
        _computer.Break(step);
    }

    public override void Pump()
    {
        if (IsBroken && Now > _mendAt && !_computer.ServerStandsStill)
        {
            _computer.Mend();
            IsBroken = false;
        }
        Peer.Pump();
        if (_leftRoom is not null)
            ReturnToBattle(_leftRoom);
        else
            ConnectAgain();
        if (_begun is { } begun && Rooms.CurrentRoom is not null)
            Begin(begun);
        // The menu asks for the seat, unless it has none yet. A battle returns to its own.
        if (_hasReconnected && !IsInBattle && !IsAsking)
            AskForSeat();
        _hasReconnected = false;
        Seek();
        if (_mustLeave && Rooms.CurrentRoom is not null)
            Leave();
        _mustLeave = false;
        if (IsInBattle && _leftRoom is null && Now > _loadedAt)
            PlayBattle();
        KeepRecord();
    }

    private Peer StartGame()
    {
        var peer = _computer.StartGame(Id, _token);
        peer.Time = _time;
        peer.Rooms.BindRoomRuntimeListener(null);
        peer.Proxy.LocalTimestamp = peer.Now;
        peer.Events.OnConnectEvent += _ => IsAsking = false;
        peer.Events.OnStartRoomEvent += room => _begun = room;
        peer.Connection.OnReconnectEvent += success => _hasReconnected |= success;
        return peer;
    }

    private void Connect()
    {
        Peer.Proxy.Join();
        _connectedAt = Now;
    }

    /// <summary>
    /// In the menu after a start without a line, or while the player counts as being on another device, that is this game before its
    /// end.
    /// </summary>
    private void ConnectAgain()
    {
        var isTrying = Peer.Centre.State is ConnectionState.Reconnecting or ConnectionState.WaitReconnect;
        if (IsBroken || IsInBattle || Peer.IsAuthenticated || isTrying)
            _connectedAt = Now;
        if (SecondsSince(_connectedAt) < 15)
            return;
        Peer.Centre.Close();
        IsAsking = false;
        Connect();
    }

    private void Begin(RoomInfo room)
    {
        _begun = null;
        // The master began before it heard of this player, who has no place in the match.
        if (HasPlaceIn(room))
            Load(room.data!.GetString());
        else
            _mustLeave = true;
    }

    private void AskForSeat()
    {
        if (Rooms.CurrentRoom is null)
            return;
        if (Rooms.IsMaster())
            Rooms.Back();
        else if (Rooms.LocalClient.isReady)
            Rooms.Ready();
        else
            Rooms.Cancel();
    }

    private void Load(string record)
    {
        _loadedAt = Now + TimeSpan.FromSeconds(_random.Next(4));
        Record = record;
    }

    private void ReturnToBattle(string room)
    {
        if (IsBroken || _computer.ServerStandsStill || Now < _loadedAt)
            return;
        if (!Peer.Centre.IsStarting)
        {
            var left = _computer.Server.Centre.FindLeftMatch(Id);
            if (room == "" && left?.MissedStart.GetString() is { } start && start.Contains(Id))
                (_leftRoom, Record) = (left.RoomId, start);
            else if (left?.RoomId != room)
                _leftRoom = Record = null;
            Connect();
        }
        else if (Peer.IsAuthenticated)
        {
            _leftRoom = null;
            Peer.Rooms.ReturnTo(new(RandomRoom.Players, "1", null) { identity = room }, Id);
            Load(Record!);
        }
    }

    private void PlayBattle()
    {
        if (!Fight() || Rooms.CurrentRoom is null)
            return;
        if (!HasEndedForAll)
        {
            Rooms.Leave();
            return;
        }
        if (Rooms.IsMaster())
            Rooms.EndRoom();
        Rooms.Back();
    }
}

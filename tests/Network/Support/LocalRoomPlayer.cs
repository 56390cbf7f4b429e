namespace Hexmarch.Tests;

using System.Net;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>A player of a room on the local network, with a computer in a simulated one.</summary>
public sealed class LocalRoomPlayer : RoomPlayer, RoomRuntimeListener
{
    private const int Port = 8081;

    /// <summary>Seconds, as the game's pages count them.</summary>
    private const double LongestStall = 60,
        ShortStall = 2,
        NoticesCableAfter = 1.5,
        HostIsGoneAfter = 40;

    /// <summary>The longest that passes until the next one.</summary>
    private static readonly TimeSpan FrameOfScreen = TimeSpan.FromMilliseconds(25);

    private readonly SimulatedNetwork _network;
    private readonly SimulatedDevice _device;
    private readonly Random _random;
    private readonly int _number;
    private int _addresses = 1;
    private P2PServer _host = null!;
    private P2PRoomService _rooms = null!;
    private DateTimeOffset _brokenAt,
        _mendAt,
        _busyUntil;
    private Battle? _battle;

    /// <summary>The player has gone without a word, and the others wait for a minute.</summary>
    private bool _isMissed;
    private Ticket? _ticket;

    public LocalRoomPlayer(SimulatedNetwork network, int number, int seed)
        : base("1", network)
    {
        _network = network;
        _number = number;
        _random = new(seed + number);
        _device = new(network, NextAddress());
        Begin();
    }

    public override string Id => _rooms.LocalClient.clientId;
    public override RoomService Rooms => _rooms;
    public override bool IsConnected => _host.IsConnected;

    public override string? Problem =>
        base.Problem
        ?? _battle?.Problem
        ?? (LeadsBattle && _rooms.GetAllClient().Exists(HasNotActed) ? "gets no orders of a guest" : null)
        ?? (_ticket is not null && _battle is null ? "looks for the host of a battle" : null)
        ?? (
            IsInBattle != _rooms.IsRunning() ? $"is {(IsInBattle ? "" : "not ")}in a battle, and the room is not" : null
        )
        ?? (IsWaitingGuest && !_rooms.LocalClient.isReady ? "is not ready" : null);

    public override double Patience => _isMissed ? base.Patience : 25;

    /// <summary>The player has lost a battle's place without having left it.</summary>
    public string? WhyPutOut { get; private set; }

    private bool LeadsBattle => _battle is { IsOver: false, IsMaster: true };
    private bool IsInBattle => _battle is { IsOver: false };
    private bool IsWaitingGuest => _battle is null && !_rooms.IsMaster() && _rooms.CurrentRoom is { running: false };

    public override void Dispose() => _host.Close();

    public override void Restart()
    {
        _device.CloseSockets();
        _isMissed = true;
        _battle = null;
        IsAsking = SeeksRoom = false;
        _ticket?.SearchEnds = Now + TimeSpan.FromSeconds(HostIsGoneAfter);
        Begin();
        _busyUntil = Now + TimeSpan.FromSeconds(_random.Next(2, 8));
    }

    public override void Break(RoomStep step)
    {
        switch (step.Action)
        {
            case RoomAction.NewAddress or RoomAction.SecondAddress:
                // Or a goodbye of a moment ago has not arrived.
                _isMissed |= _network.HasMoves || _battle is null;
                _network.HasMoves |= step.Action == RoomAction.NewAddress;
                _device.AddAddress(NextAddress(), replacesOthers: step.Action == RoomAction.NewAddress);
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
        _isMissed |= _battle is not null && step is { Action: RoomAction.Mute or RoomAction.Deafen, Outage: > 10 };
        IsBroken = true;
        _brokenAt = Now;
        _mendAt = Now + TimeSpan.FromSeconds(step.Outage);
    }

    /// <summary>Nobody takes the host's place here.</summary>
    public override bool KnowsAsMaster(RoomPlayer other) => true;

    public override void Create()
    {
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
        if (_battle is not { IsOver: false } battle)
            _rooms.Leave();
        else if (battle.IsMaster)
            End();
        else
            LeaveBattle(mayReturn: SecondsWithoutFrame > ShortStall);
    }

    public override void Start()
    {
        if (_battle is null && _rooms.GetAllClient().TrueForAll(guest => guest.isReady))
            _rooms.StartRoom();
    }

    public override void End()
    {
        if (_battle is not { IsOver: false, IsMaster: true } battle)
            return;
        _rooms.SendFrame(battle.NextFrame, [battle.Number, Battle.Last]);
        Report(battle);
        _rooms.EndRoom();
        _rooms.GetAllClient();
    }

    public override void Pump()
    {
        if (IsBroken && Now > _mendAt)
        {
            _device.HasCable = true;
            _device.IsMute = _device.IsDeaf = IsBroken = false;
        }
        if (Now < _busyUntil)
            return;
        _host.Refresh();
        _host.ReadQueue();
        if (_battle is null)
            DoInMenu();
        else if (_battle.IsOver)
            ReadReport(_battle);
        else
            Fight(_battle);
        _host.WriteQueue();
        if (_host.LocalTimestamp() - _host.LastPingTimestamp <= 1000)
            return;
        _host.BroadcastPing();
        _host.OnTimeout();
    }

    private IPAddress NextAddress() => new([10, 77, (byte)_addresses++, (byte)(_number + 1)]);

    private void Begin()
    {
        CombinedP2PListener events = new(() => _rooms);
        _host = new() { Stack = _device, LocalTimestamp = () => Now.ToUnixTimeMilliseconds() };
        _rooms = new(events, _device);
        _rooms.Attach(_host, 1).LocalTimestamp = _host.LocalTimestamp;
        _rooms.Init(Guid.NewGuid().ToString("N"), []);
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
        if (!HasPlaceIn(room))
        {
            _rooms.Leave();
            return;
        }
        if (_rooms.OwnSeat is { } seat)
            _ticket = new(room, Id, seat);
        Load(new(isMaster: _rooms.IsMaster()) { Number = (byte)_random.Next(256) });
    }

    private void Load(Battle battle)
    {
        var loading = TimeSpan.FromSeconds(_random.Next(4));
        _battle = battle;
        // The start still leaves with this frame of the screen.
        _network.CreateTimer(_ => _busyUntil = Now + loading, null, FrameOfScreen, Timeout.InfiniteTimeSpan);
        FrameAt = Now + loading;
    }

    /// <summary>Whoever enters a room gives up the battle that is left.</summary>
    private void BeforeRoom()
    {
        if (_ticket is { } ticket)
            _rooms.GiveUpSeat(ticket.Seat, ticket.Id);
        _ticket = null;
        _rooms.Init(Guid.NewGuid().ToString("N"), []);
    }

    private bool HasNotActed(RoomClient guest) => SecondsSince(_battle!.Orders.GetValueOrDefault(guest.clientId)) > 5;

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
        var seconds = ticket.Answer;
        ticket.Answer = null;
        if (_rooms.CurrentRoom is not null || seconds == 0 || (seconds is null && Now > ticket.SearchEnds))
        {
            _ticket = null;
        }
        else if (seconds > 0)
        {
            if (_rooms.ReturnTo(ticket.Room, ticket.Id, ticket.Seat))
                Load(new(isMaster: false));
            else
                _ticket = null;
        }
        else if (SecondsSince(ticket.AskedAt) >= 1)
        {
            ticket.AskedAt = Now;
            _rooms.AskForSeat(ticket.Seat, ticket.Id, answer => ticket.Answer = answer);
        }
    }

    private void Fight(Battle battle)
    {
        if (!battle.IsLoaded)
        {
            battle.IsLoaded = true;
            _rooms.BindRoomRuntimeListener(this);
            if (_rooms.HasReturned)
                _rooms.Rejoin();
        }
        while (battle.Frames.TryGetValue(battle.NextFrame, out var frame))
        {
            battle.NextFrame++;
            FrameAt = Now;
            if (frame[1] != Battle.Last)
                continue;
            Report(battle);
            return;
        }
        if (battle.Error is not null || _rooms.CurrentRoom is null || SecondsWithoutFrame > LongestStall)
        {
            WhyPutOut = $"{_number} is put out after {SecondsWithoutFrame} s: {battle.Error}";
            LeaveBattle(mayReturn: false);
        }
        else if (battle.IsMaster)
        {
            MakeFrame(battle);
        }
        else
        {
            PlayAsGuest(battle);
        }
    }

    private void MakeFrame(Battle battle)
    {
        if (_rooms.IsCutOff || SecondsWithoutFrame < 0.2)
            return;
        var isAlone = _rooms.GetAllClient().Count == 0;
        if (!isAlone && !_device.HasCable && SecondsSince(_brokenAt) > NoticesCableAfter)
            battle.Problem = "makes frames without a network";
        _rooms.SendFrame(battle.NextFrame, [battle.Number, 0]);
        battle.NextFrame++;
        FrameAt = Now;
    }

    private void PlayAsGuest(Battle battle)
    {
        if (SecondsSince(battle.ActedAt) < 1)
            return;
        battle.ActedAt = Now;
        _rooms.SendToMaster(new byte[5]);
        if (SecondsWithoutFrame > ShortStall)
            _rooms.RequestFrameSync(battle.NextFrame, 0);
    }

    private void Report(Battle battle)
    {
        _ticket = null;
        battle.IsOver = true;
        battle.LeavesReportAt = Now + TimeSpan.FromSeconds(_random.Next(5));
        _rooms.BindRoomRuntimeListener(null);
    }

    private void ReadReport(Battle battle)
    {
        if (Now < battle.LeavesReportAt)
            return;
        _battle = null;
        _rooms.Back();
    }

    private void LeaveBattle(bool mayReturn)
    {
        _battle = null;
        // The goodbye does not find somebody who has a new address.
        _isMissed |= mayReturn || _network.HasMoves;
        _rooms.BindRoomRuntimeListener(null);
        if (mayReturn)
            _ticket?.SearchEnds = Now + TimeSpan.FromSeconds(HostIsGoneAfter);
        else
            _ticket = null;
        if (!mayReturn && _rooms.CurrentRoom is not null)
            _rooms.Leave();
        _host.Close();
        StartHost();
    }

    void RoomRuntimeListener.ReceiveFrame(FrameData frame)
    {
        if (_battle is not { IsOver: false } battle)
            return;
        if (battle.Frames.Count == 0)
            battle.Number = frame.data![0];
        battle.Frames[frame.frameIndex] = frame.data!;
        if (frame.data![0] != battle.Number)
            battle.Problem = "gets frames of another battle";
    }

    void RoomRuntimeListener.ReceiveFromClient(GamePlayer player, object? message) =>
        _battle?.Orders[player.UserId] = Now;

    void RoomRuntimeListener.ReceiveFromMaster(object? message) { }

    void RoomRuntimeListener.OnReconnect() { }

    void RoomRuntimeListener.OnError(string reason) => _battle?.Error = reason;

    void RoomRuntimeListener.OnMasterSwitch(GamePlayer newMaster) { }

    void RoomRuntimeListener.OnPlayerLeave(GamePlayer player, byte exitSubType) { }

    void RoomRuntimeListener.ReceiveChat(string senderId, object? message) { }

    private sealed class Battle(bool isMaster)
    {
        /// <summary>Marks the frame after which nobody fights on.</summary>
        public const byte Last = 1;

        public readonly Dictionary<long, byte[]> Frames = [];

        /// <summary>When the master has last heard each guest.</summary>
        public readonly Dictionary<string, DateTimeOffset> Orders = [];
        public readonly bool IsMaster = isMaster;
        public byte Number;
        public long NextFrame;
        public bool IsLoaded,
            IsOver;
        public string? Error,
            Problem;
        public DateTimeOffset ActedAt,
            LeavesReportAt;
    }

    /// <summary>What the game keeps on the disk.</summary>
    private sealed record Ticket(RoomInfo Room, string Id, LocalSeat Seat)
    {
        public DateTimeOffset SearchEnds = DateTimeOffset.MaxValue,
            AskedAt;
        public int? Answer;
    }
}

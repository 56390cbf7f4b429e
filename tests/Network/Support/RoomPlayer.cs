namespace Hexmarch.Tests;

using System.Net;
using System.Security.Cryptography;
using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>A player who does in a room what the game's pages and matches do by themselves.</summary>
public sealed class RoomPlayer : IDisposable
{
    private readonly DevelopmentServer _server;
    private readonly string _version;
    private readonly TimeProvider _time;
    private readonly Line _web,
        _tcp;
    private readonly HashSet<long> _frames = [];
    private DateTimeOffset _mendAt,
        _frameAt,
        _askedAt,
        _connectedAt;
    private int _nextFrame,
        _returns;
    private bool _wasRunning,
        _mustLeave,
        _hasReconnected,
        _isSilent;

    public RoomPlayer(DevelopmentServer server, string version, TimeProvider time)
    {
        _server = server;
        _version = version;
        _time = time;
        // The servers give each address its share.
        var address = new IPAddress([127, .. RandomNumberGenerator.GetBytes(2), 1]);
        _web = new(server.EndPoint.Port) { Address = address };
        _tcp = new(server.Centre.TcpPort!.Value) { Address = address };
        Id = server.Accounts.SignInGuest(Guid.NewGuid().ToString()).Id;
        Peer = Begin();
    }

    public string Id { get; }
    public Peer Peer { get; private set; }

    /// <summary>The room's record as this player would write it.</summary>
    public int Map { get; set; }

    /// <summary>The player looks at the list of rooms, to join the first.</summary>
    public bool SeeksRoom { get; set; }

    /// <summary>A create or a join has no answer yet.</summary>
    public bool IsAsking { get; private set; }
    public bool IsBroken { get; private set; }
    public double SecondsWithoutFrame => (_time.GetUtcNow() - _frameAt).TotalSeconds;

    public void Dispose()
    {
        Peer.Dispose();
        _web.Dispose();
        _tcp.Dispose();
    }

    public void Create()
    {
        IsAsking = true;
        SeeksRoom = false;
        Peer.Rooms.CreateRoom(Record(), 4, _version);
    }

    /// <summary>The game dies and is started anew.</summary>
    public void Restart()
    {
        Peer.Centre.Abandon();
        IsAsking = SeeksRoom = _wasRunning = _mustLeave = _hasReconnected = false;
        Peer = Begin();
    }

    public void Break(double seconds, bool isSilent)
    {
        IsBroken = true;
        _isSilent = isSilent;
        _mendAt = _time.GetUtcNow() + TimeSpan.FromSeconds(seconds);
        foreach (var line in new[] { _web, _tcp })
        {
            if (isSilent)
                line.Swallow();
            else
                line.Cut();
        }
    }

    public void CutOneLink(bool isTcp)
    {
        var line = isTcp ? _tcp : _web;
        line.Cut();
        line.Mend();
    }

    public void AskForRooms()
    {
        if (_time.GetUtcNow() - _askedAt < TimeSpan.FromSeconds(1))
            return;
        _askedAt = _time.GetUtcNow();
        Peer.Rooms.RequestAllRooms();
    }

    public RoomInfo? FindRoom() => Peer.Rooms.GetAllDiscoveredRooms().Find(room => room.appVersion == _version);

    public void Pump()
    {
        if (IsBroken && _time.GetUtcNow() > _mendAt)
            Mend();
        Peer.Pump();
        ConnectAgain();
        // The menu gives up a seat that may be lost. A battle returns to its own.
        _mustLeave |= _hasReconnected && !_wasRunning;
        _hasReconnected = false;
        if (SeeksRoom)
            Seek();
        if (_mustLeave && Peer.Rooms.CurrentRoom is not null)
            Peer.Rooms.Leave();
        _mustLeave = false;
        Play();
        if (Peer.Rooms.IsMaster() && !IsAsking && Peer.Rooms.CurrentRoom is { running: false } room)
            KeepRecord(room);
    }

    private Peer Begin()
    {
        var peer = new Peer(Id, _server.Tokens.Issue(TokenKind.Centre, Id), _web.Port)
        {
            GrantedPort = _tcp.Port,
            Time = _time,
        };
        peer.Proxy.LocalTimestamp = peer.Now;
        peer.Events.OnConnectEvent += reason =>
        {
            IsAsking = false;
            // The match tells that it cannot go on, and closes.
            _mustLeave |= reason != "" && peer.Rooms.IsRunning();
        };
        // The master began before it heard of this player, who has no place in the match.
        peer.Events.OnStartRoomEvent += room => _mustLeave |= !(room.data?.GetString() ?? "").Contains(Id);
        peer.Connection.OnReconnectEvent += success => _hasReconnected |= success;
        peer.Proxy.Join();
        _connectedAt = _time.GetUtcNow();
        return peer;
    }

    /// <summary>What a silent line has lost never comes, so its connections are over.</summary>
    private void Mend()
    {
        foreach (var line in new[] { _web, _tcp })
        {
            if (_isSilent)
                line.Cut();
            line.Mend();
        }
        IsBroken = false;
    }

    /// <summary>
    /// After a start without a line, or while the player counts as being on another device, that is this game before its end.
    /// </summary>
    private void ConnectAgain()
    {
        var isTrying = Peer.Centre.State is ConnectionState.Reconnecting or ConnectionState.WaitReconnect;
        if (IsBroken || Peer.IsAuthenticated || isTrying)
            _connectedAt = _time.GetUtcNow();
        if (_time.GetUtcNow() - _connectedAt < TimeSpan.FromSeconds(15))
            return;
        _connectedAt = _time.GetUtcNow();
        Peer.Centre.Close();
        IsAsking = false;
        Peer.Proxy.Join();
    }

    private void Seek()
    {
        AskForRooms();
        if (Peer.Rooms.CurrentRoom is not null || FindRoom() is not { } room)
            return;
        SeeksRoom = false;
        IsAsking = true;
        Peer.Rooms.Join(room.identity!, _version);
    }

    /// <summary>The master makes frames, and the others ask for those that they miss.</summary>
    private void Play()
    {
        var rooms = Peer.Rooms;
        var now = _time.GetUtcNow();
        if (rooms.IsRunning() != _wasRunning)
        {
            _wasRunning = !_wasRunning;
            _frameAt = now;
            _nextFrame = 0;
            _frames.Clear();
            Peer.Frames.Clear();
            if (!_wasRunning)
                rooms.Back();
        }
        if (!_wasRunning)
            return;
        // Frames of its own that were lost with the line are played anew.
        if (Peer.Count("rejoined") is var returns && returns != _returns)
            (_returns, _nextFrame) = (returns, 0);
        while (Peer.Frames.TryDequeue(out var frame))
            _frames.Add(frame);
        while (_frames.Contains(_nextFrame))
        {
            _nextFrame++;
            _frameAt = now;
        }
        if (rooms.IsMaster() && !rooms.IsCutOff && now - _frameAt > TimeSpan.FromSeconds(0.2))
        {
            rooms.SendFrame(_nextFrame, [1]);
            _nextFrame++;
            _frameAt = now;
        }
        else if (!rooms.IsMaster() && SecondsWithoutFrame > 2 && now - _askedAt > TimeSpan.FromSeconds(2))
        {
            _askedAt = now;
            rooms.RequestFrameSync(_nextFrame, 0);
        }
    }

    /// <summary>It names everybody who has a place.</summary>
    private void KeepRecord(RoomInfo room)
    {
        var record = Record();
        if (!record.AsSpan().SequenceEqual(room.data))
            Peer.Rooms.ChangeRoom(record);
    }

    private byte[] Record() =>
        $"{Map} {string.Join(' ', Peer.Rooms.GetAllClient().Select(client => client.clientId).Append(Id).Order())}".GetBytes();
}

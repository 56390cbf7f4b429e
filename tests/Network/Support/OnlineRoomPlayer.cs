namespace Hexmarch.Tests;

using System.Net;
using System.Security.Cryptography;
using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>A player of a room on a server.</summary>
public sealed class OnlineRoomPlayer : RoomPlayer
{
    private readonly DevelopmentServer _server;
    private readonly TimeProvider _time;
    private readonly Line _web,
        _tcp;
    private readonly HashSet<long> _frames = [];
    private DateTimeOffset _mendAt,
        _syncAskedAt,
        _connectedAt;
    private int _nextFrame,
        _returns;
    private bool _wasRunning,
        _mustLeave,
        _hasReconnected,
        _isSilent;

    public OnlineRoomPlayer(DevelopmentServer server, string version, TimeProvider time)
        : base(version, time)
    {
        _server = server;
        _time = time;
        // The servers give each address its share.
        var address = new IPAddress([127, .. RandomNumberGenerator.GetBytes(2), 1]);
        _web = new(server.EndPoint.Port) { Address = address };
        _tcp = new(server.Centre.TcpPort!.Value) { Address = address };
        Id = server.Accounts.SignInGuest(Guid.NewGuid().ToString()).Id;
        Peer = Begin();
    }

    public override string Id { get; }
    public override RoomService Rooms => Peer.Rooms;
    public override bool IsConnected => Peer.IsAuthenticated;
    private Peer Peer { get; set; }

    public override void Dispose()
    {
        Peer.Dispose();
        _web.Dispose();
        _tcp.Dispose();
    }

    public override void Restart()
    {
        Peer.Centre.Abandon();
        IsAsking = SeeksRoom = _wasRunning = _mustLeave = _hasReconnected = false;
        Peer = Begin();
    }

    public override void Break(RoomStep step)
    {
        if (step.Action == RoomAction.CutOneLink)
        {
            var line = step.Whom % 2 == 0 ? _tcp : _web;
            line.Cut();
            line.Mend();
            return;
        }
        IsBroken = true;
        _isSilent = step.Action == RoomAction.Silence;
        _mendAt = Now + TimeSpan.FromSeconds(step.Outage);
        foreach (var line in new[] { _web, _tcp })
        {
            if (_isSilent)
                line.Swallow();
            else
                line.Cut();
        }
    }

    public override void Pump()
    {
        if (IsBroken && Now > _mendAt)
            Mend();
        Peer.Pump();
        ConnectAgain();
        // The menu gives up a seat that may be lost. A battle returns to its own.
        _mustLeave |= _hasReconnected && !_wasRunning;
        _hasReconnected = false;
        Seek();
        if (_mustLeave && Peer.Rooms.CurrentRoom is not null)
            Peer.Rooms.Leave();
        _mustLeave = false;
        Play();
        KeepRecord();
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
        peer.Events.OnStartRoomEvent += room => _mustLeave |= !HasPlaceIn(room);
        peer.Connection.OnReconnectEvent += success => _hasReconnected |= success;
        peer.Proxy.Join();
        _connectedAt = Now;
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
            _connectedAt = Now;
        if (Now - _connectedAt < TimeSpan.FromSeconds(15))
            return;
        _connectedAt = Now;
        Peer.Centre.Close();
        IsAsking = false;
        Peer.Proxy.Join();
    }

    /// <summary>The master makes frames, and the others ask for those that they miss.</summary>
    private void Play()
    {
        var rooms = Peer.Rooms;
        var now = Now;
        if (rooms.IsRunning() != _wasRunning)
        {
            _wasRunning = !_wasRunning;
            FrameAt = now;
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
            FrameAt = now;
        }
        if (rooms.IsMaster() && !rooms.IsCutOff && now - FrameAt > TimeSpan.FromSeconds(0.2))
        {
            rooms.SendFrame(_nextFrame, [1]);
            _nextFrame++;
            FrameAt = now;
        }
        else if (!rooms.IsMaster() && SecondsWithoutFrame > 2 && now - _syncAskedAt > TimeSpan.FromSeconds(2))
        {
            _syncAskedAt = now;
            rooms.RequestFrameSync(_nextFrame, 0);
        }
    }
}

namespace Hexmarch.Servers;

using System.Net;
using System.Net.Sockets;
using System.Text;
using Kiv.Halvex.Network;

/// <summary>The centre server: sessions and tokens here; each service in a class of its own.</summary>
public sealed class Centre : SocketService<CentreSession>
{
    private const int MostEarlyFrames = 64,
        MostEarlyBytes = 4 << 10;
    private const int MostWaitingQuestions = 64;

    /// <summary>Bytes of a frame that may have to wait for the database. A player's data for a match has up to 3 KB.</summary>
    private const int LargestQuestion = 4 << 10;

    private readonly DevelopmentServer _server;
    private readonly Rooms _rooms;
    private readonly Matchmaker _matchmaker;
    private readonly Dictionary<Service, ICentreService> _added = [];
    private readonly Chat _chat;
    private Socket? _tcp;

    public Centre(DevelopmentServer server)
        : base(server)
    {
        _server = server;
        _chat = new(server, Locked, () => Sessions.Where(session => session.PlayerId is not null));
        _rooms = new(Options, server.Spent, server.Presence, dropLinks: DropLinks);
        _matchmaker = new(
            Options,
            _rooms,
            server.Presence,
            server.Spent,
            hosts: () => Sessions.Where(session => session is { Host: not null, Carrier: not null })
        );
    }

    /// <summary>Null when no TCP links are offered.</summary>
    public int? TcpPort { get; private set; }

    /// <summary>Serves one thing more. Tests use it for what the game never asks for.</summary>
    public void Add(Service service, ICentreService logic) => Locked(() => _added[service] = logic);

    public bool IsPlaying(string playerId)
    {
        var isPlaying = false;
        Locked(() => isPlaying = SessionsOf(playerId).Any(session => session.IsPlaying));
        return isPlaying;
    }

    public LeftMatch? FindLeftMatch(string playerId)
    {
        LeftMatch? found = null;
        Locked(() =>
        {
            // Only a new start asks. The old one's link may have fallen silent with the line, and nobody has given it up yet.
            foreach (var session in SessionsOf(playerId).ToList())
            {
                if (Now - session.Carrier?.LastHeard > Options.Sockets.SilentInQueue)
                    DropLinks(session);
            }
            if (SessionsOf(playerId).FirstOrDefault(session => session.HasLeftMatch) is { } left)
            {
                var room = left.Seat!.Room;
                found = new(
                    room.Id,
                    LifeWithoutLink(left) - (Now - left.AwaySince),
                    HasEnded: !room.HasMatch,
                    room.HasMatch ? left.Seat.MissedStart : []
                );
            }
        });
        return found;
    }

    /// <summary>The player does not return to that match.</summary>
    public void GiveUpLeftMatch(string playerId) =>
        Locked(() => End([.. SessionsOf(playerId).Where(session => session.HasLeftMatch)]));

    /// <summary>Whatever the player is doing here is over.</summary>
    public void End(string playerId) => Locked(() => End([.. SessionsOf(playerId)]));

    /// <summary>
    /// The process of a room host has ended, so that it cannot come back to its matches. Another host that has no link just then
    /// is rare, and loses them too.
    /// </summary>
    public void EndLostHosts() =>
        Locked(() => End([.. Sessions.Where(session => session is { Host: not null, Carrier: null })]));

    public void ListenForTcp()
    {
        if (Options.Sockets.TcpPort is not { } port)
            return;
        var listener = _tcp = OpenConnections.Listen(new IPEndPoint(Options.Listen.Address, port));
        TcpPort = ((IPEndPoint)listener.LocalEndPoint!).Port;
        _ = Task.Run(() => AcceptTcp(listener));
    }

    public override void Dispose()
    {
        base.Dispose();
        _tcp?.Dispose();
    }

    protected override bool HasBody(int code) =>
        (VorlanType)code is not (VorlanType.Open or VorlanType.Close or VorlanType.Ping or VorlanType.Pong)
        && code != Matchmaker.LeaveCode;

    protected override void Receive(Link link, Frame frame)
    {
        var service = (Service)(frame.Code / ServiceFrames.EventsOfAService);
        if (frame.Body.Length > LargestQuestion && service is (Service.Control or Service.Chat))
            throw new InvalidDataException($"a frame for {service} has {frame.Body.Length} bytes");
        switch ((VorlanType)frame.Code)
        {
            case VorlanType.Open or VorlanType.Reopen:
                OnOpened(Open(link, frame.Text, (int)VorlanType.Open, (int)VorlanType.Reopen), link);
                break;
            case VorlanType.Close:
                End(SessionOf(link));
                break;
            case VorlanType.Ping when link.Session is not null:
                link.Send(Service.Control.Frame(VorlanType.Pong, link is TcpLink ? [] : Clock));
                link.OnPong(Now);
                CountPing(link);
                break;
            case VorlanType.Pong:
                link.OnPongAnswered();
                break;
            case VorlanType.Application:
                break;
            case VorlanType.Auth:
                Authenticate(SessionOf(link), frame.Body);
                break;
            case VorlanType.Protocol when frame.Text == "tcp" && TcpPort is { } port && link.Session is not null:
                link.Send(new Frame((int)VorlanType.Protocol, $"tcp://{link.Host}:{port}"));
                break;
            case VorlanType.Protocol:
                break;
            default:
                ReceiveService(SessionOf(link), frame);
                break;
        }
    }

    /// <summary>A room host speaks for many matches.</summary>
    protected override bool IsTrusted(Link link) => link.Session is CentreSession { Host: not null };

    /// <summary>A master who leaves a chat must not keep the match waiting, nor count as silent.</summary>
    protected override bool ReadsOn(Link link) =>
        link.Session is CentreSession { Seat: not null, Questions.Count: < MostWaitingQuestions };

    protected override void OnCarrierLost(CentreSession session, Link lost)
    {
        session.Seat?.OnCarrierLost(Now, lost.ArrivedUntil);
        if (session is { Host: not null, Carrier: null })
        {
            // Its matches have stood still since then, and their players wait for a minute.
            session.AwaySince = lost.LastHeard;
            _rooms.OnHostLost(session);
        }
        if (session is { Seat: null, Farewell: { } farewell } && farewell.At >= lost.ArrivedUntil)
            session.Send(farewell.Frame);
    }

    protected override void OnEnded(IReadOnlyCollection<CentreSession> sessions)
    {
        foreach (var service in _added.Values)
            service.Forget(sessions);
        // The matches of a lost host end before the time of their absent players does.
        foreach (var session in sessions.OrderBy(session => session.Host is null))
        {
            _matchmaker.Forget(session);
            _rooms.Forget(session);
            if (session.PlayerId is { } playerId)
                _server.Presence.SetInRoom(playerId, false);
        }
    }

    protected override TimeSpan LifeWithoutLink(CentreSession session)
    {
        // Before its token nothing is kept for a client, and one program can open thousands of sessions a second.
        if (session is { IsKnown: false, IsReplaced: false })
            return TimeSpan.Zero;
        // A match without any players waits for the last of them, and the others may return for as long.
        if (session.Seat?.Room.HeldSince is { } since)
            return since + Options.Sockets.SeatInMatch - session.AwaySince;
        var isAwaited = session is { Host: not null } or { Seat.IsAwaited: true };
        return isAwaited ? Options.Sockets.SeatInMatch : base.LifeWithoutLink(session);
    }

    protected override void OnTick()
    {
        // The timer runs from the base constructor on.
        _rooms?.Tick();
        _matchmaker?.Tick();
        // A player who has left a match has two sessions.
        foreach (var player in Sessions.ToLookup(session => session.PlayerId).Where(player => player.Key is not null))
            _server.Presence.SetInRoom(player.Key!, player.Any(session => session.Seat is not null));
    }

    private IEnumerable<CentreSession> SessionsOf(string playerId) =>
        Sessions.Where(session => session.PlayerId == playerId);

    private void OnOpened(CentreSession session, Link link)
    {
        // Changing links can reorder messages, so that is done only while none matter.
        if (
            link is TcpLink
            && session.Seat is null
            && !_matchmaker.IsWaiting(session)
            && !_rooms.AreHostedBy(session).Any()
        )
        {
            session.CarryOn(link);
        }

        if (session.Carrier != link)
            return;
        // The player may have come from another device meanwhile.
        if (session.PlayerId is { } playerId && !TryTakeOver(session, playerId))
            return;
        session.Seat?.OnCarrierBack(Now);
        _rooms.OnHostBack(session);
    }

    private void Authenticate(CentreSession session, byte[] body)
    {
        if (body is not [var service, .. var tokenBytes])
            throw new InvalidDataException("a token names no service");
        var token = Encoding.UTF8.GetString(tokenBytes);
        // Whoever comes back to a match shows it again, and what they send next must not wait for the database.
        if (token == session.Token)
        {
            Authenticate(session, service, token, session.PlayerId, session.Host);
            return;
        }
        Ask(
            session,
            () => (Player: _server.Accounts.FindByToken(TokenKind.Centre, token), Host: _server.Tokens.FindHost(token)),
            owner =>
            {
                Authenticate(session, service, token, owner.Player?.Id, owner.Host);
                if (session.Token == token)
                    session.Name = $"{owner.Player}";
            }
        );
    }

    private void Authenticate(CentreSession session, byte service, string token, string? playerId, HostGrant? host)
    {
        var isSomebodyElse = session.IsKnown && playerId != session.PlayerId;
        if ((playerId is null && host is null) || isSomebodyElse)
        {
            session.Send(Service.Control.Frame(VorlanType.AuthError, [service, .. "AUTH_ERROR"u8]));
            return;
        }

        if (!TryTakeOver(session, playerId))
            return;

        session.PlayerId = playerId;
        session.Host = host;
        session.Token = token;
        session.Send(Service.Control.Frame(VorlanType.Auth, [service]));
        // Each in a turn of its own, since all of them together can take longer than a frame of a match.
        while (session.Early.TryDequeue(out var early))
            Ask(session, () => early, frame => ReceiveService(session, frame));
    }

    /// <summary>A player is here once. False when that is on another device.</summary>
    private bool TryTakeOver(CentreSession session, string? playerId)
    {
        var others = Sessions
            .Where(other => other != session && playerId is not null && other.PlayerId == playerId)
            .ToList();
        // A match is not taken from the device that plays it.
        if (session.IsReplaced || others.Exists(other => other.IsPlaying))
        {
            Replace(session);
            return false;
        }
        foreach (var older in others.Where(other => !other.HasLeftMatch))
        {
            if (older.Carrier is null)
                End(older);
            else
                Replace(older);
        }
        return true;
    }

    /// <summary>Tells a client that its player is elsewhere. It closes the connection by itself, and does not return.</summary>
    private void Replace(CentreSession session)
    {
        session.Send(Service.Control.Frame(VorlanType.AuthError, [(byte)Service.Rooms, .. "AUTH_SSO"u8]));
        OnEnded([session]);
        session.PlayerId = null;
        session.Token = null;
        session.IsReplaced = true;
    }

    private void ReceiveService(CentreSession session, Frame frame)
    {
        var (service, what) = Math.DivRem(frame.Code, ServiceFrames.EventsOfAService);
        if (session.IsReplaced)
            return;
        if (!session.IsKnown)
        {
            var bytes = session.Early.Sum(early => early.Body.Length) + frame.Body.Length;
            if (session.Early.Count >= MostEarlyFrames || bytes > MostEarlyBytes)
                throw new InvalidDataException("a client without a token sends too much");
            session.Early.Enqueue(frame);
            return;
        }
        switch ((Service)service)
        {
            case Service.Rooms when session.Host is not null:
                ReceiveFromHost(session, frame.Body);
                break;
            case Service.Rooms when session.PlayerId is { } playerId:
                var seat = session.Seat;
                _rooms.Receive(session, (RoomEvent)what, Pack.Read(frame.Body).Bytes(1));
                // New players choose a name on the way into their first room.
                if (session.Seat != seat)
                    Ask(session, () => _server.Accounts.Find(playerId), player => session.Name = $"{player}");
                break;
            case Service.Matchmaking when frame.Body.Length > LargestQuestion:
                _matchmaker.Fail(session, "invalid_request");
                break;
            case Service.Matchmaking when session.PlayerId is { } playerId:
                // Also a leave, which must not overtake the join.
                Ask(
                    session,
                    () =>
                    {
                        var player = _server.Accounts.Find(playerId);
                        var trophies = _server.Leaderboards.ValueOf(Leaderboards.TrophyTotal, player);
                        return (Player: player, Trophies: trophies);
                    },
                    known =>
                    {
                        session.Name = $"{known.Player}";
                        // Meanwhile the player may have come from another device, which ends this session.
                        if (!session.IsReplaced)
                            _matchmaker.Receive(session, what, frame.Body, known.Trophies);
                    }
                );
                break;
            case var other when session.PlayerId is not null && _added.TryGetValue(other, out var added):
                added.Receive(session, what, frame.Body);
                break;
            case Service.Chat when session.PlayerId is { } playerId:
                session.Questions.Enqueue(() =>
                {
                    _chat.Receive(session, playerId, what, frame.Body);
                    return null;
                });
                break;
            default:
                throw new InvalidDataException($"event {what} of service {service} is not served for this client");
        }
    }

    private void ReceiveFromHost(CentreSession host, byte[] body)
    {
        var fields = Pack.Read(body);
        var what = fields.Kind<RoomEvent>(1);
        if (what == RoomEvent.RoomDataReady)
            _matchmaker.OnRoomReady(host, fields.Text(0), fields.Bytes(2));
        else
            _rooms.ReceiveFromHost(host, fields.Text(0), what, fields.Bytes(2));
    }

    private async Task AcceptTcp(Socket listener)
    {
        // A client that says much at once would keep the next one waiting.
        while (await _server.Connections.Accept(listener) is { } socket)
        {
            _ = Task.Run(async () =>
            {
                using (socket)
                    await _server.Connections.Serve(socket, () => ServeTcp(socket));
            });
        }
    }

    private async Task ServeTcp(Socket socket)
    {
        await using var stream = new NetworkStream(socket);
        var client = (IPEndPoint)socket.RemoteEndPoint!;
        var server = (IPEndPoint)socket.LocalEndPoint!;
        await Serve(
            new TcpLink(stream, () => socket.Shutdown(SocketShutdown.Both))
            {
                Address = $"{ClientAddress.Of(client.Address, server.Address)}",
            }
        );
    }
}

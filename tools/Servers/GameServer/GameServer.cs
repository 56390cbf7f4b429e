namespace Hexmarch.Servers;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// The game server: logins, friends' requests, lobbies and teams, each on a namespace. Accounts and friendships are in the
/// database; all else is kept in memory.
/// </summary>
public sealed class GameServer : SocketService<GameSession>
{
    private const int CodesOfAType = 8;
    private const string TokenQuery = "/?token=";

    /// <summary>
    /// Bytes. A longer one counts as several packets: all preferences of a player can have 800 KB, and one frame can ask for them 200
    /// times.
    /// </summary>
    private const int UsualAnswer = 4 << 10;

    /// <summary>The type of the notice that a player's friends, their state or their messages have changed.</summary>
    private const string FriendsNotice = "friend";
    private static readonly TimeSpan NewsInterval = TimeSpan.FromSeconds(1);

    private readonly DevelopmentServer _server;
    private readonly Dictionary<GameChannel, IChannelService> _services;
    private readonly Teams _teams;
    private DateTimeOffset _nextNews;

    public GameServer(DevelopmentServer server)
        : base(server)
    {
        _teams = new Teams(FindPlayer, server);
        _services = new()
        {
            [GameChannel.Account] = new AccountChannel(server, FindPlayer, LogOut),
            [GameChannel.Lobby] = new LobbyChannel(this, _teams),
            [GameChannel.Team] = _teams,
        };
        // Last: from now on the ticks do their work.
        _server = server;
    }

    public ILobbies? Lobbies { get; set; }

    /// <inheritdoc cref="Centre.Add"/>
    public void Add(GameChannel channel, IChannelService service) => Locked(() => _services[channel] = service);

    /// <inheritdoc cref="Centre.End"/>
    public void End(string playerId) =>
        Locked(() => End([.. Sessions.Where(session => session.AccountId == playerId)]));

    protected override bool HasBody(int code) =>
        (DravinType)(code / CodesOfAType) is DravinType.Reopen or >= DravinType.Application;

    protected override void Receive(Link link, Frame frame)
    {
        switch ((DravinType)(frame.Code / CodesOfAType))
        {
            case DravinType.Open or DravinType.Reopen:
                Open(link, frame.Text, CodeOf(DravinType.Open), CodeOf(DravinType.Reopen));
                break;
            case DravinType.Close:
                End(SessionOf(link));
                break;
            case DravinType.Ping when link.Session is not null:
                link.Send(new Frame(CodeOf(DravinType.Pong), Clock));
                break;
            case DravinType.Pong or DravinType.Application:
                break;
            case DravinType.Namespace:
                var session = SessionOf(link);
                // Each in a turn of its own: with 200 in a frame, all others would wait for a second. Meanwhile they are kept as they were
                // sent, which takes the least memory, and nobody may send more.
                foreach (var packet in Pack.Split(frame.Body).Take((int)Limits.Packets.AtOnce))
                    Ask(session, () => Pack.Read(packet.Bytes), fields => ReceiveCounted(session, fields));
                break;
            default:
                throw new InvalidDataException($"frame {frame.Code} is unknown");
        }
    }

    protected override void OnEnded(IReadOnlyCollection<GameSession> sessions)
    {
        foreach (var session in sessions)
            LogOut(session);
    }

    /// <summary>
    /// Nothing is kept for a client before its login, and an address can open thousands of sessions a second. Among them every player
    /// would have to be looked for.
    /// </summary>
    protected override TimeSpan LifeWithoutLink(GameSession session) =>
        session.AccountId is null ? TimeSpan.Zero : base.LifeWithoutLink(session);

    protected override void OnTick()
    {
        // The timer runs from the base constructor on.
        if (_server is null)
            return;
        _teams.RemoveAbsent();
        // Upon each notice a game loads all its friends again, and one of them may come and go all the time.
        if (Now < _nextNews)
            return;
        _nextNews = Now + NewsInterval;
        // The database is asked once for all, since everybody waits meanwhile.
        if (_server.Presence.TakeChanged() is { Count: > 0 } changed)
            _server.Friendships.Of(changed).ForEach(_server.Presence.Inform);
        foreach (var playerId in _server.Presence.TakeUninformed())
            FindPlayer(playerId)?.Notify(GameChannel.Account, AuthEvent.EventNotice, FriendsNotice);
    }

    /// <summary>A program can log in anew all the time, so all sessions of a player count together.</summary>
    private bool TakePackets(GameSession session, long count = 1) =>
        _server.Spent.Take(Limits.Packets, session.AccountId ?? session.Id, count);

    private void ReceiveCounted(GameSession session, Fields packet)
    {
        if (!TakePackets(session))
        {
            // The rest of the frame would be refused too.
            session.Questions.Clear();
            throw new InvalidDataException("a client asks too much");
        }
        var sentBefore = session.Sent;
        ReceivePacket(session, packet);
        TakePackets(session, (session.Sent - sentBefore) / UsualAnswer);
    }

    private void ReceivePacket(GameSession session, Fields packet)
    {
        var id = packet.Number(1);
        var path = packet.Bytes(2);
        var channel = (GameChannel)path.FirstOrDefault();
        var isServed = path.Length <= 1 && _services.ContainsKey(channel);
        try
        {
            switch (packet.Kind<DataType>(0))
            {
                case DataType.Connect:
                    Connect(session, isServed ? channel : throw Refusal.NotFound(), path, packet.Text(3));
                    break;
                case DataType.Disconnect when isServed:
                    Disconnect(session, channel);
                    break;
                case DataType.Event when isServed && session.Channels.Contains(channel):
                    var reply = _services[channel].Receive(session, packet.List(3));
                    if (id > 0)
                        session.Send(DataType.Ack, id, path, reply);
                    break;
                case DataType.Event when id > 0:
                    throw new Refusal("no connect");
                case DataType.Protocol:
                    throw new InvalidDataException("no other protocol is offered");
            }
        }
        catch (Refusal refusal)
        {
            // Nobody reads it before the login: after a restart, games try their channels until they have one.
            if (session.AccountId is { } playerId)
            {
                var player = _server.Accounts.Find(playerId);
                Refusal.Log(_server.Spent, session.Address, $"{player} is told {refusal.Message} ({channel})");
            }
            session.Send(DataType.Error, id, path, refusal.Message);
        }
    }

    private void Connect(GameSession session, GameChannel channel, byte[] path, string query)
    {
        if (channel != GameChannel.Account && session.AccountId is null)
            throw Refusal.AuthError();
        var welcome = _services[channel]
            .Connect(session, query.StartsWith(TokenQuery) ? query[TokenQuery.Length..] : "");
        session.Channels.Add(channel);
        session.Send(DataType.Connect, 0, path, null);
        welcome?.Invoke();
    }

    private void Disconnect(GameSession session, GameChannel channel)
    {
        if (channel == GameChannel.Account)
            LogOut(session);
        if (session.Channels.Remove(channel))
            _services[channel].Forget(session);
    }

    private void LogOut(GameSession session)
    {
        foreach (var channel in session.Channels.Where(channel => channel != GameChannel.Account).ToList())
            Disconnect(session, channel);
        if (session.AccountId is { } playerId)
            _server.Presence.SetOnline(playerId, false);
        session.AccountId = null;
        session.ForgetPreferences();
    }

    private GameSession? FindPlayer(string accountId) =>
        Sessions.FirstOrDefault(session => session.AccountId == accountId);

    private static int CodeOf(DravinType type) => (int)type * CodesOfAType;
}

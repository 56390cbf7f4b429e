namespace Hexmarch.Servers;

/// <summary>
/// The game server: logins, friends' requests, lobbies, teams and game rooms, each on a namespace. Accounts are the
/// backend's; all else is kept in memory. Shared maps and areas only lead to the centre.
/// </summary>
public sealed class GameServer : SocketService<GameSession>
{
    private const int CodesOfAType = 8;
    private const string TokenQuery = "/?token=";

    private readonly Dictionary<GameChannel, IChannelService> _services;

    public GameServer(DevelopmentServer server)
        : base(server.Options)
    {
        var gameRooms = new GameRooms();
        var lobbies = new Lobbies(gameRooms);
        var teams = new Teams(lobbies, FindPlayer);
        _services = new()
        {
            [GameChannel.Account] = new AccountChannel(server.Accounts, FindPlayer, LogOut, server.FeedbackFile),
            [GameChannel.Lobby] = new LobbyChannel(lobbies, teams),
            [GameChannel.GameRoom] = gameRooms,
            [GameChannel.Team] = teams,
            [GameChannel.SharedMap] = new SharedMapChannel(server.Tokens),
            [GameChannel.Area] = new AreaChannel(server.Tokens),
        };
    }

    private enum FrameType
    {
        Open,
        Reopen,
        Close,
        Ping,
        Pong,
        Application,
        Packets,
    }

    protected override bool HasBody(int code) =>
        (FrameType)(code / CodesOfAType) is FrameType.Reopen or >= FrameType.Application;

    protected override void Receive(Link link, Frame frame)
    {
        switch ((FrameType)(frame.Code / CodesOfAType))
        {
            case FrameType.Open or FrameType.Reopen:
                Open(link, frame.Text, CodeOf(FrameType.Open), CodeOf(FrameType.Reopen));
                break;
            case FrameType.Close:
                End(SessionOf(link));
                break;
            case FrameType.Ping:
                link.Send(new Frame(CodeOf(FrameType.Pong), Clock));
                break;
            case FrameType.Pong or FrameType.Application:
                break;
            case FrameType.Packets:
                var packets = Pack.Read(frame.Body);
                for (var index = 0; index < packets.Count; index++)
                    ReceivePacket(SessionOf(link), packets.List(index));
                break;
            default:
                throw new InvalidDataException($"frame {frame.Code} is unknown");
        }
    }

    protected override void OnEnded(GameSession session) => LogOut(session);

    private void ReceivePacket(GameSession session, Fields packet)
    {
        var id = packet.Number(1);
        var path = packet.Bytes(2);
        var channel = (GameChannel)path.FirstOrDefault();
        var isServed = path.Length <= 1 && _services.ContainsKey(channel);
        try
        {
            switch (packet.Kind<PacketType>(0))
            {
                case PacketType.Connect:
                    Connect(session, isServed ? channel : throw Refusal.NotFound(), path, packet.Text(3));
                    break;
                case PacketType.Disconnect when isServed:
                    Disconnect(session, channel);
                    break;
                case PacketType.Event when isServed && session.Channels.Contains(channel):
                    var reply = _services[channel].Receive(session, packet.List(3));
                    if (id > 0)
                        session.Send(PacketType.Ack, id, path, reply);
                    break;
                case PacketType.Event when id > 0:
                    throw new Refusal("no connect");
            }
        }
        catch (Refusal refusal)
        {
            session.Send(PacketType.Error, id, path, refusal.Message);
        }
    }

    private void Connect(GameSession session, GameChannel channel, byte[] path, string query)
    {
        if (channel != GameChannel.Account && session.AccountId is null)
            throw Refusal.AuthError();
        var welcome = _services[channel]
            .Connect(session, query.StartsWith(TokenQuery) ? query[TokenQuery.Length..] : "");
        session.Channels.Add(channel);
        session.Send(PacketType.Connect, 0, path, null);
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
        session.AccountId = null;
    }

    private GameSession? FindPlayer(string accountId) =>
        Sessions.FirstOrDefault(session => session.AccountId == accountId);

    private static int CodeOf(FrameType type) => (int)type * CodesOfAType;
}

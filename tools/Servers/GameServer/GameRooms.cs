namespace Hexmarch.Servers;

/// <summary>
/// The game-room namespace: the players whom a lobby has gathered get ready, and exchange the game's messages.
/// </summary>
public sealed class GameRooms : IChannelService
{
    private readonly Dictionary<string, GameRoom> _rooms = [];

    private enum RoomEvent
    {
        Join,
        Leave,
        Ready,
        ReadyAll,
        Broadcast,
        Exit,
        Process,
        Info = 127,
    }

    private enum Status
    {
        Readying,
        Processing,
    }

    /// <summary>Returns the token with which these players, and no others, can enter.</summary>
    public string Open(IEnumerable<string> playerIds)
    {
        var room = new GameRoom(Guid.NewGuid().ToString("N"), [.. playerIds]);
        _rooms[room.Token] = room;
        return room.Token;
    }

    public Action Connect(GameSession session, string token)
    {
        if (!_rooms.TryGetValue(token, out var room) || !room.Expected.Contains(session.PlayerId))
            throw Refusal.NotFound();
        return () =>
        {
            if (RoomOf(session) != room)
                Forget(session);
            room.Present.Remove(session);
            session.Notify(GameChannel.GameRoom, RoomEvent.Info, room.Info);
            room.Present.ForEach(other => session.Notify(GameChannel.GameRoom, RoomEvent.Join, room.Describe(other)));
            room.Notify(RoomEvent.Join, room.Describe(session));
            room.Present.Add(session);
        };
    }

    public object?[] Receive(GameSession session, Fields request)
    {
        var room = RoomOf(session) ?? throw Refusal.NotFound();
        switch (request.Kind<RoomEvent>(0))
        {
            case RoomEvent.Ready:
                room.Ready.Add(session.PlayerId);
                room.Notify(RoomEvent.Ready, session.PlayerId);
                if (room.IsReady)
                    room.Notify(RoomEvent.ReadyAll);
                break;
            case RoomEvent.Process:
                foreach (var other in room.Present.Where(other => other != session))
                    other.Notify(GameChannel.GameRoom, RoomEvent.Process, request.Bytes(1));
                break;
            case RoomEvent.Info:
                session.Notify(GameChannel.GameRoom, RoomEvent.Info, room.Info);
                break;
            case RoomEvent.Exit:
                room.Expected.Remove(session.PlayerId);
                Forget(session);
                break;
            case RoomEvent.Leave:
                Forget(session);
                break;
            default:
                throw new Refusal("not_allowed");
        }
        return [];
    }

    public void Forget(GameSession session)
    {
        if (RoomOf(session) is not { } room)
            return;
        room.Present.Remove(session);
        room.Notify(RoomEvent.Leave, session.PlayerId);
        if (room.Present.Count == 0)
            _rooms.Remove(room.Token);
    }

    private GameRoom? RoomOf(GameSession session) =>
        _rooms.Values.FirstOrDefault(room => room.Present.Contains(session));

    private sealed record GameRoom(string Token, HashSet<string> Expected)
    {
        public List<GameSession> Present { get; } = [];
        public HashSet<string> Ready { get; } = [];
        public bool IsReady => Ready.IsSupersetOf(Expected);
        public object?[] Info => [Token, IsReady ? Status.Processing : Status.Readying];

        public object?[] Describe(GameSession player) => [player.PlayerId, true, Ready.Contains(player.PlayerId)];

        public void Notify(RoomEvent what, params object?[] items) =>
            Present.ForEach(player => player.Notify(GameChannel.GameRoom, what, items));
    }
}

namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using GameRoomEvent = Kiv.Halvex.Logic.RoomEvent;

/// <summary>
/// The game-room namespace: the players whom a lobby has gathered get ready, and exchange the game's messages.
/// </summary>
internal sealed class GameRooms : IChannelService
{
    private readonly Dictionary<string, GameRoom> _rooms = [];

    /// <summary>Returns the token with which these players, and no others, can enter.</summary>
    public string Open(IEnumerable<string> playerIds)
    {
        var room = new GameRoom(Guid.NewGuid().ToString("N"), [.. playerIds]);
        // Earlier rooms of theirs that nobody has entered.
        foreach (var unused in _rooms.Values.Where(IsUnused).ToList())
            _rooms.Remove(unused.Token);
        _rooms[room.Token] = room;
        return room.Token;

        bool IsUnused(GameRoom other) => other.Present.Count == 0 && other.Expected.Overlaps(room.Expected);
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
            session.Notify(GameChannel.GameRoom, GameRoomEvent.Info, room.Info);
            room.Present.ForEach(other =>
                session.Notify(GameChannel.GameRoom, GameRoomEvent.Join, room.Describe(other))
            );
            room.Notify(GameRoomEvent.Join, room.Describe(session));
            room.Present.Add(session);
        };
    }

    public object?[] Receive(GameSession session, Fields request)
    {
        var room = RoomOf(session) ?? throw Refusal.NotFound();
        switch (request.Kind<GameRoomEvent>(0))
        {
            case GameRoomEvent.Ready:
                room.Ready.Add(session.PlayerId);
                room.Notify(GameRoomEvent.Ready, session.PlayerId);
                if (room.IsReady)
                    room.Notify(GameRoomEvent.ReadyAll);
                break;
            case GameRoomEvent.Process:
                GameSession.Notify(
                    room.Present.Where(other => other != session),
                    GameChannel.GameRoom,
                    GameRoomEvent.Process,
                    request.Bytes(1)
                );
                break;
            case GameRoomEvent.Info:
                session.Notify(GameChannel.GameRoom, GameRoomEvent.Info, room.Info);
                break;
            case GameRoomEvent.Exit:
                room.Expected.Remove(session.PlayerId);
                Forget(session);
                break;
            case GameRoomEvent.Leave:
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
        room.Notify(GameRoomEvent.Leave, session.PlayerId);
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
        public object?[] Info => [Token, IsReady ? GameRoomStatus.Processing : GameRoomStatus.Readying];

        public object?[] Describe(GameSession player) => [player.PlayerId, true, Ready.Contains(player.PlayerId)];

        public void Notify(GameRoomEvent what, params object?[] items) =>
            GameSession.Notify(Present, GameChannel.GameRoom, what, items);
    }
}

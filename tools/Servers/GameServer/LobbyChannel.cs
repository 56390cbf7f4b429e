namespace Hexmarch.Servers;

using Kiv.Halvex.Logic;

/// <summary>Players and whole teams wait there for a game. No page of the game asks for it, so only tests have one.</summary>
public interface ILobbies
{
    void Join(IReadOnlyList<GameSession> players, string lobby, object? options);

    /// <summary>A team leaves together.</summary>
    void Leave(GameSession player);
}

/// <summary>The lobby namespace. Its leaderboards rank the players who are here, apart from the backend's.</summary>
public sealed class LobbyChannel(GameServer server, Teams teams) : IChannelService
{
    private const int LongestName = 64,
        MostBoardsOfAPlayer = 64;

    /// <summary>The values of the players who are here, by board.</summary>
    private readonly Dictionary<GameSession, Dictionary<string, long>> _values = [];

    public Action Connect(GameSession session, string token) => () => teams.CallBack(session);

    public object?[] Receive(GameSession session, Fields request)
    {
        switch (request.Kind<SceneEvent>(0))
        {
            case SceneEvent.LobbyJoin or SceneEvent.LeaderboardUpdate when request.Text(1).Length > LongestName:
                throw new Refusal("not_allowed");
            case SceneEvent.LobbyJoin:
                (server.Lobbies ?? throw new Refusal("not_allowed")).Join([session], request.Text(1), request[2]);
                return [true];
            case SceneEvent.LobbyLeave:
                server.Lobbies?.Leave(session);
                return [true];
            case SceneEvent.TeamCreate:
                return [teams.Found(session, request.Number(1))];
            case SceneEvent.TeamDecline:
                teams.Decline(session.PlayerId, request.Text(1), inviterId: request.Text(2));
                return [];
            case SceneEvent.TeamPutOff:
                teams.PutOff(session.PlayerId, request.Text(1), inviterId: request.Text(2));
                return [];
            case SceneEvent.LeaderboardUpdate:
                return [Enter(session, request.Text(1), request.Number(2))];
            case SceneEvent.LeaderboardNumber:
                return [Rank(request.Text(1), session)];
            default:
                throw new InvalidDataException("a notice is no request");
        }
    }

    public void Forget(GameSession session)
    {
        server.Lobbies?.Leave(session);
        _values.Remove(session);
    }

    private bool Enter(GameSession session, string board, long value)
    {
        _values.TryAdd(session, []);
        var own = _values[session];
        if (own.Count >= MostBoardsOfAPlayer && !own.ContainsKey(board))
            return false;
        own[board] = value;
        return true;
    }

    /// <summary>1 for the highest value; 0 for a player without one.</summary>
    private int Rank(string board, GameSession session) =>
        _values.GetValueOrDefault(session)?.TryGetValue(board, out var own) == true
            ? 1 + _values.Values.Count(other => other.TryGetValue(board, out var value) && value > own)
            : 0;
}

namespace Hexmarch.Servers;

using Kiv.Halvex.Logic;

/// <summary>
/// Players and whole teams wait in a lobby until there are enough for a game: two, or as many as the option "people"
/// says. Then each is told the token of their game room.
/// </summary>
public sealed class Lobbies
{
    /// <summary>Whatever one of them says goes to all, and a frame can say it 200 times.</summary>
    public const int MostPeople = 16;

    private const int UsualPeople = 2;

    private readonly List<Party> _waiting = [];

    /// <summary>Opens a game room for these players and returns its token. Without it the lobbies are closed.</summary>
    public Func<IEnumerable<string>, string>? OpenRoom { get; set; }

    public void Join(IReadOnlyList<GameSession> players, string lobby, object? options)
    {
        var people = (options as Dictionary<string, object?>)?.GetValueOrDefault("people") as long? ?? UsualPeople;
        if (people > MostPeople || OpenRoom is null)
            throw new Refusal("not_allowed");
        foreach (var player in players)
            Leave(player);
        _waiting.Add(new(players, lobby, people));

        var parties = _waiting.FindAll(party => party.Lobby == lobby && party.People == people);
        var gathered = parties.SelectMany(party => party.Players).ToList();
        if (gathered.Count < people)
            return;
        _waiting.RemoveAll(parties.Contains);
        var token = OpenRoom(gathered.Select(player => player.PlayerId));
        gathered.ForEach(player => player.Notify(GameChannel.Lobby, SceneEvent.RoomConnect, token, gathered.Count));
    }

    /// <summary>A team leaves together.</summary>
    public void Leave(GameSession player) => _waiting.RemoveAll(party => party.Players.Contains(player));

    private sealed record Party(IReadOnlyList<GameSession> Players, string Lobby, long People);
}

/// <summary>The lobby namespace. Its leaderboards rank the players who are here, apart from the backend's.</summary>
public sealed class LobbyChannel(Lobbies lobbies, Teams teams) : IChannelService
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
                lobbies.Join([session], request.Text(1), request[2]);
                return [true];
            case SceneEvent.LobbyLeave:
                lobbies.Leave(session);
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
        lobbies.Leave(session);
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

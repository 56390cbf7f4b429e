namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;

/// <summary>
/// Players and whole teams wait in a lobby until there are enough for a game: two, or as many as the option "people"
/// says. Then each is told the token of their game room.
/// </summary>
/// <param name="openRoom">opens a game room for these players and returns its token</param>
internal sealed class Lobbies(Func<IEnumerable<string>, string> openRoom) : ILobbies
{
    private const int MostPeople = 16,
        UsualPeople = 2;

    private readonly List<Party> _waiting = [];

    public void Join(IReadOnlyList<GameSession> players, string lobby, object? options)
    {
        var people = (options as Dictionary<string, object?>)?.GetValueOrDefault("people") as long? ?? UsualPeople;
        if (people > MostPeople)
            throw new Refusal("not_allowed");
        foreach (var player in players)
            Leave(player);
        _waiting.Add(new(players, lobby, people));

        var parties = _waiting.FindAll(party => party.Lobby == lobby && party.People == people);
        var gathered = parties.SelectMany(party => party.Players).ToList();
        if (gathered.Count < people)
            return;
        _waiting.RemoveAll(parties.Contains);
        var token = openRoom(gathered.Select(player => player.PlayerId));
        gathered.ForEach(player => player.Notify(GameChannel.Lobby, SceneEvent.RoomConnect, token, gathered.Count));
    }

    /// <summary>A team leaves together.</summary>
    public void Leave(GameSession player) => _waiting.RemoveAll(party => party.Players.Contains(player));

    private sealed record Party(IReadOnlyList<GameSession> Players, string Lobby, long People);
}

namespace Hexmarch.Servers;

using System.Collections.Concurrent;
using System.Collections.Immutable;

/// <summary>A party of the game server, as the centre needs it. <paramref name="Members"/> holds the captain too.</summary>
/// <param name="IsSearching">The captain has taken the party to the queue for a ranked match.</param>
public sealed record Party(string Name, ImmutableArray<string> Members, bool IsSearching)
{
    /// <summary>Whoever joined first of those who are still in it.</summary>
    public string Captain => Members[0];
}

/// <summary>
/// Who is online, in a room or in a party. The game server and the centre have a lock each and must never wait for one
/// another, so they meet here; it is safe to use from any thread.
/// </summary>
public sealed class Presence
{
    private readonly ConcurrentDictionary<string, bool> _online = [];
    private readonly ConcurrentDictionary<string, bool> _inRoom = [];
    private readonly ConcurrentDictionary<string, Party> _parties = [];

    /// <summary>From where each player has last searched for a ranked match.</summary>
    private readonly ConcurrentDictionary<string, string> _searchedFrom = [];

    /// <summary>By player, and by address.</summary>
    private readonly ConcurrentDictionary<string, DateTimeOffset> _quitAt = [];
    private readonly ConcurrentQueue<string> _changed = [];
    private readonly ConcurrentQueue<string> _uninformed = [];

    public bool IsOnline(string playerId) => _online.ContainsKey(playerId);

    /// <summary>Somebody else is in the menu, and may want to play.</summary>
    public bool IsAnybodyFree(IReadOnlySet<string> besides) =>
        _online.Keys.Any(playerId => !_inRoom.ContainsKey(playerId) && !besides.Contains(playerId));

    public void SetOnline(string playerId, bool isOnline) => Mark(_online, playerId, isOnline);

    public void SetInRoom(string playerId, bool isInRoom) => Mark(_inRoom, playerId, isInRoom);

    public Party? PartyOf(string playerId) => _parties.GetValueOrDefault(playerId);

    public IEnumerable<string> MembersOf(string partyName) =>
        _parties.Where(entry => entry.Value.Name == partyName).Select(entry => entry.Key);

    /// <summary>Null when the player has left the party.</summary>
    public void SetParty(string playerId, Party? party)
    {
        var wasInParty = IsInParty(playerId);
        if (party is not null)
            _parties[playerId] = party;
        else
            _parties.TryRemove(playerId, out _);
        if (wasInParty != IsInParty(playerId))
            _changed.Enqueue(playerId);
    }

    public void SetSearching(string playerId, string address) => _searchedFrom[playerId] = address;

    /// <summary>The player has given up a ranked match that could still be won.</summary>
    public void SetQuit(string playerId, DateTimeOffset at)
    {
        _quitAt[playerId] = at;
        if (_searchedFrom.TryGetValue(playerId, out var address))
            _quitAt[address] = at;
    }

    /// <param name="who">A player or an address.</param>
    public bool HasQuit(string who, DateTimeOffset since) => _quitAt.GetValueOrDefault(who) > since;

    /// <summary>The party's search has ended, with or without a match.</summary>
    public void EndSearch(string partyName)
    {
        foreach (var (playerId, party) in _parties)
        {
            if (party.Name == partyName)
                _parties.TryUpdate(playerId, party with { IsSearching = false }, party);
        }
    }

    public Json StatusOf(string playerId) =>
        Json.Object()
            .With("online", IsOnline(playerId))
            .With("room", _inRoom.ContainsKey(playerId))
            .With("team", IsInParty(playerId));

    /// <summary>What this player's friends page shows has changed.</summary>
    public void Inform(string playerId) => _uninformed.Enqueue(playerId);

    /// <summary>The players whose own state has changed since the last call.</summary>
    public HashSet<string> TakeChanged() => TakeAll(_changed);

    public HashSet<string> TakeUninformed() => TakeAll(_uninformed);

    /// <summary>Whoever waits alone for others can still be invited.</summary>
    private bool IsInParty(string playerId) => PartyOf(playerId) is { Members.Length: > 1 };

    private void Mark(ConcurrentDictionary<string, bool> marks, string playerId, bool isSet)
    {
        if (isSet ? marks.TryAdd(playerId, true) : marks.TryRemove(playerId, out _))
            _changed.Enqueue(playerId);
    }

    private static HashSet<string> TakeAll(ConcurrentQueue<string> queue)
    {
        var taken = new HashSet<string>();
        while (queue.TryDequeue(out var playerId))
            taken.Add(playerId);
        return taken;
    }
}

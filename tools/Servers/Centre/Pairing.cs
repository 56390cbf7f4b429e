namespace Hexmarch.Servers;

using Game.Defines;

/// <summary>
/// Chooses who meets in a ranked match. Players who want the same mode and map are matched whatever their scores: first those whose
/// address has waited longest for a match, then in the order in which they came. After a while bots take the empty seats.
/// </summary>
/// <param name="patience">Of a player with the people of an address.</param>
public sealed class Pairing(
    ServerOptions options,
    Presence presence,
    Allowances<(string PlayerId, string? Address)> patience
)
{
    /// <summary>So long somebody is remembered who has left a match early.</summary>
    public static readonly TimeSpan QuittersAreKnownFor = TimeSpan.FromMinutes(30);

    private readonly List<MatchMapDefine> _maps = ContentFiles.ReadTable<MatchMapDefine>(
        options.ContentFolder,
        "LocalData",
        "mapMatch"
    );

    /// <summary>When each address has last got a match, if that was not long ago.</summary>
    private readonly Dictionary<string, DateTimeOffset> _lastMatches = [];

    private DateTimeOffset Now => options.Time.GetUtcNow();

    public bool HasMode(string mode) => _maps.Exists(map => map.Mode == mode);

    public bool HasMapFor(Ticket ticket) => _maps.Exists(ticket.Accepts);

    /// <summary>The first match that is full, or whose first player has waited long enough for others.</summary>
    /// <param name="groups">Of players who must fight on one side, in the order in which they came.</param>
    public RankedMatch? Find(IEnumerable<List<Ticket>> groups, TimeSpan timeForPeople)
    {
        // One address can have many players in the queue, who leave each match at once.
        var inTurn = groups
            .OrderBy(group => group.Max(ticket => _lastMatches.GetValueOrDefault(ticket.Address)))
            .ToList();
        foreach (var first in inTurn)
        {
            var match = _maps
                .Where(first[0].Accepts)
                .Shuffle()
                .Select(map => Gather(first, inTurn, map, timeForPeople))
                .MinBy(match => match.EmptySeats)!;
            if (match.EmptySeats > 0 && Now - first[0].Since < timeForPeople)
                continue;
            Remember(match);
            return match;
        }
        return null;
    }

    private void Remember(RankedMatch match)
    {
        foreach (var (address, _) in _lastMatches.Where(last => Now - last.Value > QuittersAreKnownFor).ToList())
            _lastMatches.Remove(address);
        match.People.ForEach(ticket => _lastMatches[ticket.Address] = Now);
    }

    private RankedMatch Gather(
        List<Ticket> first,
        List<List<Ticket>> groups,
        MatchMapDefine map,
        TimeSpan timeForPeople
    )
    {
        List<List<Ticket>> taken = [first];
        var match = new RankedMatch(map, PartIntoSides(map, taken)!);
        foreach (var group in groups)
        {
            if (match.EmptySeats == 0)
                break;
            var other = group[0];
            if (group == first || other.CsVersion != first[0].CsVersion || !other.Accepts(map))
                continue;
            if (!MayMeet(first, group, timeForPeople) || taken.Exists(one => Avoids(one, group) || Avoids(group, one)))
                continue;
            if (PartIntoSides(map, [.. taken, group]) is not { } sides)
                continue;
            taken.Add(group);
            match = new(map, sides);
        }
        return match;
    }

    /// <summary>
    /// Whoever has just quit a match meets others of that kind at once, and the rest when nobody else has come for a while, before the
    /// bots do. Else a program that always stands in the queue, and leaves each match, would keep all others from meeting.
    /// </summary>
    private bool MayMeet(List<Ticket> one, List<Ticket> other, TimeSpan timeForPeople) =>
        one.Exists(HasQuit) == other.Exists(HasQuit)
        || one.Concat(other).Min(ticket => Now - ticket.Since) >= timeForPeople / 2;

    /// <summary>
    /// One program whose guests leave or fall silent one after the other could else keep a player from a battle for ever. It is never in
    /// the player's own household, which counts as one.
    /// </summary>
    private bool Avoids(List<Ticket> one, List<Ticket> other) =>
        one.Exists(ticket =>
            other.Exists(stranger =>
                stranger.Address != ticket.Address && !patience.Take((ticket.PlayerId, stranger.Address), amount: 0)
            )
        );

    /// <summary>Also somebody else of the same address: one program can have many players, and spoil a match with each.</summary>
    private bool HasQuit(Ticket ticket)
    {
        var since = Now - QuittersAreKnownFor;
        return presence.HasQuit(ticket.PlayerId, since) || presence.HasQuit(ticket.Address, since);
    }

    /// <summary>Null when a group finds no side with room for all of it.</summary>
    private static List<Ticket>[]? PartIntoSides(MatchMapDefine map, IEnumerable<List<Ticket>> groups)
    {
        List<Ticket>[] sides =
        [
            .. Enumerable.Repeat(0, map.PlayerNumber / map.SideSize).Select(_ => new List<Ticket>()),
        ];
        foreach (var group in groups.OrderByDescending(group => group.Count))
        {
            var emptiest = sides.MinBy(side => side.Count)!;
            if (emptiest.Count + group.Count > map.SideSize)
                return null;
            emptiest.AddRange(group);
        }
        return sides;
    }
}

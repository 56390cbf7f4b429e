namespace Hexmarch.Servers;

using Game.Defines;

/// <summary>
/// Chooses who meets in a ranked match. Players who want the same mode and map are matched whatever their scores, in the order in which
/// they came. After a while bots take the seats for which nobody waits.
/// </summary>
public sealed class Pairing(ServerOptions options, Presence presence)
{
    /// <summary>So long somebody is remembered who has left a match early.</summary>
    private static readonly TimeSpan QuittersAreKnownFor = TimeSpan.FromMinutes(30);

    private readonly List<MatchMapDefine> _maps = ContentFiles.ReadTable<MatchMapDefine>(
        options.ContentFolder,
        "LocalData",
        "mapMatch"
    );

    /// <summary>The trophies that open a mode. Whoever has fewer cannot choose it, and does not get it by chance.</summary>
    private readonly Dictionary<string, int> _required = ContentFiles
        .ReadTable<TrophyUnlockDefine>(options.ContentFolder, "LocalData", "trophyUnlock")
        .Where(unlock => unlock.Kind == "matchMode")
        .ToDictionary(unlock => unlock.Key, unlock => unlock.Trophy);

    private DateTimeOffset Now => options.Time.GetUtcNow();

    public bool HasMode(string mode) => _maps.Exists(map => map.Mode == mode);

    public bool HasMapFor(Ticket ticket) => _maps.Exists(map => Accepts(ticket, map));

    /// <summary>The first match that is full, or whose first player has waited long enough for others.</summary>
    /// <param name="groups">Of players who must fight on one side, in the order in which they came.</param>
    public RankedMatch? Find(List<List<Ticket>> groups, TimeSpan timeForPeople)
    {
        foreach (var first in groups)
        {
            var match = _maps
                .Where(map => Accepts(first[0], map))
                .Shuffle()
                .Select(map => Gather(first, groups, map, timeForPeople))
                .MinBy(match => match.EmptySeats)!;
            if (match.EmptySeats == 0 || Now - first[0].Since >= timeForPeople)
                return match;
        }
        return null;
    }

    private bool Accepts(Ticket ticket, MatchMapDefine map) =>
        ticket.Accepts(map) && (ticket.MapId != "" || ticket.Score >= _required.GetValueOrDefault($"{map.Id}"));

    private RankedMatch Gather(
        List<Ticket> first,
        List<List<Ticket>> groups,
        MatchMapDefine map,
        TimeSpan timeForPeople
    )
    {
        List<List<Ticket>> taken = [first];
        var match = new RankedMatch(map, PartIntoSides(map, taken)!);
        foreach (var group in groups.OrderBy(group => group.Exists(HasQuit) != first.Exists(HasQuit)))
        {
            if (match.EmptySeats == 0)
                break;
            var other = group[0];
            if (group == first || other.CsVersion != first[0].CsVersion || !Accepts(other, map))
                continue;
            if (!MayMeet(first, group, timeForPeople))
                continue;
            if (PartIntoSides(map, [.. taken, group]) is not { } sides)
                continue;
            taken.Add(group);
            match = new(map, sides);
        }
        return match;
    }

    /// <summary>
    /// Whoever has just quit a match meets others of that kind at once, and the rest when nobody else has come for a while, or when bots
    /// would take the seats. Else a program that always stands in the queue, and leaves each match, would keep all others from meeting.
    /// </summary>
    private bool MayMeet(List<Ticket> first, List<Ticket> other, TimeSpan timeForPeople) =>
        first.Exists(HasQuit) == other.Exists(HasQuit)
        || first.Concat(other).Min(ticket => Now - ticket.Since) >= timeForPeople / 2
        || Now - first[0].Since >= timeForPeople;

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

namespace Hexmarch.Servers;

using System.Text;
using Game.Defines;
using Kiv.Halvex.Network;

/// <summary>
/// The queue for ranked matches. Players who want the same mode and map are matched whatever their scores: first those whose
/// address has waited longest for a match, then in the order in which they came. After a while bots take the empty seats. A party
/// waits until all its members have come, and then fights on one side: in a mode without room for that it is refused, since its
/// members could give each other trophies. The least busy room host sets the match up.
/// </summary>
/// <param name="hosts">The room hosts that are connected.</param>
public sealed class Matchmaker(
    ServerOptions options,
    Rooms rooms,
    Presence presence,
    Func<IEnumerable<CentreSession>> hosts
)
{
    /// <summary>The one service frame without a body.</summary>
    public const int LeaveCode = (int)Service.Matchmaking * ServiceFrames.EventsOfAService + (int)MatchType.LeaveMatch;

    private static readonly TimeSpan StatusInterval = TimeSpan.FromSeconds(1),
        QuittersAreKnownFor = TimeSpan.FromMinutes(30);

    private readonly List<MatchMapDefine> _maps = ContentFiles.ReadTable<MatchMapDefine>(
        options.ContentFolder,
        "LocalData",
        "mapMatch"
    );
    private readonly List<Ticket> _queue = [];

    /// <summary>A room host builds a world for each ranked match, also when its players leave at once.</summary>
    private readonly Allowances<string> _searches = new(options.Time, atOnce: 10, perSecond: 0.1);

    /// <summary>
    /// Anybody's line may break as a match is found. But a program that falls silent each time would keep all others from meeting.
    /// </summary>
    private readonly Allowances<string> _silences = new(
        options.Time,
        atOnce: 1,
        perSecond: 1 / QuittersAreKnownFor.TotalSeconds
    );

    /// <summary>When each address has last got a match, if that was not long ago.</summary>
    private readonly Dictionary<string, DateTimeOffset> _lastMatches = [];
    private readonly List<SetUp> _setUps = [];
    private DateTimeOffset _nextStatus;

    private enum Status
    {
        Searching = 1,
        Found,
    }

    private DateTimeOffset Now => options.Time.GetUtcNow();

    public bool IsWaiting(CentreSession player) =>
        _queue.Concat(_setUps.SelectMany(setUp => setUp.Waiting)).Any(ticket => ticket.Player == player);

    /// <param name="trophies">
    /// The player's. They choose the strength of the bots, and whether there is fog, so the players do not state them.
    /// </param>
    public void Receive(CentreSession player, int what, byte[] body, long trophies)
    {
        if ((MatchType)what == MatchType.JoinMatch)
            Join(player, Pack.Read(body), trophies);
        else if ((MatchType)what == MatchType.LeaveMatch)
            Forget(player);
        else
            throw new InvalidDataException($"matchmaking event {what} is refused");
    }

    public void Forget(CentreSession player)
    {
        if (_queue.Find(ticket => ticket.Player == player) is { } left)
            Withdraw(left, "party_left");
        foreach (var setUp in _setUps)
            setUp.Waiting.RemoveAll(ticket => ticket.Player == player);
    }

    public void OnRoomReady(CentreSession host, string roomId, byte[] roomData)
    {
        var setUp =
            _setUps.Find(setUp => setUp.Room.Id == roomId && setUp.Room.Host == host)
            ?? throw new InvalidDataException("room data came for no match");
        setUp.Room.Data = roomData;
        setUp.ReadyAt ??= Now;
    }

    public void Tick()
    {
        // A host that fails to set a match up says nothing.
        foreach (
            var late in _setUps.FindAll(setUp =>
                setUp.Room.Host is null || setUp.ReadyAt is null && Now - setUp.Since > options.Sockets.RoomSetUp
            )
        )
        {
            _setUps.Remove(late);
            var reason = late.Room.Host is null ? "room_create_failed" : "room_create_timeout";
            rooms.Abandon(late.Room);
            late.Waiting.ForEach(ticket => Fail(ticket.Player, reason));
        }
        foreach (var ready in _setUps.FindAll(setUp => setUp.ReadyAt is not null))
            StartWhenAllAreHeard(ready);
        // Whoever is called by the captain comes at once, or not at all.
        foreach (
            var ticket in _queue.FindAll(ticket =>
                GroupOf(ticket).Count < ticket.GroupSize && Now - ticket.Since > options.Sockets.RoomSetUp
            )
        )
        {
            if (!_queue.Contains(ticket))
                continue;
            Fail(ticket.Player, "party_left");
            Withdraw(ticket, "party_left");
        }
        MakeMatches();
        if (Now < _nextStatus)
            return;
        _nextStatus = Now + StatusInterval;
        _queue.ForEach(ticket => Report(ticket, Status.Searching));
        // Whoever has just come back from a broken line hears that the match is still to come.
        _setUps.ForEach(setUp => setUp.Waiting.ForEach(ticket => Report(ticket, Status.Found)));
    }

    /// <summary>
    /// Whoever has lost the line since the match was found would never hear that it begins, and the others would win against nobody.
    /// So these look for another match.
    /// </summary>
    private void StartWhenAllAreHeard(SetUp setUp)
    {
        var silent = setUp.Waiting.FindAll(ticket => !(ticket.Player.Carrier?.LastHeard >= setUp.ReadyAt));
        if (silent.Count > 0 && Now - setUp.ReadyAt < options.Sockets.SilentInQueue)
            return;
        _setUps.Remove(setUp);
        if (silent.Count == 0 && setUp.Waiting.Count > 0)
        {
            Start(setUp);
            return;
        }
        rooms.Abandon(setUp.Room);
        _queue.InsertRange(0, setUp.Waiting);
        // A household loses its line as one.
        var homes = silent.Select(ticket => ticket.Address).Distinct();
        var knownHomes = homes.Where(home => !_silences.Take(home)).ToList();
        foreach (var ticket in silent)
        {
            if (knownHomes.Contains(ticket.Address))
                presence.SetQuit(ticket.PlayerId, Now);
            Fail(ticket.Player, "timeout");
            Withdraw(ticket, "party_left");
        }
    }

    private void Start(SetUp setUp)
    {
        var invitation = FrameOf(MatchType.MatchSuccess, setUp.Match.ToArray(setUp.Room.Id, setUp.Room.Data));
        var absent = setUp.Match.People.Except(setUp.Waiting).Select(ticket => ticket.PlayerId);
        rooms.Start(setUp.Room, invitation, setUp.Waiting.Select(ticket => ticket.Player), absent);
    }

    private void Join(CentreSession player, Fields request, long trophies)
    {
        var ticket = new Ticket(
            player,
            Mode: request.Text(1),
            Score: trophies,
            MapId: request.Text(3),
            Data: request.Bytes(4),
            CsVersion: request.Number(5),
            Since: Now,
            Party: presence.PartyOf(player.PlayerId!) is { IsSearching: true } party ? party : null
        );
        var refusal = ticket switch
        {
            _ when IsWaiting(player) => "already_matching",
            // The player reads to try again later.
            _ when !_searches.Take(player.PlayerId!) => "no_service_client",
            // The data of all players must fit into one message to the room host.
            { Data.Length: > RoomLimits.Member } => "invalid_request",
            // The room host would play for this player, who would get the trophies.
            _ when ClaimsToBeBot(ticket.Data) => "invalid_request",
            _ when !_maps.Exists(map => map.Mode == ticket.Mode) => "unknown_mode",
            _ when !_maps.Exists(ticket.Accepts) => ticket.Party is null ? "invalid_request" : "party_too_large",
            _ when HostFor(ticket.CsVersion) is null => "no_service",
            // Somebody else of the party has left the queue before this player came.
            _ when presence.PartyOf(player.PlayerId!) is { IsSearching: false } => "party_left",
            _ => null,
        };
        if (refusal is not null)
        {
            Fail(player, refusal);
            if (!IsWaiting(player))
                Withdraw(ticket, refusal);
            return;
        }
        presence.SetSearching(ticket.PlayerId, ticket.Address);
        _queue.Add(ticket);
        Report(ticket, Status.Searching);
    }

    private void MakeMatches()
    {
        while (FindMatch() is { } match)
            Begin(match);
    }

    /// <summary>The first match that is full, or whose first player has waited long enough for others.</summary>
    private Match? FindMatch()
    {
        // All matches of a host stand still while it builds a world, so it builds one at a time.
        var versions = _queue.Select(ticket => ticket.CsVersion).ToHashSet();
        versions.RemoveWhere(version => HostFor(version) is { } host && IsSettingUp(host));
        if (versions.Count == 0)
            return null;

        var timeForPeople = TimeForPeople();
        // While the host builds a world, the queue grows. One address can have many players in it, who leave each match at once.
        var groups = _queue
            .Select(GroupOf)
            .DistinctBy(group => group[0])
            .Where(group => versions.Contains(group[0].CsVersion) && IsComplete(group))
            .OrderBy(group => group.Max(ticket => _lastMatches.GetValueOrDefault(ticket.Address)))
            .ToList();
        foreach (var first in groups)
        {
            var match = _maps
                .Where(first[0].Accepts)
                .Shuffle()
                .Select(map => Gather(first, groups, map, timeForPeople))
                .MinBy(match => match.EmptySeats)!;
            if (match.EmptySeats == 0 || Now - first[0].Since >= timeForPeople)
                return match;
        }
        return null;
    }

    /// <summary>Players who want to meet do not press the button in the same second.</summary>
    private TimeSpan TimeForPeople()
    {
        var waiting = _queue.Select(ticket => ticket.PlayerId).ToHashSet();
        return options.Sockets.BotsAfter * (presence.IsAnybodyFree(besides: waiting) ? 2 : 1);
    }

    private Match Gather(List<Ticket> first, List<List<Ticket>> groups, MatchMapDefine map, TimeSpan timeForPeople)
    {
        List<List<Ticket>> taken = [first];
        var match = new Match(map, PartIntoSides(map, taken)!);
        foreach (var group in groups)
        {
            if (match.EmptySeats == 0)
                break;
            var other = group[0];
            if (group == first || other.CsVersion != first[0].CsVersion || !other.Accepts(map))
                continue;
            if (!MayMeet(first, group, timeForPeople) || PartIntoSides(map, [.. taken, group]) is not { } sides)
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

    /// <summary>The tickets of the whole party; for a player without one, the ticket alone.</summary>
    private List<Ticket> GroupOf(Ticket ticket) =>
        ticket.Party is { } party ? _queue.FindAll(other => other.Party?.Name == party.Name) : [ticket];

    /// <summary>Everybody who must play together is in the queue, and here.</summary>
    private bool IsComplete(List<Ticket> group) =>
        group.Count == group[0].GroupSize
        && group.TrueForAll(ticket => Now - ticket.Player.Carrier?.LastHeard < options.Sockets.SilentInQueue);

    /// <summary>Takes a ticket out of the queue, and with it the rest of the party.</summary>
    private void Withdraw(Ticket ticket, string reason)
    {
        _queue.Remove(ticket);
        if (ticket.Party is not { } party)
            return;
        presence.EndSearch(party.Name);
        foreach (var other in GroupOf(ticket))
        {
            _queue.Remove(other);
            Fail(other.Player, reason);
        }
    }

    private void Begin(Match match)
    {
        _queue.RemoveAll(match.People.Contains);
        foreach (var (address, _) in _lastMatches.Where(last => Now - last.Value > QuittersAreKnownFor).ToList())
            _lastMatches.Remove(address);
        match.People.ForEach(ticket => _lastMatches[ticket.Address] = Now);
        foreach (var party in match.People.Select(ticket => ticket.Party).OfType<Party>())
            presence.EndSearch(party.Name);
        if (HostFor(match.People[0].CsVersion) is not { } host)
        {
            match.People.ForEach(ticket => Fail(ticket.Player, "no_service"));
            return;
        }
        match.People.ForEach(ticket => Report(ticket, Status.Found));
        var score = (long)match.People.Average(ticket => ticket.Score);
        var names = options.Settings.BotNames.Shuffle().Take(match.EmptySeats);
        match.Bots.AddRange(names.Select(name => Bot(name, score)));
        var settings = Json.Object().With("mapId", $"{match.Map.Id}").With("mode", match.Map.Mode);
        var room = rooms.SetUp(host, match.Map.PlayerNumber, settings, roomId => match.ToArray(roomId, roomData: null));
        _setUps.Add(new(room, match, [.. match.People], Now));
    }

    private CentreSession? HostFor(long csVersion) =>
        hosts()
            .Where(host => host.Host!.CsVersion == csVersion)
            .MinBy(host => (IsSettingUp(host), rooms.AreHostedBy(host).Count()));

    private bool IsSettingUp(CentreSession host) => _setUps.Exists(setUp => setUp.Room.Host == host);

    private void Report(Ticket ticket, Status status)
    {
        if (ticket.Player.Carrier is not null)
            Send(ticket.Player, MatchType.MatchStatus, [status, _queue.Count, (long)(Now - ticket.Since).TotalSeconds]);
    }

    private static bool ClaimsToBeBot(byte[] data) =>
        Json.TryParse(Encoding.UTF8.GetString(data), out var player) && player["isBot"].Exists;

    private static object?[] Bot(string name, long score)
    {
        var data = Json.Object().With("isBot", true).With("name", name).With("avatar", "adult_1").With("trophy", score);
        return [$"bot-{Guid.NewGuid():N}", score, Encoding.UTF8.GetBytes(data.ToString())];
    }

    public static void Fail(CentreSession player, string reason) => Send(player, MatchType.MatchFailed, [reason]);

    private static void Send(CentreSession player, MatchType what, object?[] values) =>
        player.Send(FrameOf(what, values));

    private static Frame FrameOf(MatchType what, object?[] values) =>
        Service.Matchmaking.Frame(what, Pack.Write(values));

    /// <param name="MapId">Empty for any map of the mode.</param>
    /// <param name="Party">With whom the player wants to play.</param>
    private sealed record Ticket(
        CentreSession Player,
        string Mode,
        long Score,
        string MapId,
        byte[] Data,
        long CsVersion,
        DateTimeOffset Since,
        Party? Party
    )
    {
        /// <summary>The session forgets it when the player comes from another device.</summary>
        public string PlayerId { get; } = Player.PlayerId!;
        public string Address { get; } = Player.Address;

        public int GroupSize => Party?.Members.Length ?? 1;

        public bool Accepts(MatchMapDefine map) =>
            map.Mode == Mode && (MapId == "" || MapId == $"{map.Id}") && map.SideSize >= GroupSize;
    }

    private sealed record Match(MatchMapDefine Map, List<Ticket>[] Sides)
    {
        public List<Ticket> People { get; } = [.. Sides.SelectMany(side => side)];
        public List<object?[]> Bots { get; } = [];
        public int EmptySeats => Map.PlayerNumber - People.Count;

        /// <summary>The players come side by side: the room host seats them in this order.</summary>
        public object?[] ToArray(string roomId, byte[]? roomData)
        {
            var bots = new Queue<object?[]>(Bots);
            var players = new List<object?[]>();
            foreach (var side in Sides)
            {
                players.AddRange(side.Select(ticket => new object?[] { ticket.PlayerId, ticket.Score, ticket.Data }));
                for (var seat = side.Count; seat < Map.SideSize && bots.Count > 0; seat++)
                    players.Add(bots.Dequeue());
            }
            return [roomId, players, Map.Mode, $"{Map.Id}", Bots.Count, roomData];
        }
    }

    /// <param name="Waiting">The people who have not left the queue since.</param>
    private sealed record SetUp(Room Room, Match Match, List<Ticket> Waiting, DateTimeOffset Since)
    {
        /// <summary>Since when the room host waits for the players.</summary>
        public DateTimeOffset? ReadyAt { get; set; }
    }
}

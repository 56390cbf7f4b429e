namespace Hexmarch.Servers;

using System.Text;
using Kiv.Halvex.Network;

/// <summary>
/// The queue for ranked matches. A party waits until all its members have come, and then fights on one side: in a mode without room
/// for that it is refused, since its members could give each other trophies. The least busy room host sets the match up.
/// </summary>
/// <param name="hosts">The room hosts that are connected.</param>
public sealed class Matchmaker(
    ServerOptions options,
    Rooms rooms,
    Presence presence,
    Allowances spent,
    Func<IEnumerable<CentreSession>> hosts
)
{
    /// <summary>The one service frame without a body.</summary>
    public const int LeaveCode = (int)Service.Matchmaking * ServiceFrames.EventsOfAService + (int)MatchType.LeaveMatch;

    private static readonly TimeSpan StatusInterval = TimeSpan.FromSeconds(1);

    private readonly Pairing _pairing = new(options, presence);
    private readonly List<Ticket> _queue = [];
    private readonly List<SetUp> _setUps = [];

    /// <summary>The log says that there is no room host.</summary>
    private bool _hasToldOfNoHost;
    private DateTimeOffset _nextStatus;

    private enum Status
    {
        Searching = 1,
        Found,
    }

    private DateTimeOffset Now => options.Time.GetUtcNow();
    private IEnumerable<Ticket> Waiting => _queue.Concat(_setUps.SelectMany(setUp => setUp.Waiting));

    public bool IsWaiting(CentreSession player) => Waiting.Any(ticket => ticket.Player == player);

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
        if (Waiting.FirstOrDefault(ticket => ticket.Player == player) is { } left)
            Withdraw(left, "party_left");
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
        foreach (var group in Groups().ToList())
        {
            var late = group.Find(ticket =>
                group.Count < ticket.GroupSize && Now - ticket.Since > options.Sockets.RoomSetUp
            );
            if (late is null)
                continue;
            Fail(late.Player, "party_left");
            Withdraw(late, "party_left");
        }
        // A room host that has ended is soon started again, and one that has lost its line comes back. So its players wait a minute.
        var versions = hosts().Select(host => (long)host.Host!.CsVersion).ToHashSet();
        foreach (var ticket in _queue.Where(ticket => versions.Contains(ticket.CsVersion)))
            ticket.HostSeenAt = Now;
        _hasToldOfNoHost &= versions.Count == 0;
        while (_queue.Find(ticket => Now - ticket.HostSeenAt > options.Sockets.SeatInMatch) is { } forgotten)
        {
            var reason = versions.Count > 0 ? "other_version" : "no_service";
            if (versions.Count == 0 && !_hasToldOfNoHost)
                PlatformLog.Warning("[Servers] there is no room host, so nobody gets a ranked match");
            _hasToldOfNoHost = versions.Count == 0;
            Fail(forgotten.Player, reason);
            Withdraw(forgotten, reason);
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
    /// Whoever has lost the line since the match was found would never hear that it begins, and the others would win against nobody. So
    /// these look for another match, as they do when somebody has cancelled the search.
    /// </summary>
    private void StartWhenAllAreHeard(SetUp setUp)
    {
        var isComplete = setUp.Waiting.Count == setUp.Match.People.Count;
        List<Ticket> silent = isComplete ? setUp.Waiting.FindAll(IsSilent) : [];
        if (silent.Count > 0 && Now - setUp.ReadyAt < options.Sockets.SilentInQueue)
            return;
        _setUps.Remove(setUp);
        if (isComplete && silent.Count == 0)
        {
            var invitation = FrameOf(MatchType.MatchSuccess, setUp.Match.ToArray(setUp.Room.Id, setUp.Room.Data));
            rooms.Start(setUp.Room, invitation, setUp.Waiting.Select(ticket => ticket.Player));
            return;
        }
        rooms.Abandon(setUp.Room);
        _queue.InsertRange(0, setUp.Waiting);
        foreach (var ticket in silent)
        {
            presence.SetQuit(ticket.PlayerId, Now);
            Fail(ticket.Player, "connection_lost");
            Withdraw(ticket, "party_left");
        }

        bool IsSilent(Ticket ticket) => !(ticket.Player.Carrier?.LastHeard >= setUp.ReadyAt);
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
            _ when HasOtherVersion(ticket) => "other_version",
            // The player reads to try again later.
            _ when !spent.Take(Limits.Searches, player.PlayerId!) => "no_service_client",
            // The data of all players must fit into one message to the room host.
            { Data.Length: > RoomLimits.Member } => "invalid_request",
            // The room host would play for this player, who would get the trophies.
            _ when ClaimsToBeBot(ticket.Data) => "invalid_request",
            _ when !_pairing.HasMode(ticket.Mode) => "unknown_mode",
            _ when !_pairing.HasMapFor(ticket) => ticket.Party is null ? "invalid_request" : "party_too_large",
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

    /// <summary>Than the room hosts, or than the rest of the party.</summary>
    private bool HasOtherVersion(Ticket ticket) =>
        (hosts().Any() && HostFor(ticket.CsVersion) is null)
        || _queue.Exists(other =>
            other.Party?.Name == ticket.Party?.Name && other.Party is not null && other.CsVersion != ticket.CsVersion
        );

    /// <summary>Then its other players wait in the queue: the worlds of one program would fill the room host.</summary>
    private bool HasEnoughMatches(string address) =>
        _setUps.Count(setUp => setUp.Waiting.Exists(ticket => ticket.Address == address))
            + rooms.CountRankedMatches(address)
        >= options.Sockets.RankedMatchesOfAnAddress;

    private void MakeMatches()
    {
        while (FindReady() is [_, ..] groups && _pairing.Find(groups, TimeForPeople()) is { } match)
            Begin(match);
    }

    /// <summary>All matches of a host stand still while it builds a world, so it builds one at a time.</summary>
    private List<List<Ticket>> FindReady()
    {
        var versions = _queue.Select(ticket => ticket.CsVersion).ToHashSet();
        versions.RemoveWhere(version => HostFor(version) is not { } host || IsSettingUp(host));
        var busy = _queue.Select(ticket => ticket.Address).Distinct().Where(HasEnoughMatches).ToHashSet();
        return
        [
            .. Groups()
                .Where(group =>
                    versions.Contains(group[0].CsVersion)
                    && !group.Exists(ticket => busy.Contains(ticket.Address))
                    && IsComplete(group)
                ),
        ];
    }

    /// <summary>Players who want to meet do not press the button in the same second.</summary>
    private TimeSpan TimeForPeople()
    {
        var waiting = _queue.Select(ticket => ticket.PlayerId).ToHashSet();
        return options.Sockets.BotsAfter * (presence.IsAnybodyFree(besides: waiting) ? 2 : 1);
    }

    /// <summary>The tickets of each party together; those of players without one alone.</summary>
    private IEnumerable<List<Ticket>> Groups() =>
        _queue.GroupBy(ticket => ticket.Party?.Name ?? ticket.PlayerId).Select(group => group.ToList());

    /// <summary>Everybody who must play together is in the queue, and here.</summary>
    private bool IsComplete(List<Ticket> group) =>
        group.Count == group[0].GroupSize
        && group.TrueForAll(ticket => Now - ticket.Player.Carrier?.LastHeard < options.Sockets.SilentInQueue);

    /// <summary>The player waits no longer, nor does the rest of the party.</summary>
    private void Withdraw(Ticket ticket, string reason)
    {
        Remove(ticket);
        if (ticket.Party is not { } party)
            return;
        presence.EndSearch(party.Name);
        foreach (var other in Waiting.Where(other => other.Party?.Name == party.Name).ToList())
        {
            Remove(other);
            Fail(other.Player, reason);
        }

        void Remove(Ticket left)
        {
            _queue.Remove(left);
            _setUps.ForEach(setUp => setUp.Waiting.Remove(left));
        }
    }

    private void Begin(RankedMatch match)
    {
        _queue.RemoveAll(match.People.Contains);
        foreach (var party in match.People.Select(ticket => ticket.Party).OfType<Party>())
            presence.EndSearch(party.Name);
        match.People.ForEach(ticket => Report(ticket, Status.Found));
        var score = (long)match.People.Average(ticket => ticket.Score);
        var names = options.Settings.BotNames.Shuffle().Take(match.EmptySeats);
        match.Bots.AddRange(names.Select(name => Bot(name, score)));
        var settings = Json.Object().With("mapId", $"{match.Map.Id}").With("mode", match.Map.Mode);
        var host = HostFor(match.People[0].CsVersion)!;
        var room = rooms.SetUp(host, match.Map.PlayerNumber, settings, roomId => match.ToArray(roomId, roomData: null));
        _setUps.Add(new(room, match, [.. match.People], Now));
    }

    private CentreSession? HostFor(long csVersion) =>
        hosts()
            .Where(host => host.Host!.CsVersion == csVersion)
            .MinBy(host => (IsSettingUp(host), rooms.AreHostedBy(host).Count()));

    /// <summary>While a host waits for the players of a match, it can build the next one.</summary>
    private bool IsSettingUp(CentreSession host) =>
        _setUps.Exists(setUp => setUp.Room.Host == host && setUp.ReadyAt is null);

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

    public void Fail(CentreSession player, string reason)
    {
        Refusal.Log(spent, player.Address, $"{player.Name} gets no ranked match: {reason}");
        Send(player, MatchType.MatchFailed, [reason]);
    }

    private static void Send(CentreSession player, MatchType what, object?[] values) =>
        player.Send(FrameOf(what, values));

    private static Frame FrameOf(MatchType what, object?[] values) =>
        Service.Matchmaking.Frame(what, Pack.Write(values));

    /// <param name="Waiting">The people who have not left the queue since.</param>
    private sealed record SetUp(Room Room, RankedMatch Match, List<Ticket> Waiting, DateTimeOffset Since)
    {
        /// <summary>Since when the room host waits for the players.</summary>
        public DateTimeOffset? ReadyAt { get; set; }
    }
}

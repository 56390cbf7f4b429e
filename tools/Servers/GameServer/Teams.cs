namespace Hexmarch.Servers;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// The team namespace. Connecting with a team's name enters it, for its founder and for whoever was invited. In the lobby
/// <see cref="TeamConnect.RankedLobby"/> the members are told to queue for a ranked match, and the centre's matchmaker keeps them
/// together.
/// </summary>
public sealed class Teams(Func<string, GameSession?> findPlayer, DevelopmentServer server) : IChannelService
{
    /// <summary>Whatever one of them says goes to all, and a frame can say it 200 times.</summary>
    private const int MostPlaces = 16;

    /// <summary>The id of a room.</summary>
    private const int LongestLocation = 64;

    /// <summary>A member whose game has ended finds the way back for so long, as into a battle.</summary>
    private static readonly TimeSpan PlaceIsKept = TimeSpan.FromMinutes(1);

    private readonly Dictionary<string, Team> _teams = [];

    /// <summary>The chats of parties that have ended since the last tick.</summary>
    private readonly List<string> _endedTopics = [];

    /// <summary>Returns the new team's name.</summary>
    public string Found(GameSession founder, long places)
    {
        // Teams that this player has founded and never entered.
        foreach (
            var unused in _teams
                .Values.Where(team => team.Members.Count == 0 && team.MasterId == founder.PlayerId)
                .ToList()
        )
        {
            _teams.Remove(unused.Name);
        }

        var team = new Team(Guid.NewGuid().ToString("N"), Math.Min(places, MostPlaces))
        {
            MasterId = founder.PlayerId,
            Invited = { [founder.PlayerId] = founder.PlayerId },
            SentAway = new(server.Options.Time),
        };
        _teams[team.Name] = team;
        return team.Name;
    }

    public Action Connect(GameSession session, string token)
    {
        if (!_teams.TryGetValue(token, out var team) || !team.Invited.ContainsKey(session.PlayerId))
            throw Refusal.NotFound();
        var place = team.Members.Find(member => member.Id == session.PlayerId);
        if (place is null && team.Members.Count >= team.Places)
            throw new Refusal("team_full");
        return () =>
        {
            if (place is null)
                Enter(session, team);
            else
                TakeBack(place, session, team);
            foreach (var member in team.Members)
                session.Notify(GameChannel.Team, TeamEvent.JoinPlayer, team.Describe(member));
            // Others may have left while this player's line was broken.
            session.Notify(GameChannel.Team, TeamEvent.Members, [.. team.Members.Select(member => member.Id)]);
        };
    }

    public object?[] Receive(GameSession session, Fields request)
    {
        var what = request.Kind<TeamEvent>(0);
        // A kicked member's client sends its leave all the same.
        if (what == TeamEvent.LeavePlayer)
        {
            Leave(session);
            return [];
        }
        var team = TeamOf(session) ?? throw Refusal.NotFound();
        var isMaster = team.MasterId == session.PlayerId;
        switch (what)
        {
            case TeamEvent.ReadyPlayer when request.Text(2).Length > LongestLocation:
                throw new Refusal("not_allowed");
            case TeamEvent.ReadyPlayer:
                var member = team.Members.First(member => member.Session == session);
                member.IsReady = request.Flag(1);
                member.Location = request.Text(2);
                team.Notify(TeamEvent.ReadyPlayer, team.Describe(member));
                return [];
            case TeamEvent.InvitePlayer:
                return [Invite(team, session, request.Text(1))];
            case TeamEvent.KickPlayer
                when isMaster && team.Members.Find(member => member.Id == request.Text(1)) is { } kicked:
                team.Notify(TeamEvent.KickPlayer, kicked.Id);
                Remove(team, kicked);
                team.SendAway(kicked, mastersAddress: session.Address);
                return [];
            case TeamEvent.JoinLobby when isMaster && request.Text(1) == TeamConnect.RankedLobby:
                return [Search(team, request[2])];
            case TeamEvent.JoinLobby when isMaster:
                var lobbies = server.GameServer.Lobbies ?? throw new Refusal("not_allowed");
                team.Notify(TeamEvent.JoinLobby, team.Members.Count);
                lobbies.Join(
                    [.. team.Members.Select(member => member.Session).OfType<GameSession>()],
                    request.Id(1),
                    request[2]
                );
                return [true];
            case TeamEvent.LeaveLobby when isMaster:
                server.GameServer.Lobbies?.Leave(session);
                Publish(team, isSearching: false);
                team.Notify(TeamEvent.LeaveLobby);
                return [];
            default:
                throw new Refusal("not_allowed");
        }
    }

    /// <summary>False when nobody is asked: a stranger, whoever is offline or was sent away, or asked too often.</summary>
    private bool Invite(Team team, GameSession inviter, string playerId)
    {
        var isMaster = team.MasterId == inviter.PlayerId;
        if (!server.Friendships.AreFriends(inviter.PlayerId, playerId) || findPlayer(playerId) is not { } invited)
            return false;
        if (!isMaster && team.SentAway.Contains(playerId, invited.Address))
            return false;
        if (!server.Spent.Take(Limits.Invitations, $"{inviter.PlayerId} {playerId}"))
            return false;
        if (isMaster || !team.Invited.ContainsKey(playerId))
            team.Invited[playerId] = inviter.PlayerId;
        team.Asked.Add(playerId);
        team.AnswerLater.Remove(playerId);
        var room = team.Members.Find(member => member.Id == team.MasterId)?.Location ?? "";
        invited.Notify(GameChannel.Lobby, SceneEvent.TeamInvite, inviter.PlayerId, team.Name, room);
        return true;
    }

    /// <summary>An invitation can be declined once. A member who stays behind keeps the place in the team.</summary>
    public void Decline(string playerId, string teamName, string inviterId)
    {
        if (!_teams.TryGetValue(teamName, out var team) || !team.Asked.Remove(playerId))
            return;
        if (!team.Members.Exists(member => member.Id == playerId))
            team.Invited.Remove(playerId);
        Answer(team, inviterId, TeamConnect.DeclinedNotice, playerId);
        EndIfAlone(team);
    }

    /// <summary>The player is in a battle, or in another place where nothing can be asked, and says so once.</summary>
    public void PutOff(string playerId, string teamName, string inviterId)
    {
        if (
            _teams.TryGetValue(teamName, out var team)
            && team.Asked.Contains(playerId)
            && team.AnswerLater.Add(playerId)
        )
        {
            Answer(team, inviterId, TeamConnect.BusyNotice, playerId);
        }
    }

    /// <summary>The member's game has ended, or plays on without the game server.</summary>
    public void Forget(GameSession session)
    {
        if (TeamOf(session) is not { } team)
            return;
        var member = team.Members.First(member => member.Session == session);
        server.GameServer.Lobbies?.Leave(session);
        member.Session = null;
        member.IsReady = false;
        member.AwaySince = server.Options.Time.GetUtcNow();
        team.Notify(TeamEvent.ReadyPlayer, team.Describe(member));
    }

    /// <summary>Calls a player whose game has started again into the party that still keeps the place.</summary>
    public void CallBack(GameSession session)
    {
        var team = _teams.Values.FirstOrDefault(team =>
            team.Members.Exists(member => member.Id == session.PlayerId && member.Session is null)
        );
        if (team is not null)
            session.Notify(GameChannel.Lobby, SceneEvent.TeamInvite, session.PlayerId, team.Name);
    }

    public void RemoveAbsent()
    {
        var now = server.Options.Time.GetUtcNow();
        foreach (var team in _teams.Values.ToList())
        {
            foreach (var member in team.Members.Where(member => member.IsGone(now)).ToList())
                Leave(team, member);
        }
        if (_endedTopics.Count == 0)
            return;
        string[] ended = [.. _endedTopics];
        _endedTopics.Clear();
        server.ChatLog.Forget(ended);
    }

    private static void Answer(Team team, string inviterId, string notice, string playerId)
    {
        if (team.Members.Find(member => member.Id == inviterId) is { Session: { } inviter })
            inviter.Notify(GameChannel.Account, AuthEvent.EventNotice, notice, long.Parse(playerId));
    }

    /// <summary>Whoever has left needs a new invitation.</summary>
    private void Leave(GameSession session)
    {
        if (TeamOf(session) is not { } team)
            return;
        team.Invited.Remove(session.PlayerId);
        Leave(team, team.Members.First(member => member.Session == session));
    }

    /// <summary>
    /// Also a place that was kept since the player's game has ended. The invitation goes too: each visit ends a party's search, and
    /// its captain cannot send away who is in another party by then.
    /// </summary>
    private void LeaveAll(string playerId)
    {
        foreach (var team in _teams.Values.ToList())
        {
            if (team.Members.Find(member => member.Id == playerId) is not { } place)
                continue;
            team.Invited.Remove(playerId);
            Leave(team, place);
        }
    }

    private void Leave(Team team, Member member)
    {
        Remove(team, member);
        team.Notify(TeamEvent.LeavePlayer, member.Id);
        EndIfAlone(team);
    }

    /// <summary>One player is no party, unless somebody else may still come.</summary>
    private void EndIfAlone(Team team)
    {
        if (team.Members is not [var last] || team.Invited.Keys.Any(invited => invited != last.Id))
            return;
        team.Notify(TeamEvent.LeavePlayer, last.Id);
        Remove(team, last);
    }

    private void TakeBack(Member place, GameSession session, Team team)
    {
        place.Session = session;
        Publish(team, isSearching: false);
        team.Notify(TeamEvent.ReadyPlayer, team.Describe(place));
    }

    private void Enter(GameSession session, Team team)
    {
        LeaveAll(session.PlayerId);
        var member = new Member(session.PlayerId) { Session = session };
        team.Notify(TeamEvent.JoinPlayer, team.Describe(member));
        team.Members.Add(member);
        Publish(team, isSearching: false);
    }

    /// <summary>Sends everybody to the queue, with the captain's choice of a map. All must be ready for it.</summary>
    private bool Search(Team team, object? options)
    {
        if (team.Members.Exists(member => !member.IsReady && member.Id != team.MasterId))
            return false;
        if (!server.Spent.Take(Limits.PartySearches, team.Name))
            return false;
        Publish(team, isSearching: true);
        var mapId = (options as Dictionary<string, object?>)?.GetValueOrDefault("mapId") as long? ?? 0;
        const int Mode = 0;
        const bool Recruits = false;
        const bool Matches = true;
        team.Notify(TeamEvent.Info, Pack.Write([Mode, mapId, Recruits, Matches]));
        team.Notify(TeamEvent.JoinLobby, team.Members.Count);
        return true;
    }

    private void Publish(Team team, bool isSearching)
    {
        var party = new Party(team.Name, [.. team.Members.Select(member => member.Id)], isSearching);
        foreach (var member in team.Members)
            server.Presence.SetParty(member.Id, party);
    }

    private void Remove(Team team, Member member)
    {
        team.Members.Remove(member);
        if (member.Session is { } session)
            server.GameServer.Lobbies?.Leave(session);
        server.Presence.SetParty(member.Id, null);
        Publish(team, isSearching: false);
        if (team.Members is not [var first, ..])
        {
            _teams.Remove(team.Name);
            _endedTopics.Add(ChatLog.PartyTopic(team.Name));
        }
        else if (team.MasterId == member.Id)
        {
            team.MasterId = first.Id;
            team.Notify(TeamEvent.ReadyPlayer, team.Describe(first));
        }
    }

    private Team? TeamOf(GameSession session) =>
        _teams.Values.FirstOrDefault(team => team.Members.Exists(member => member.Session == session));

    private sealed record Member(string Id)
    {
        /// <summary>Null while the member's game does not run.</summary>
        public GameSession? Session
        {
            get;
            set
            {
                field = value;
                Address = value?.Address ?? Address;
            }
        }

        /// <summary>Where the game is, or was last.</summary>
        public string Address { get; private set; } = "";
        public DateTimeOffset AwaySince { get; set; }
        public bool IsReady { get; set; }
        public string Location { get; set; } = "";

        public bool IsGone(DateTimeOffset now) => Session is null && now - AwaySince > PlaceIsKept;
    }

    private sealed record Team(string Name, long Places)
    {
        public required string MasterId { get; set; }
        public required SentAway SentAway { get; init; }

        /// <summary>By whom. Members stay in it, for the way back.</summary>
        public Dictionary<string, string> Invited { get; } = [];
        public List<Member> Members { get; } = [];

        /// <summary>Who has not answered the latest invitation, and who of them has said that the answer comes later.</summary>
        public HashSet<string> Asked { get; } = [];
        public HashSet<string> AnswerLater { get; } = [];

        /// <summary>One person with many accounts could else come back with another one at once, and call the rest.</summary>
        public void SendAway(Member kicked, string mastersAddress)
        {
            SentAway.Add(kicked.Id, kicked.Address == mastersAddress ? "" : kicked.Address);
            Invited.Remove(kicked.Id);
            foreach (var (invited, inviter) in Invited)
            {
                if (!Members.Exists(member => member.Id == invited || member.Id == inviter))
                    Invited.Remove(invited);
            }
        }

        public object?[] Describe(Member member) =>
            [member.Id, member.IsReady, member.Session?.Carrier is not null, member.Location, member.Id == MasterId];

        public void Notify(TeamEvent what, params object?[] items) =>
            GameSession.Notify(
                Members.Select(member => member.Session).OfType<GameSession>(),
                GameChannel.Team,
                what,
                items
            );
    }
}

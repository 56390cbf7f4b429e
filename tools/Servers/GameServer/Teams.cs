namespace Hexmarch.Servers;

using Kiv.Halvex.Logic;

/// <summary>
/// The team namespace. Connecting with a team's name enters it, for its founder and for whoever was invited.
/// </summary>
public sealed class Teams(Lobbies lobbies, Func<string, GameSession?> findPlayer) : IChannelService
{
    private readonly Dictionary<string, Team> _teams = [];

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

        var team = new Team(Guid.NewGuid().ToString("N"), places)
        {
            MasterId = founder.PlayerId,
            Invited = { founder.PlayerId },
        };
        _teams[team.Name] = team;
        return team.Name;
    }

    public Action Connect(GameSession session, string token)
    {
        if (!_teams.TryGetValue(token, out var team) || !team.Invited.Contains(session.PlayerId))
            throw Refusal.NotFound();
        var isBack = TeamOf(session) == team;
        if (!isBack && team.Members.Count >= team.Places)
            throw new Refusal("team_full");
        return () =>
        {
            if (!isBack)
                Enter(session, team);
            foreach (var member in team.Members)
                session.Notify(GameChannel.Team, TeamEvent.JoinPlayer, team.Describe(member));
        };
    }

    public object?[] Receive(GameSession session, Fields request)
    {
        var what = request.Kind<TeamEvent>(0);
        // A kicked member's client sends its leave all the same.
        if (what == TeamEvent.LeavePlayer)
        {
            Forget(session);
            return [];
        }
        var team = TeamOf(session) ?? throw Refusal.NotFound();
        var isMaster = team.MasterId == session.PlayerId;
        switch (what)
        {
            case TeamEvent.ReadyPlayer:
                var member = team.Members.First(member => member.Session == session);
                member.IsReady = request.Flag(1);
                member.Location = request.Text(2);
                team.Notify(TeamEvent.ReadyPlayer, team.Describe(member));
                return [];
            case TeamEvent.InvitePlayer when findPlayer(request.Text(1)) is { } invited:
                team.Invited.Add(invited.PlayerId);
                invited.Notify(GameChannel.Lobby, SceneEvent.TeamInvite, session.PlayerId, team.Name);
                return [true];
            case TeamEvent.InvitePlayer:
                return [false];
            case TeamEvent.KickPlayer
                when isMaster && team.Members.Find(member => member.Id == request.Text(1)) is { } kicked:
                team.Notify(TeamEvent.KickPlayer, kicked.Id);
                team.Invited.Remove(kicked.Id);
                Remove(team, kicked);
                return [];
            case TeamEvent.JoinLobby when isMaster:
                team.Notify(TeamEvent.JoinLobby, team.Members.Count);
                lobbies.Join(team.Members.ConvertAll(member => member.Session), request.Text(1), request[2]);
                return [true];
            case TeamEvent.LeaveLobby when isMaster:
                lobbies.Leave(session);
                team.Notify(TeamEvent.LeaveLobby);
                return [];
            default:
                throw new Refusal("not_allowed");
        }
    }

    public void Forget(GameSession session)
    {
        if (TeamOf(session) is not { } team)
            return;
        var member = team.Members.First(member => member.Session == session);
        Remove(team, member);
        team.Notify(TeamEvent.LeavePlayer, member.Id);
    }

    private void Enter(GameSession session, Team team)
    {
        Forget(session);
        var member = new Member(session, session.PlayerId);
        team.Notify(TeamEvent.JoinPlayer, team.Describe(member));
        team.Members.Add(member);
    }

    private void Remove(Team team, Member member)
    {
        team.Members.Remove(member);
        lobbies.Leave(member.Session);
        if (team.Members is not [var first, ..])
        {
            _teams.Remove(team.Name);
        }
        else if (team.MasterId == member.Id)
        {
            team.MasterId = first.Id;
            team.Notify(TeamEvent.ReadyPlayer, team.Describe(first));
        }
    }

    private Team? TeamOf(GameSession session) =>
        _teams.Values.FirstOrDefault(team => team.Members.Exists(member => member.Session == session));

    private sealed record Member(GameSession Session, string Id)
    {
        public bool IsReady { get; set; }
        public string Location { get; set; } = "";
    }

    private sealed record Team(string Name, long Places)
    {
        public required string MasterId { get; set; }
        public HashSet<string> Invited { get; } = [];
        public List<Member> Members { get; } = [];

        public object?[] Describe(Member member) =>
            [member.Id, member.IsReady, member.Session.Carrier is not null, member.Location, member.Id == MasterId];

        public void Notify(TeamEvent what, params object?[] items) =>
            Members.ForEach(member => member.Session.Notify(GameChannel.Team, what, items));
    }
}

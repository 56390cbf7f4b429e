namespace Kiv.Halvex.Logic;

using Hexmarch;
using Kiv.Halvex.Network;

public enum TeamEvent : byte
{
    ReadyPlayer,
    InvitePlayer,
    JoinPlayer,
    LeavePlayer,
    KickPlayer,
    JoinLobby,
    LeaveLobby,

    /// <summary>The ids of all members, after a connect.</summary>
    Members,
    InfoPlayer = 126,
    Info,
}

/// <summary>
/// The team client: a small group that forms before a match. Connecting its namespace enters the team.
/// </summary>
public sealed class TeamConnect : NamespaceClient
{
    /// <summary>The lobby whose members queue together for a ranked match.</summary>
    public const string RankedLobby = "ranked";

    /// <summary>The notices that a player has declined an invitation, or reads it later, with that player's id.</summary>
    public const string DeclinedNotice = "declined",
        BusyNotice = "busy";

    public static readonly TeamConnect Listener = new();

    private readonly Lock _lock = new();
    private readonly Dictionary<string, TeamPlayer> _members = [];

    /// <summary>Invitations that wait for the namespace to connect.</summary>
    private readonly Dictionary<string, Action<bool>?> _waitPlayers = [];

    private TeamConnect()
        : base(number: 3)
    {
        OnConnectEvent += OnEntered;
        OnReconnectEvent += OnReturned;
        OnDisconnectEvent += ForgetTeam;
    }

    public event Action<TeamPlayer>? OnReadyPlayerEvent;

    /// <summary>Raised once the member's record is known.</summary>
    public event Action<TeamPlayer>? OnJoinPlayerEvent;
    public event Action<TeamPlayer>? OnLeavePlayerEvent;
    public event Action<TeamPlayer>? OnKickPlayerEvent;

    /// <summary>With the number of people.</summary>
    public event Action<int>? OnJoinLobbyEvent;
    public event Action? OnLeaveLobbyEvent;
    public event Action? OnLeaveEvent;
    public event Action<Json>? OnChangeInfoEvent;
    public event Action<TeamPlayer>? OnChangeInfoPlayerEvent;

    /// <summary>The name of the team that was last joined.</summary>
    public static string? Token { get; private set; }

    /// <summary>The local member; null outside a team.</summary>
    public TeamPlayer? player { get; private set; }

    /// <summary>A copy of the members by user id, the local one among them.</summary>
    public Dictionary<string, TeamPlayer> TeamPlayers
    {
        get
        {
            lock (_lock)
                return new(_members);
        }
    }

    private static bool IsTeamMaster => Listener.player is { Master: true };

    public static bool IsConnected() => Listener.Bound is { IsConnected: true };

    /// <summary>Connected, or about to be.</summary>
    public static bool Running() => Listener.Bound is { needConnect: true };

    public static TeamPlayer? Get(string userId)
    {
        lock (Listener._lock)
            return Listener._members.GetValueOrDefault(userId);
    }

    /// <summary>Leaves the current team first.</summary>
    public static void Join(string teamName, Action<bool>? callback)
    {
        if (IsConnected())
            Leave();
        Token = teamName;
        Listener.ConnectOnce("token=" + teamName, callback);
    }

    /// <summary>A namespace that stayed connected would enter the team again with the next connection.</summary>
    public static void Leave()
    {
        Listener.Emit(TeamEvent.LeavePlayer);
        Listener.n.Disconnect();
        Listener.ForgetTeam();
        Listener.OnLeaveEvent?.Invoke();
    }

    /// <summary>For the end of a login. The server keeps the place for a while, should the same account return.</summary>
    internal static void Forget()
    {
        if (Running())
            Listener.n.Disconnect();
        Listener.ForgetTeam();
    }

    public static void ReadyPlayer(bool status, string? location) =>
        Listener.Emit(TeamEvent.ReadyPlayer, [status, location]);

    public static void Invite(string targetId, Action<bool>? callback)
    {
        if (IsConnected())
        {
            Listener.AskWhether(TeamEvent.InvitePlayer, [targetId], callback);
        }
        else if (Running())
        {
            lock (Listener._lock)
                Listener._waitPlayers.Add(targetId, callback);
        }
    }

    public static void KickPlayer(string targetId)
    {
        if (IsTeamMaster)
            Listener.Emit(TeamEvent.KickPlayer, [targetId]);
    }

    /// <summary>For the master only; for anybody else nothing happens.</summary>
    public static void JoinLobby(string lobby, Dictionary<string, object>? options, Action<bool>? callback)
    {
        if (IsTeamMaster)
            Listener.AskWhether(TeamEvent.JoinLobby, [lobby, options], callback);
    }

    public static void LeaveLobby()
    {
        if (IsTeamMaster)
            Listener.Emit(TeamEvent.LeaveLobby);
    }

    /// <summary>Announces every member again, for a page that has just opened.</summary>
    public static void Refresh()
    {
        foreach (var member in Listener.TeamPlayers.Values)
            Listener.OnJoinPlayerEvent?.Invoke(member);
    }

    protected override void OnNotice(byte eb, object?[] param)
    {
        var items = new Items(param);
        switch ((TeamEvent)eb)
        {
            case TeamEvent.ReadyPlayer or TeamEvent.JoinPlayer:
                OnMember(items);
                break;
            // The others have left, and one player is no team.
            case TeamEvent.LeavePlayer when items.Text(0) == AuthConnect.player.UserId:
                Leave();
                break;
            case TeamEvent.Members:
                RemoveOthers([.. param.Select(Items.TextOf)]);
                break;
            case TeamEvent.LeavePlayer when Remove(items.Text(0)) is { } gone:
                OnLeavePlayerEvent?.Invoke(gone);
                break;
            case TeamEvent.KickPlayer when items.Text(0) == AuthConnect.player.UserId:
                var local = LocalMember();
                OnKickPlayerEvent?.Invoke(local);
                Leave();
                break;
            case TeamEvent.KickPlayer when Remove(items.Text(0)) is { } kicked:
                OnKickPlayerEvent?.Invoke(kicked);
                break;
            case TeamEvent.JoinLobby:
                OnJoinLobbyEvent?.Invoke(items.Int(0));
                break;
            case TeamEvent.LeaveLobby:
                OnLeaveLobbyEvent?.Invoke();
                break;
            case TeamEvent.InfoPlayer when OnChangeInfoPlayerEvent is not null && Known(items.Text(0)) is { } member:
                ConnectManager.OnTeamChangeInfoPlayer?.Invoke(member, items.Packed(1));
                OnChangeInfoPlayerEvent?.Invoke(member);
                break;
            case TeamEvent.Info when ConnectManager.OnTeamChangeInfo is { } toRecord:
                OnChangeInfoEvent?.Invoke(toRecord(items.Packed(0)));
                break;
        }
    }

    private void OnMember(Items items)
    {
        var userId = items.Text(0);
        var info = items.Optional(5) is null ? null : items.Packed(5);
        var known = Known(userId);
        var member = known ?? new(new(false, userId));
        lock (_lock)
        {
            // News of a team that has just been left.
            if (!Running())
                return;
            member.update(
                status: items.Bool(1),
                active: items.Bool(2),
                location: items[3] as string,
                master: items.Bool(4)
            );
            _members[userId] = member;
        }
        if (known is null)
            member.player.Init(() => Announce(OnJoinPlayerEvent));
        else
            Announce(OnReadyPlayerEvent);

        void Announce(Action<TeamPlayer>? subscribers)
        {
            if (info is not null)
                ConnectManager.OnTeamChangeInfoPlayer?.Invoke(member, info);
            subscribers?.Invoke(member);
        }
    }

    private void OnEntered(bool success)
    {
        KeyValuePair<string, Action<bool>?>[] invitations;
        lock (_lock)
        {
            invitations = [.. _waitPlayers];
            _waitPlayers.Clear();
        }
        foreach (var (target, callback) in invitations)
        {
            if (success)
                Invite(target, callback);
            else
                callback?.Invoke(false);
        }
        if (success)
        {
            var local = LocalMember();
            OnJoinPlayerEvent?.Invoke(local);
        }
        OnConnectAction?.Invoke(success);
    }

    /// <summary>A refusal says that the team is gone, or has not kept the place.</summary>
    private void OnReturned(bool success)
    {
        if (success)
            return;
        ForgetTeam();
        OnLeaveEvent?.Invoke();
    }

    // The server's list of members comes on the receive thread, usually before the main thread hears of the connect.
    private TeamPlayer? Known(string userId) => userId == AuthConnect.player.UserId ? LocalMember() : Get(userId);

    private TeamPlayer LocalMember()
    {
        lock (_lock)
        {
            player ??= new(AuthConnect.player) { Master = SceneConnect.TeamMaster };
            return _members[player.UserId] = player;
        }
    }

    private TeamPlayer? Remove(string userId)
    {
        lock (_lock)
            return _members.Remove(userId, out var member) ? member : null;
    }

    private void RemoveOthers(HashSet<string> members)
    {
        foreach (var userId in TeamPlayers.Keys.Where(userId => !members.Contains(userId)))
        {
            if (Remove(userId) is { } gone)
                OnLeavePlayerEvent?.Invoke(gone);
        }
    }

    private void ForgetTeam()
    {
        SceneConnect.TeamMaster = false;
        lock (_lock)
        {
            _members.Clear();
            player = null;
        }
    }
}

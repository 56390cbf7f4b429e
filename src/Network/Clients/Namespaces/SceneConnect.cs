namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

public enum SceneEvent : byte
{
    LobbyJoin,
    LobbyLeave,
    TeamCreate,
    LeaderboardUpdate,
    LeaderboardNumber,
    TeamDecline,
    TeamPutOff,
    RoomConnect = 126,
    TeamInvite,
}

/// <summary>The lobby client: matchmaking lobbies, the founding of teams, and leaderboard values.</summary>
public sealed class SceneConnect : NamespaceClient
{
    public static readonly SceneConnect Listener = new();

    private SceneConnect()
        : base(number: 1)
    {
        OnConnectEvent += success => OnConnectAction?.Invoke(success);
        OnReconnectEvent += success => OnConnectAction?.Invoke(success);
    }

    /// <summary>A game is ready: the token of its room, and a number.</summary>
    public event Action<string, int>? OnJoinedRoomEvent;

    /// <summary>Who invites, and into which team.</summary>
    public event Action<string, string>? OnInvitedTeamEvent;

    /// <summary>Of the last invitation: the id of the room that the team's captain is in; empty for none.</summary>
    public string InvitingRoom { get; private set; } = "";

    /// <summary>The local player has founded the current team.</summary>
    public static bool TeamMaster { get; set; }

    public static void Connect(Action<bool>? callback) => Listener.ConnectOnce(null, callback);

    public static void Disconnect() => Listener.n.Disconnect();

    public static void JoinLobby(string lobby, Dictionary<string, object>? options, Action<bool>? callback) =>
        Listener.AskWhether(SceneEvent.LobbyJoin, [lobby, options], callback);

    public static void LeaveLobby(Action<bool>? callback) => Listener.AskWhether(SceneEvent.LobbyLeave, [], callback);

    /// <param name="callback">Gets the team's name; null after an error.</param>
    public static void CreateTeam(int people, Action<string?> callback)
    {
        Listener.Ask(SceneEvent.TeamCreate, [people], Founded, _ => callback(null));

        void Founded(Items reply)
        {
            var name = reply.Text(0);
            TeamMaster = true;
            callback(name);
        }
    }

    /// <summary>Tells who has invited the player that the answer is no.</summary>
    public static void DeclineTeam(string team, string inviter) =>
        Listener.Emit(SceneEvent.TeamDecline, [team, inviter]);

    /// <summary>Tells who has invited the player that the answer comes later.</summary>
    public static void PutOffTeam(string team, string inviter) => Listener.Emit(SceneEvent.TeamPutOff, [team, inviter]);

    public static void UpdateLeaderboard(string identity, int value, Action<bool>? callback) =>
        Listener.AskWhether(SceneEvent.LeaderboardUpdate, [identity, value], callback);

    /// <param name="callback">Gets 0 after an error.</param>
    public static void NumberLeaderboard(string identity, Action<int> callback) =>
        Listener.Ask(SceneEvent.LeaderboardNumber, [identity], reply => callback(reply.Int(0)), _ => callback(0));

    protected override void OnNotice(byte eb, object?[] param)
    {
        var items = new Items(param);
        if ((SceneEvent)eb == SceneEvent.RoomConnect)
            OnJoinedRoomEvent?.Invoke(items.Text(0), items.Int(1));
        if ((SceneEvent)eb != SceneEvent.TeamInvite)
            return;
        InvitingRoom = items.Optional(2) as string ?? "";
        OnInvitedTeamEvent?.Invoke(items.Text(0), items.Text(1));
    }
}

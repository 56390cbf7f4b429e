/*
 * Routes lobby and team requests to TeamConnect or SceneConnect, depending on whether TeamConnect
 * is connected at that moment. InTeam drops requests that need a team, while Invite and TeamCreate
 * use EnsureTeam, which founds and joins one where needed. Founding takes two steps that each wait
 * for an answer: SceneConnect creates the team, then TeamConnect joins it by name. Joining a lobby
 * is answered with the same page message on either route.
 */
namespace Kiv;

using Hexmarch;
using Kiv.Halvex.Logic;

// Teams and matchmaking lobbies of the game server. Outside a team, most team requests do nothing.
public sealed partial class BaseEventComponent
{
    /// <summary>The text of the page message <c>HalvexError</c> when a team could not be founded or entered.</summary>
    public const string TeamFailed = "TEAM_CREATE_FAILED";

    private void BindLobby()
    {
        Page.On(SystemEvent.SceneJoinLobby, (Json request) => JoinLobby(request));
        Page.On(SystemEvent.SceneLeaveLobby, (bool asTeam) => LeaveLobby(asTeam));
    }

    private void BindTeam()
    {
        Page.On(SystemEvent.TeamInvite, (string playerId) => Invite(playerId));
        // The callback has nothing to do, since EnsureTeam itself tells the page how it went.
        Page.On(SystemEvent.TeamCreate, (string next) => EnsureTeam(next, _ => { }));
        Page.On(SystemEvent.TeamKickPlayer, (string playerId) => InTeam(() => TeamConnect.KickPlayer(playerId)));
        Page.On(SystemEvent.TeamLeavePlayer, () => InTeam(TeamConnect.Leave));
        // Not wrapped in InTeam, because this is how a player without a team gets into one.
        Page.On(SystemEvent.TeamJoinPlayer, (string token) => TeamConnect.Join(token, null));
        Page.On(SystemEvent.TeamJoinLobby, (Json request) => InTeam(() => JoinLobbyAsTeam(request)));
        Page.On(SystemEvent.TeamLeaveLobby, () => InTeam(TeamConnect.LeaveLobby));
        Page.On(
            SystemEvent.TeamReadyPlayer,
            (Json ready) => InTeam(() => TeamConnect.ReadyPlayer(ready["status"].Flag, ready["location"].Text))
        );
        Page.On(SystemEvent.TeamRefresh, () => InTeam(TeamConnect.Refresh));
    }

    private static void InTeam(Action request)
    {
        // Checked when the request arrives; a request outside a team is dropped without a message.
        if (TeamConnect.IsConnected())
            request();
    }

    private void JoinLobby(Json request)
    {
        LogTools.Info("System: {0}", [request]);
        var options = LobbyOptions(request);
        AnalyticsManager.Event("joinLobby", options!);
        // A connected team takes its members along; otherwise the player joins alone.
        if (TeamConnect.IsConnected())
            JoinLobbyAsTeam(request);
        else
            SceneConnect.JoinLobby(request["lobby"].Text, options, Answer(SystemMessage.SceneJoinLobby));
    }

    private void JoinLobbyAsTeam(Json request) =>
        TeamConnect.JoinLobby(request["lobby"].Text, LobbyOptions(request), Answer(SystemMessage.SceneJoinLobby));

    /// <param name="request">"lobby" names the lobby; all other members are its options.</param>
    private static Dictionary<string, object> LobbyOptions(Json request)
    {
        // {"lobby":"a","size":4,"mode":"x"} gives size as the int 4 and mode as the text x.
        // ToString puts quotes around a text, and Trim takes them off.
        return request
            .Members.Where(member => member.Key != "lobby")
            .ToDictionary(member => member.Key, member => OptionValue(member.Value));

        static object OptionValue(Json value) => value.IsNumber ? value.Int : value.ToString().Trim('"');
    }

    private void LeaveLobby(bool asTeam)
    {
        // With asTeam the team leaves the lobby but stays together. In all other cases the player
        // leaves the team, if there is one, and then the lobby; asTeam without a team ends up
        // there too.
        if (asTeam && TeamConnect.IsConnected())
        {
            TeamConnect.LeaveLobby();
            return;
        }
        InTeam(TeamConnect.Leave);
        SceneConnect.LeaveLobby(Answer(SystemMessage.SceneLeaveLobby));
    }

    private void Invite(string playerId)
    {
        // In a team the invitation goes out at once. Otherwise the page first gets the TeamCreate
        // message or the failure from EnsureTeam, and then the answer to the invitation.
        if (TeamConnect.IsConnected())
            Send(isInTeam: true);
        else
            EnsureTeam("", Send);

        void Send(bool isInTeam)
        {
            if (isInTeam)
                TeamConnect.Invite(playerId, Answer(SystemMessage.TeamInvited));
            else
                Page.Send(SystemMessage.TeamInvited, false);
        }
    }

    /// <summary>Founds a team unless the player is in one. The page gets <paramref name="next"/> back, or the failure.</summary>
    private void EnsureTeam(string next, Action<bool> then)
    {
        // A player already in a team takes the same end as one who has just joined, so the page
        // gets TeamCreate here too.
        if (TeamConnect.IsConnected())
            OnJoined(true);
        else
            SceneConnect.CreateTeam(GameCenter.TeamMaxNum, Queue.OnMainThread<string?>(OnCreated));

        void OnCreated(string? teamName)
        {
            // The name is the token with which others join.
            LogTools.Action("Team created: {0}", [teamName is not null]);
            // Without a name there is nothing to join, so the failure is reported straight away.
            if (teamName is null)
                OnJoined(false);
            else
                TeamConnect.Join(teamName, Queue.OnMainThread<bool>(OnJoined));
        }

        void OnJoined(bool success)
        {
            // The team client would call again after every reconnect.
            TeamConnect.Listener.OnConnectAction = null;
            if (success)
                Page.Send(SystemMessage.TeamCreate, next);
            else
                Page.Send(SystemMessage.HalvexError, TeamFailed);
            // Runs on failure too, after the page has its message: a failed founding during an
            // invitation sends HalvexError first and then TeamInvited with false.
            then(success);
        }
    }
}

namespace project.game.component;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.component;
using project.core.view;
using AuthConnect = Kiv.Halvex.Logic.AuthConnect;
using GamePlayer = Kiv.Halvex.Logic.GamePlayer;
using Items = Kiv.Halvex.Network.Items;
using TeamConnect = Kiv.Halvex.Logic.TeamConnect;

/// <summary>
/// A team of up to three on the game server: invitations, readiness and leaving. The first slot is the player's own. It stays for the
/// whole run, so it knows the team in every scene. What needs an answer goes to <see cref="Arrivals"/>.
/// </summary>
public sealed class TeamComponent : SharedComponent
{
    public const string COMPONENT_KEY = "team";

    [EventKey]
    public const string TEAM_READY = "teamReady",
        TEAM_UN_READY = "teamUnReady",
        TEAM_INVITE = "teamInvite",
        TEAM_KICK = "teamKick",
        TEAM_LEAVE = "teamLeave";

    [StateKey]
    private const string LIST = "list",
        IS_SOLO = "isSolo",
        IS_CAPTAIN = "isCaptain",
        IS_READY = "isReady",
        ROOM = "room",
        IS_ALL_READY = "isAllReady",
        ALLOW_EDIT = "allowEdit";

    /// <summary>Before a user id: whom to invite once the team is founded.</summary>
    private const string InvitePrefix = "Invite-";

    private readonly CommonComponent _common;
    private readonly FriendComponent _friends;

    /// <summary>Whom the player has invited, and who has not come yet.</summary>
    private readonly HashSet<string> _invited = [];
    private Json teamInfo = Json.Object();

    /// <summary>The player has just accepted it, and goes where the captain is.</summary>
    private Invitation? _accepted;

    public TeamComponent(BasePage page, CommonComponent common, FriendComponent? friends = null)
        : base(page, COMPONENT_KEY, Json.Object().With(LIST, Json.List([Json.Object(), Json.Object(), Json.Object()])))
    {
        _common = common;
        _friends = friends ?? FriendComponent.Of(page, common);
        TakeLead(isSolo: true);
        common.OnAccountLeft += Forget;
        Register();
    }

    public bool IsSolo => State[IS_SOLO].Flag;
    public bool IsCaptain => State[IS_CAPTAIN].Flag;
    public bool IsAllReady => State[IS_ALL_READY].Flag;

    /// <summary>The player and whoever else is in the party.</summary>
    public int Size => 1 + Slots.Skip(1).Count(slot => slot.Count > 0);

    private Json Slots => State[LIST];

    /// <summary>Returns the shared instance, attached to this page.</summary>
    public static TeamComponent Of(BasePage page, CommonComponent common, FriendComponent friends) =>
        GlobalComponentManager.single.GetOrCreate<TeamComponent>(page) ?? new(page, common, friends);

    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(TeamComponent), COMPONENT_KEY, isGlobal: true);
        Define.AddRef(TeamPlayer.UI_KEY, TeamPlayer.UI_LABEL, TeamPlayer.fields);
    }

    public override void OnInit()
    {
        GameCenter.TeamMaxNum = Slots.Count;
        // A member is announced once it has a record, and the game server tells only its id.
        var players = _friends.Players;
        GamePlayer.OnPlayerInit = member =>
            ProjectUpdateManager.single.Post(() => players.Get(member.UserId, record => member.Inited(record.Copy())));
        Kiv.Halvex.Client.OnTeamChangeInfo = ReadSettings;
        BindControls();
        BindRequests();
        Page.Receive(SystemMessage.TeamConnectSuccess, (string token) => OnConnected(token));
        Page.Receive(SystemMessage.TeamConnectFail, OnNotConnected);
        Page.Receive(SystemMessage.TeamCreate, (string next) => OnFounded(next));
        Page.Receive(SystemMessage.TeamLeave, OnLeft);
        Page.Receive(SystemMessage.TeamInvited, (bool isSent) => OnInvited(isSent));
        Page.Receive(SystemMessage.SceneInvitedTeam, (Json invitation) => OnInvitation(invitation));
        Page.Receive(SystemMessage.TeamJoinPlayer, (Json member) => AddMember(member));
        Page.Receive(SystemMessage.TeamKickPlayer, (Json member) => RemoveMember(member));
        Page.Receive(SystemMessage.TeamLeavePlayer, (Json member) => OnMemberLeft(member));
        Page.Receive(SystemMessage.TeamChangeInfoPlayer, (Json member) => OnMemberChanged(member));
        Page.Receive(SystemMessage.TeamReadyPlayer, (Json member) => OnMemberReady(member));
        Page.Receive(SystemMessage.TeamChangeInfo, (Json settings) => OnSettings(settings));
    }

    public override void OnDestroy() => GameCenter.TeamMaxNum = 0;

    public void Ready(bool status) =>
        Page.Trigger(
            SystemEvent.TeamReadyPlayer,
            Json.Object().With("status", status).With("location", State[ROOM].Text)
        );

    public void Invite(string userId)
    {
        _invited.Add(userId);
        Page.Trigger(SystemEvent.TeamInvite, userId);
    }

    /// <summary>Accepts an invitation. What comes of it is <see cref="Event.Joined"/>, or a line that says why not.</summary>
    public void Join(Invitation invitation)
    {
        _accepted = invitation;
        if (TeamConnect.IsConnected() && TeamConnect.Token == invitation.Party)
            Arrive(Slots.FirstOrDefault(IsCaptainOfOthers, Json.Missing)["location"].Text);
        else
            Page.Trigger(SystemEvent.TeamJoinPlayer, invitation.Party);
    }

    /// <summary>The player has left the party, or has logged out.</summary>
    public void Forget()
    {
        _invited.Clear();
        for (var index = 1; index < Slots.Count; index++)
            Slots[index] = Json.Object();
        Out();
    }

    public void Kick(string userId) => Page.Trigger(SystemEvent.TeamKickPlayer, userId);

    public void Leave() => Page.Trigger(SystemEvent.TeamLeavePlayer);

    /// <summary>Calls the whole party to the queue for a ranked match. The answer is <c>SceneJoinLobby</c>.</summary>
    public void Search(int mapId) =>
        Page.Trigger(
            SystemEvent.TeamJoinLobby,
            Json.Object().With("lobby", TeamConnect.RankedLobby).With("mapId", mapId)
        );

    /// <summary>Tells the members in which room their captain is, if that has changed.</summary>
    public void ShowRoom()
    {
        var room = RoomOfCaptain();
        if (IsSolo || State[ROOM].Text == room)
            return;
        State[ROOM] = room;
        Ready(State[IS_READY].Flag);
    }

    public void Create()
    {
        TakeLead(isSolo: false);
        UpdateInfo();
    }

    public void Out()
    {
        TakeLead(isSolo: true);
        // The next party has to be told of it again.
        State[ROOM] = "";
        UpdateInfo();
    }

    public void UpdateInfo()
    {
        teamInfo[TeamData.Solo] = IsSolo;
        teamInfo[TeamData.Ok] = State[IS_ALL_READY];
        Page.Trigger(Event.UpdateTeam, teamInfo);
        Page.RefreshChildUI(this);
    }

    private static string IdOf(Json member) => member[TeamPlayer.UserId].Text;

    private static bool IsSelf(Json member) => IdOf(member) == AuthConnect.player.UserId;

    private static bool IsCaptainOfOthers(Json member) => member[TeamPlayer.IsMaster].Flag && !IsSelf(member);

    private string RoomOfCaptain() =>
        IsCaptain
        && GlobalComponentManager.single.Find<PlayerRoomComponent>() is { } rooms
        && rooms.InRoom()
        && !rooms.IsSingle()
        && !rooms.IsLocal()
            ? rooms.GetRoom()[PlayerRoomInfo.Id].Text
            : "";

    private void BindControls()
    {
        Page.OnClick(TEAM_INVITE, (string userId) => InviteOrFound(userId));
        Page.OnClick(
            TEAM_KICK,
            (string userId) =>
            {
                Kick(userId);
                Toast.Info("踢出玩家消息");
            }
        );
        Page.OnClick(
            TEAM_LEAVE,
            () =>
            {
                Leave();
                Toast.Info("离开组队消息");
            }
        );
        Page.OnClick(TEAM_READY, () => Ready(true));
        Page.OnClick(TEAM_UN_READY, () => Ready(false));
    }

    private void BindRequests()
    {
        Page.Receive(Message.Join, (string token) => Page.Trigger(SystemEvent.TeamJoinPlayer, token));
        Page.Receive(Message.Ready, () => Ready(true));
        Page.Receive(Message.Cancel, () => Ready(false));
        Page.Receive(
            Message.Out,
            () =>
            {
                if (!IsSolo)
                    Leave();
            }
        );
        Page.Receive(
            Message.Open,
            () =>
            {
                if (IsSolo)
                    Page.Trigger(SystemEvent.TeamCreate, "Open");
            }
        );
    }

    private void InviteOrFound(string userId)
    {
        LogTools.Action("Team TEAM_INVITE {0}", [userId]);
        if (IsSolo)
        {
            Page.Trigger(SystemEvent.TeamCreate, InvitePrefix + userId);
            return;
        }
        Invite(userId);
        Toast.Info("组队邀请消息");
    }

    private void TakeLead(bool isSolo)
    {
        State[IS_SOLO] = isSolo;
        State[IS_CAPTAIN] = true;
        State[IS_READY] = false;
        State[IS_ALL_READY] = true;
        State[ALLOW_EDIT] = true;
    }

    /// <summary>
    /// Any member may invite, so the question says who does. An invitation by oneself is the way back into the party that this
    /// player's game has left by a crash.
    /// </summary>
    private void OnInvitation(Json invitation)
    {
        if (invitation["user_id"].Text == AuthConnect.player.UserId)
        {
            if (!TeamConnect.Running())
                Page.Trigger(SystemEvent.TeamJoinPlayer, invitation["token"].Text);
            return;
        }
        _friends.Players.Get(
            invitation["user_id"].Text,
            inviter => _common.Arrivals.Invite(new(inviter, invitation["token"].Text, Room: invitation["room"].Text))
        );
    }

    private void OnConnected(string token)
    {
        LogTools.Action("Team TeamConnectSuccess");
        Page.Send(ChatComponent.Message.JoinTeam, token);
        Page.Trigger(Event.JoinTeam);
    }

    private void OnNotConnected()
    {
        LogTools.Action("Team TeamConnectFail");
        // A full party has no place for one more friend, but its room may have.
        if (_accepted is { Room: not "" and var room })
            Arrive(room);
        else if (_accepted is not null)
            Toast.Info("PARTY_GONE");
        _accepted = null;
    }

    private static void OnInvited(bool isSent)
    {
        if (!isSent)
            Toast.Warn("PARTY_NOT_INVITED");
    }

    private void OnFounded(string next)
    {
        LogTools.Action("Team TeamCreate");
        // The party's buttons have pushed the friends down.
        Overlays.Surprise();
        Create();
        // The invitation says whether it leads into a room.
        ShowRoom();
        if (!next.StartsWith(InvitePrefix, StringComparison.Ordinal))
            return;
        Invite(next[InvitePrefix.Length..]);
        Toast.Info("组队邀请消息");
    }

    private void OnLeft()
    {
        LogTools.Action("Team TeamLeave");
        Forget();
        _common.Arrivals.Call("");
        Page.Send(ChatComponent.Message.LeaveTeam);
        Page.Trigger(Event.LeaveTeam);
        // The party's unread lines are no longer the player's.
        _friends.Load();
    }

    private void OnSettings(Json settings)
    {
        LogTools.Action("Team TeamChangeInfo {0}", [settings]);
        teamInfo = settings.IsObject ? settings : Json.Object();
        UpdateInfo();
        if (teamInfo[TeamData.Match].Flag)
            Page.Trigger(Event.Search, teamInfo[TeamData.MapId].Int);
    }

    private static Json ReadSettings(object?[] items)
    {
        var values = new Items(items);
        return Json.Object()
            .With(TeamData.Mode, values.Int(0))
            .With(TeamData.MapId, values.Int(1))
            .With(TeamData.Recruit, values.Flag(2))
            .With(TeamData.Match, values.Flag(3));
    }

    private void AddMember(Json member)
    {
        LogTools.Action("Team TeamJoinPlayer {0}", [member]);
        State[IS_SOLO] = false;
        var isKnown = IsSelf(member) || SlotOf(member) > 0;
        if (isKnown)
            Replace(member);
        else if (FindOtherSlot(slot => slot.Count == 0) is > 0 and var free)
            Slots[free] = member;
        // A page that opens while the player is in a party hears of it only by its members.
        if (IsSelf(member))
            Page.Send(ChatComponent.Message.JoinTeam, TeamConnect.Token ?? "");
        if (_invited.Remove(IdOf(member)))
            _common.Arrivals.Tell("PARTY_JOINED", member[TeamPlayer.NickName].Text);
        AnnounceMembers();
        AnnounceReadiness();
        FollowCaptain(member);
    }

    private void OnMemberLeft(Json member)
    {
        _common.Arrivals.Tell("PARTY_LEFT", member[TeamPlayer.NickName].Text);
        RemoveMember(member);
    }

    private void RemoveMember(Json member)
    {
        LogTools.Action("Team TeamLeavePlayer {0}", [member]);
        if (IsSelf(member))
            _common.Arrivals.Tell("PARTY_KICKED");
        if (SlotOf(member) is > 0 and var index)
            Slots[index] = Json.Object();
        AnnounceMembers();
        AnnounceReadiness();
    }

    private void OnMemberChanged(Json member)
    {
        LogTools.Action("Team TeamChangeInfoPlayer {0}", [member]);
        Replace(member);
        AnnounceMembers();
    }

    private void OnMemberReady(Json member)
    {
        LogTools.Action("Team TeamReadyPlayer {0}", [member]);
        Replace(member);
        AnnounceReadiness();
        FollowCaptain(member);
    }

    private void FollowCaptain(Json member)
    {
        // Everybody else has left meanwhile.
        if (IsSelf(member) && member[TeamPlayer.IsMaster].Flag)
            _accepted = null;
        if (!IsCaptainOfOthers(member))
            return;
        _common.Arrivals.Call(member["location"].Text);
        if (_accepted is not null)
            Arrive(member["location"].Text);
    }

    /// <param name="room">of the captain; empty for none</param>
    private void Arrive(string room)
    {
        // The captain may have left the room of the invitation, and the others still wait there.
        if (room == "" && _accepted is { } invitation)
            room = invitation.Room;
        _accepted = null;
        _common.Arrivals.AnswerCall();
        Page.Trigger(Event.Joined, room);
    }

    private void Replace(Json member)
    {
        if (IsSelf(member))
        {
            // The game server may know only the former name, when the player has just chosen another.
            Slots[0] = member.With(TeamPlayer.NickName, GameSingleManager.single.GetUserName());
            State[IS_CAPTAIN] = IsSolo || member[TeamPlayer.IsMaster].Flag;
            State[IS_READY] = member[TeamPlayer.IsReady].Flag;
            // As the party knows it: the page that told it may have closed with the last battle.
            State[ROOM] = member["location"].Text;
            State[ALLOW_EDIT] = State[IS_CAPTAIN].Flag || !State[IS_READY].Flag;
        }
        else if (SlotOf(member) is > 0 and var index)
        {
            Slots[index] = member;
        }
    }

    private int SlotOf(Json member) => FindOtherSlot(slot => slot.Count > 0 && IdOf(slot) == IdOf(member));

    private int FindOtherSlot(Predicate<Json> fits) => Slots.ToList().FindIndex(1, fits);

    private void AnnounceMembers()
    {
        Page.Trigger(Event.UpdateTeamPlayers, Slots);
        Page.RefreshChildUI(this);
    }

    private void AnnounceReadiness()
    {
        State[IS_ALL_READY] = Slots.All(slot =>
            slot.Count == 0 || slot[TeamPlayer.IsMaster].Flag || slot[TeamPlayer.IsReady].Flag
        );
        UpdateInfo();
    }

    /// <summary>Requests that the component raises on its page.</summary>
    public static class Event
    {
        public static readonly SystemValue JoinTeam = SystemValue.Gain;
        public static readonly SystemValue LeaveTeam = SystemValue.Gain;

        /// <summary>With the settings.</summary>
        public static readonly SystemValue UpdateTeam = SystemValue.Gain;

        /// <summary>With the slots.</summary>
        public static readonly SystemValue UpdateTeamPlayers = SystemValue.Gain;

        /// <summary>The captain has called the party to the queue. With the id of the map; 0 for any.</summary>
        public static readonly SystemValue Search = SystemValue.Gain;

        /// <summary>The player has accepted an invitation. With the room that the captain is in; empty for none.</summary>
        public static readonly SystemValue Joined = SystemValue.Gain;
    }

    /// <summary>What the page sends to the component.</summary>
    public static class Message
    {
        public static readonly SystemValue In = SystemValue.Gain;
        public static readonly SystemValue Out = SystemValue.Gain;

        /// <summary>With the team's token.</summary>
        public static readonly SystemValue Join = SystemValue.Gain;
        public static readonly SystemValue Ready = SystemValue.Gain;
        public static readonly SystemValue Cancel = SystemValue.Gain;
        public static readonly SystemValue Open = SystemValue.Gain;
        public static readonly SystemValue Close = SystemValue.Gain;
    }
}

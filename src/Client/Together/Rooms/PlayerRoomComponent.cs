namespace project.game.component;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex;
using project.core.component;
using project.core.view;
using project.game.define;
using Member = PlayerRoomPlayerInfo;
using Room = PlayerRoomInfo;

/// <summary>
/// The list of open rooms and the room that the player is in. It stays for the whole run, so the room is still there
/// after its battle. A single room is played alone against the computer: it has the same record and sends nothing.
/// </summary>
public sealed partial class PlayerRoomComponent : SharedComponent
{
    public const string COMPONENT_KEY = "room";

    [StateKey]
    private const string LIST = "list",
        DETAIL = "detail",
        IS_MASTER = "isMaster",
        IS_LISTED = "isListed",
        IS_READY = "isReady",
        IS_ALL_READY = "isAllReady",
        IS_RUNNING = "isRunning",
        IS_CONNECT = "isConnect",
        IS_SINGLE = "isSingle",
        CHAT = "chat",
        SPLITS = "splits",
        IS_OPEN = "isOpen",
        FOUND_BY = "foundBy";

    /// <summary>In each of them.</summary>
    [StateKey]
    private const string SPLIT_SIZE = TeamSplits.Size,
        SPLIT_NAME = TeamSplits.Name,
        SPLIT_IS_ON = TeamSplits.IsOn;

    private const string NormalMode = "normal";

    // The game's rules of seating.
    private static Func<Json, Json> formatRoom = null!;
    private static Func<Json, Json> formatPlayer = null!;
    private static Func<Json, Json, Json> checkPlayer = null!;
    private static Func<Json, Json, Json> refreshRoom = null!;

    private readonly NetworkComponent _network;
    private readonly CommonComponent _common;
    private PendingAction _pendingAction;

    /// <summary>The ids of members whose line is broken.</summary>
    private readonly HashSet<string> _away = [];

    /// <summary>A guest changes seats three times at once, and then once in each five seconds.</summary>
    private readonly Allowances<string> _moves = new(() => Stage.Clock.Time, atOnce: 3, perSecond: 1 / 5.0);

    /// <summary>The line has broken in this room, so the centre may have given up the player's seat.</summary>
    private bool _wasCutOff;

    /// <summary>The id of the room that the player has last asked to join.</summary>
    private string _asked = "";

    /// <summary>
    /// Nobody can prove an account on the local network. Each room there knows the player by a new id, or somebody could sit there
    /// under the account's and keep its owner out.
    /// </summary>
    private string _localId = Project.MakeLocalId();

    public PlayerRoomComponent(BasePage page, NetworkComponent network, CommonComponent common)
        : base(
            page,
            COMPONENT_KEY,
            Json.Object()
                .With(LIST, Json.List())
                .With(IS_MASTER, false)
                .With(IS_READY, false)
                .With(IS_RUNNING, false)
                .With(IS_CONNECT, false)
                .With(IS_SINGLE, false)
                .With(CHAT, Json.List())
        )
    {
        _network = network;
        _common = common;
        common.OnAccountLeft += Close;
        Register();
    }

    private enum PendingAction
    {
        None,
        Create,
        Join,
    }

    /// <summary>The id of the room that the player is in, or was in last.</summary>
    public string LastId { get; private set; } = "";

    /// <summary>The player's id in the room.</summary>
    public string OwnId => IsLocal() && !IsSingle() ? _localId : _common.GetUserId();

    /// <summary>The player has left the last battle's report for the next one.</summary>
    public bool FightsAgain { get; set; }

    private Json Members => GetRoom()[Room.PlayerData];

    /// <summary>Returns the shared instance, attached to this page.</summary>
    public static PlayerRoomComponent Of(BasePage page, NetworkComponent network, CommonComponent common) =>
        GlobalComponentManager.single.GetOrCreate<PlayerRoomComponent>(page) ?? new(page, network, common);

    public static void RegisterFormat(Func<Json, Json> room, Func<Json, Json> player)
    {
        formatRoom = room;
        formatPlayer = player;
    }

    /// <param name="player">Gives a player a seat in a room.</param>
    public static void RegisterCheck(Func<Json, Json, Json> player) => checkPlayer = player;

    /// <param name="room">Merges the network's list of members into a room.</param>
    public static void RegisterRefresh(Func<Json, Json, Json> room) => refreshRoom = room;

    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(PlayerRoomComponent), COMPONENT_KEY, isGlobal: true);
        Define.AddRef(COMPONENT_KEY, DETAIL, "详情", Room.fields);
        Define.AddRef(Room.UI_KEY, Room.UI_LABEL, Room.fields);
        Define.AddRef(Member.UI_KEY, Member.UI_LABEL, Member.fields);
    }

    /// <summary>Matchmaking and the battle close the centre without asking this component.</summary>
    public bool IsConnect() => State[IS_CONNECT].Flag && _network.IsConnect;

    /// <summary>The room is on the local network, with no server.</summary>
    public bool IsLocal() => _network.IsLocal;

    /// <summary>As the master's seat shows it. In a battle the room's record may still have a former master.</summary>
    public string HostName()
    {
        var seat = ConnectManager.RoomService.NamedMaster is { } id ? SeatOf(id) : HostSeat;
        return seat["user"]["name"].Text;
    }

    public bool IsSingle() => State[IS_SINGLE].Flag;

    public bool IsMaster() => State[IS_MASTER].Flag;

    public bool IsReady() => State[IS_READY].Flag;

    public bool InRoom() => GetRoom().Exists;

    /// <summary>Nobody else is in the player's room.</summary>
    public bool IsAlone() => !Members.IsList || Members.Count < 2;

    public Json GetRoom() => State[DETAIL];

    /// <summary>The seat at this position.</summary>
    public Json GetPlayer(int index) => SeatsOf(GetRoom())[index];

    /// <summary>How many play together in the way of dividing the seats that stands at this position.</summary>
    public int TeamSizeOf(int split) => State[SPLITS][split][SPLIT_SIZE].Int;

    /// <summary>The position of this player's seat; -1 when there is none.</summary>
    public int IndexOfSeat(string userId) =>
        SeatsOf(GetRoom()).ToList().FindIndex(seat => seat[Member.Id].Text == userId);

    /// <summary>All seats are in one team, so nobody would have an enemy. A map that its author has made so has rebels.</summary>
    public bool IsOneTeam() =>
        AreOneTeam(SeatsOf(GetRoom())) && !AreOneTeam(GetRoom()[Room.MapInfo][CustomMapInfo.Data]["playerList"]);

    public bool IsSelf(Json player) => player[Member.Id].Text == OwnId;

    public void Open(Action? callback)
    {
        State[IS_CONNECT] = _network.IsConnect;
        _network.Open(callback, showLoading: true);
    }

    public void Close()
    {
        LogTools.Action("PlayerRoom Close");
        Reset();
        _network.Close();
    }

    /// <summary>The player comes back to the match of this room with a new start of the game.</summary>
    public void ReturnTo(Json room)
    {
        _localId = GameSingleManager.single.GetUserIdIn(room);
        TakeRoom(room);
    }

    /// <summary>Forgets all rooms. The connection stays open.</summary>
    public void Clear()
    {
        LogTools.Action("PlayerRoom Clear");
        Reset();
        Stop();
    }

    public void Disabled() => State[IS_CONNECT] = false;

    public Json MakePlayer() =>
        formatPlayer(Json.Object().With(Member.Id, OwnId).With(Member.IsMaster, false).With(Member.IsReady, false));

    /// <summary>Tells the room service who is about to create or join.</summary>
    public void RefreshPlayer()
    {
        _localId = Project.MakeLocalId();
        Page.Trigger(SystemEvent.RoomInitPlayer, MakePlayer());
    }

    public Json MakeRoom(Json map, string mode)
    {
        var room = Json.Object().With(Room.Mode, mode).With(Room.MapInfo, map).With(Room.PlayerData, Json.List());
        var master = checkPlayer(room, MakePlayer()).With(Member.IsMaster, true).With(Member.Num, 1);
        room[Room.PlayerData].Add(master);
        return formatRoom(room);
    }

    public void Create(Json map)
    {
        if (!RequireConnection())
            return;
        _pendingAction = PendingAction.Create;
        RefreshPlayer();
        Page.Trigger(SystemEvent.RoomCreate, MakeRoom(map, NormalMode));
    }

    public void CreateSingle(Json map)
    {
        State[IS_SINGLE] = true;
        Hold(MakeRoom(map, NormalMode));
        State[IS_MASTER] = true;
        State[IS_READY] = false;
        State[IS_ALL_READY] = true;
        Page.Trigger(Event.Create);
    }

    /// <summary>Joins a listed room. A wrong password is answered with <see cref="Message.WrongPassword"/>.</summary>
    public void Join(int index, string password = "")
    {
        if (!RequireConnection())
            return;
        if (_pendingAction != PendingAction.None)
        {
            LogTools.Action("PlayerRoom Join: pending {0}, skip", [_pendingAction]);
            return;
        }
        LogTools.Action("PlayerRoom Join");
        _pendingAction = PendingAction.Join;
        _asked = GetRoom(index)[Room.Id].Text;
        RefreshPlayer();
        Page.Trigger(OnlineEvent.RoomPassword, password);
        Page.Trigger(SystemEvent.RoomJoinPlayer, _asked);
    }

    public void Leave()
    {
        if (!IsSingle())
            Page.Trigger(SystemEvent.RoomLeavePlayer);
        OnLeft();
    }

    /// <summary>From whatever seat the player has by now.</summary>
    public void Kick(string userId)
    {
        LogTools.Action("PlayerRoom Kick");
        if (Guests.Any(guest => guest[Member.Id].Text == userId))
            Page.Trigger(SystemEvent.RoomKickPlayer, userId);
    }

    /// <summary>
    /// Whether a guest may take another seat now. The master could not click, and so not send away, whoever does so all the time.
    /// </summary>
    public bool MayMove(string userId) => _moves.Take(userId);

    public void Start()
    {
        if (IsSingle() || KnowsAllMembers())
        {
            StartMatch();
            return;
        }
        // Whoever has been let in this moment has no seat yet, and whoever has just left still has one. The match starts once
        // the list is right, unless it waits for a newcomer to be ready.
        Page.Trigger(SystemEvent.RoomAllPlayer);
        ProjectUpdateManager.single.Post(() =>
        {
            if (InRoom() && KnowsAllMembers() && IsAllReady())
                StartMatch();
        });
    }

    public void Ready() => Request("PlayerRoom Ready", SystemEvent.RoomReadyPlayer);

    public void Cancel() => Request("PlayerRoom Cancel", SystemEvent.RoomCancelPlayer);

    /// <summary>The player has returned from the battle.</summary>
    public void Back() => Request("PlayerRoom Back", SystemEvent.RoomBack);

    /// <summary>
    /// The line works again. The centre keeps a seat in a waiting room for a while, and says that the room is closed if it has not. It
    /// also tells a guest who has missed the start of the battle.
    /// </summary>
    public void AskForSeat()
    {
        _wasCutOff = true;
        if (IsMaster())
            Back();
        else if (ConnectManager.RoomService.IsReady)
            Ready();
        else
            Cancel();
    }

    /// <summary>The battle is over. The master stops the room, and takes over who is still there, all not ready.</summary>
    public void End()
    {
        LogTools.Action("PlayerRoom End");
        if (IsSingle())
            return;
        if (IsMaster())
            Page.Trigger(SystemEvent.RoomEnd);
        if (Kiv.Halvex.Client.RoomRuntimeMaster)
            Page.Trigger(SystemEvent.RoomAllPlayer);
    }

    /// <summary>Sends the player's current name and loadout to the room.</summary>
    public void ChangePlayer()
    {
        if (Members.FirstOrDefault(IsSelf) is { } own)
            ChangePlayer(formatPlayer(own));
    }

    public void ChangePlayer(Json entry)
    {
        if (IsSingle())
            Sync();
        else
            Page.Trigger(SystemEvent.RoomChangePlayer, entry);
    }

    /// <summary>Seats the players anew and sends the room. The service sends only a master's.</summary>
    public void Sync()
    {
        Hold(formatRoom(GetRoom()));
        if (IsSingle())
            return;
        LogTools.Action("PlayerRoom Sync");
        Page.Trigger(SystemEvent.RoomChange, GetRoom());
    }

    public void ChangeRoom(Json room)
    {
        State[DETAIL] = room;
        Sync();
    }

    /// <summary>Whether everybody in the room would find a seat on this map.</summary>
    public bool HasSeatsFor(Json map) => map[CustomMapInfo.Data]["playerList"].Count >= Members.Count;

    /// <summary>The members stay, in their seats where the new map has them, and have to get ready again.</summary>
    public void ChangeMap(Json map)
    {
        LogTools.Action("PlayerRoom ChangeMap");
        var room = GetRoom();
        var members = Members.ToList();
        room.Remove(Room.RoomData);
        room[Room.MapInfo] = map;
        room[Room.PlayerData] = Json.List();
        foreach (var member in members)
        {
            room[Room.PlayerData].Add(checkPlayer(room, member.With(Member.IsReady, false)));
            formatRoom(room);
        }
        ChangeRoom(room);
    }

    public void EditRoomName(string name)
    {
        LogTools.Action("PlayerRoom EditRoomName: {0}", [name]);
        if (IsMaster())
            ChangeRoom(GetRoom().With(Room.RoomName, name));
    }

    public void EditRoomSetting(string name, string password, bool anonymous)
    {
        LogTools.Action(
            "PlayerRoom EditRoomSetting: name={0}, password={1}, anonymous={2}",
            [name, Masked(password), anonymous]
        );
        if (!IsMaster())
            return;
        var room = GetRoom();
        if (name != Room.TitleOf(room))
            room[Room.RoomName] = name;
        ChangeRoom(room.With(Room.RoomPassword, password).With(Room.RoomAnonymous, anonymous));
    }

    /// <summary>The smallest positive number that no member has.</summary>
    public int NextPlayerNum()
    {
        var taken = Members.Select(member => member[Member.Num].Int).ToHashSet();
        return Enumerable.Range(1, taken.Count + 1).First(number => !taken.Contains(number));
    }

    private static bool AreOneTeam(Json seats) =>
        seats.Select(seat => seat[MapPlayerInfo.Data][MapPlayerData.Group].Int).Distinct().ToList() is [> 0];

    private static Json SeatsOf(Json room) => room[Room.RoomData]["playerList"];

    private static string Masked(string password) => password == "" ? "empty" : "***";

    private Json HostSeat => SeatsOf(GetRoom()).FirstOrDefault(seat => seat[Member.IsMaster].Flag, Json.Missing);

    private Json SeatOf(string userId) =>
        SeatsOf(GetRoom()).FirstOrDefault(seat => seat["user"]["id"].Text == userId, Json.Missing);

    /// <summary>Makes this the player's room.</summary>
    private void Hold(Json room)
    {
        RoomDisplay.FillRoom(room);
        RoomDisplay.FillSeats(room);
        foreach (var seat in SeatsOf(room))
        {
            seat[Member.IsSelf] = IsSelf(seat);
            seat[Member.IsAway] = _away.Contains(seat[Member.Id].Text);
        }
        State[SPLITS] = TeamSplits.Of(SeatsOf(room));
        // Others can still come in, and this is how they find the room.
        State[IS_OPEN] = !IsSingle() && room[Room.PlayerTotal].Int > room[Room.PlayerNumber].Int;
        var foundBy = IsLocal() ? "ROOM_FOUND_IN_NETWORK" : "ROOM_FOUND_BY_FRIENDS";
        State[FOUND_BY] = Texts.Translate(foundBy, room[Room.Title].Text);
        State[DETAIL] = room;
        LastId = room[Room.Id].Text;
        Page.RefreshUI();
    }

    private bool KnowsAllMembers() => ConnectManager.RoomService.CurrentRoom?.clients == Members.Count;

    private void StartMatch()
    {
        Request("PlayerRoom Start", SystemEvent.RoomStart);
        if (IsSingle())
            Page.Trigger(Event.Start, GetRoom());
    }

    private void Request(string logLine, SystemValue request)
    {
        LogTools.Action(logLine);
        if (!IsSingle())
            Page.Trigger(request);
    }

    private bool RequireConnection()
    {
        if (!IsConnect())
            Toast.Error("请先连接服务器");
        return IsConnect();
    }

    private void ForgetMembers()
    {
        _away.Clear();
        _wasCutOff = false;
        _sentLines.Clear();
        State[CHAT] = Json.List();
    }

    private void OnLeft()
    {
        ForgetMembers();
        State[LIST] = Json.List();
        State[IS_LISTED] = false;
        State.Remove(DETAIL);
        State[IS_SINGLE] = false;
        Page.RefreshUI();
        Page.Trigger(Event.Leave);
    }

    private void Reset()
    {
        _pendingAction = PendingAction.None;
        ForgetMembers();
        State.Remove(DETAIL);
        State.Remove(LIST);
        foreach (var flag in (string[])[IS_CONNECT, IS_MASTER, IS_RUNNING, IS_READY, IS_ALL_READY, IS_SINGLE])
            State[flag] = false;
    }

    /// <summary>Requests that the component raises on its page.</summary>
    public static class Event
    {
        /// <summary>With the room.</summary>
        public static readonly SystemValue Start = SystemValue.Gain;
        public static readonly SystemValue Join = SystemValue.Gain;
        public static readonly SystemValue Leave = SystemValue.Gain;
        public static readonly SystemValue Open = SystemValue.Gain;
        public static readonly SystemValue Create = SystemValue.Gain;
        public static readonly SystemValue Close = SystemValue.Gain;
    }

    public static class Message
    {
        /// <summary>The centre is connected, or a room was entered.</summary>
        public static readonly SystemValue Success = SystemValue.Gain;
        public static readonly SystemValue Fail = SystemValue.Gain;

        /// <summary>With the id of the room, which the player may try again at once.</summary>
        public static readonly SystemValue WrongPassword = SystemValue.Gain;

        /// <summary>With "name", "message" and "identity".</summary>
        public static readonly SystemValue Chat = SystemValue.Gain;

        /// <summary>With the "name" that the player's seat shows, and its "identity".</summary>
        public static readonly SystemValue PlayerLeft = SystemValue.Gain;

        /// <summary>A player's line has broken, or "works" again. With "id" and the seat's "name" and "identity".</summary>
        public static readonly SystemValue PlayerLine = SystemValue.Gain;
    }
}

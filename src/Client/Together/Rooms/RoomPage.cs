namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using Kiv.Halvex.Network;
using project.core.view;
using project.game.component;
using project.game.define;
using project.game.request;

/// <summary>Inside a room: its seats, its rules and its chat. Only the master changes the room.</summary>
public sealed class RoomPage : MenuPage
{
    [StateKey]
    private const string ROOM_PAGE = "roomPage",
        ROOM_PAGE_TITLE = "roomPageTitle",
        ROOM_MAP_SETTING = "roomMapSetting",
        ROOM_CHAT_TEXT = "roomChatText";

    /// <summary>The dialog for one player, and the name and team that it shows.</summary>
    [StateKey]
    private const string ROOM_PLAYER_SETTING = "roomPlayerSetting",
        ROOM_PLAYER = "roomPlayer";

    [EventKey]
    private const string SHOW_ROOM_PAGE = "showRoomPage",
        ROOM_HANDLE = "roomHandle",
        SHOW_ROOM_MAP_SETTING = "showRoomMapSetting",
        SHOW_ROOM_PLAYER_SETTING = "showRoomPlayerSetting";

    private string _playerId = "";

    private static string LastPassword => PlayerRoomInfo.PasswordOf(GameSingleManager.single.GetRoomInfo());

    public RoomPage(Menu menu)
        : base(menu, ROOM_PAGE, SHOW_ROOM_PAGE, back: UIEvent.Back)
    {
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Ready, () => PlayerRoom.Ready());
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Cancel, () => PlayerRoom.Cancel());
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Start, Start);
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Show, ShowMap);
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Switch, (int seat) => MoveToSeat(seat));
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Out, (string userId) => AskToKick(userId));
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Edit, (int seat) => EditComputer(seat));
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Edit, () => Set(ROOM_MAP_SETTING, true));

        Page.OnEvent(ROOM_HANDLE, UIEvent.Edit, EditSetting);
        Page.OnEvent(ROOM_HANDLE, UIEvent.Change, Menu.Open<NewRoomPage>);
        Page.OnEvent(ROOM_HANDLE, UIEvent.Select, (int split) => Split(PlayerRoom.TeamSizeOf(split)));
        Page.OnEvent(
            ROOM_HANDLE,
            UIEvent.Send,
            () => Page.Sync(() => ChatView.Show(phrase => PlayerRoom.Chat(phrase)))
        );
        Page.OnEvent(ROOM_HANDLE, UIEvent.Send, (string phrase) => PlayerRoom.Chat(phrase));

        Page.OnEvent(ROOM_HANDLE, UIEvent.Confirm, SendChat);
        Page.OnChange(ROOM_HANDLE, (string text) => WriteChat(text));

        Page.OnEvent(SHOW_ROOM_PLAYER_SETTING, UIEvent.Edit, (string userId) => EditPlayer(userId));
        Page.OnEvent(SHOW_ROOM_PLAYER_SETTING, UIEvent.Close, () => Set(ROOM_PLAYER_SETTING, false));
        Page.OnChange(SHOW_ROOM_PLAYER_SETTING, (string key, int value) => ChangePlayer(key, value));

        Page.OnEvent(SHOW_ROOM_MAP_SETTING, UIEvent.Close, () => Set(ROOM_MAP_SETTING, false));
        Page.OnChange(SHOW_ROOM_MAP_SETTING, (string key, bool value) => ChangeRule(key, value));

        Page.Receive(
            PlayerRoomComponent.Message.Chat,
            (Json line) => ChatMessage.Show(line["name"].Text, line["message"].Text, line["identity"].Int)
        );
        Page.Receive(PlayerRoomComponent.Message.PlayerLine, (Json news) => OnPlayerLine(news));
        Page.Receive(
            PlayerRoomComponent.Message.PlayerLeft,
            (Json news) => Toast.Info(Texts.Translate("ROOM_PLAYER_LEFT", news["name"].Text))
        );
        Page.On(WorkshopDetail.Event.Play, (Json map) => Create(map));
        Page.On(PlayerRoomComponent.Event.Create, OnCreated);
        Page.On(PlayerRoomComponent.Event.Join, OnJoined);
        Page.On(PlayerRoomComponent.Event.Leave, base.Leave);
        Page.On(PlayerRoomComponent.Event.Start, (Json room) => StartBattle(room));
    }

    /// <summary>The page closes once the player has left the room.</summary>
    public override void Leave()
    {
        if (PlayerRoom.IsAlone())
            PlayerRoom.Leave();
        else
            AskToLeave();
    }

    /// <summary>
    /// Where the host already waits with others, they go on to this map. Else it is for others if the player has come from the list of
    /// rooms, and against the computer if not.
    /// </summary>
    public void Create(Json map)
    {
        RoomAi.RecallSeats(map);
        if (IsHosting)
            ChangeMap(map);
        else if (Menu.IsOpen<RoomListPage>())
            PlayerRoom.Open(() => PlayerRoom.Create(map));
        else
            PlayerRoom.CreateSingle(map);
    }

    /// <summary>The player can take a room with others to another map.</summary>
    public bool IsHosting => PlayerRoom.InRoom() && !PlayerRoom.IsSingle() && PlayerRoom.IsMaster();

    /// <summary>After a room's battle: to the room, or to the list if the player is no longer in it.</summary>
    public void Return()
    {
        var isOnline = !PlayerRoom.IsSingle() && PlayerRoom.IsConnect();
        var fightsAgain = PlayerRoom.FightsAgain;
        PlayerRoom.FightsAgain = false;
        if (isOnline)
            Menu.Open(Menu.Get<RoomListPage>());
        else if (!PlayerRoom.InRoom() && Menu.Main.Network.IsLocal)
            Menu.Open<RoomListPage>();
        // The line was lost after the battle, and with it the seat.
        else if (!PlayerRoom.InRoom() && fightsAgain)
            Menu.Get<RoomListPage>().JoinOnServer(PlayerRoom.LastId, LastPassword);
        if (!PlayerRoom.InRoom())
            return;
        if (PlayerRoom.IsSingle())
            OpenChoiceOfMap(PlayerRoom.GetRoom()[PlayerRoomInfo.MapInfo]);
        Open();
        if (isOnline)
        {
            // A master who played alone may have left before the end, and the room would count as playing.
            PlayerRoom.End();
            PlayerRoom.Back();
            if (fightsAgain && !PlayerRoom.IsMaster())
                PlayerRoom.Ready();
        }
    }

    protected internal override void OnShow()
    {
        State[ROOM_PAGE_TITLE] = PlayerRoom.IsSingle() ? "WORKSHOP_PLAY_COMPUTER" : "ROOM_TITLE";
        // From here the captain's search takes nobody along.
        Menu.Get<PartyPanel>().StandDown();
    }

    protected internal override void OnHide()
    {
        ChatMessage.ClearAll();
        State[ROOM_MAP_SETTING] = false;
        State[ROOM_PLAYER_SETTING] = false;
        Menu.Get<RoomAi>().Close();
        Menu.Get<WorkshopDetail>().CloseImage();
    }

    /// <summary>Leaves the room, unless the player goes into its battle.</summary>
    protected internal override void OnJump(string scene)
    {
        var isBattleOfRoom = scene == Menu.BattleScene && GameSingleManager.single.GetMapType() == MapTypes.Room;
        if (PlayerRoom.InRoom() && !isBattleOfRoom)
            PlayerRoom.Leave();
    }

    /// <summary>Where <see cref="Create"/> has got the map from, so that Back leads there after the battle too.</summary>
    private void OpenChoiceOfMap(Json map)
    {
        if (PlayerRoomInfo.IsShipped(map))
        {
            Menu.Get<NewRoomPage>().Open(map[CustomMapInfo.No].Text);
            return;
        }
        Menu.Get<WorkshopPage>().Return();
        Menu.Get<WorkshopDetail>().Close();
    }

    /// <summary>Somebody may have joined since the map was offered.</summary>
    private void ChangeMap(Json map)
    {
        if (!PlayerRoom.HasSeatsFor(map))
        {
            Toast.Info("ROOM_MAP_TOO_SMALL");
            return;
        }
        PlayerRoom.ChangeMap(map);
        OnCreated();
    }

    private void OnCreated()
    {
        Menu.Get<WorkshopDetail>().Close();
        // Back leads from a room to the list of rooms, and from a battle against the computer to the choice of its map.
        if (!PlayerRoom.IsSingle())
        {
            Menu.Get<WorkshopPage>().Leave();
            Menu.Close(Menu.Get<NewRoomPage>());
        }
        Open();
    }

    private void OnJoined()
    {
        if (!Menu.IsOpen<RoomListPage>())
            Menu.Open(Menu.Get<RoomListPage>());
        Open();
    }

    /// <summary>Without a network, all the others seem to be away.</summary>
    private void OnPlayerLine(Json news)
    {
        var isOwn = news["id"].Text == PlayerRoom.OwnId || (PlayerRoom.IsLocal() && !LocalAddresses.HasNetwork());
        var text = news["works"].Flag ? "ONLINE_PLAYER_BACK" : "ROOM_PLAYER_AWAY";
        if (!isOwn)
            Toast.Info(Texts.Translate(text, news["name"].Text));
        else if (!news["works"].Flag)
            Toast.Warn("ROOM_NO_CABLE");
    }

    private void StartBattle(Json room)
    {
        LogTools.Action("start");
        ChatMessage.ClearAll();
        GameRequest.SelectRoomInfo(
            room.With(GameSingleManager.OwnIdKey, PlayerRoom.OwnId),
            _ =>
            {
                // Before the battle is loaded: the game may end meanwhile.
                if (!PlayerRoom.IsAlone())
                    MatchTicket.Keep();
                Menu.JumpTo(Menu.BattleScene);
            }
        );
    }

    private void ShowMap()
    {
        var map = PlayerRoom.GetRoom()[PlayerRoomInfo.MapInfo];
        Menu.Get<WorkshopDetail>().ShowImage(map[CustomMapInfo.No], map[ShippedMaps.File]);
    }

    private void WriteChat(string text)
    {
        State[ROOM_CHAT_TEXT] = text;
        if (text.Length >= PlayerRoomComponent.ChatMaxLength)
            Toast.Info("ROOM_CHAT_FULL");
    }

    private void SendChat()
    {
        if (PlayerRoom.Chat(State[ROOM_CHAT_TEXT].Text))
            Set(ROOM_CHAT_TEXT, "");
    }

    private void AskToLeave() =>
        ConfirmDialog.Show(
            "ROOM_LEAVE",
            PlayerRoom.IsMaster() && PlayerRoom.IsLocal() ? "ROOM_LEAVE_HOST" : "ROOM_LEAVE_TEXT",
            isConfirmed =>
            {
                if (isConfirmed && PlayerRoom.InRoom())
                    PlayerRoom.Leave();
            }
        );

    private void Start()
    {
        if (PlayerRoom.IsOneTeam())
            Toast.Warn("ROOM_ONE_TEAM");
        else
            PlayerRoom.Start();
    }

    /// <summary>The team of a person's seat. Computer players have it among their settings.</summary>
    private void EditPlayer(string userId)
    {
        var seat = PlayerRoom.IndexOfSeat(userId);
        if (!PlayerRoom.IsMaster() || seat < 0)
            return;
        var player = PlayerRoom.GetPlayer(seat);
        _playerId = userId;
        State[ROOM_PLAYER] = Json.Object()
            .With("name", player["user"]["name"])
            .With(MapPlayerData.Group, player[MapPlayerInfo.Data][MapPlayerData.Group].Int);
        Set(ROOM_PLAYER_SETTING, true);
    }

    private void ChangePlayer(string key, int value)
    {
        var room = PlayerRoom.GetRoom();
        if (!PlayerRoom.IsMaster() || Global.GetPlayer(room, _playerId) is not { } player)
            return;
        State[ROOM_PLAYER][key] = value;
        SetTeam(room, player[MapPlayerInfo.Identity].Int, value);
        PlayerRoom.ChangeRoom(room);
    }

    /// <summary>Divides all seats into teams of this size.</summary>
    private void Split(int size)
    {
        if (!PlayerRoom.IsMaster())
            return;
        var room = PlayerRoom.GetRoom();
        foreach (var (position, seat) in room[PlayerRoomInfo.AiData].Index())
            SetTeam(room, seat[MapPlayerInfo.Identity].Int, TeamSplits.TeamIn(size, position));
        PlayerRoom.ChangeRoom(room);
    }

    /// <summary>The seat keeps its team when the player leaves it, and gives it to the next one.</summary>
    private static void SetTeam(Json room, int identity, int team)
    {
        var seats = room[PlayerRoomInfo.AiData].Concat(room[PlayerRoomInfo.PlayerData]);
        foreach (var seat in seats.Where(seat => seat[MapPlayerInfo.Identity].Int == identity))
        {
            seat.ObjectAt(MapPlayerInfo.Data)[MapPlayerData.Group] = team;
            RoomAi.KeepTeam(room[PlayerRoomInfo.MapInfo], seat);
        }
    }

    private void EditSetting()
    {
        if (!PlayerRoom.IsMaster())
            return;
        var room = PlayerRoom.GetRoom();
        View?.ShowRoomSetting(
            PlayerRoomInfo.TitleOf(room),
            PlayerRoomInfo.PasswordOf(room),
            room[PlayerRoomInfo.RoomAnonymous].Flag,
            PlayerRoom.EditRoomSetting
        );
    }

    private void ChangeRule(string key, bool value)
    {
        if (!PlayerRoom.IsMaster())
            return;
        var room = PlayerRoom.GetRoom();
        room[PlayerRoomInfo.RoomData][key] = value;
        PlayerRoom.ChangeRoom(room);
    }

    private void MoveToSeat(int index)
    {
        var room = PlayerRoom.GetRoom();
        var seat = PlayerRoom.GetPlayer(index);
        var isBound = PlayerRoom.IsReady() && !PlayerRoom.IsMaster();
        if (isBound || seat[MapPlayerInfo.IsUser].Flag || Global.GetPlayer(room, PlayerRoom.OwnId) is not { } own)
            return;
        if (!PlayerRoom.IsMaster() && !PlayerRoom.MayMove(PlayerRoom.OwnId))
        {
            Toast.Info("太快了，休息一下");
            return;
        }
        own[MapPlayerInfo.Identity] = seat[MapPlayerInfo.Identity];
        own.ObjectAt(MapPlayerInfo.Data)[MapPlayerData.Group] = seat[MapPlayerInfo.Data][MapPlayerData.Group].Int;
        PlayerRoom.ChangePlayer(own);
    }

    private void EditComputer(int seat)
    {
        if (PlayerRoom.IsMaster() && !PlayerRoom.GetPlayer(seat)[MapPlayerInfo.IsUser].Flag)
            Menu.Get<RoomAi>().Open(seat);
    }

    /// <summary>The player may change seats before the master answers, and is sent away all the same.</summary>
    private void AskToKick(string userId)
    {
        var seat = PlayerRoom.IndexOfSeat(userId);
        if (!PlayerRoom.IsMaster() || seat < 0)
            return;
        var name = PlayerRoom.GetPlayer(seat)[PlayerRoomPlayerInfo.ShownName].Text;
        ConfirmDialog.Ask(
            "踢出房间确认标题",
            Texts.Translate("踢出房间确认内容", name, seat + 1),
            () => PlayerRoom.Kick(userId)
        );
    }
}

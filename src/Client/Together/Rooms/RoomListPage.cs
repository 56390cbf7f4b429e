namespace project.game.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex.Network;
using project.core.view;
using project.game.component;

/// <summary>The open rooms of the zone or of the local network, and the ways into one.</summary>
public sealed class RoomListPage : MenuPage
{
    /// <summary>"isNetwork": what is made from the workshop now is a room for others.</summary>
    [StateKey]
    public const string NETWORK_PAGE = "netWorkPage";

    [StateKey]
    private const string IS_NETWORK = "isNetwork";

    /// <summary>Whose rooms are listed: "server" or "local".</summary>
    [StateKey]
    private const string ROOM_NETWORK = "roomNetwork";

    [EventKey]
    private const string SHOW_NETWORK_PAGE = "showNetWorkPage",
        SWITCH_NETWORK = "switchNetwork",
        SWITCH_ROOM_NETWORK = "switchRoomNetwork";

    /// <summary>Waits until the list shows a room that the player wants to go to.</summary>
    private const string SearchRound = "roomSearch";
    private const float SearchSeconds = 30;

    private const string Server = "server",
        Local = "local";

    public RoomListPage(Menu menu)
        : base(menu, NETWORK_PAGE, SHOW_NETWORK_PAGE, back: UIEvent.Back)
    {
        Page.OnClick(SHOW_NETWORK_PAGE, Open);
        Page.OnEvent(SHOW_NETWORK_PAGE, UIEvent.Join, (int index) => JoinListed(PlayerRoom.GetRoom(index)));
        Page.OnEvent(SHOW_NETWORK_PAGE, UIEvent.Create, ChooseMap);
        Page.OnClick(SWITCH_NETWORK, ChooseZone);
        Page.Receive(PlayerRoomComponent.Message.WrongPassword, (string roomId) => OnWrongPassword(roomId));
        Page.On(WorkshopDetail.Event.OpenRoom, (Json map) => CreateOnServer(map));
        Page.OnClick(SWITCH_ROOM_NETWORK, (string network) => Use(isLocal: network == Local));
    }

    private NetworkComponent Network => Menu.Main.Network;

    public override void Open()
    {
        base.Open();
        // Without an account there is no server to ask.
        Use(IsOffline || Network.IsLocal);
    }

    public override void Leave()
    {
        State[IS_NETWORK] = false;
        PlayerRoom.Stop();
        PlayerRoom.Close();
        // The friends page below opens the connection again, for its chat.
        base.Leave();
    }

    protected internal override void OnShow()
    {
        State[IS_NETWORK] = true;
        State[ROOM_NETWORK] = Network.IsLocal ? Local : Server;
        PlayerRoom.Find();
    }

    protected internal override void OnHide() => PlayerRoom.Stop();

    /// <summary>Opens a room on a map of the workshop, wherever the player has found it.</summary>
    private void CreateOnServer(Json map) =>
        Menu.Get<PlayerName>()
            .Before(() =>
            {
                Network.Use(isLocal: false);
                PlayerRoom.Open(() => Create(map));
            });

    /// <summary>Opens the list and goes to this room as soon as it is there.</summary>
    public void JoinOnServer(string roomId, string password = "")
    {
        Network.Use(isLocal: false);
        // It would lie below the list, and Back would lead there.
        Menu.Close(Menu.Get<NewRoomPage>());
        Open();
        var end = Stage.Clock.Time + SearchSeconds;
        // The captain may have gone to another room before the list showed the first one.
        Page.CancelRound(SearchRound);
        Page.Round(
            SearchRound,
            () =>
            {
                // The list of an earlier visit may be there before the connection.
                var index = PlayerRoom.IsConnect() ? PlayerRoom.IndexOfRoom(roomId) : -1;
                var isWaiting = Menu.Top == this && !PlayerRoom.InRoom();
                if (isWaiting && index < 0 && Stage.Clock.Time < end)
                    return;
                Page.CancelRound(SearchRound);
                if (isWaiting && index >= 0)
                    PlayerRoom.Join(index, password);
                else if (isWaiting)
                    Toast.Info("room_not_found");
            }
        );
    }

    private void Use(bool isLocal)
    {
        if (isLocal != Network.IsLocal)
        {
            PlayerRoom.Stop();
            PlayerRoom.Close();
            Network.Use(isLocal);
            State[ROOM_NETWORK] = isLocal ? Local : Server;
        }
        PlayerRoom.Open(PlayerRoom.Find);
    }

    /// <summary>Back leads from the room to this list.</summary>
    private void Create(Json map)
    {
        if (!Menu.IsOpen<RoomListPage>())
        {
            Menu.Get<WorkshopDetail>().Close();
            Menu.Get<WorkshopPage>().Leave();
            Open();
        }
        Menu.Get<RoomPage>().Create(map);
    }

    private void ChooseZone() =>
        View?.ShowNetwork(Network.GetList(), Network.GetSelectedIndex(), Network.SwitchNetwork);

    private void ChooseMap()
    {
        if (!PlayerRoom.IsConnect())
            Toast.Error("链接失败");
        else
            Menu.Get<PlayerName>().Before(Menu.Open<NewRoomPage>);
    }

    private void JoinListed(Json room) => Menu.Get<PlayerName>().Before(() => AskToJoin(room));

    private void AskToJoin(Json room)
    {
        if (
            room[PlayerRoomInfo.Version] is { IsText: true, Text: { Length: > 0 } version }
            && version != GameCenter.GetVersion()
        )
        {
            Toast.Info("游戏版本不一致");
            return;
        }
        var id = room[PlayerRoomInfo.Id].Text;
        if (PlayerRoomInfo.PasswordOf(room) == "")
        {
            PlayerRoom.Open(() => Join(id, code: ""));
            return;
        }
        // The centre would refuse too, but only after the player has typed the password.
        if (room[PlayerRoomInfo.Running].Flag)
        {
            Toast.Info("该房间正在游戏中");
            return;
        }
        if (room[PlayerRoomInfo.PlayerNumber].Int >= room[PlayerRoomInfo.PlayerTotal].Int)
        {
            Toast.Info("房间已满");
            return;
        }
        AskForPassword(id);
    }

    private void AskForPassword(string roomId) =>
        View?.ShowCodeInput(
            ViewTools.L("输入房间密码"),
            ViewTools.L("请输入6位房间密码"),
            code => PlayerRoom.Open(() => Join(roomId, code))
        );

    /// <summary>The list is replaced every second, also while the player types. So the room is looked up again.</summary>
    private void Join(string roomId, string code)
    {
        var index = PlayerRoom.IndexOfRoom(roomId);
        var password = PlayerRoomInfo.PasswordOf(PlayerRoom.GetRoom(index));
        if (index < 0)
        {
            Toast.Info("room_not_found");
        }
        // An older server tells everybody the password, and asks nobody for it.
        else if (password is not ("" or RoomLock.Hidden) && password != code)
        {
            Toast.Error("密码错误");
            AskForPassword(roomId);
        }
        else
        {
            PlayerRoom.Join(index, password == RoomLock.Hidden ? code : "");
        }
    }

    private void OnWrongPassword(string roomId)
    {
        if (Menu.Top == this)
            AskForPassword(roomId);
    }
}

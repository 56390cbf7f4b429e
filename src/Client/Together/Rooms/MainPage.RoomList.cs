namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.request;

// The list of rooms, and the ways into a room and out of it.
public sealed partial class MainPage
{
    private const string RoomType = "room";

    private void InitNetworkRoomEvents()
    {
        Page.OnClick(SHOW_NETWORK_PAGE, OpenNetworkPage);
        Page.OnEvent(SHOW_NETWORK_PAGE, UIEvent.Back, CloseNetworkPage);
        Page.OnEvent(SHOW_NETWORK_PAGE, UIEvent.Join, (int index) => AskToJoin(PlayerRoom.GetRoom(index)));
        Page.OnEvent(SHOW_NETWORK_PAGE, UIEvent.Create, ChooseRoomMap);
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Create, CreateRoom);
        Page.OnClick(SWITCH_NETWORK, ChooseZone);
        InitRoomPageEvents();

        Page.On(PlayerRoomComponent.Event.Create, OnRoomCreated);
        Page.On(PlayerRoomComponent.Event.Join, OnRoomJoined);
        Page.On(PlayerRoomComponent.Event.Leave, OnRoomLeft);
        Page.On(PlayerRoomComponent.Event.Start, (Json room) => StartRoomBattle(room));
        Page.Receive(
            PlayerRoomComponent.Message.Chat,
            (Json line) => ChatMessage.Show(line["name"].Text, line["message"].Text, line["identity"].Int)
        );
    }

    private void OpenNetworkPage()
    {
        ShowNetworkPage();
        PlayerRoom.Open(PlayerRoom.Find);
    }

    private void ShowNetworkPage()
    {
        View?.SetAnnouncementToPageMode();
        state[IS_NETWORK] = true;
        Set(NETWORK_PAGE, true);
    }

    private void CloseNetworkPage()
    {
        View?.SetAnnouncementToDefaultMode();
        state[IS_NETWORK] = false;
        state[WORKSHOP_PAGE] = false;
        Set(NETWORK_PAGE, false);
        CloseRoomPage();
        PlayerRoom.Stop();
        PlayerRoom.Close();
    }

    private void ChooseZone() =>
        View?.ShowNetwork(Network.GetList(), Network.GetSelectedIndex(), Network.SwitchNetwork);

    private void ChooseRoomMap()
    {
        if (!PlayerRoom.IsConnect())
        {
            Toast.Error("链接失败");
            return;
        }
        PlayerRoom.Stop();
        OpenWorkshopForRoom();
    }

    /// <summary>For friends if the player has come from the list of rooms, else against the computer.</summary>
    private void CreateRoom()
    {
        // The map's dialog still takes clicks while it fades.
        if (!ChosenMap.IsObject || !ChosenMapIsPlayable())
            return;
        state[ROOM_PLAYER_INDEX] = 0;
        var map = ChosenMap.Copy();
        if (state[IS_NETWORK].Flag)
        {
            PlayerRoom.Open(() => PlayerRoom.Create(map));
        }
        else
        {
            PlayerRoom.CreateSingle(map);
        }
    }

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
        View?.ShowCodeInput(
            ViewTools.L("输入房间密码"),
            ViewTools.L("请输入6位房间密码"),
            code => PlayerRoom.Open(() => Join(id, code))
        );
    }

    /// <summary>The list is replaced every second, also while the player types. So the room is looked up again.</summary>
    private void Join(string roomId, string code)
    {
        var index = PlayerRoom.IndexOfRoom(roomId);
        var password = PlayerRoomInfo.PasswordOf(PlayerRoom.GetRoom(index));
        if (index < 0)
        {
            Toast.Info("room_not_found");
        }
        else if (password != "" && password != code)
        {
            Toast.Error("密码错误");
        }
        else
        {
            PlayerRoom.Join(index);
        }
    }

    private void OnRoomCreated()
    {
        PlayerRoom.Stop();
        state[WORKSHOP_PAGE] = false;
        state[USER_DETAIL_PAGE] = false;
        state.Remove(WORKSHOP_MAP_INFO);
        Set(ROOM_PAGE, true);
    }

    private void OnRoomJoined()
    {
        PlayerRoom.Stop();
        state[NETWORK_PAGE] = true;
        Set(ROOM_PAGE, true);
    }

    private void OnRoomLeft()
    {
        CloseRoomPage();
        if (state[IS_NETWORK].Flag)
        {
            PlayerRoom.Find();
        }
        else
        {
            View?.SetAnnouncementToDefaultMode();
        }
    }

    private void CloseRoomPage()
    {
        ChatMessage.ClearAll();
        state[ROOM_MAP_SETTING] = false;
        state[ROOM_AI_SETTING] = false;
        state[ROOM_SELECT_CHARACTER] = false;
        state[MAP_IMAGE_SHOW] = false;
        Set(ROOM_PAGE, false);
    }

    private void StartRoomBattle(Json room)
    {
        LogTools.Action("start");
        ChatMessage.ClearAll();
        GameRequest.SelectRoomInfo(room, _ => JumpTo(BattleScene));
    }

    /// <summary>After a room's battle: to the room, or to the list if the player is no longer in it.</summary>
    private void ReturnToRoom()
    {
        state[ROOM_PAGE] = PlayerRoom.InRoom();
        if (PlayerRoom.IsSingle() || !PlayerRoom.IsConnect())
            return;
        ShowNetworkPage();
        if (PlayerRoom.InRoom())
        {
            // A master who played alone may have left before the end, and the room would count as playing.
            PlayerRoom.End();
            PlayerRoom.Back();
        }
        else
        {
            PlayerRoom.Find();
        }
    }
}

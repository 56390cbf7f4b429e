namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.define;

// Inside a room: its seats, its rules, its computer players and its chat. Only the master changes the room.
public sealed partial class MainPage
{
    /// <summary>A copy of the settings of the computer player that is being edited.</summary>
    [StateKey]
    private const string ROOM_AI_DATA = "roomAiData";

    private Json ChosenAiData =>
        PlayerRoom.GetRoom()[PlayerRoomInfo.AiData][state[ROOM_PLAYER_INDEX].Int][MapPlayerInfo.Data];

    private void InitRoomPageEvents()
    {
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Back, () => PlayerRoom.Leave());
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Ready, () => PlayerRoom.Ready());
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Cancel, () => PlayerRoom.Cancel());
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Start, () => PlayerRoom.Start());
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Show, ShowRoomMap);
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Switch, (int seat) => MoveToSeat(seat));
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Out, (int seat) => PlayerRoom.Kick(seat));
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Edit, (int seat) => EditSeat(seat));
        Page.OnEvent(SHOW_ROOM_PAGE, UIEvent.Edit, () => Set(ROOM_MAP_SETTING, true));

        Page.OnEvent(ROOM_HANDLE, UIEvent.Edit, EditRoomSetting);
        Page.OnEvent(ROOM_HANDLE, UIEvent.Send, () => Page.Sync(() => ChatView.Show(PlayerRoom.Chat)));
        Page.OnEvent(ROOM_HANDLE, UIEvent.Send, (string phrase) => PlayerRoom.Chat(phrase));

        Page.OnEvent(SHOW_ROOM_MAP_SETTING, UIEvent.Close, () => Set(ROOM_MAP_SETTING, false));
        Page.OnChange(SHOW_ROOM_MAP_SETTING, (string key, bool value) => ChangeRoomRule(key, value));

        Page.OnEvent(SHOW_ROOM_AI_SETTING, UIEvent.Close, () => Set(ROOM_AI_SETTING, false));
        Page.OnChange(SHOW_ROOM_AI_SETTING, (string key, string value) => ChangeAi(key, value));
        Page.OnChange(SHOW_ROOM_AI_SETTING, (string key, int value) => ChangeAi(key, value));
        Page.OnClick(SHOW_ROOM_AI_SETTING, OpenAiCharacters);
        Page.OnEvent(SHOW_ROOM_SELECT_CHARACTER, UIEvent.Close, () => Set(ROOM_SELECT_CHARACTER, false));
        Page.OnClick(SHOW_ROOM_SELECT_CHARACTER, (int index) => ChooseAiCharacter(index));
    }

    private void ShowRoomMap()
    {
        state[MAP_IMAGE_NO] = PlayerRoom.GetRoom()[PlayerRoomInfo.MapInfo][CustomMapInfo.No].Text;
        Set(MAP_IMAGE_SHOW, true);
    }

    private void EditRoomSetting()
    {
        if (!PlayerRoom.IsMaster())
            return;
        var room = PlayerRoom.GetRoom();
        View?.ShowRoomSetting(
            room[PlayerRoomInfo.RoomName].Text,
            PlayerRoomInfo.PasswordOf(room),
            room[PlayerRoomInfo.RoomAnonymous].Flag,
            PlayerRoom.EditRoomSetting
        );
    }

    private void ChangeRoomRule(string key, bool value)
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
        if (isBound || seat[MapPlayerInfo.IsUser].Flag || Global.GetPlayer(room, Common.GetUserId()) is not { } own)
            return;
        own[MapPlayerInfo.Identity] = seat[MapPlayerInfo.Identity];
        own.ObjectAt(MapPlayerInfo.Data)[MapPlayerData.Group] = seat[MapPlayerInfo.Data][MapPlayerData.Group].Int;
        if (PlayerRoom.IsSingle())
        {
            PlayerRoom.ChangeRoom(room);
        }
        else
        {
            PlayerRoom.ChangePlayer(own);
        }
    }

    private void EditSeat(int index)
    {
        var seat = PlayerRoom.GetPlayer(index);
        if (!PlayerRoom.IsMaster() || PlayerRoom.IsSelf(seat))
            return;
        state[ROOM_PLAYER_INDEX] = index;
        if (seat[MapPlayerInfo.IsUser].Flag)
        {
            AskToKick(index, seat[PlayerRoomPlayerInfo.Id].Text);
            return;
        }
        ShowChosenAi();
        Set(ROOM_AI_SETTING, true);
    }

    /// <summary>Somebody else may have taken the seat by the time the master answers.</summary>
    private void AskToKick(int index, string userId) =>
        ConfirmDialog.Show(
            "踢出房间确认标题",
            "踢出房间确认内容",
            isConfirmed =>
            {
                if (isConfirmed && PlayerRoom.GetPlayer(index)[PlayerRoomPlayerInfo.Id].Text == userId)
                    PlayerRoom.Kick(index);
            }
        );

    private void ChangeAi(string key, Json value)
    {
        if (!PlayerRoom.IsMaster() || !ChosenAiData.IsObject)
            return;
        ChosenAiData[key] = value;
        ShowChosenAi();
        PlayerRoom.ChangeRoom(PlayerRoom.GetRoom());
    }

    private void ShowChosenAi()
    {
        var data = ChosenAiData;
        // Whatever is not one of the harder modes plays as the easy one.
        var mode = data[MapPlayerData.AiMode].Text is Hard or Hell ? data[MapPlayerData.AiMode].Text : "easy";
        state[ROOM_AI_DATA] = Json.Object()
            .With(MapPlayerData.AiMode, mode)
            .With(MapPlayerData.Difficulty, data[MapPlayerData.Difficulty].Int)
            .With(MapPlayerData.Group, data[MapPlayerData.Group].Int)
            .With(PlayerRoomPlayerInfo.CharacterName, PlayerRoomComponent.CharacterOf(data)["name"]);
    }

    private void OpenAiCharacters()
    {
        var id = ChosenAiData[MapPlayerData.CharacterId].Int;
        state[SELECT_CHARACTER_INDEX] = state[UNIT_LIST].ToList().FindIndex(character => character["cId"].Int == id);
        Set(ROOM_SELECT_CHARACTER, true);
    }

    private void ChooseAiCharacter(int index)
    {
        state[SELECT_CHARACTER_INDEX] = index;
        ChangeAi(MapPlayerData.CharacterId, state[UNIT_LIST][index]["cId"].Int);
    }
}

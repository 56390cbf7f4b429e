namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.game.component;
using project.game.define;

/// <summary>The settings of a computer player in a room, and the choice of its commander.</summary>
public sealed class RoomAi : MenuPart
{
    /// <summary>The dialog, and a copy of the settings that it shows.</summary>
    [StateKey]
    private const string ROOM_AI_SETTING = "roomAiSetting",
        ROOM_AI_DATA = "roomAiData";

    /// <summary>The choice of a commander, and the place of the chosen one in the list.</summary>
    [StateKey]
    private const string ROOM_SELECT_CHARACTER = "roomSelectCharacter",
        SELECT_CHARACTER_INDEX = "selectCharacterIndex";

    [EventKey]
    private const string SHOW_ROOM_AI_SETTING = "showRoomAiSetting",
        SHOW_ROOM_SELECT_CHARACTER = "showRoomSelectCharacter";

    /// <summary>In the device's store, before the number of a side: how strong the player last made its computer player.</summary>
    private const string StrengthPrefix = "room-computer-";

    /// <summary>There too, before the numbers of a map and a side: the team that the player last gave this side.</summary>
    private const string TeamPrefix = "room-team-";

    private int _seat;

    public RoomAi(Menu menu)
        : base(menu)
    {
        Page.OnEvent(SHOW_ROOM_AI_SETTING, UIEvent.Close, () => Set(ROOM_AI_SETTING, false));
        Page.OnChange(SHOW_ROOM_AI_SETTING, (string key, string value) => Change(key, value));
        Page.OnChange(SHOW_ROOM_AI_SETTING, (string key, int value) => Change(key, value));
        Page.OnClick(SHOW_ROOM_AI_SETTING, OpenCharacters);
        Page.OnEvent(SHOW_ROOM_SELECT_CHARACTER, UIEvent.Close, () => Set(ROOM_SELECT_CHARACTER, false));
        Page.OnClick(SHOW_ROOM_SELECT_CHARACTER, (int index) => ChooseCharacter(index));
    }

    private Json Seat => PlayerRoom.GetRoom()[PlayerRoomInfo.AiData][_seat];
    private Json Data => Seat[MapPlayerInfo.Data];

    /// <summary>
    /// Makes the computer players of a new room's map as strong as they were in the player's last room, and gives all sides
    /// the teams that they last had on this map. The author of a workshop map has chosen both.
    /// </summary>
    public static void RecallSeats(Json map)
    {
        if (!PlayerRoomInfo.IsShipped(map))
            return;
        foreach (var seat in map[CustomMapInfo.Data]["playerList"])
        {
            var strength = CacheTools.GetObjVal(StrengthKey(seat), "{}", player: false);
            foreach (var key in strength.Keys)
                seat[MapPlayerInfo.Data][key] = strength[key];
            var team = seat[MapPlayerInfo.Data][MapPlayerData.Group].Int;
            seat[MapPlayerInfo.Data][MapPlayerData.Group] = CacheTools.GetVal(TeamKey(map, seat), team, player: false);
        }
    }

    /// <param name="seat">a person's or a computer player's</param>
    public static void KeepTeam(Json map, Json seat) =>
        CacheTools.SetVal(TeamKey(map, seat), seat[MapPlayerInfo.Data][MapPlayerData.Group].Int, player: false);

    public void Open(int seat)
    {
        _seat = seat;
        ShowData();
        Set(ROOM_AI_SETTING, true);
    }

    public void Close()
    {
        State[ROOM_AI_SETTING] = false;
        Set(ROOM_SELECT_CHARACTER, false);
    }

    private void Change(string key, Json value)
    {
        if (!PlayerRoom.IsMaster() || !Data.IsObject)
            return;
        Data[key] = value;
        KeepStrength();
        KeepTeam(PlayerRoom.GetRoom()[PlayerRoomInfo.MapInfo], Seat);
        ShowData();
        PlayerRoom.ChangeRoom(PlayerRoom.GetRoom());
    }

    private void KeepStrength()
    {
        var strength = Json.Object()
            .With(MapPlayerData.AiMode, Data[MapPlayerData.AiMode].Text)
            .With(MapPlayerData.Difficulty, Data[MapPlayerData.Difficulty].Int);
        CacheTools.SetObjVal(StrengthKey(Seat), strength, player: false);
    }

    private static string StrengthKey(Json seat) => $"{StrengthPrefix}{seat[MapPlayerInfo.Identity].Int}";

    private static string TeamKey(Json map, Json seat) =>
        $"{TeamPrefix}{map[CustomMapInfo.No].Text}-{seat[MapPlayerInfo.Identity].Int}";

    private void ShowData()
    {
        // Whatever is not one of the harder modes plays as the easy one.
        var mode = Data[MapPlayerData.AiMode].Text;
        if (mode is not (AiModes.Hard or AiModes.Hell))
            mode = AiModes.Easy;
        State[ROOM_AI_DATA] = Json.Object()
            .With(MapPlayerData.AiMode, mode)
            .With(MapPlayerData.Difficulty, Data[MapPlayerData.Difficulty].Int)
            .With(MapPlayerData.Group, Data[MapPlayerData.Group].Int)
            .With(PlayerRoomPlayerInfo.CharacterName, RoomDisplay.CharacterOf(Data)["name"]);
    }

    private void OpenCharacters()
    {
        var id = Data[MapPlayerData.CharacterId].Int;
        var characters = State[PlayerData.UNIT_LIST].ToList();
        State[SELECT_CHARACTER_INDEX] = characters.FindIndex(character => character["cId"].Int == id);
        Set(ROOM_SELECT_CHARACTER, true);
    }

    private void ChooseCharacter(int index)
    {
        State[SELECT_CHARACTER_INDEX] = index;
        Change(MapPlayerData.CharacterId, State[PlayerData.UNIT_LIST][index]["cId"].Int);
    }
}

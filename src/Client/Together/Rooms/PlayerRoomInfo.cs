namespace project.game.component;

using Hexmarch;
using Kiv;
using project.game.define;

/// <summary>A room that a player has opened.</summary>
public static class PlayerRoomInfo
{
    public const string UI_KEY = "PlayerRoomInfo";
    public const string UI_LABEL = "玩家房间信息";

    private const string NameEnding = "的房间";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field RoomName = fields.String("roomName", "房间名");
    public static readonly Field RoomNumber = fields.String("roomNumber", "房间号");
    public static readonly Field PlayerNumber = fields.Int("playerNumber", "玩家数量");
    public static readonly Field PlayerTotal = fields.Int("playerTotal", "玩家总数量");
    public static readonly Field MapInfo = fields.Struct("mapInfo", "地图数据");

    /// <summary>The rules, and as "playerList" the seats: each holds a person or the map's computer player.</summary>
    public static readonly Field RoomData = fields.Struct("roomData", "房间数据");

    /// <summary>The people, the master first.</summary>
    public static readonly Field PlayerData = fields.List("playerData", "玩家数据", PlayerRoomPlayerInfo.fields);
    public static readonly Field AiData = fields.List("aiData", "Ai数据");
    public static readonly Field RoomPassword = fields.String("roomPassword", "房间密码");
    public static readonly Field RoomAnonymous = fields.Boolean("roomAnonymous", "匿名");
    public static readonly Field Mode = fields.String("mode", "房间模式");
    public static readonly Field Running = fields.Boolean("running", "游戏中");
    public static readonly Field Version = fields.String("version", "版本");

    /// <summary>For the page only: <see cref="TitleOf"/>.</summary>
    public static readonly Field Title = fields.String("title", "标题").Ignore();

    /// <summary>For the page only: this game's version, beside that of a room that has another one.</summary>
    public static readonly Field OwnVersion = fields.String("ownVersion", "本机版本").Ignore();

    /// <summary>A map of the game itself, which every copy has. Only maps of the workshop have the time of a version.</summary>
    public static bool IsShipped(Json map) => map[CustomMapInfo.VersionTime].Int == 0;

    /// <summary>
    /// What a room is called until its master names it. This form travels, so that everybody reads it in their own language.
    /// </summary>
    public static string NameAfter(Json master) => master["user"]["name"].Text + NameEnding;

    /// <summary>The master has not named the room.</summary>
    public static bool IsUnnamed(Json room) => room[RoomName].Text == NameAfter(room[PlayerData][0]);

    /// <summary>The name as it is shown.</summary>
    public static string TitleOf(Json room)
    {
        if (!IsUnnamed(room))
            return room[RoomName].Text;
        return room[RoomAnonymous].Flag
            ? Texts.Translate("ROOM_ANONYMOUS_NAME")
            : room[PlayerData][0]["user"]["name"].Text + Texts.Translate(NameEnding);
    }

    /// <summary>Empty for a room without one. A record from the network holds null then.</summary>
    public static string PasswordOf(Json room) => room[RoomPassword].IsText ? room[RoomPassword].Text : "";
}

public static class PlayerRoomPlayerInfo
{
    public const string UI_KEY = "PlayerRoomPlayerInfo";
    public const string UI_LABEL = "玩家房间玩家信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field IsMaster = fields.Boolean("isMaster", "是房主");
    public static readonly Field IsReady = fields.Boolean("isReady", "已经准备");
    public static readonly Field IsSelf = fields.Boolean("isSelf", "是自己");

    /// <summary>Names the player in an anonymous room.</summary>
    public static readonly Field Num = fields.Int("num", "编号");

    /// <summary>For the page only: the player's line is broken.</summary>
    public static readonly Field IsAway = fields.Boolean("isAway", "掉线").Ignore();

    /// <summary>For the page only: the name of the seat's colour, a name that no other seat has, and the name and model of its commander.</summary>
    public static readonly Field Colour = fields.String("colour", "颜色").Ignore();
    public static readonly Field ShownName = fields.String("shownName", "显示的名称").Ignore();
    public static readonly Field ComputerName = fields.String("computerName", "电脑名").Ignore();
    public static readonly Field CharacterName = fields.String("characterName", "角色名").Ignore();
    public static readonly Field CharacterKey = fields.String("characterKey", "角色key").Ignore();
}

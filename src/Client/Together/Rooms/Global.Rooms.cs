namespace project.game;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.game.component;

// Seating in rooms that players make. "aiData" holds the map's own slots and "playerData" the people, the master first.
// From both comes the slot list "roomData"."playerList", which the match is built from.
public static partial class Global
{
    /// <summary>The local player as others see them in a room.</summary>
    public static Json MakeUser()
    {
        var profile = GameSingleManager.single;
        var trophies = profile.GetCharacterAttr(profile.GetSelectCharacterId(), ProfileAttr.Trophy);
        return profile.BuildPlayerData().With("trophy", trophies);
    }

    public static Json FormatPlayer(Json player) =>
        player.With("isUser", true).With("user", MakeUser().With("id", player["id"]));

    /// <summary>Completes a room that is made from a map, and seats the players.</summary>
    public static Json FormatRoom(Json room)
    {
        if (!room["roomData"].Exists)
        {
            var mapData = room["mapInfo"]["data"];
            // A room that only changes its map keeps its name.
            if (!room["roomName"].Exists)
                room["roomName"] = PlayerRoomInfo.NameAfter(room["playerData"][0]);
            room["roomData"] = mapData.Copy();
            room["version"] = GameCenter.GetVersion();
            room["playerTotal"] = MapSlots(room).Count;
            room["aiData"] = Json.List(MapSlots(room).Copy());
        }
        room["playerNumber"] = room["playerData"].Count;
        FillSlots(room, room["playerData"]);
        return room;
    }

    /// <summary>
    /// Gives a player who joins or changes a slot. Whoever asks for that of another player keeps the own one, and without one
    /// gets the first that is free. The seat's team is what the master has made it.
    /// </summary>
    public static Json CheckPlayer(Json room, Json player)
    {
        if (room["playerData"].Count == 0)
            return TakeSeat(player, MapSlots(room)[0]["identity"], MapSlots(room)[0]);

        var slots = room["roomData"]["playerList"];
        var wanted = FindSlot(slots, player["identity"].Int);
        if (wanted >= 0 && (!slots[wanted]["isUser"].Flag || slots[wanted]["id"].Text == player["id"].Text))
            return TakeSeat(player, player["identity"], slots[wanted]);
        // A seat that the map does not have counts as none: its player would be in the room, but in no list.
        if (GetPlayer(room, player) is { } seated && FindSlot(slots, seated["identity"].Int) >= 0)
            return TakeSeat(player, seated["identity"], seated);
        var free = slots.ToList().FindIndex(slot => !slot["isUser"].Flag);
        return free < 0 ? player.With("identity", 0) : TakeSeat(player, slots[free]["identity"], slots[free]);
    }

    /// <summary>
    /// Takes over who of the network's members is ready, and removes who has left. The master always stays.
    /// </summary>
    public static Json RefreshRoom(Json room, Json players)
    {
        var playerData = room["playerData"];
        foreach (var entry in playerData.Skip(1).ToList())
        {
            var member = FindPlayer(entry["id"].Text, players);
            if (member < 0)
                playerData.Remove(entry);
            else
                entry["isReady"] = players[member]["isReady"];
        }
        return room;
    }

    /// <summary>The position of the entry with this id; -1 when there is none.</summary>
    public static int FindPlayer(string id, Json list) => list.ToList().FindIndex(entry => entry["id"].Text == id);

    /// <summary>The position of the slot with this identity; 0 when there is none.</summary>
    public static int GetIdentityIndex(Json playerList, int identity) => Math.Max(0, FindSlot(playerList, identity));

    public static Json? GetPlayer(Json room, string id) =>
        room["playerData"].FirstOrDefault(entry => entry["id"].Text == id);

    public static Json? GetPlayer(Json room, Json player) => GetPlayer(room, player["id"].Text);

    private static Json MapSlots(Json room) => room["mapInfo"]["data"]["playerList"];

    private static int FindSlot(Json slots, int identity) =>
        slots.ToList().FindIndex(slot => slot["identity"].Int == identity);

    private static Json TakeSeat(Json player, Json identity, Json groupSource) =>
        player.With("identity", identity).With("data", Json.Object().With("group", groupSource["data"]["group"]));

    /// <summary>Builds the slot list. A player who joined a full room has no slot and is skipped.</summary>
    private static void FillSlots(Json room, IEnumerable<Json> players)
    {
        var slots = Json.List(room["aiData"].Copy());
        foreach (var player in players)
        {
            var index = FindSlot(slots, player["identity"].Int);
            if (index >= 0)
                slots[index] = room["roomAnonymous"].Flag ? WithoutName(player) : player;
        }
        room.ObjectAt("roomData")["playerList"] = slots;
    }

    private static Json WithoutName(Json player)
    {
        var shown = player.Copy();
        if (shown["user"].IsObject)
            shown["user"]["name"] = Texts.Translate("玩家-{0}", player["num"].Int);
        return shown;
    }
}

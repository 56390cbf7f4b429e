namespace project.game.component;

using Game;
using Game.Defines;
using Hexmarch;
using Kiv;
using project.game.define;
using Member = PlayerRoomPlayerInfo;
using Room = PlayerRoomInfo;

/// <summary>Fills in what a room's record has for the pages only, and what never travels.</summary>
public static class RoomDisplay
{
    /// <summary>The title, and the picture of a map that was not published: it is taken from the map itself.</summary>
    public static void FillRoom(Json room)
    {
        room[Room.Title] = Room.TitleOf(room);
        var map = room[Room.MapInfo];
        if (map.IsObject && Room.IsShipped(map))
            map[ShippedMaps.File] = global::Game.Global.MatchMapWithId(map[CustomMapInfo.No].Text);
    }

    /// <summary>A name that no other seat has, the colour and the commander.</summary>
    public static void FillSeats(Json room)
    {
        NumberNames(room);
        foreach (var seat in room[Room.RoomData]["playerList"])
        {
            seat[Member.Colour] = $"Player{seat["identity"].Int}";
            seat[Member.ComputerName] = GameLogicModule.ComputerName(seat["identity"].Int);
            var commander = seat["isUser"].Flag ? seat["user"] : seat["data"];
            var character = CharacterOf(commander);
            seat[Member.CharacterName] = character["name"];
            // A skin has a photograph of its own.
            seat[Member.CharacterKey] =
                GameCoreManager.single.GetStrengthen(commander["characterSkin"].Int)?.Key ?? character["key"];
        }
    }

    /// <param name="side">A person's loadout or a computer player's settings. Without a commander it has the first.</param>
    public static Json CharacterOf(Json side) =>
        Define.GetRefererData("character", $"{Math.Max(1, side["characterId"].Int)}");

    /// <summary>Whoever joined first has the name alone. By seats, a stranger could take it from a friend.</summary>
    private static void NumberNames(Json room)
    {
        var members = room[Room.PlayerData].Select(member => member[Member.Id].Text).ToList();
        var names = new Dictionary<string, int>();
        foreach (var seat in room[Room.RoomData]["playerList"].Where(seat => seat["isUser"].Flag).OrderBy(JoinedAs))
        {
            var name = seat["user"]["name"].Text;
            var number = names.GetValueOrDefault(name) + 1;
            names[name] = number;
            seat[Member.ShownName] = number == 1 ? name : $"{name} ({number})";
        }

        int JoinedAs(Json seat) => members.IndexOf(seat[Member.Id].Text);
    }
}

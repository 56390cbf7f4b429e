namespace project.game;

using System.Collections;
using Hexmarch;
using Kiv;
using Kiv.Halvex.Network;
using project.game.component;
using project.game.define;
using project.game.request;

// Rooms and players as they travel over the network: one positional MessagePack array each.
public static partial class Global
{
    private const string PasswordKey = "roomPassword";

    /// <summary>Twice the sides of the largest map. A stranger's record can list thousands, which would take seconds to seat.</summary>
    private const int MostSeats = 16;
    private const int MostValues = 5000;

    public static readonly Field[] SerializePlayerFields =
    [
        WireField("id", FieldType.String),
        WireField("identity", FieldType.Int),
        WireField("isUser", FieldType.Boolean),
        WireField("user", FieldType.Struct, MapPlayerUser.fields),
        WireField("data", FieldType.Struct, MapPlayerData.fields),
        WireField("isMaster", FieldType.Boolean),
        WireField("isReady", FieldType.Boolean),
        WireField("num", FieldType.Int),
    ];

    public static readonly Field[] SerializeRoomDataFields =
    [
        WireField("statusShow", FieldType.Boolean),
        WireField("viewShow", FieldType.Boolean),
        WireField("infinite", FieldType.Boolean),
        WireField("seed", FieldType.Int),
        WireField("gameTime", FieldType.Int),
    ];

    public static readonly Field[] SerializeRoomFields =
    [
        WireField("id", FieldType.String),
        WireField("roomName", FieldType.String),
        WireField("roomNumber", FieldType.String),
        WireField("playerNumber", FieldType.Int),
        WireField("playerTotal", FieldType.Int),
        WireField("mapInfo", FieldType.Struct, CustomMapInfo.fields),
        WireField("roomData", FieldType.Struct, SerializeRoomDataFields),
        WireField("playerData", FieldType.List, SerializePlayerFields),
        WireField("aiData", FieldType.List, SerializePlayerFields),
        WireField("running", FieldType.Boolean),
        WireField("version", FieldType.String),
        WireField(PasswordKey, FieldType.String).AllowNull(),
        WireField("roomAnonymous", FieldType.Boolean).AllowNull(),
        WireField("mode", FieldType.String).AllowNull(),
    ];

    /// <summary>Installs the rules of seating and the codecs. The room host calls it too.</summary>
    public static void InitRoomFormat()
    {
        PlayerRoomComponent.RegisterFormat(FormatRoom, FormatPlayer);
        PlayerRoomComponent.RegisterCheck(CheckPlayer);
        PlayerRoomComponent.RegisterRefresh(RefreshRoom);
        RoomDataSerializer.SerializeRoom = SerializeRoomData;
        RoomDataSerializer.DeserializeRoom = DeserializeRoomData;
        RoomDataSerializer.SerializePlayer = SerializePlayerData;
        RoomDataSerializer.DeserializePlayer = DeserializePlayerData;
    }

    /// <summary>
    /// Gives a waiting room a new seed, in the given object too, and encodes it. A running room keeps its seed: the
    /// master must play with the one that the others were sent.
    /// </summary>
    public static byte[] SerializeRoomData(Json room)
    {
        var roomData = room.ObjectAt("roomData");
        if (!room["running"].Flag || roomData["seed"].Int == 0)
            roomData["seed"] = DateTools.GetNowTime();
        return Wire.Encode(Define.Compact(SerializeRoomFields, room));
    }

    /// <summary>The room with its slot list rebuilt. Throws for bytes that are no room.</summary>
    public static Json DeserializeRoomData(byte[] data)
    {
        var room = ParseRoom(data);
        CheckSeats(room["playerData"]);
        CheckSeats(room["aiData"]);
        CheckSeats(MapSlots(room));
        // Only a battle's result has the details of a side.
        foreach (var side in MapSlots(room))
            side.Remove("detail");
        CleanText(room, "roomName", ForeignText.LongestTitle);
        CleanText(room, "version", ForeignText.LongestName);
        CleanText(room, PasswordKey, ForeignText.LongestName);
        CleanText(room["mapInfo"], "name", ForeignText.LongestTitle);
        CleanText(room["mapInfo"], "title", ForeignText.LongestTitle);
        CleanText(room["mapInfo"], "desc", ForeignText.LongestDescription);
        foreach (var player in room["playerData"].Concat(room["aiData"]))
            CleanText(player["user"], "name", ForeignText.LongestName);
        // A battle of an unknown kind would have no result, and so no end.
        if (room["mapInfo"]["classes"] is { Exists: true, Text: not "stage" })
            room["mapInfo"]["classes"] = "battle";
        MapRequest.TranslateName(room["mapInfo"]);
        if (room["aiData"].Exists)
            FillSlots(room, room["playerData"].Copy());
        return room;
    }

    public static byte[] SerializePlayerData(Json player) => Wire.Encode(Define.Compact(SerializePlayerFields, player));

    public static Json DeserializePlayerData(byte[] data)
    {
        var elements = Wire.Require<object?[]>(data);
        if (CountValues(elements) > RoomLimits.ValuesOfMember)
        {
            throw new InvalidDataException(
                $"the record of the player has more than {RoomLimits.ValuesOfMember} values"
            );
        }
        var player = Define.Parse(SerializePlayerFields, elements);
        CleanText(player["user"], "name", ForeignText.LongestName);
        return player;
    }

    private static void CheckSeats(Json seats)
    {
        if (seats.Count > MostSeats || seats.Any(seat => !seat.IsObject))
            throw new InvalidDataException($"the seats of the room are no list of at most {MostSeats} players");
    }

    private static void CleanText(Json owner, string key, int letters)
    {
        if (owner[key].Exists)
            owner[key] = ForeignText.Clean(owner[key].Text, letters);
    }

    private static Field WireField(string key, FieldType type, IReadOnlyList<Field>? nested = null) =>
        new()
        {
            key = key,
            type = type,
            fields = nested,
        };

    private static Json ParseRoom(byte[] data)
    {
        var elements = Wire.Require<object?[]>(data);
        if (CountValues(elements) > MostValues)
            throw new InvalidDataException($"the record of the room has more than {MostValues} values");
        if (LogTools.debug && LogTools.settings.process)
            LogElements(elements);
        return Define.Parse(SerializeRoomFields, elements);
    }

    /// <summary>Two bytes of a record can name a row of the game's tables, which is a thousand times as long.</summary>
    private static int CountValues(object? value) =>
        value switch
        {
            object?[] list => 1 + list.Sum(CountValues),
            IDictionary map => 1 + map.Values.Cast<object?>().Sum(CountValues),
            _ => 1,
        };

    private static void LogElements(object?[] elements)
    {
        LogTools.Process("[Global] DeserializeRoomData compact len={0}", [elements.Length]);
        foreach (var (index, element) in elements.Index())
        {
            var shown = element switch
            {
                null => "null",
                _ when SerializeRoomFields.ElementAtOrDefault(index)?.key == PasswordKey => "",
                byte[] bytes => $"byte[{bytes.Length}]",
                object?[] list => $"object[{list.Length}]",
                _ => element,
            };
            LogTools.Process("[Global]   [{0}] type={1} value={2}", [index, element?.GetType().Name ?? "null", shown]);
        }
    }
}

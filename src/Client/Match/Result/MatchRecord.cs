namespace Game.Spaces;

using Game.Basics;
using Game.Defines;
using Game.Managers;
using Hexmarch;
using Kiv;

/// <summary>How the local player's match ended; without a status when the program ended first.</summary>
internal readonly record struct MatchOutcome(GamePlayer.Status? Status, int Score, float Seconds);

/// <summary>
/// A stored match: a file with the commands of all frames, and a description in the profile from which the replay
/// selects the same map and loadout again.
/// </summary>
internal static class MatchRecord
{
    public static readonly string[] LoadoutKeys =
    [
        "characterId",
        "characterLevel",
        "characterSkin",
        "buildConfig",
        "heroList",
    ];

    private const string FramesEntry = "data";

    private static GameSingleManager Profile => GameSingleManager.single;

    /// <summary>What it takes to build the selected map's world again, for a new record.</summary>
    public static Json Describe(BaseMap map)
    {
        var now = DateTools.GetNowTime();
        var record = Json.Object()
            .With(
                "id",
                Math.Max(now, Profile.GetRecords().Select(record => record["id"].Int + 1).DefaultIfEmpty().Max())
            )
            .With("mapId", map.Id)
            .With("mapType", Profile.GetMapType())
            .With("characterId", Profile.CurrentCharacterId())
            .With("timestamp", now)
            .With("version", GameCenter.GetVersion());
        DescribeMap(record, map);
        var player = Profile.BuildPlayerData();
        foreach (var key in LoadoutKeys)
            record[key] = player[key].Copy();
        return record;
    }

    /// <param name="record">from <see cref="Describe"/></param>
    public static void Save(Json record, MatchOutcome outcome, object?[] frames)
    {
        var file = Global.RecordWithId(record["id"].Int);
        Manager.SaveToZip(file, new SavedMap { [FramesEntry] = PackedBytes.Write(frames) });
        var result = outcome.Status switch
        {
            GamePlayer.Status.Success => "success",
            GamePlayer.Status.Fail => "fail",
            null => "interrupted",
            _ => "finish",
        };
        Profile.SaveRecord(
            record.With("duration", (int)outcome.Seconds).With("result", result).With("score", outcome.Score)
        );
    }

    /// <summary>Throws an <see cref="InvalidDataException"/> when the file holds no frames.</summary>
    public static object?[] FramesOf(SavedMap entries) =>
        entries.TryGetValue(FramesEntry, out var frames)
            ? PackedBytes.Read<object?[]>(frames)
            : throw new InvalidDataException("the record has no frames");

    /// <summary>Selects the record's map. Throws an <see cref="InvalidDataException"/> when it does not name one.</summary>
    public static void RestoreRecordData(Json record)
    {
        using var batch = CacheTools.BatchPlayer();
        var id = record["mapId"].Int;
        switch (record["mapType"].Text)
        {
            case MapTypes.Single:
                Profile.SelectSingleMap(id);
                break;
            case MapTypes.Challenge:
                Profile.SelectChallengeMap(id, record["mapMode"].Exists ? record["mapMode"].Text : AiModes.Easy);
                break;
            case MapTypes.Endless:
                Profile.SelectEndlessMap(id);
                break;
            case MapTypes.Local when record["localMap"].Exists:
                Profile.SelectLocalMap(record["localMap"]["id"].Int);
                break;
            case MapTypes.Custom when record["customMap"].Exists:
                Profile.SelectCustomMap(record["customMap"]);
                break;
            case MapTypes.Room when record["roomInfo"].Exists:
                Profile.SelectRoomInfo(record["roomInfo"]);
                break;
            case MapTypes.Match or MapTypes.Ranked when record["matchInfo"].Exists:
                Profile.SetMapType(record["mapType"].Text);
                Profile.SaveMatchInfo(record["matchInfo"]);
                break;
            default:
                throw new InvalidDataException($"the record {record["id"].Int} does not name its map");
        }
    }

    private static void DescribeMap(Json record, BaseMap map)
    {
        switch (map)
        {
            case ChallengeMap:
                record
                    .With("mapName", map.Name)
                    .With("mapMode", Profile.GetMapMode())
                    .With("difficulty", map.Difficulty);
                break;
            case EndlessMap:
                record.With("mapName", map.Name).With("difficulty", map.Difficulty);
                break;
            case CustomMap:
                var workshopMap = Profile.GetSelectCustomMap();
                NameAfter(workshopMap).With("customMap", workshopMap);
                break;
            case RoomMap:
                var room = WithoutPassword(Profile.GetRoomInfo());
                NameAfter(room["mapInfo"]).With("roomInfo", room);
                break;
            case MatchMap match:
                record
                    .With("mapName", map.Name)
                    .With("mapId", match.MapId.Length > 0 ? match.MapId : $"{map.Id}")
                    .With("matchMode", match.Mode.Length > 0 ? match.Mode : MapTypes.Match)
                    .With("matchInfo", WithoutPassword(Profile.GetMatchInfo()));
                break;
        }

        Json NameAfter(Json info) =>
            record
                .With("mapName", info["title"].IsText ? info["title"].Text : info["name"].Text)
                .With("mapClasses", info["classes"].Text);
    }

    private static Json WithoutPassword(Json room)
    {
        var copy = room.Copy();
        copy.Remove("roomPassword");
        return copy;
    }
}

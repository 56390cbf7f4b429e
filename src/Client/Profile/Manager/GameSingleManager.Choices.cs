namespace Game.Managers;

using Game.Defines;
using Hexmarch;
using Kiv;

// What the menus choose for the next match. The battle scene reads the map type first, then that type's choice.
public sealed partial class GameSingleManager
{
    private const int HighestLocalSeed = 99998;

    /// <summary>The table row of the chosen lesson. It is not stored.</summary>
    public Json? _singleMapInfo;

    /// <summary>One of <see cref="MapTypes"/>.</summary>
    public string GetMapType() => ReadText(StoreKey.MapType, MapTypes.Challenge);

    public void SetMapType(string key) => Remember(StoreKey.MapType, key);

    public string GetMapMode() => ReadText(StoreKey.MapMode, AiModes.Easy);

    public void SetMapMode(string key) => Remember(StoreKey.MapMode, key);

    public int GetDifficulty() => ReadInt(StoreKey.Difficulty);

    public void SetDifficulty(int difficulty) => Remember(StoreKey.Difficulty, difficulty);

    public int GetSelectSingleMapId() => ReadInt(StoreKey.SingleMap, 1);

    public void SelectSingleMap(int id) => ChooseMap(MapTypes.Single, StoreKey.SingleMap, id);

    public void SetSingleMapInfo(Json? info) => _singleMapInfo = info;

    public int GetSelectChallengeMapId() => ReadInt(StoreKey.ChallengeMap, 1);

    public void SelectChallengeMap(int id) => ChooseMap(MapTypes.Challenge, StoreKey.ChallengeMap, id);

    public void SelectChallengeMap(int id, string mode)
    {
        using var batch = CacheTools.BatchPlayer();
        SetMapMode(mode);
        SelectChallengeMap(id);
    }

    /// <summary>Chooses the next map, on the same difficulty or on the hardest that is open there.</summary>
    public void NextChallengeMap()
    {
        var next = GetSelectChallengeMapId() + 1;
        if (next > Tables.GetChallengeMapList().Count)
            return;
        using var batch = CacheTools.BatchPlayer();
        Remember(StoreKey.ChallengeMap, next);
        string[] modes = [GetMapMode(), AiModes.Hard, AiModes.Easy];
        SetMapMode(modes.First(mode => LockOf(next, mode) == Refusal.None));
    }

    /// <summary>What a campaign map's difficulty waits for: a win on the one before.</summary>
    public string LockOf(int challengeMapId, string mode)
    {
        var times = challengeMapMap[$"{challengeMapId}"];
        return mode switch
        {
            AiModes.Hard when !times.Exists => Refusal.NotWonOnNormal,
            AiModes.Hell when times[HardTime].Number == 0 => Refusal.NotWonOnHard,
            _ => Refusal.None,
        };
    }

    public int GetSelectEndlessMapId() => ReadInt(StoreKey.EndlessMap, 1);

    public void SelectEndlessMap(int id) => ChooseMap(MapTypes.Endless, StoreKey.EndlessMap, id);

    public Json GetRoomInfo() => ReadObject(StoreKey.RoomInfo);

    public void SelectRoomInfo(Json obj) => ChooseMap(MapTypes.Room, StoreKey.RoomInfo, obj);

    public int GetSelectMatchMapId() => ReadInt(StoreKey.MatchMap, 1);

    public string GetSelectMatchZipId() => ReadText(StoreKey.MatchZip);

    /// <summary>
    /// Chooses a match against the computer: with no match description stored, the battle scene builds a local one.
    /// </summary>
    public void SelectMatchMap(int id, string? zipId = null)
    {
        using var batch = CacheTools.BatchPlayer();
        ChooseMap(MapTypes.Match, StoreKey.MatchMap, id);
        Remember(StoreKey.MatchZip, zipId ?? "");
        SaveMatchInfo(Json.Object());
    }

    /// <summary>Takes the matchmaking service's notice that a match was found.</summary>
    public void SelectMatchInfo(Json obj)
    {
        using var batch = CacheTools.BatchPlayer();
        SetMapType(MapTypes.Match);
        if (obj["roomInfo"] is not { IsObject: true } room)
        {
            LogTools.Error("[SelectMatchInfo] 客户服务端 roomInfo 为空，无法进入匹配");
            return;
        }
        var logged = room.Copy();
        logged.Remove("roomPassword");
        LogTools.Process("[SelectMatchInfo] 使用客户服务端 roomInfo:\n{0}", [logged.ToReadableString()]);
        SaveMatchInfo(room);
    }

    public Json GetMatchInfo() => ReadObject(StoreKey.MatchInfo);

    public void SaveMatchInfo(Json info) => Remember(StoreKey.MatchInfo, info);

    /// <summary>"ranked" for a ranked match.</summary>
    public string GetMatchMode() => GetMatchInfo()["mode"] is { Exists: true } mode ? mode.Text : MapTypes.Match;

    public string GetMatchMapId() => GetMatchInfo()["mapId"] is { Exists: true } id ? id.Text : "";

    public int GetMatchPlayerNum()
    {
        var info = GetMatchInfo();
        if (info["playerData"] is { IsList: true, Count: > 0 } players)
            return players.Count;
        return info["playerCount"].Exists ? info["playerCount"].Int : 2;
    }

    /// <summary>The description of a match map that the player plays without a server. It is not stored.</summary>
    public Json BuildLocalMatchInfo(int mapId)
    {
        var mapInfo = Json.Object()
            .With("id", mapId)
            .With("name", $"MAP_MATCH_{mapId}")
            .With("map_no", "")
            .With("classes", "battle")
            .With("mode", MapTypes.Match)
            .With("type", "battle")
            .With("version_time", 0);
        var player = Json.Object()
            .With("identity", 1)
            .With("isUser", true)
            .With("isMaster", true)
            .With("isReady", true)
            .With("user", BuildPlayerData());
        return Json.Object()
            .With("mapInfo", mapInfo)
            .With("roomData", Json.Object().With("seed", DrawSeed()))
            .With("playerData", Json.List([player]))
            .With("playerCount", 1);
    }

    /// <summary>
    /// Call it before each match that is played and not watched. One against the computer is kept for the next battle, and a
    /// room of one has the seed of its map: both would deal the same cards again.
    /// </summary>
    public void RenewLocalSeed()
    {
        var (key, info) = GetMapType() switch
        {
            MapTypes.Match => (StoreKey.MatchInfo, GetMatchInfo()),
            MapTypes.Room => (StoreKey.RoomInfo, GetRoomInfo()),
            _ => ("", Json.Missing),
        };
        // The servers and the room have sent their seed to all players.
        if (!info["mapInfo"].Exists || info["id"].Text.Length > 0)
            return;
        info.ObjectAt("roomData")["seed"] = DrawSeed();
        Remember(key, info);
    }

    private static int DrawSeed() => Random.Shared.Next(1, HighestLocalSeed + 1);

    private void ChooseMap(string mapType, string key, int id)
    {
        using var batch = CacheTools.BatchPlayer();
        SetMapType(mapType);
        Remember(key, id);
    }

    private void ChooseMap(string mapType, string key, Json record)
    {
        using var batch = CacheTools.BatchPlayer();
        SetMapType(mapType);
        Remember(key, record);
    }
}

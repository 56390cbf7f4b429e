namespace Game.Spaces;

using Game.Defines;
using Game.Managers;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Backend;
using Kiv.Ashwyrm;

/// <summary>Turns what the menus have chosen in the profile into the description of the map that is played.</summary>
internal static class SelectedMap
{
    private static GameSingleManager Profile => GameSingleManager.single;
    private static GameCoreManager Tables => GameCoreManager.single;

    /// <summary>Throws an <see cref="InvalidDataException"/> when there is no such map.</summary>
    /// <param name="difficulty">the handicap of a campaign or endless map</param>
    public static BaseMap Resolve(int difficulty)
    {
        Tables.MapType = Profile.GetMapType() switch
        {
            MapTypes.Single => MapType.Single,
            MapTypes.Challenge => MapType.Challenge,
            MapTypes.Endless => MapType.Endless,
            MapTypes.Local => MapType.Local,
            MapTypes.Custom => MapType.Custom,
            MapTypes.Room => MapType.Room,
            MapTypes.Match or MapTypes.Ranked => MapType.Match,
            _ => Tables.MapType,
        };
        var map = Tables.MapType switch
        {
            MapType.Single => Lesson(),
            MapType.Challenge => Campaign(difficulty),
            MapType.Endless => Endless(difficulty),
            MapType.Local => Local(),
            MapType.Custom => Workshop(),
            MapType.Room => Room(),
            _ => Match(),
        };
        Tables.RealId = map.Id;
        Tables.EndType = map.EndType;
        Tables.TimeOut = map.TimeOut;
        Tables.Difficulty = map.Difficulty;
        Tables.AiMode = map.AiMode;
        if (map.Ai > 0)
            map.Seed = map.Ai;
        map.CommandMap = [];
        return map;
    }

    /// <summary>A copy: the difficulty of this match must not stay in the table for the next one.</summary>
    private static BaseMap Row<T>(int id)
        where T : BaseMap =>
        Tables.Get<T>(id)?.ForMatch() ?? throw new InvalidDataException($"there is no {typeof(T).Name} {id}");

    private static T Described<T>(Json record)
        where T : BaseMap, new()
    {
        var map = Tables.DefineModule!.Make<T>();
        map.SetData(record.Copy());
        map.AiMode = AiMode.Custom;
        return map;
    }

    private static BaseMap Lesson()
    {
        var map = Row<SingleMap>(Profile.GetSelectSingleMapId());
        map.path = Global.SingleMapWithId($"{map.Id}");
        return map;
    }

    private static BaseMap Campaign(int difficulty)
    {
        var map = Row<ChallengeMap>(Profile.GetSelectChallengeMapId());
        (map.AiMode, map.StatusShow, map.ViewShow) = Profile.GetMapMode() switch
        {
            AiModes.Easy => (AiMode.Easy, true, true),
            AiModes.Hard => (AiMode.Hard, false, true),
            AiModes.Hell => (AiMode.Hell, false, false),
            _ => (map.AiMode, map.StatusShow, map.ViewShow),
        };
        map.Difficulty = difficulty;
        map.path = Global.OfficialMapWithId($"{map.MapId}");
        return map;
    }

    private static BaseMap Endless(int difficulty)
    {
        var map = Row<EndlessMap>(Profile.GetSelectEndlessMapId());
        map.Difficulty = difficulty;
        map.InfiniteForAi = map.Difficulty >= 1;
        map.AiMode = map.Difficulty >= 1 ? AiMode.Hell : AiMode.Hard;
        map.StatusShow = true;
        map.path = Global.OfficialMapWithId($"{map.MapId}");
        return map;
    }

    private static BaseMap Local()
    {
        var map = Described<LocalMap>(
            Profile.GetSelectLocalMap() ?? throw new InvalidDataException("the own map is gone")
        );
        map.path = Global.LocalMapWithId($"{map.Id}");
        return map;
    }

    private static BaseMap Workshop()
    {
        var map = Described<CustomMap>(Profile.GetSelectCustomMap());
        map.path = Downloaded(map.No, map.Date);
        return map;
    }

    /// <summary>Each server numbers its maps by itself, and a stranger's could have the numbers of another's.</summary>
    private static string Downloaded(string no, DateTime version) =>
        Global.CustomMapWithId(Auth.IsLogin() ? no + KnownPlayers.Current?.Suffix : no, version);

    private static BaseMap Room()
    {
        var room = Profile.GetRoomInfo();
        var map = Described<RoomMap>(room);
        map.Single = map.PlayerNumber == 1;
        map.path = map.IsShipped ? Global.MatchMapWithId(map.No) : Downloaded(map.No, map.Date);
        Global.Anonymous = room["roomAnonymous"].Flag;
        return map;
    }

    private static BaseMap Match()
    {
        if (!Profile.GetMatchInfo()["mapInfo"].Exists)
            Profile.SaveMatchInfo(DrawLocalMatch());
        return MatchMap.OfRoom(Profile.GetMatchInfo());
    }

    /// <summary>The drawn file is part of the description, so that a restart and the replay find it again.</summary>
    private static Json DrawLocalMatch()
    {
        var id = Profile.GetSelectMatchMapId();
        if (id == 0)
            id = OneOf(Tables.GetMatchMapList()).Id;
        var file = Profile.GetSelectMatchZipId().Trim();
        if (file.Length == 0)
            file = Tables.GetMatchMap(id)?.MapFiles is { Length: > 0 } files ? OneOf(files).Trim() : $"{id}";
        var info = Profile.BuildLocalMatchInfo(id);
        info["mapInfo"]["map_no"] = file;
        return info;
    }

    private static T OneOf<T>(IReadOnlyList<T> choices) => choices[Random.Shared.Next(choices.Count)];
}

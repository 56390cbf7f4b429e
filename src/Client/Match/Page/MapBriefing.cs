namespace project.game.page;

using Game.Defines;
using Game.Managers;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.game.component;
using project.game.request;

/// <summary>What the player reads about the map: its goal, its rival, and what is special there.</summary>
public sealed class MapBriefing(SinglePage battle) : BattlePart(battle)
{
    /// <summary>The kind of map; empty until the match can be read.</summary>
    [StateKey]
    private const string MAP_TYPE = "mapType";

    [StateKey]
    private const string ONLINE = "online",
        MAP_TIP = "mapTip",
        GOAL = "goal",
        GOAL_SHOW = "goalShow",
        RIVAL_STRENGTH = "rivalStrength";

    private const float GoalSeconds = 20;

    protected internal override void OnMatchReady()
    {
        State[ONLINE] = IsOnline;
        State[MAP_TYPE] = IsMatch && Profile.GetMatchMode() == MapTypes.Ranked ? "Ranked" : $"{Tables.MapType}";
        State[MAP_INFO] = DescribeMap().Copy();
        Page.Log("Data", "Map", MapInfo.ToString());
        // The pause panel says what wins a match.
        if (IsMatch && Tables.GetMatchMap(MapInfo["id"].Int) is { } mode)
            MapInfo["desc"] = mode.Desc;
        State[GOAL] = GoalOfMap();
        if (Tables.MapType == MapType.Challenge)
        {
            ShowRivalStrength();
            GameCenter.single.OnLanguageEvent += ShowRivalStrength;
        }
        if (Tables.MapType is MapType.Challenge or MapType.Endless)
            ApplyFeatures();
        if (MapInfo["type"].Text is "score" or "defend")
            Handle.Get<Dock>().ShowScore();
        if (ReportedMap() is var (kind, key) && !Common.IsTest())
            MapRequest.StartPlayMap(kind, key, Ignore);
    }

    protected internal override void OnDestroy() => GameCenter.single.OnLanguageEvent -= ShowRivalStrength;

    /// <summary>It goes after a while, since it covers a part of the map. The pause menu names it again.</summary>
    public void ShowGoal()
    {
        var isTold = Tables.MapType is MapType.Challenge or MapType.Endless or MapType.Match || State[GOAL].Text != "";
        if (!isTold)
            return;
        Set(GOAL_SHOW, true);
        After(GoalSeconds, () => Set(GOAL_SHOW, false));
    }

    /// <summary>How the backend knows the map; null for the kinds of map whose plays it does not count.</summary>
    public (string Kind, string Key)? ReportedMap() =>
        Tables.MapType switch
        {
            MapType.Challenge => (MapTypes.Challenge, MapInfo["id"].Text),
            MapType.Endless => (MapTypes.Endless, MapInfo["id"].Text),
            MapType.Custom => (MapTypes.Custom, MapInfo["map_no"].Text),
            _ => null,
        };

    private void ShowRivalStrength()
    {
        var rival = Json.Object().With("aiMode", Profile.GetMapMode()).With("difficulty", Tables.Difficulty);
        Set(RIVAL_STRENGTH, AiModes.Describe(rival));
    }

    private static Json DescribeMap() =>
        Tables.MapType switch
        {
            MapType.Single => GameRequest.GetSingleMapInfo(Tables.RealId) ?? Json.Object(),
            MapType.Challenge => Define.GetRefererData("mapChallenge", $"{Tables.RealId}"),
            MapType.Endless => Define.GetRefererData("mapEndless", $"{Tables.RealId}"),
            MapType.Local => Profile.GetLocalMap(Tables.RealId) ?? Json.Object(),
            MapType.Custom => Profile.GetSelectCustomMap(),
            MapType.Room => Profile.GetRoomInfo()["mapInfo"],
            _ => Profile.GetMatchInfo()["mapInfo"],
        };

    /// <summary>The key of its text; empty where the map's own description says it.</summary>
    private string GoalOfMap()
    {
        if (PlayerService.single.GameLogicModule!.TargetBuild is not null)
            return "BATTLE_RACE_GOAL";
        if (Tables.MapType is MapType.Single or MapType.Endless or MapType.Match)
            return "";
        if (MapInfo["type"].Text == "defend")
            return "EDITOR_TYPE_DEFEND_NOTE";
        if (HasRebels())
            return "BATTLE_REBEL_GOAL";
        if (Has(BuildFamily.TeamBase))
            return "BATTLE_TEAM_GOAL";
        return IsRoomBattle ? "BATTLE_ROOM_GOAL" : "BATTLE_CAMPAIGN_GOAL";
    }

    /// <summary>Now, or as soon as an event of the map makes some.</summary>
    private static bool HasRebels() =>
        Has(BuildFamily.Rebel)
        || PlayerRequest.GetEventList()?.Any(mapEvent => mapEvent["actionParams"][0].Text == "Rebellion") == true;

    private static bool Has(string family) =>
        PlayerService.single.BetweenFrames(() =>
            PlayerService.single.GameLogicModule!.BuildList.Any(build => build.ParentKey == family)
        );

    private void ApplyFeatures()
    {
        foreach (var feature in MapInfo["features"])
        {
            var value = feature["value"];
            switch (feature["key"].Text)
            {
                case "Tip":
                    State[MAP_TIP] = value;
                    break;
                case "Teach":
                    Guide.ShowGuide(value.Text);
                    break;
                case "WaitTime":
                    State[BattleWarnings.WAIT_TIME] = value.Int * 1000;
                    break;
                case "BossTime" when Tables.MapType == MapType.Challenge:
                    State[BattleWarnings.BOSS_TIME] = value.Int;
                    break;
            }
        }
    }
}

namespace Game.Managers;

using Game.Defines;
using global::Core.Defines;
using Hexmarch;

// The end of a match. Each method records the progress and returns [kind, rewards, record, value, order], which the
// battle page reads as a MapEndInfo. The page gives the rewards with HandleResultTrack. Times come in as seconds.
public sealed partial class GameSingleManager
{
    private const string NormalTime = "time";
    private const string HardTime = "htime";
    private const string HellTime = "etime";
    private static readonly string[] TimeKeys = [NormalTime, HardTime, HellTime];

    /// <summary>The key of the current best on an endless map. A new version starts the records anew.</summary>
    public readonly string endlessVersion = "1";

    /// <summary>A victory has opened a campaign map that the list has not shown yet.</summary>
    private bool _hasOpenedMap;

    private enum EndKind
    {
        Defeat,
        Win,
        Score,
        Lesson,
        LocalMapCleared,
        Battle,
    }

    public object?[] EndSingle() => BattleResult(EndKind.Lesson);

    public object?[] End(SingleMap map) => BattleResult(EndKind.Lesson, rewards: map.Result);

    public object?[] Lose(SingleMap map) => BattleResult(EndKind.Defeat);

    /// <summary>Only the first win of a campaign map has rewards.</summary>
    public object?[] Win(ChallengeMap map, float time)
    {
        using var change = Change();
        var timeKey = map.AiMode switch
        {
            AiMode.Hard => HardTime,
            AiMode.Hell => HellTime,
            _ => NormalTime,
        };
        var previous = KeepBestTime(challengeMapMap.ObjectAt($"{map.Id}"), timeKey, time);
        SaveChallengeMap();

        var isFirstWin = GetFinishChallengeMapId() < map.Id;
        if (isFirstWin)
        {
            SetUserAttr(ProfileAttr.CampaignProgress, map.Id);
            FinishChallengeMap(map.Id);
            _hasOpenedMap = true;
        }

        CountWin(ProfileCounter.SingleClear);
        if (map.AiMode == AiMode.Hard)
            AddUserCustom(ProfileCounter.HardMode);
        if (map.AiMode == AiMode.Hell)
            AddUserCustom(ProfileCounter.NightmareMode);
        return BattleResult(EndKind.Win, Milliseconds(previous), Milliseconds(time), isFirstWin ? map.WinResult : null);
    }

    public object?[] Lose(ChallengeMap map)
    {
        _hasOpenedMap = false;
        return BattleResult(EndKind.Defeat);
    }

    /// <summary>Whether the last battles have opened a new campaign map; true only once for each.</summary>
    public bool TakeOpenedMap()
    {
        var hasOpenedMap = _hasOpenedMap;
        _hasOpenedMap = false;
        return hasOpenedMap;
    }

    public object?[] Win(EndlessMap map, float time)
    {
        using var change = Change();
        var previous = KeepBestTime(EndlessBests(map.Id), endlessVersion, time);
        SaveEndlessMap();
        CountWin(ProfileCounter.ChallengeClear);
        return BattleResult(EndKind.Win, Milliseconds(previous), Milliseconds(time));
    }

    public object?[] Lose(EndlessMap map) => BattleResult(EndKind.Defeat);

    /// <summary>Whoever gives up before the first point has not played the challenge.</summary>
    public object?[] End(EndlessMap map, int score)
    {
        var previous = endlessMapMap[$"{map.Id}"]["result"][endlessVersion].Int;
        if (score > 0)
        {
            using var change = Change();
            if (score > previous)
            {
                EndlessBests(map.Id)[endlessVersion] = score;
                SaveEndlessMap();
            }
            AddUserCustom(ProfileCounter.ChallengeClear);
        }
        return BattleResult(EndKind.Score, previous, score);
    }

    public object?[] Success(LocalMap map, float time)
    {
        MarkLocalMapCleared(map.Id, time);
        return BattleResult(EndKind.LocalMapCleared, value: Milliseconds(time));
    }

    public object?[] Fail(LocalMap map) => BattleResult(EndKind.Defeat);

    public object?[] End(LocalMap map, int score)
    {
        // Whoever scores nothing has not held out.
        if (score > 0)
            MarkLocalMapCleared(map.Id, time: null);
        return BattleResult(EndKind.Score, value: score);
    }

    public object?[] Success(CustomMap map, float time)
    {
        using var change = Change();
        CountWin(ProfileCounter.MapPlay);
        return BattleResult(EndKind.Win, map.Result, Milliseconds(time));
    }

    public object?[] Fail(CustomMap map) => BattleResult(EndKind.Defeat, map.Result);

    public object?[] End(CustomMap map, int score) => BattleResult(EndKind.Score, map.Result, score);

    public object?[] Success(RoomMap map, float time)
    {
        CountRoomMatch(map, won: true);
        return BattleResult(EndKind.Win, map.Result, Milliseconds(time));
    }

    public object?[] Fail(RoomMap map)
    {
        CountRoomMatch(map);
        return BattleResult(EndKind.Defeat, map.Result);
    }

    public object?[] End(RoomMap map, int score)
    {
        CountRoomMatch(map);
        return BattleResult(EndKind.Score, map.Result, score);
    }

    public object?[] Battle(RoomMap map, SideResult result)
    {
        CountRoomMatch(map, won: result == SideResult.Won);
        return BattleResult(EndKind.Battle, (int)result);
    }

    /// <param name="map">the match's map</param>
    /// <param name="result">how it has ended for the player</param>
    /// <param name="rank">his place, 0 for the first</param>
    public object?[] Battle(MatchMap map, SideResult result, int rank)
    {
        using var change = Change();
        AddUserCustom(ProfileCounter.MatchPlay);
        if (result == SideResult.Won && rank == 0)
            SetUserAttr(ProfileAttr.Championships, GetUserAttr(ProfileAttr.Championships) + 1);
        return BattleResult(EndKind.Battle, (int)result);
    }

    private static object?[] BattleResult(EndKind kind, int record = 0, int value = 0, object?[]? rewards = null)
    {
        var higherIsBetter = kind is EndKind.Score or EndKind.Lesson;
        return [(int)kind, rewards ?? [], record, value, higherIsBetter ? 1 : 0];
    }

    /// <summary>Stores the time when it is the first or the best, and returns the best before it.</summary>
    private static double KeepBestTime(Json bests, string key, float time)
    {
        var previous = bests[key].Number;
        if (previous == 0 || Seconds(time) < previous)
            bests[key] = Seconds(time);
        return previous;
    }

    // Both go through decimal so that 95.3 seconds are stored as 95.3 and come back as 95300, not 95299.
    private static double Seconds(float time) => (double)(decimal)time;

    private static int Milliseconds(float time) => Milliseconds(Seconds(time));

    private static int Milliseconds(double seconds) =>
        int.CreateSaturating(decimal.CreateSaturating(Math.Clamp(seconds, int.MinValue, int.MaxValue)) * 1000);

    private Json EndlessBests(int mapId) => endlessMapMap.ObjectAt($"{mapId}").ObjectAt("result");

    private void MarkLocalMapCleared(int id, float? time)
    {
        if (GetLocalMap(id) is not { } entry)
            return;
        entry["success"] = true;
        if (time is { } seconds)
            entry["time"] = Seconds(seconds);
        SaveLocalMap(entry);
        ChangeInfo();
    }

    /// <summary>The battle may have begun yesterday.</summary>
    private void CountWin(string counter)
    {
        InitUserDaily();
        AddUserCustom(ProfileCounter.DailyWin);
        AddUserCustom(counter);
    }

    private void CountRoomMatch(RoomMap map, bool won = false)
    {
        if (map.Single)
            return;
        using var change = Change();
        AddUserCustom(ProfileCounter.OnlinePlay);
        if (won)
            AddUserCustom(ProfileCounter.OnlineWin);
    }
}

namespace Game.Managers;

using Game.Defines;

// The player's bests on campaign and endless maps, as the map lists show them.
public sealed partial class GameSingleManager
{
    /// <summary>The farthest campaign map that the player has won.</summary>
    public int GetFinishChallengeMapId() => ReadInt(StoreKey.FinishedChallengeMap);

    public void FinishChallengeMap(int id) => Write(StoreKey.FinishedChallengeMap, id);

    /// <summary>By map id, the best times [normal, hard, hardest] in milliseconds.</summary>
    public Dictionary<string, object?> ChallengeMaps()
    {
        var result = new Dictionary<string, object?>();
        foreach (var map in Tables.GetChallengeMapList())
        {
            var times = challengeMapMap[$"{map.Id}"];
            if (times.Exists)
                result[$"{map.Id}"] = Array.ConvertAll(TimeKeys, object? (key) => Milliseconds(times[key].Number));
        }
        return result;
    }

    /// <summary>By map id and version, the best time in milliseconds or the best score.</summary>
    public Dictionary<string, Dictionary<string, int>> EndlessMaps() =>
        Tables
            .GetEndlessMapList()
            .Where(map => endlessMapMap[$"{map.Id}"].Exists)
            .ToDictionary(map => $"{map.Id}", BestsByVersion);

    public void ClearEndlessMap(int id, string version)
    {
        EndlessBests(id)[version] = 0;
        SaveEndlessMap();
    }

    private Dictionary<string, int> BestsByVersion(EndlessMap map)
    {
        if (map.EndType is not ("time" or "score"))
            return [];

        // Before there were versions, the best stood in the entry itself, under the name of the end type.
        var entry = endlessMapMap[$"{map.Id}"];
        var bests = AsObject(entry["result"]).Copy().With("0", entry[map.EndType].Number);
        return bests.Members.ToDictionary(
            best => best.Key,
            best => map.EndType == "time" ? Milliseconds(best.Value.Number) : best.Value.Int
        );
    }
}

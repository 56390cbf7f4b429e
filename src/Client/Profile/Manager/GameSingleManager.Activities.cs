namespace Game.Managers;

using Hexmarch;
using Kiv;

// Timed activities: key -> {"d": deadline in seconds, "claims": {slot: count}, "data": {...}}. They vanish after the
// deadline.
public sealed partial class GameSingleManager
{
    public const string EXPIRABLE_KEY = StoreKey.Expirable;

    public Json GetExpirableMap() => ReadObject(EXPIRABLE_KEY);

    public void SaveExpirableMap(Json map)
    {
        Write(EXPIRABLE_KEY, map);
        SyncUserData();
    }

    /// <summary>Removes the expired activities from the given map. True when there were any.</summary>
    public bool PruneExpirable(Json? map)
    {
        if (map is null)
            return false;
        var expired = map.Keys.Where(key => IsExpired(map[key])).ToList();
        foreach (var key in expired)
            map.Remove(key);
        return expired.Count > 0;
    }

    public int SafeInt(Json? node) => node?.Int ?? 0;

    /// <summary>
    /// The activity in the given map, made when it is missing. A deadline of 0 leaves the stored one.
    /// </summary>
    public Json EnsureActivityObj(Json map, string actKey, int deadline)
    {
        var activity = map.ObjectAt(actKey);
        if (deadline > 0)
            activity["d"] = deadline;
        return activity;
    }

    public void EnsureActivity(string actKey, int deadline) => ChangeActivity(actKey, deadline, _ => { });

    public Json? GetActivity(string actKey)
    {
        var activity = GetExpirableMap()[actKey];
        if (!activity.IsObject)
            return null;
        if (!IsExpired(activity))
            return activity;
        ClearActivity(actKey);
        return null;
    }

    public void ClearActivity(string actKey)
    {
        var map = GetExpirableMap();
        if (map.Remove(actKey))
            SaveExpirableMap(map);
    }

    public Json? GetActivityData(string actKey, string key) =>
        GetActivity(actKey)?["data"][key] is { IsMissing: false } value ? value : null;

    public void SetActivityData(string actKey, string key, Json value, int deadline) =>
        ChangeActivity(actKey, deadline, activity => activity.ObjectAt("data")[key] = value);

    public bool IsClaimed(string actKey, string slot) => GetClaimedSlots(actKey).Contains(slot);

    public List<string> GetClaimedSlots(string actKey)
    {
        var claims = GetActivity(actKey)?["claims"] ?? Json.Missing;
        return [.. claims.Keys.Where(slot => claims[slot].Int > 0)];
    }

    /// <summary>Marks a reward slot as claimed. False when it already was.</summary>
    public bool Claim(string actKey, string slot, int deadline)
    {
        var count = SafeInt(GetExpirableMap()[actKey]["claims"][slot]);
        if (count > 0)
            return false;
        ChangeActivity(actKey, deadline, activity => activity.ObjectAt("claims")[slot] = count + 1);
        return true;
    }

    public string ClaimActivity(string actKey, string slot, int deadline, object?[]? requires, object?[]? reward)
    {
        // A claim after the deadline would be pruned at once and could be repeated without end.
        if (IsPast(deadline) || !CheckRequire(requires))
            return Refusal.ConditionNotMet;
        using var change = Change();
        if (!Claim(actKey, slot, deadline))
            return Refusal.AlreadyClaimed;
        if (reward is { Length: > 0 })
            HandleReward(reward);
        return Refusal.None;
    }

    /// <summary>Relation triples from a list of [type, id, amount]; null when the node is no list.</summary>
    public object?[]? ParseRelationArray(Json? node) =>
        node is { IsList: true }
            ? [.. node.Select(entry => new RelationTriple(entry[0].Text, entry[1].Int, entry[2].Int).ToArray())]
            : null;

    private static bool IsExpired(Json activity) => IsPast(activity["d"].Int);

    private static bool IsPast(int deadline) => deadline > 0 && deadline < DateTools.GetNowTime();

    private void ChangeActivity(string actKey, int deadline, Action<Json> change)
    {
        var map = GetExpirableMap();
        change(EnsureActivityObj(map, actKey, deadline));
        SaveExpirableMap(map);
    }
}

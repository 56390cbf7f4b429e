namespace Game.Managers;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;

// The profile as one document, which the account backend mirrors.
public sealed partial class GameSingleManager
{
    private const string Changes = "changes";

    /// <summary>Counted among the changes: how often one device's profile has replaced what another had won.</summary>
    private const string Replaced = "replaced";

    /// <summary>The server's copy, when it was older than what the server had before.</summary>
    private Json? _olderCopy;

    /// <summary>Names this device in the counts. Guests once logged in with the id itself, so the backend must not keep that.</summary>
    private static string ThisDevice => StableHash.DigitsOf(Machine.DeviceId);

    /// <summary>The profile snapshot. Items, local maps, records and map choices stay on the device.</summary>
    public Json GetSaveUserData()
    {
        var expirable = GetExpirableMap();
        if (PruneExpirable(expirable))
            Remember(EXPIRABLE_KEY, expirable);
        return Json.Object()
            .With("titleList", GetUserTitleList())
            .With("userAttr", ToJson(GetOwnUserData()))
            .With("userCustom", ToJson(GetUserCustom()))
            .With("characterMap", ReadObject(StoreKey.CharacterMap))
            .With("characterSkin", ReadObject(StoreKey.CharacterSkin))
            .With("challengeMapMap", ReadObject(StoreKey.ChallengeMapMap))
            .With("endlessMapMap", ReadObject(StoreKey.EndlessMapMap))
            .With("buildConfig", ReadObject(StoreKey.BuildConfig))
            .With("strengthenMap", ReadObject(StoreKey.StrengthenMap))
            .With("newTaskFinish", GetFinishNewTaskIds())
            .With("dailyTaskFinish", GetFinishDailyTaskIds())
            .With("dailyTaskTime", GetDailyTaskTime())
            .With("achievementFinish", GetFinishAchievementIds())
            .With("selectCharacterId", GetSelectCharacterId())
            .With("finishChallengeMapId", GetFinishChallengeMapId())
            .With("changeTime", GetChangeTime())
            .With("guideFinish", ReadObject(StoreKey.GuideFlags))
            .With("preSelectPresets", ReadObject(StoreKey.Presets))
            .With("giftCodes", ReadList(StoreKey.GiftCodes))
            .With("expirable", expirable)
            .With(Changes, ReadObject(StoreKey.Changes));
    }

    /// <summary>
    /// Opens the profile at login, after the player store is loaded. The backend's copy replaces the device's values,
    /// unless it is empty or lacks what was won and bought here. Without an account nothing is sent afterwards.
    /// </summary>
    public void LoadUserData(Json data)
    {
        using var change = Change(isOwn: false);
        _paidRewards.Clear();
        var queue = UpdateQueueManager.single;
        queue.Enabled = Auth.IsLogin();
        if (data.Count > 0 && HasMore(ReadObject(StoreKey.StoredChanges), data[Changes]))
            _olderCopy = data.Copy();
        if (data.Count == 0 || KeepsOwnProfile(data))
        {
            queue.SetSnapshot(data);
        }
        else
        {
            ApplyNumbers(data);
            ApplyCollections(data);
            queue.SetSnapshot(GetSaveUserData());
            if (data["achievementScore"].Exists)
                SetAchievementScore(data["achievementScore"].Int);
        }
        InitData();

        // Also the first hero, so that the next copy names what was owned when its gold was counted.
        var isNew = data.Count == 0 && ReadObject(StoreKey.Changes).Count == 0;
        if (!isNew && data[StoreKey.HeroMap].ToString() != heroMap.ToString())
            queue.QueueUpdate(StoreKey.HeroMap, heroMap);
        var lessons = ReadText(StoreKey.FinishedLessons);
        if (lessons != data[StoreKey.FinishedLessons].Text)
            queue.QueueUpdate(StoreKey.FinishedLessons, lessons);
    }

    /// <summary>
    /// The server's copy of the profile, once after it was older than what the server had before. The device's own goes on, and the menu
    /// asks the player whose progress counts.
    /// </summary>
    public Json? TakeOlderCopy()
    {
        var copy = _olderCopy;
        _olderCopy = null;
        return copy;
    }

    /// <summary>The player wants the server's copy after all.</summary>
    public void UseCopy(Json copy)
    {
        using var change = Change();
        ApplyNumbers(copy);
        ApplyCollections(copy);
        InitData();
        SaveHero();
    }

    /// <summary>Queues what has changed; the queue sends it within a few seconds.</summary>
    public void SyncUserData(Action<bool>? callback = null) =>
        UpdateQueueManager.single.CollectUpdates(GetSaveUserData(), callback);

    public void SyncUserDataNow(Action<bool>? callback = null)
    {
        SyncUserData();
        UpdateQueueManager.single.FlushUpdates(callback);
    }

    public int GetChangeTime() => ReadInt(StoreKey.ChangeTime);

    /// <summary>Counts a change that this device has made. <see cref="Change"/> does it.</summary>
    public void SaveChangeTime()
    {
        SaveChangeTime(DateTools.GetNowTime());
        var changes = ReadObject(StoreKey.Changes);
        Remember(StoreKey.Changes, changes.With(ThisDevice, changes[ThisDevice].Int + 1));
    }

    public void SaveChangeTime(int time) => Remember(StoreKey.ChangeTime, time);

    public int GetLogTime() => ReadInt(StoreKey.LogTime);

    public void SaveLogTime(int time) => Remember(StoreKey.LogTime, time);

    /// <summary>Whether the profile changed after the last <see cref="Saved"/>, to the second.</summary>
    public bool IsChange() => GetLogTime() < GetChangeTime();

    public void Saved() => SaveLogTime(GetChangeTime());

    /// <summary>
    /// The servers may have been away, or the game killed, before a change was uploaded. So each profile counts the changes
    /// of every device that it has seen. When two devices hold changes that the other has not seen, the profile with more
    /// experience stays, and the player is told.
    /// </summary>
    private bool KeepsOwnProfile(Json copy)
    {
        // This reads every value, and the backend's copy repairs a damaged one.
        var damagedBefore = _damagedValues;
        ReadObject(StoreKey.HeroMap);
        var own = GetSaveUserData();
        // This device's progress was the one that had to go.
        if (own[Changes].Count > 0 && copy[Changes][Replaced].Int > own[Changes][Replaced].Int)
            _notice = Refusal.PlayedElsewhere;
        if (_damagedValues > damagedBefore || !HasMore(own[Changes], copy[Changes]))
            return false;
        if (!HasMore(copy[Changes], own[Changes]))
            return true;

        _notice = Refusal.PlayedElsewhere;
        var xp = $"{GetUserAttrId(ProfileAttr.Xp)}";
        if (own["userAttr"][xp].Int <= copy["userAttr"][xp].Int)
            return false;
        foreach (var (device, count) in copy[Changes].Members)
            own[Changes][device] = Math.Max(count.Int, own[Changes][device].Int);
        own[Changes][Replaced] = own[Changes][Replaced].Int + 1;
        Write(StoreKey.Changes, own[Changes]);
        return true;
    }

    private static bool HasMore(Json changes, Json others) =>
        changes.Keys.Any(device => changes[device].Int > others[device].Int);

    private void ApplyNumbers(Json data)
    {
        ForEachId(data["userAttr"], (id, value) => SetUserAttr(id, value + CountedByServer(id)));
        ForEachId(data["userCustom"], SetUserCustom);
        SetDailyTaskTime(data["dailyTaskTime"].Int);
        SelectCharacter(data["selectCharacterId"].Int);
        FinishChallengeMap(data["finishChallengeMapId"].Int);
        SaveChangeTime(data["changeTime"].Int);
    }

    private void ApplyCollections(Json data)
    {
        // These are replaced even when the copy lacks them.
        Write(StoreKey.Changes, AsObject(data[Changes]));
        Write(StoreKey.CharacterMap, AsObject(data["characterMap"]));
        Write(StoreKey.CharacterSkin, AsObject(data["characterSkin"]));
        Write(StoreKey.ChallengeMapMap, AsObject(data["challengeMapMap"]));
        Write(StoreKey.EndlessMapMap, AsObject(data["endlessMapMap"]));
        Write(StoreKey.BuildConfig, AsObject(data["buildConfig"]));
        SetNewTaskIds(AsList(data["newTaskFinish"]));
        SetDailyTaskIds(AsList(data["dailyTaskFinish"]));
        Write(StoreKey.GiftCodes, AsList(data["giftCodes"]));

        ApplyWhenPresent(StoreKey.TitleList, data["titleList"], AsList);
        ApplyWhenPresent(StoreKey.FinishedAchievements, data["achievementFinish"], AsList);
        ApplyWhenPresent(StoreKey.GuideFlags, data["guideFinish"], AsObject);
        ApplyWhenPresent(StoreKey.Presets, data["preSelectPresets"], AsObject);
        ApplyWhenPresent(EXPIRABLE_KEY, data["expirable"], AsObject);

        // Older versions sent a list of ids; the map wins where there are both.
        ApplyWhenPresent(StoreKey.StrengthenMap, data["buyStrengthen"], StrengthenMapOf);
        ApplyWhenPresent(StoreKey.StrengthenMap, data["strengthenMap"], AsObject);

        // Heroes and finished lessons travel beside the snapshot, under their store keys. The gold is the copy's, so the
        // heroes that it was paid for must be too. A copy without heroes was made before the first was bought.
        Write(StoreKey.HeroMap, AsObject(data[StoreKey.HeroMap]));

        if (data[StoreKey.FinishedLessons] is { IsText: true } lessons)
        {
            var merged = SplitIds($"{ReadText(StoreKey.FinishedLessons)},{lessons.Text}");
            Write(StoreKey.FinishedLessons, string.Join(',', merged));
        }
    }

    private static void ApplyWhenPresent(string key, Json value, Func<Json, Json> convert)
    {
        if (value.Exists)
            Write(key, convert(value));
    }

    private static void ForEachId(Json values, Action<int, int> set)
    {
        foreach (var (key, value) in values.Members)
        {
            if (int.TryParse(key, out var id))
                set(id, value.Int);
        }
    }

    private static Json AsObject(Json value) => value.IsObject ? value : Json.Object();

    private static Json AsList(Json value) => value.IsList ? value : Json.List();

    private static Json ToJson(Dictionary<string, int> values)
    {
        var result = Json.Object();
        foreach (var (key, value) in values)
            result[key] = value;
        return result;
    }
}

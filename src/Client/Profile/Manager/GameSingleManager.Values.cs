namespace Game.Managers;

using Game.Defines;
using global::Core.Defines;
using Hexmarch;
using Kiv;

// The plain values of the profile: attributes, counters, items, titles and guide flags.
public sealed partial class GameSingleManager
{
    public int GetUserAttrId(string key) => Tables.GetRelationGroupId("user", key);

    public int GetUserAttr(int id) => ReadInt(StoreKey.Attr(id));

    public int GetUserAttr(string key) => GetUserAttr(GetUserAttrId(key));

    public void AddUserAttr(int id, int delta) => SetUserAttr(id, GetUserAttr(id) + delta);

    /// <summary>The change shows in a surrounding <see cref="Track"/>.</summary>
    public void SetUserAttr(int id, int value)
    {
        if (_tracking)
            _trackBefore.TryAdd(id, GetUserAttr(id));
        Write(StoreKey.Attr(id), value);
    }

    /// <summary>The change never shows in a change record.</summary>
    public void SetUserAttr(string key, int value) => Write(StoreKey.Attr(GetUserAttrId(key)), value);

    /// <summary>Every attribute of the player by its id.</summary>
    public Dictionary<string, int> GetUserData() =>
        AttrRows("user").ToDictionary(row => $"{row.Id}", row => GetUserAttr(row.Id));

    public int GetUserCustomId(string key) => UserCustomTools.Get(key);

    public int GetUserCustom(int id) => ReadInt(StoreKey.Custom(id));

    public int GetUserCustom(string key) => GetUserCustom(GetUserCustomId(key));

    public void SetUserCustom(int id, int value) => Write(StoreKey.Custom(id), value);

    public void SetUserCustom(string key, int value) => SetUserCustom(GetUserCustomId(key), value);

    public void AddUserCustom(string key) => SetUserCustom(key, GetUserCustom(key) + 1);

    public void InitUserCustom(string key) => SetUserCustom(key, 0);

    /// <summary>Every counter by its id.</summary>
    public Dictionary<string, int> GetUserCustom() =>
        UserCustomTools.GetAll().ToDictionary(counter => $"{counter.value}", counter => GetUserCustom(counter.value));

    public Json GetItemMap() => itemMap;

    public int GetUserItem(int id) => itemMap[$"{id}"].Int;

    public void AddUserItem(int id, int count) => SetUserItem(id, GetUserItem(id) + count);

    public void SetUserItem(int id, int value)
    {
        if (_tracking)
            _itemTrackBefore.TryAdd(id, GetUserItem(id));
        if (value < 1)
            itemMap.Remove($"{id}");
        else
            itemMap[$"{id}"] = value;
        SaveItemMap();
    }

    public bool RemoveUserItem(int id, int count)
    {
        if (GetUserItem(id) < count)
            return false;
        AddUserItem(id, -count);
        return true;
    }

    public Json GetUserTitleList() => ReadList(StoreKey.TitleList);

    public void SetUserTitleList(Json list) => Write(StoreKey.TitleList, list);

    public bool HasTitle(int id) => Contains(GetUserTitleList(), id);

    public void AddTitle(int id)
    {
        if (!HasTitle(id))
            SetUserTitleList(GetUserTitleList().Add(id));
    }

    public bool IsGuideDone(string key) => ReadObject(StoreKey.GuideFlags)[key].Flag;

    public void SetGuideDone(string key) =>
        Remember(StoreKey.GuideFlags, ReadObject(StoreKey.GuideFlags).With(key, true));

    /// <summary>The ids of the lessons that the player has finished.</summary>
    public HashSet<int> GetFinishedGuides() =>
        [.. SplitIds(ReadText(StoreKey.FinishedLessons)).Where(part => int.TryParse(part, out _)).Select(int.Parse)];

    public void FinishGuide(int id)
    {
        var finished = SplitIds(ReadText(StoreKey.FinishedLessons));
        if (finished.Contains($"{id}"))
            return;
        using var change = Change();
        var text = string.Join(',', finished.Append($"{id}"));
        Write(StoreKey.FinishedLessons, text);
        UpdateQueueManager.single.QueueUpdate(StoreKey.FinishedLessons, text);
        AddUserCustom(ProfileCounter.NewGuide);
    }

    private static List<string> SplitIds(string text) =>
        [.. text.Split(',', StringSplitOptions.RemoveEmptyEntries).Distinct()];

    private static IEnumerable<RelationGroupDefine> AttrRows(string type) =>
        Tables.GetRelationGroupList().Where(row => row.Type == type);
}

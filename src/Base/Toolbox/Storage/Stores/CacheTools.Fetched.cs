namespace Kiv;

using Hexmarch;

/// <summary>
/// Caches server lists on the device: either until they expire, or permanently with incremental changes merged in. Each
/// is stored with a timestamp in seconds. A fetch calls back on the main thread, with null when it failed.
/// </summary>
public static partial class CacheTools
{
    public static object?[]? GetVal(string key) => (object?[]?)DataCache.GetObject(key);

    public static void SetVal(string key, object?[] value) => Set(key, value, player: false);

    /// <param name="time">The entry's lifetime in seconds.</param>
    public static void SetData(string key, int time, object?[] obj) =>
        SetVal(key, [obj, DateTools.GetNowTime() + time]);

    /// <summary>The entry, unless it has expired at that time.</summary>
    public static object?[]? GetData(string key, int time) =>
        GetVal(key) is { } entry && (int)entry[1]! >= time ? (object?[]?)entry[0] : null;

    public static object?[]? GetData(string key) => GetData(key, DateTools.GetNowTime());

    public static void SetJsonData(string key, int time, Json node) =>
        SetStamped(key, node, DateTools.GetNowTime() + time);

    public static Json GetJsonData(string key, int time)
    {
        var entry = GetObjVal(key, "{}", player: false);
        return entry["t"].Int < time ? Json.Missing : entry["d"];
    }

    public static Json GetJsonData(string key) => GetJsonData(key, DateTools.GetNowTime());

    /// <summary>
    /// Returns the cached entry unless it has expired; otherwise fetches it and caches it for <paramref name="time"/>
    /// seconds.
    /// </summary>
    public static void GetData(string key, int time, Action<Action<object?[]?>> get, Action<object?[]?> cb)
    {
        if (GetData(key) is { } cached)
        {
            cb(cached);
            return;
        }
        get(fetched =>
        {
            if (fetched is not null)
                SetData(key, time, fetched);
            cb(fetched);
        });
    }

    public static void GetData(string key, int time, Action<Action<Json?>> get, Action<Json> cb)
    {
        if (GetJsonData(key) is { Exists: true } cached)
        {
            cb(cached);
            return;
        }
        get(fetched =>
        {
            if (fetched is { Exists: true })
                SetJsonData(key, time, fetched);
            cb(fetched ?? Json.Missing);
        });
    }

    /// <summary>
    /// Returns the cached list merged with the changes since the last fetch. A fetched entry replaces the cached one
    /// that compares equal; new entries are appended.
    /// </summary>
    public static void GetData(
        string key,
        Action<int, Action<object?[]?>> get,
        Action<List<object?>> cb,
        Func<object?, object?, bool> compare
    )
    {
        var entry = GetVal(key);
        List<object?> list = [.. (object?[]?)entry?[0] ?? []];
        get(
            entry is null ? 0 : (int)entry[1]!,
            fetched =>
            {
                var added = new List<object?>();
                foreach (var item in fetched ?? [])
                {
                    var at = list.FindIndex(cached => compare(cached, item));
                    if (at >= 0)
                        list[at] = item;
                    else
                        added.Add(item);
                }
                list.AddRange(added);
                // A failed fetch keeps the old timestamp, so the missed changes are requested again.
                if (fetched is not null && list.Count > 0)
                    SetVal(key, [list.ToArray(), DateTools.GetNowTime()]);
                cb(list);
            }
        );
    }

    /// <summary>The same for JSON lists, whose entries are identified by the member <paramref name="id"/>.</summary>
    public static void GetData(string key, string id, Action<int, Action<Json?>> get, Action<Json> cb)
    {
        var entry = GetObjVal(key, "{}", player: false);
        var list = entry["d"] is { IsList: true } cached ? cached : Json.List();
        get(
            entry["t"].Int,
            fetched =>
            {
                foreach (var item in fetched ?? Json.Missing)
                {
                    var at = 0;
                    while (at < list.Count && !IsSameId(list[at][id], item[id]))
                        at++;
                    list[at] = item;
                }
                if (fetched is { Exists: true } && list.Count > 0)
                    SetStamped(key, list, DateTools.GetNowTime());
                cb(list);
            }
        );
    }

    private static bool IsSameId(Json a, Json b) => a.Exists ? a.SameAs(b) : !b.Exists;

    private static void SetStamped(string key, Json data, int time) =>
        SetObjVal(key, Json.Object().With("d", data).With("t", time), player: false);
}

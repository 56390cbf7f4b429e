namespace Kiv;

using System.Collections;
using Hexmarch;

// Builders that convert arrays and maps element by element. Each gives null for a null source.
public static partial class Define
{
    /// <summary>A new list with one entry for each element. Where the callback finds nothing, the entry is null.</summary>
    public static Json List<T>(T[]? objects, Func<T, Json?> callback) =>
        objects is null ? Json.Null : Json.List(objects.Select(element => callback(element) ?? Json.Null));

    /// <summary>The same for a raw value, which must be an array.</summary>
    public static Json List(object? data, Func<object?, Json> callback) =>
        data is null ? Json.Null : Json.List(Elements(data).Select(callback));

    /// <summary>Replaces each record of the list in place and returns the list.</summary>
    public static Json List(Json list, Func<Json, Json> callback)
    {
        if (!list.IsList)
            return Json.Null;

        for (var index = 0; index < list.Count; index++)
            list[index] = callback(list[index]);

        return list;
    }

    /// <summary>A new list made from the text of each entry, usually a key to look up.</summary>
    public static Json List(Json list, Func<string, Json> callback) =>
        list.IsList ? Json.List(list.Select(entry => callback(entry.Text))) : Json.Null;

    /// <summary>An object with the keys of a raw map, which must be texts.</summary>
    public static Json Map(object? data, Func<object?, Json> callback)
    {
        if (data is null)
            return Json.Null;

        var entries = data as IDictionary ?? throw new ConversionException(data, "a map");
        var map = Json.Object();
        foreach (DictionaryEntry entry in entries)
        {
            var key = entry.Key as string ?? throw new ConversionException(entry.Key, "a map key");
            map[key] = callback(entry.Value);
        }

        return map;
    }

    /// <summary>A new object with the same keys.</summary>
    public static Json Map(Json source, Func<Json, Json> callback)
    {
        var map = Json.Object();
        foreach (var (key, value) in source.Members)
            map[key] = callback(value);

        return map;
    }

    /// <summary>Keys a raw array by a function of each element. A later element replaces an earlier one of its key.</summary>
    public static Json Map(object? data, Func<object?, string> keyOf, Func<object?, string, Json> callback)
    {
        if (data is null)
            return Json.Null;

        var map = Json.Object();
        foreach (var element in Elements(data))
        {
            var key = keyOf(element);
            map[key] = callback(element, key);
        }

        return map;
    }

    /// <summary>Keys the records made from a raw array by one of their entries.</summary>
    public static Json Map(object? data, string key, Func<object?, Json> callback) =>
        data is null ? Json.Null : KeyBy(Elements(data).Select(callback), key);

    /// <summary>Groups the records made from a raw array by one entry, and keys each group by another.</summary>
    public static Json Map(object? data, string groupKey, string key, Func<object?, Json> callback)
    {
        if (data is null)
            return Json.Null;

        var groups = Json.Object();
        foreach (var record in Elements(data).Select(callback))
            groups.ObjectAt(KeyOf(record, groupKey))[KeyOf(record, key)] = record;

        return groups;
    }

    private static Json KeyBy(IEnumerable<Json> records, string key)
    {
        var map = Json.Object();
        foreach (var record in records)
            map[KeyOf(record, key)] = record;

        return map;
    }

    /// <summary>Empty for a record without that entry, which <see cref="Json"/> then stores under a unique key.</summary>
    private static string KeyOf(Json record, string key) => record[key].Exists ? record[key].Text : "";

    private static IEnumerable<object?> Elements(object data) => AsArray(data).Cast<object?>();
}

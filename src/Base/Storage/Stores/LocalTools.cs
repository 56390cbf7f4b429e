namespace Kiv;

using Hexmarch;

/// <summary>An in-memory cache that lasts until the game exits.</summary>
public static class LocalTools
{
    private static readonly Dictionary<string, Json> data = [];

    /// <summary>Returns the cached value, calling <paramref name="get"/> the first time.</summary>
    public static Json GetData(string key, Func<Json> get) =>
        data.TryGetValue(key, out var known) ? known : data[key] = get();

    public static Json GetData(string key) => data.GetValueOrDefault(key, Json.Missing);

    public static void SetData(string key, Json node) => data[key] = node;

    public static void Clear() => data.Clear();
}

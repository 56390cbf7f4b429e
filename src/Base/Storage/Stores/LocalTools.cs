namespace Kiv;

using Hexmarch;

/// <summary>Data that is remembered until the game ends and never written.</summary>
public static class LocalTools
{
    private static readonly Dictionary<string, Json> data = [];

    /// <summary>Fetches what is not there yet, once.</summary>
    public static Json GetData(string key, Func<Json> get) =>
        data.TryGetValue(key, out var known) ? known : data[key] = get();

    public static Json GetData(string key) => data.GetValueOrDefault(key, Json.Missing);

    public static void SetData(string key, Json node) => data[key] = node;

    public static void Clear() => data.Clear();
}

namespace Kiv;

/// <summary>
/// A catalogue of the keys that pages and records use, each with a readable label: "gold-金币". Only tools read it.
/// Pages declare theirs with <c>PageKeys</c>.
/// </summary>
public static class RefData
{
    private static readonly Dictionary<string, List<string>> refMap = [];

    public static void AddRef(string type, string? value, string? label) => ListOf(type).Add($"{value}-{label}");

    public static void AddRef(string type, string? value, string? label1, string? label2) =>
        AddRef(type, value, $"{label1} {label2}");

    /// <summary>Replaces the first equal entry, or appends.</summary>
    public static void SetRef(string type, string old, string value)
    {
        var list = ListOf(type);
        var at = list.IndexOf(old);
        if (at >= 0)
            list[at] = value;
        else
            list.Add(value);
    }

    public static void SetRef(string type, string oldValue, string oldLabel, string value, string label) =>
        SetRef(type, $"{oldValue}-{oldLabel}", $"{value}-{label}");

    /// <summary>The types that have a list.</summary>
    public static string[] Types => [.. refMap.Keys];

    public static string[] GetRefList(string type) => [.. ListOf(type)];

    private static List<string> ListOf(string type) =>
        refMap.TryGetValue(type, out var list) ? list : refMap[type] = [];
}

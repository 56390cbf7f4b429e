namespace Kiv.MapData;

using Kiv.Halvex.Logic;

/// <summary>The ordinals of field names: turns names into positions and back.</summary>
public sealed class GOD(List<string> names)
{
    public GOD(string[] names)
        : this(names.ToList()) { }

    /// <summary>-1 for an unknown name.</summary>
    public int this[string key] => names.IndexOf(key);
    public string this[int key] => names[key];

    public int Get(string key) => this[key];

    public string Get(int key) => this[key];

    public int[] List(params string[] keys) => Array.ConvertAll(keys, Get);

    public int[] Dynamic(params string[] keys) => List(keys);

    /// <summary>One slot for each name: its default, or else an entry without a value.</summary>
    public object?[] Merge(object?[] defaultData) =>
        [.. MergeExtend(defaultData).Select(entry => entry.No < defaultData.Length ? entry.Value : entry)];

    /// <summary>One entry for each name, with its default where there is one.</summary>
    public ExtendItem[] MergeExtend(object?[] defaultData) =>
        [.. names.Select((_, index) => new ExtendItem(index, defaultData.ElementAtOrDefault(index)))];
}

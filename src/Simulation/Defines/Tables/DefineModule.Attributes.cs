/*
 * Rebuilds the attribute catalogue in SetAttrs and answers look-ups from it. An id or key is first
 * mapped to an index, and GetAttr turns the index into the AttrInfo. The array, both maps and the
 * battle list describe the same table, so they are replaced together; Clear empties them by
 * passing null.
 */
namespace Core;

using System.Collections.Frozen;
using global::Core.Defines;

/// <summary>The attribute catalogue, built from the table "attr".</summary>
public sealed partial class DefineModule : IAttrProvider
{
    private static readonly object?[] EmptyRow = new object?[6];
    private AttrInfo[] _attrList = [];
    private Dictionary<int, int> _attrIdIndexMap = [];
    private FrozenDictionary<string, int> _attrKeyIndexMap = FrozenDictionary<string, int>.Empty;
    private int[] _battleIndexList = [];

    public void SetAttrs(object?[]? arr)
    {
        // An attribute's index is its position in the table, so a nil row must not be skipped.
        var list = Rows(arr?.Select(row => row ?? EmptyRow).ToArray(), row => new AttrInfo(row));
        Dictionary<int, int> ids = [];
        Dictionary<string, int> keys = [];
        for (var i = 0; i < list.Length; i++)
        {
            // The last of duplicate ids wins: with id 7 in rows 0 and 3, AttrIndex(7) gives 3,
            // while GetAttr(0) still returns the first.
            ids[list[i].refInfo.id] = i;
            keys[KeyOf(list[i])] = i;
        }
        // Assigned only after all rows are read, so a FormatException leaves the previous
        // catalogue in place.
        _attrList = list;
        _attrIdIndexMap = ids;
        _attrKeyIndexMap = keys.ToFrozenDictionary();
        _battleIndexList = [.. Enumerable.Range(0, list.Length).Where(i => list[i].isBattle)];
    }

    public int AttrIndex(int id) => _attrIdIndexMap.GetValueOrDefault(id, -1);

    public int AttrIndex(string key) => _attrKeyIndexMap.TryGetValue(key, out var index) ? index : -1;

    public int AttrId(int index) => GetAttr(index)?.refInfo.id ?? -1;

    public int AttrLength() => _attrList.Length;

    public IReadOnlyList<int> BattleIndexs() => _battleIndexList;

    /// <summary>
    /// The cast turns -1 into 4294967295, which fails the comparison, so a look-up by an unknown id
    /// or key ends in null.
    /// </summary>
    public AttrInfo? GetAttr(int index) => (uint)index < (uint)_attrList.Length ? _attrList[index] : null;

    public AttrInfo? GetAttrById(int id) => GetAttr(AttrIndex(id));

    public AttrInfo? GetAttrByKey(string key) => GetAttr(AttrIndex(key));

    public ObjectAttr CreateAttr() => new(this);

    public ObjectAttr CreateAttr(object?[]? data) => new(data, this);

    public ObjectAttr CreateAttr(int[]? data) => new(data, this);

    /// <summary>An attribute without a key uses its id.</summary>
    private static string KeyOf(AttrInfo attr) => attr.refInfo.key is { Length: > 0 } key ? key : $"{attr.refInfo.id}";
}

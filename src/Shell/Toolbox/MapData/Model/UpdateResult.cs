/*
 * Collects what one record did to a data object, so that later code can ask what changed and what
 * a field held before. FieldsDefine calls Clear, then adds entries while it applies the record,
 * and the queries only read them. Since the instance is reused, its answers hold until the next
 * Clear.
 */
namespace Kiv.MapData;

/// <summary>What the last applied record has changed in a data object.</summary>
public sealed class UpdateResult
{
    public OrderedDictionary<string, object?> OldFields { get; } = [];
    public Dictionary<string, object?> NewFields { get; } = [];

    /// <summary>An extend without indexes has changed as a whole.</summary>
    public OrderedDictionary<string, List<byte>> ChangeExtend { get; } = [];

    // The dependencies whose lists have changed, once for each change.
    public List<byte> DependId { get; } = [];
    public List<byte> DependNo { get; } = [];
    public List<byte> DependNode { get; } = [];

    public void Clear()
    {
        OldFields.Clear();
        NewFields.Clear();
        ChangeExtend.Clear();
        DependId.Clear();
        DependNo.Clear();
        DependNode.Clear();
    }

    /// <summary>The first previous value of a field stays.</summary>
    public void AddField(string field, object? previous) => OldFields.TryAdd(field, previous);

    public void SaveField(string field, object? value) => NewFields.TryAdd(field, value);

    public void AddExtend(string extend, params ReadOnlySpan<byte> indexes)
    {
        // The key is created even when no indexes are given, and later calls append: 2 and then 5
        // give [2, 5].
        ChangeExtend.TryAdd(extend, []);
        ChangeExtend[extend].AddRange(indexes);
    }

    public bool IsChangeField(string field) => OldFields.ContainsKey(field);

    public bool IsChangeField(string field, out object? previous) => OldFields.TryGetValue(field, out previous);

    /// <summary>
    /// Null can mean an unchanged field or one that held null before; IsChangeField tells the two
    /// apart.
    /// </summary>
    public object? GetOldField(string field) => OldFields.GetValueOrDefault(field);

    public object? GetNewField(string field) => NewFields.GetValueOrDefault(field);

    public bool IsChangeExtend(string extend) => ChangeExtend.ContainsKey(extend);

    /// <summary>
    /// An empty list matches any index. After AddExtend with index 2, asking for 2 gives true and
    /// for 3 false; after AddExtend without indexes both give true.
    /// </summary>
    public bool IsChangeExtend(string extend, byte index) =>
        ChangeExtend.TryGetValue(extend, out var indexes) && (indexes.Count == 0 || indexes.Contains(index));

    public bool IsChangeId(DataType type) => DependId.Contains(type.Value);

    public bool IsChangeNo(DataType type) => DependNo.Contains(type.Value);

    public bool IsChangeOwnNode(DataType type) => DependNode.Contains(type.Value);

    public override string ToString() =>
        string.Join(
            ':',
            string.Concat(OldFields.Select(field => $"{field.Key}->{field.Value}")),
            string.Concat(ChangeExtend.Select(extend => $"{extend.Key}->[{string.Join(',', extend.Value)}]")),
            string.Concat(DependId),
            string.Concat(DependNo),
            string.Concat(DependNode)
        );
}

namespace Core.Defines;

using Hexmarch;

/// <summary>
/// The attribute values of a battle object or an effect, by catalogue index. <see cref="Merge"/> carries only values
/// that were set explicitly, not defaults or copied values; otherwise every effect would add the defaults again.
/// </summary>
public sealed class ObjectAttr
{
    private readonly IAttrProvider? _provider;
    private readonly Dictionary<int, int> _attrMap;
    private int[] _attrs;

    /// <summary>A store with the catalogue's defaults.</summary>
    public ObjectAttr(IAttrProvider? provider)
    {
        _provider = provider;
        _attrMap = [];
        _attrs = new int[provider?.AttrLength() ?? 0];
        foreach (var index in provider?.BattleIndexs() ?? [])
            _attrs[index] = provider!.GetAttr(index)?.Default ?? 0;
    }

    /// <summary>Applies (attribute id, value) pairs on top of the defaults. Unknown ids are skipped.</summary>
    public ObjectAttr(int[]? data, IAttrProvider? provider)
        : this(provider)
    {
        for (var i = 0; i + 1 < data?.Length; i += 2)
            SetWithId(data[i], data[i + 1]);
    }

    public ObjectAttr(object?[]? data, IAttrProvider? provider)
        : this(TableValue.IntList(data), provider) { }

    /// <summary>Pairs of index and value, without a catalogue.</summary>
    public ObjectAttr(object?[]? data)
        : this(TableValue.IntList(data), null) { }

    /// <summary>Adopts the array as its values, without a catalogue.</summary>
    public ObjectAttr(int[]? attrs)
    {
        _attrs = attrs ?? [];
        _attrMap = [];
        for (var i = 0; i < _attrs.Length; i++)
        {
            if (_attrs[i] != 0)
                _attrMap[i] = _attrs[i];
        }
    }

    public ObjectAttr(ObjectAttr other)
    {
        _provider = other._provider;
        _attrs = [.. other._attrs];
        _attrMap = new(other._attrMap);
    }

    public int Length => _attrs.Length;
    public IAttrProvider? Provider => _provider;

    public int this[int index]
    {
        get => Get(index);
        set => Set(index, value);
    }
    public int this[string key]
    {
        get => Get(key);
        set => Set(key, value);
    }

    /// <summary>0 for every index outside the store.</summary>
    public int Get(int index) => (uint)index < (uint)_attrs.Length ? _attrs[index] : 0;

    public int Get(string key) => _provider is null ? 0 : Get(_provider.AttrIndex(key));

    public int GetWithId(int id) => Get(IndexOf(id));

    /// <summary>Grows the store if necessary. A negative index is ignored.</summary>
    public void Set(int index, int value)
    {
        if (index < 0)
            return;
        if (index >= _attrs.Length)
            Array.Resize(ref _attrs, index + 1);
        _attrs[index] = value;
        _attrMap[index] = value;
    }

    public void Set(string key, int value)
    {
        if (_provider is not null)
            Set(_provider.AttrIndex(key), value);
    }

    public void SetWithId(int id, int value) => Set(IndexOf(id), value);

    public void Add(int index, int value) => Set(index, unchecked(Get(index) + value));

    public void AddWithId(int id, int value) => Add(IndexOf(id), value);

    public void Clear()
    {
        Array.Clear(_attrs);
        _attrMap.Clear();
    }

    /// <summary>Adds the values that were set explicitly in the other store.</summary>
    public void Merge(ObjectAttr? other)
    {
        if (other is null)
            return;
        // Merging a store into itself must iterate over a copy of the map.
        foreach (var (index, value) in other == this ? other.ToDictionary() : other._attrMap)
            Add(index, value);
    }

    public void CopyTo(int[]? target) => _attrs.AsSpan(0, Math.Min(Length, target?.Length ?? 0)).CopyTo(target);

    public void CopyFrom(int[]? source) => source.AsSpan(0, Math.Min(Length, source?.Length ?? 0)).CopyTo(_attrs);

    public void CopyFrom(ObjectAttr? source) => CopyFrom(source?._attrs);

    public int[] ToArray() => [.. _attrs];

    public Dictionary<int, int> ToDictionary() => new(_attrMap);

    /// <summary>The non-zero values as (id, value) pairs, the form that the constructors read.</summary>
    public int[] Object()
    {
        var pairs = new List<int>();
        for (var i = 0; i < _attrs.Length; i++)
        {
            if (_attrs[i] != 0)
                pairs.AddRange([_provider?.AttrId(i) ?? i, _attrs[i]]);
        }

        return [.. pairs];
    }

    private int IndexOf(int id) => _provider?.AttrIndex(id) ?? id;
}

namespace Core.Defines;

using Hexmarch;

/// <summary>
/// The attribute values of a battle object or of an effect, by place in the catalogue.
/// <para>Only values that somebody wrote travel on in <see cref="Merge"/>: the catalogue's defaults and values copied
/// in stay behind, else every effect would add the defaults once more.</para>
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

    /// <summary>
    /// Pairs of attribute id and value on top of the defaults; ids that the catalogue does not know are left out.
    /// </summary>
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

    /// <summary>Takes the array over as its values, without a catalogue.</summary>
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

    /// <summary>The store grows where it must; a negative index changes nothing.</summary>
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

    /// <summary>Adds what was written into the other store.</summary>
    public void Merge(ObjectAttr? other)
    {
        if (other is null)
            return;
        // A store merged into itself doubles its values; its map must not change under the walk.
        foreach (var (index, value) in other == this ? other.ToDictionary() : other._attrMap)
            Add(index, value);
    }

    public void CopyTo(int[]? target) => _attrs.AsSpan(0, Math.Min(Length, target?.Length ?? 0)).CopyTo(target);

    public void CopyFrom(int[]? source) => source.AsSpan(0, Math.Min(Length, source?.Length ?? 0)).CopyTo(_attrs);

    public void CopyFrom(ObjectAttr? source) => CopyFrom(source?._attrs);

    public int[] ToArray() => [.. _attrs];

    public Dictionary<int, int> ToDictionary() => new(_attrMap);

    /// <summary>The values that are not 0 as pairs of id and value, which the constructors read back.</summary>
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

namespace Core.Defines;

/// <summary>
/// The effects that an object grants to one data type, one per row key. The empty key means every row.
/// </summary>
public sealed class AbilityKeyDefine
{
    public int DataType;
    public List<string> Keys = [];
    public List<AbilityEffect?> AbilityList = [];

    public AbilityEffect? FromKey(string key) => Keys.IndexOf(key) is >= 0 and var index ? AbilityList[index] : null;
}

/// <summary>
/// Computes the abilities of one battle object. After a change it queries its sources again and merges their effects.
/// It also keeps the effects that the object grants to the objects that inherit from it.
/// </summary>
public sealed class AbilityOwner
{
    private readonly List<AbilityKeyDefine> _granted = [];
    private byte[]? _targetType;
    private AbilityKeyDefine[] _targetList = [];

    /// <summary>
    /// Indexed by data type: a value n refers to entry n - 1 of <see cref="TargetList"/>; 0 means nothing is granted.
    /// </summary>
    public byte[] TargetType => _targetType ?? MergeGranted();
    public AbilityKeyDefine[] TargetList
    {
        get
        {
            if (_targetType is null)
                MergeGranted();
            return _targetList;
        }
    }

    public bool NeedChange { get; set; }

    // The pending sources for the next <see cref="Generate"/>.
    public List<int> SourceList { get; } = [];
    public List<AbilityItem[]> SourceAbility { get; } = [];
    public List<AbilityKeyDefine> SourceEffectAbility { get; } = [];

    public AbilityEffect? SelfEffect { get; private set; }

    /// <summary>The inherited part of <see cref="SelfEffect"/>; null if nothing is inherited.</summary>
    public AbilityEffect? InheritEffect { get; private set; }

    public static AbilityOwner GenerateOwner() => new();

    public static AbilityKeyDefine GenerateDefine(int dataType, OrderedDictionary<string, AbilityEffect?> group)
    {
        foreach (var effect in group.Values)
            effect?.Fix();
        return new()
        {
            DataType = dataType,
            Keys = [.. group.Keys],
            AbilityList = [.. group.Values],
        };
    }

    public void Change() => NeedChange = true;

    public void ChangeSource(int source, AbilityItem[] items)
    {
        SourceList.Add(source);
        SourceAbility.Add(items);
    }

    public void ChangeSourceMap(int source, IEnumerable<KeyValuePair<int, int>> map) =>
        ChangeSource(source, [.. map.Select(entry => new AbilityItem(entry.Key, entry.Value))]);

    public void ChangeSourceEffect(int source, int dataType, OrderedDictionary<string, AbilityEffect?> group) =>
        SourceEffectAbility.Add(GenerateDefine(dataType, group));

    public void ClearCache()
    {
        SourceList.Clear();
        SourceAbility.Clear();
        SourceEffectAbility.Clear();
    }

    /// <summary>The object's own effect. It is recomputed only after <see cref="Change"/>.</summary>
    public AbilityEffect? Generate(CoreData instance, AbilityData abilityData)
    {
        if (!NeedChange)
            return SelfEffect;
        NeedChange = false;
        abilityData.FillOwner(instance, this);

        var effect = GenerateSelf(instance, abilityData);
        InheritEffect = GenerateInherit(instance, abilityData);
        if (InheritEffect is not null)
        {
            InheritEffect.Fix();
            effect = InheritEffect.MergeTo(effect);
        }
        abilityData.ProcessEffect(instance, effect);
        effect.Fix();
        ClearCache();
        return SelfEffect = effect;
    }

    private AbilityEffect GenerateSelf(CoreData instance, AbilityData abilityData)
    {
        int type = instance.GetDataType();
        var key = instance.GetKey() ?? "";
        _granted.Clear();
        _targetType = null;
        for (var i = 0; i < SourceList.Count; i++)
        {
            foreach (var (dataType, group) in abilityData.GetSourceEffect(type, key, SourceList[i], SourceAbility[i]))
                _granted.Add(GenerateDefine(dataType, group));
        }

        _granted.AddRange(SourceEffectAbility);

        var self = abilityData.BaseEffect();
        foreach (var define in _granted)
        {
            if (define.DataType != type)
                continue;
            for (var i = 0; i < define.Keys.Count; i++)
            {
                if (define.AbilityList[i] is { } effect && (define.Keys[i] == key || define.Keys[i].Length == 0))
                    self = effect.MergeTo(self);
            }
        }
        return self;
    }

    /// <summary>
    /// Merges the granted effects by data type and row. Computed lazily, because nothing inherits from a troop.
    /// </summary>
    private byte[] MergeGranted()
    {
        var targets = new TargetEffects<string>();
        foreach (var define in _granted)
        {
            var group = targets.Of(define.DataType);
            for (var i = 0; i < define.Keys.Count; i++)
            {
                if (define.AbilityList[i] is { } effect)
                    group[define.Keys[i]] = effect.MergeTo(group.GetValueOrDefault(define.Keys[i]));
            }
        }
        _targetList = [.. targets.Select(target => GenerateDefine(target.Key, target.Value))];
        _targetType = new byte[targets.Count == 0 ? 0 : targets.Keys.Max() + 1];
        for (var i = 0; i < _targetList.Length; i++)
            _targetType[_targetList[i].DataType] = (byte)(i + 1);
        return _targetType;
    }

    /// <summary>The effects that the parents grant to this object: first for its key, then for every row.</summary>
    private static AbilityEffect? GenerateInherit(CoreData instance, AbilityData abilityData)
    {
        int type = instance.GetDataType();
        AbilityEffect? effect = null;
        foreach (var parent in instance.Inherits())
        {
            if (abilityData.GetAbilityInstance(parent) is not { } owner)
                continue;
            if (type >= owner.TargetType.Length || owner.TargetType[type] == 0)
                continue;
            var granted = owner.TargetList[owner.TargetType[type] - 1];
            if (granted.FromKey(instance.GetKey() ?? "") is { } own)
                effect = own.MergeTo(effect);
            if (granted.FromKey("") is { } all)
                effect = all.MergeTo(effect);
        }
        return effect;
    }
}

namespace Core.Defines;

/// <summary>
/// What an object grants to one kind of object: an effect for each row key; the empty key means every row.
/// </summary>
public sealed class AbilityKeyDefine
{
    public int DataType;
    public List<string> Keys = [];
    public List<AbilityEffect?> AbilityList = [];

    public AbilityEffect? FromKey(string key) => Keys.IndexOf(key) is >= 0 and var at ? AbilityList[at] : null;
}

/// <summary>
/// Collects the abilities of one battle object: its sources are asked anew when something changed, their effects
/// merged, and what it grants to others is kept for those that inherit from it.
/// </summary>
public sealed class AbilityOwner
{
    private readonly List<AbilityKeyDefine> _granted = [];
    private byte[]? _targetType;
    private AbilityKeyDefine[] _targetList = [];

    /// <summary>
    /// Indexed by kind of object: n names entry n - 1 of <see cref="TargetList"/>, 0 means nothing is granted.
    /// </summary>
    public byte[] TargetType => _targetType ?? SortGranted();
    public AbilityKeyDefine[] TargetList
    {
        get
        {
            if (_targetType is null)
                SortGranted();
            return _targetList;
        }
    }

    public bool NeedChange { get; set; }

    // What the match handed in for the next generation.
    public List<int> SourceList { get; } = [];
    public List<AbilityItem[]> SourceAbility { get; } = [];
    public List<AbilityKeyDefine> SourceEffectAbility { get; } = [];

    public AbilityEffect? SelfEffect { get; private set; }

    /// <summary>The part of it that comes from inherited objects; none when nothing does.</summary>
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

    /// <summary>The object's own effect; computed anew only after <see cref="Change"/>.</summary>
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
    /// What the object grants to others, merged by kind and row. Done when somebody asks: nobody inherits from a troop.
    /// </summary>
    private byte[] SortGranted()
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

    /// <summary>What the inherited objects grant to this kind: under its own key first, then to every row.</summary>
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

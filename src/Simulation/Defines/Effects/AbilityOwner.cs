namespace Core.Defines;

/// <summary>What an object grants to one kind of object: an effect for each row key; the empty key means every row.</summary>
public sealed class AbilityKeyDefine
{
    public int DataType;
    public List<string> Keys = [];
    public List<AbilityEffect?> AbilityList = [];

    public AbilityEffect? FromKey(string key) => Keys.IndexOf(key) is >= 0 and var at ? AbilityList[at] : null;
}

/// <summary>
/// Collects the abilities of one battle object: its sources are asked anew when something changed, their effects merged,
/// and what it grants to others is kept for those that inherit from it.
/// </summary>
public sealed class AbilityOwner
{
    /// <summary>Indexed by kind of object: n names entry n - 1 of <see cref="TargetList"/>, 0 means nothing is granted.</summary>
    public byte[] TargetType { get; private set; } = [];
    public AbilityKeyDefine[] TargetList { get; private set; } = [];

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
        foreach (var effect in group.Values) effect?.Fix();
        return new() { DataType = dataType, Keys = [.. group.Keys], AbilityList = [.. group.Values] };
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
        if (!NeedChange) return SelfEffect;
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
        var self = abilityData.BaseEffect();
        var targets = new TargetEffects<string>();

        for (var i = 0; i < SourceList.Count; i++)
            foreach (var (dataType, group) in abilityData.GetSourceEffect(type, key, SourceList[i], SourceAbility[i]))
                Merge(GenerateDefine(dataType, group));
        foreach (var define in SourceEffectAbility) Merge(define);

        TargetType = new byte[targets.Count == 0 ? 0 : targets.Keys.Max() + 1];
        TargetList = [.. targets.Select(target => GenerateDefine(target.Key, target.Value))];
        for (var i = 0; i < TargetList.Length; i++) TargetType[TargetList[i].DataType] = (byte)(i + 1);
        return self;

        void Merge(AbilityKeyDefine define)
        {
            var group = targets.Of(define.DataType);
            for (var i = 0; i < define.Keys.Count; i++)
            {
                if (define.AbilityList[i] is not { } effect) continue;
                var row = define.Keys[i];
                group[row] = effect.MergeTo(group.GetValueOrDefault(row));
                if (define.DataType == type && (row == key || row.Length == 0)) self = effect.MergeTo(self);
            }
        }
    }

    /// <summary>What the inherited objects grant to this kind: under its own key first, then to every row.</summary>
    private static AbilityEffect? GenerateInherit(CoreData instance, AbilityData abilityData)
    {
        int type = instance.GetDataType();
        AbilityEffect? effect = null;
        foreach (var parent in instance.Inherits())
        {
            if (abilityData.GetAbilityInstance(parent) is not { } owner) continue;
            if (type >= owner.TargetType.Length || owner.TargetType[type] == 0) continue;
            var granted = owner.TargetList[owner.TargetType[type] - 1];
            if (granted.FromKey(instance.GetKey() ?? "") is { } own) effect = own.MergeTo(effect);
            if (granted.FromKey("") is { } all) effect = all.MergeTo(effect);
        }
        return effect;
    }
}

namespace Core.Basics;

using global::Core.Defines;

/// <summary>One buff on one battle object. Times are milliseconds of game time.</summary>
public record struct BuffInfo
{
    public int BuffId;

    /// <summary>The data type and the id of the object that carries the buff.</summary>
    public byte DataType;
    public object? Id;

    /// <summary>The side that gave it, which answers for what it does; 0 for nobody.</summary>
    public int Giver;

    /// <summary>0 marks a buff granted by the object's own abilities.</summary>
    public int StartTime;

    /// <summary>The number of interval ticks so far.</summary>
    public int Number;

    /// <summary>The end time; 0 for no end.</summary>
    public int Time;

    /// <summary>The definition. Null for buffs granted by the object's own abilities.</summary>
    public BuffDefine? Buff;
}

/// <summary>
/// The buffs of one battle object: which are active, and what they add to its attributes and directs. They come from
/// its own abilities and from directs cast on it.
/// </summary>
public class BuffCenter
{
    /// <summary>
    /// The process-wide fallback for finding definitions, used by objects without tables of their own.
    /// </summary>
    public static Func<int, BuffDefine?>? GetBuffDefine;

    /// <summary>The active buff for each id, in order of first occurrence.</summary>
    public readonly OrderedDictionary<int, BuffInfo> Valid = [];
    public readonly List<BuffInfo> List = [];
    public AbilityProp? Ability;

    public static BuffInfo MakeBuff(int buffId, DefineData data) =>
        new()
        {
            BuffId = buffId,
            DataType = data.GetDataType(),
            Id = data.GetId(),
        };

    public static BuffInfo[] MakeBuff(int[] buffIds, DefineData data) =>
        Array.ConvertAll(buffIds, id => MakeBuff(id, data));

    /// <summary>
    /// A buff of equal or higher level replaces the one with the same group (or the same id, if it has no group) and
    /// keeps that one's start time and tick count. A buff of lower level is dropped.
    /// </summary>
    public void Add(BuffInfo info)
    {
        var index = info.Buff is { } added ? List.FindIndex(existing => IsSameKind(existing, info.BuffId, added)) : -1;
        if (index < 0)
            List.Add(info);
        else if (info.Buff!.defineLevel >= (List[index].Buff?.defineLevel ?? 0))
            List[index] = info with { StartTime = List[index].StartTime, Number = List[index].Number };
        UpdateEffect();
    }

    /// <summary>
    /// Replaces the buffs granted by the object's own abilities. The caller runs <see cref="UpdateEffect"/>.
    /// </summary>
    public void Replace(BuffInfo[]? infos)
    {
        if (infos is null)
            return;
        List.RemoveAll(existing => existing.StartTime == 0);
        List.AddRange(infos);
    }

    public void Remove(int buffId)
    {
        List.RemoveAll(existing => existing.BuffId == buffId);
        UpdateEffect();
    }

    /// <summary>The buffs' attributes and directs remain until the next <see cref="UpdateEffect"/>.</summary>
    public void Clear()
    {
        Valid.Clear();
        List.Clear();
    }

    public bool Has(int buffId) => Valid.ContainsKey(buffId);

    public bool Find(int buffId, out BuffInfo info) => Valid.TryGetValue(buffId, out info);

    public OrderedDictionary<int, BuffInfo> Current() => new(Valid);

    public List<int> GetBuffIds() => [.. Valid.Keys];

    /// <summary>Recomputes the active buffs and what they add to their owner.</summary>
    public void UpdateEffect()
    {
        Valid.Clear();
        foreach (var info in List)
        {
            if (!Valid.TryGetValue(info.BuffId, out var existing) || Outlasts(info, existing))
                Valid[info.BuffId] = info;
        }

        if (Ability is not { } owner)
            return;
        owner.AttrAbilityExtend.Clear();
        owner.DirectIdsExtend = null;
        foreach (var info in Valid.Values)
        {
            if ((info.Buff ?? FindRow(info.BuffId)) is not { } buff)
                continue;
            buff.attrEffect.Effect(owner.AttrAbilityExtend, 1);
            owner.AttrAbilityExtend.Merge(buff.DependEffect.Attrs);
            if (buff.DependEffect.DirectIds.Count > 0)
                owner.DirectIdsExtend = PropValue.Union(owner.DirectIdsExtend ?? [], [.. buff.DependEffect.DirectIds]);
        }
    }

    /// <summary>Prefers the owner's tables: a replay may use different tables from the rest of the process.</summary>
    private BuffDefine? FindRow(int buffId) =>
        Ability?.attrProvider is IDefineModule defines
            ? defines.Get<BuffDefine>(buffId)
            : GetBuffDefine?.Invoke(buffId);

    private static bool IsSameKind(in BuffInfo existing, int buffId, BuffDefine added) =>
        existing.Buff is { } row && added.define > 0 ? row.define == added.define : existing.BuffId == buffId;

    private static bool Outlasts(in BuffInfo info, in BuffInfo existing) => info.Time == 0 || existing.Time < info.Time;
}

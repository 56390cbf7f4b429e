namespace Core.Basics;

using global::Core.Defines;

/// <summary>One buff on one battle object. Times are milliseconds of game time.</summary>
public record struct BuffInfo
{
    public int BuffId;

    /// <summary>The object that carries the buffs.</summary>
    public byte DataType;
    public object? Id;

    /// <summary>0 marks a buff that the object's own abilities give.</summary>
    public int StartTime;

    /// <summary>How often it has ticked.</summary>
    public int Number;

    /// <summary>When it ends; 0 for never.</summary>
    public int Time;

    /// <summary>Its row; buffs of the object's own abilities come without.</summary>
    public BuffDefine? Buff;
}

/// <summary>
/// All buffs of one battle object: which of them hold, and what they add to its attributes and directs. They come from
/// its own abilities and from what others do to it.
/// </summary>
public class BuffCenter
{
    /// <summary>The process-wide fallback for finding rows, for an object that has no tables of its own.</summary>
    public static Func<int, BuffDefine?>? GetBuffDefine;

    /// <summary>The buff that holds for each id, in the order in which the ids first came.</summary>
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
    /// A stronger or equal buff takes the place of the one of its group, or of its id where it has no group; the
    /// running one lends it start and ticks. A weaker one is lost.
    /// </summary>
    public void Add(BuffInfo info)
    {
        var at = info.Buff is { } added ? List.FindIndex(held => IsSameKind(held, info.BuffId, added)) : -1;
        if (at < 0)
            List.Add(info);
        else if (info.Buff!.defineLevel >= (List[at].Buff?.defineLevel ?? 0))
            List[at] = info with { StartTime = List[at].StartTime, Number = List[at].Number };
        UpdateEffect();
    }

    /// <summary>Exchanges the buffs of the object's own abilities. The caller updates the effect.</summary>
    public void Replace(BuffInfo[]? infos)
    {
        if (infos is null)
            return;
        List.RemoveAll(held => held.StartTime == 0);
        List.AddRange(infos);
    }

    public void Remove(int buffId)
    {
        List.RemoveAll(held => held.BuffId == buffId);
        UpdateEffect();
    }

    /// <summary>What the buffs added stays until the next update of the effect.</summary>
    public void Clear()
    {
        Valid.Clear();
        List.Clear();
    }

    public bool Has(int buffId) => Valid.ContainsKey(buffId);

    public bool Find(int buffId, out BuffInfo info) => Valid.TryGetValue(buffId, out info);

    public OrderedDictionary<int, BuffInfo> Current() => new(Valid);

    public List<int> GetBuffIds() => [.. Valid.Keys];

    /// <summary>Works out which buffs hold and what they add to their owner.</summary>
    public void UpdateEffect()
    {
        Valid.Clear();
        foreach (var info in List)
        {
            if (!Valid.TryGetValue(info.BuffId, out var held) || Outlasts(info, held))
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

    /// <summary>The owner's own tables first: a replay may bring others than the rest of the process uses.</summary>
    private BuffDefine? FindRow(int buffId) =>
        Ability?.attrProvider is IDefineModule defines
            ? defines.Get<BuffDefine>(buffId)
            : GetBuffDefine?.Invoke(buffId);

    private static bool IsSameKind(in BuffInfo held, int buffId, BuffDefine added) =>
        held.Buff is { } row && added.define > 0 ? row.define == added.define : held.BuffId == buffId;

    private static bool Outlasts(in BuffInfo info, in BuffInfo held) => info.Time == 0 || held.Time < info.Time;
}

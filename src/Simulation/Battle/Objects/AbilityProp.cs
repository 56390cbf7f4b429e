namespace Core.Basics;

using global::Core.Defines;
using Hexmarch;

/// <summary>The attributes, directs and buffs of a battle object, computed from all its ability sources.</summary>
public class AbilityProp
{
    public int Level;

    /// <summary>The sight range.</summary>
    public int View;

    /// <summary>
    /// The usable directs. The array is replaced, never modified, because the view may be reading it.
    /// </summary>
    public int[] DirectIds = [];

    /// <summary>The directs granted by buffs.</summary>
    public int[]? DirectIdsExtend;

    /// <summary>Cooldowns in the order of <see cref="DirectIds"/>, for code outside the match: the rules keep theirs in <see cref="DirectCoolMap"/>.</summary>
    public long[] DirectCool = [];

    /// <summary>When each direct is ready again, in milliseconds of game time.</summary>
    public Dictionary<int, float> DirectCoolMap = [];

    /// <summary>The object's own attributes, and those that its buffs add.</summary>
    public ObjectAttr AttrAbility,
        AttrAbilityExtend;

    /// <summary>The current attributes.</summary>
    public readonly ShowAttr Attr;

    /// <summary>The ids of the buffs granted by the object's own abilities.</summary>
    public int[] BuffAbility = [];
    public readonly BuffCenter BuffAbilityExtend;

    public CoreData? LastAttackTarget;
    public readonly CoreData? self;
    public readonly IAttrProvider? attrProvider;

    /// <summary>The source of abilities, which is the match. Without it the object has none.</summary>
    public AbilityData? abilityData;
    public AbilityOwner AbilityOwner = AbilityOwner.GenerateOwner();

    public AbilityProp(CoreData? self = null, IAttrProvider? attrProvider = null)
    {
        this.self = self;
        this.attrProvider = attrProvider;
        AttrAbility = new(attrProvider);
        AttrAbilityExtend = new(attrProvider);
        Attr = new(AttrAbility);
        BuffAbilityExtend = new() { Ability = this };
    }

    public long GetDirectCool(int directId) => CooldownIndex(directId) is >= 0 and var index ? DirectCool[index] : 0;

    public void SetDirectCool(int directId, long coolTime)
    {
        if (CooldownIndex(directId) is >= 0 and var index)
            DirectCool[index] = coolTime;
    }

    public int GetAttr(int index) => unchecked(AttrAbility.Get(index) + AttrAbilityExtend.Get(index));

    public List<int> GetAllDirectIds() => [.. WithBuffDirects(DirectIds)];

    /// <summary>The given directs followed by those granted by buffs, without duplicates.</summary>
    public int[] WithBuffDirects(int[] own) =>
        DirectIdsExtend is { Length: > 0 } granted ? PropValue.Union(own, granted) : own;

    /// <summary>Recomputes the combined effect of all ability sources. Null outside a match.</summary>
    public AbilityEffect? GenerateEffect(CoreData entity)
    {
        if (abilityData is null)
            return null;
        AbilityOwner.NeedChange = true;
        var effect = AbilityOwner.Generate(entity, abilityData);
        UpdateDirectIds(effect);
        return effect;
    }

    /// <summary>Keeps only the highest level of each direct.</summary>
    public void UpdateDirectIds(AbilityEffect? effect)
    {
        var ids = WithBuffDirects(effect?.GetIds("direct") ?? []);
        if (attrProvider is IDefineModule defines && ids.Length > 0)
            ids = [.. DirectDefine.Choose(defines, ids).Select(direct => direct.Id)];
        if (!ids.AsSpan().SequenceEqual(DirectIds))
            DirectIds = ids;
    }

    /// <summary>
    /// Applies a computed effect. With <c>copyExtend</c> (moving areas) the attributes live in the extension store.
    /// </summary>
    public void ApplyEffect(AbilityEffect? effect, DefineData entity, bool copyExtend)
    {
        if (effect is null)
            return;
        BuffAbility = effect.GetIds("buff") ?? [];
        BuffAbilityExtend.Replace(BuffCenter.MakeBuff(BuffAbility, entity));
        BuffAbilityExtend.UpdateEffect();

        AttrAbility.CopyFrom(effect.GetSlice("attr"));
        if (copyExtend)
            AttrAbilityExtend.CopyFrom(AttrAbility);
        else
            AttrAbility.Merge(AttrAbilityExtend);
        Attr.Update(copyExtend ? AttrAbilityExtend : AttrAbility);
    }

    /// <summary>Applies one field change. Returns whether the field changed, and its old value.</summary>
    public bool UpdateField(string key, object? value, out object? old)
    {
        old = null;
        return key switch
        {
            DefineType.Level => PropValue.Set(ref Level, TableValue.Int(value), out old),
            DefineType.View => PropValue.Set(ref View, TableValue.Int(value), out old),
            DefineType.DirectIds => PropValue.Replace(
                ref DirectIds,
                value is object?[] ? TableValue.IntList(value) : DirectIds,
                out old
            ),
            DefineType.BuffAbility => PropValue.Replace(
                ref BuffAbility,
                value is object?[] ? TableValue.IntList(value) : BuffAbility,
                out old
            ),
            DefineType.AttrAbility => PropValue.Replace(
                ref AttrAbility,
                value is object?[] row ? new(row, attrProvider) : AttrAbility,
                out old
            ),
            _ => false,
        };
    }

    private int CooldownIndex(int directId)
    {
        var index = Array.IndexOf(DirectIds, directId);
        return index < DirectCool.Length ? index : -1;
    }
}

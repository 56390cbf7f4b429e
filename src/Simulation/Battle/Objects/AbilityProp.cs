namespace Core.Basics;

using global::Core.Defines;
using Hexmarch;

/// <summary>
/// What a battle object is able to do: its attributes, its directs and its buffs, all worked out from what applies to
/// it.
/// </summary>
public class AbilityProp
{
    public int Level;

    /// <summary>How far it sees.</summary>
    public int View;

    /// <summary>The directs it may use. Replaced as a whole, since the view may be reading them.</summary>
    public int[] DirectIds = [];

    /// <summary>The directs that its buffs lend it.</summary>
    public int[]? DirectIdsExtend;
    public long[] DirectCool = [];

    /// <summary>When each direct is ready again, in milliseconds of game time.</summary>
    public readonly Dictionary<int, float> DirectCoolMap = [];

    /// <summary>The object's own attributes, and those that its buffs add.</summary>
    public ObjectAttr AttrAbility,
        AttrAbilityExtend;

    /// <summary>The attributes that hold at the moment.</summary>
    public readonly ShowAttr Attr;

    /// <summary>The buffs that its abilities give it, and all that it carries.</summary>
    public int[] BuffAbility = [];
    public readonly BuffCenter BuffAbilityExtend;

    public CoreData? LastAttackTarget;
    public readonly CoreData? self;
    public readonly IAttrProvider? attrProvider;

    /// <summary>Where abilities come from: the match. Without one the object has none.</summary>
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

    public long GetDirectCool(int directId) => CoolPlace(directId) is >= 0 and var place ? DirectCool[place] : 0;

    public void SetDirectCool(int directId, long coolTime)
    {
        if (CoolPlace(directId) is >= 0 and var place)
            DirectCool[place] = coolTime;
    }

    public int GetAttr(int index) => unchecked(AttrAbility.Get(index) + AttrAbilityExtend.Get(index));

    public List<int> GetAllDirectIds() => [.. WithLent(DirectIds)];

    /// <summary>These directs, then those that buffs lend and that are not among them.</summary>
    public int[] WithLent(int[] own) => DirectIdsExtend is { Length: > 0 } lent ? PropValue.Union(own, lent) : own;

    /// <summary>Works out anew what all sources together give the object; none without a match.</summary>
    public AbilityEffect? GenerateEffect(CoreData entity)
    {
        if (abilityData is null)
            return null;
        AbilityOwner.NeedChange = true;
        var effect = AbilityOwner.Generate(entity, abilityData);
        UpdateDirectIds(effect);
        return effect;
    }

    /// <summary>Of several levels of one direct only the highest stays.</summary>
    public void UpdateDirectIds(AbilityEffect? effect)
    {
        var ids = WithLent(effect?.GetIds("direct") ?? []);
        if (attrProvider is IDefineModule defines && ids.Length > 0)
            ids = [.. DirectDefine.Choose(defines, ids).Select(direct => direct.Id)];
        if (!ids.AsSpan().SequenceEqual(DirectIds))
            DirectIds = ids;
    }

    /// <summary>
    /// Puts the worked-out effect into force. A wandering area keeps its attributes in the second store.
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

    /// <summary>Takes over one changed field: was it a change, and from what?</summary>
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

    private int CoolPlace(int directId)
    {
        var place = Array.IndexOf(DirectIds, directId);
        return place < DirectCool.Length ? place : -1;
    }
}

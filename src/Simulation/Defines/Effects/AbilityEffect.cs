namespace Core.Defines;

/// <summary>What a source grants to a battle object.</summary>
public interface AbilityEffect
{
    /// <summary>The ids of the "direct" or the "buff" part; none for any other.</summary>
    int[]? GetIds(string define);

    /// <summary>The values of the "attr" part by attribute index; none for any other.</summary>
    int[]? GetSlice(string define);

    /// <summary>Adds this effect to the given one, or to a new one, and gives that.</summary>
    AbilityEffect MergeTo(AbilityEffect? effect);

    /// <summary>Finishes an effect after the last merge.</summary>
    void Fix();
}

/// <summary>The match as the abilities of its objects see it.</summary>
public interface AbilityData
{
    /// <summary>None for objects that have no abilities.</summary>
    AbilityOwner? GetAbilityInstance(DefineData data);

    /// <summary>What one source grants, by kind of object and row key; the empty key means every row.</summary>
    TargetEffects<string> GetSourceEffect(int dataType, string key, int source, AbilityItem[] items);

    /// <summary>A new, empty effect.</summary>
    AbilityEffect BaseEffect();

    /// <summary>Hands the owner every source that applies to the object now.</summary>
    void FillOwner(CoreData instance, AbilityOwner owner);

    /// <summary>Adjusts the merged effect before it is fixed.</summary>
    void ProcessEffect(CoreData instance, AbilityEffect effect);
}

/// <summary>
/// One thing that grants abilities: a card and its level, a trick, a tool. The match knows what the numbers mean.
/// </summary>
public readonly record struct AbilityItem(int Key, int Value);

/// <summary>
/// Effects by kind of object (a code of <see cref="DefineType"/>), then by row. Both keep the order in which they came.
/// </summary>
public sealed class TargetEffects<TRow> : OrderedDictionary<int, OrderedDictionary<TRow, AbilityEffect?>>
    where TRow : notnull
{
    /// <summary>The effects for one kind of object, made when there are none yet.</summary>
    public OrderedDictionary<TRow, AbilityEffect?> Of(int dataType)
    {
        if (!TryGetValue(dataType, out var group))
            Add(dataType, group = []);
        return group;
    }
}

namespace Core.Defines;

/// <summary>What a source grants to a battle object.</summary>
public interface AbilityEffect
{
    /// <summary>The ids of the "direct" or the "buff" part; null for any other name.</summary>
    int[]? GetIds(string define);

    /// <summary>The values of the "attr" part by attribute index; null for any other name.</summary>
    int[]? GetSlice(string define);

    /// <summary>Adds this effect to the given one, or to a new one if that is null, and returns the target.</summary>
    AbilityEffect MergeTo(AbilityEffect? effect);

    /// <summary>Removes duplicate ids after the last merge.</summary>
    void Fix();
}

/// <summary>The interface through which objects get their abilities from the match.</summary>
public interface AbilityData
{
    /// <summary>Null for objects that have no abilities.</summary>
    AbilityOwner? GetAbilityInstance(DefineData data);

    /// <summary>The effects of one source, by data type and row key. The empty key means every row.</summary>
    TargetEffects<string> GetSourceEffect(int dataType, string key, int source, AbilityItem[] items);

    /// <summary>A new, empty effect.</summary>
    AbilityEffect BaseEffect();

    /// <summary>Gives the owner every source that currently applies to the object.</summary>
    void FillOwner(CoreData instance, AbilityOwner owner);

    /// <summary>Adjusts the merged effect before it is fixed.</summary>
    void ProcessEffect(CoreData instance, AbilityEffect effect);
}

/// <summary>
/// One entry of an ability source, such as a card id and its level. The rule engine interprets the numbers.
/// </summary>
public readonly record struct AbilityItem(int Key, int Value);

/// <summary>Effects by data type (a code of <see cref="DefineType"/>), then by row, both in insertion order.</summary>
public sealed class TargetEffects<TRow> : OrderedDictionary<int, OrderedDictionary<TRow, AbilityEffect?>>
    where TRow : notnull
{
    /// <summary>The effects for one data type, created on first use.</summary>
    public OrderedDictionary<TRow, AbilityEffect?> Of(int dataType)
    {
        if (!TryGetValue(dataType, out var group))
            Add(dataType, group = []);
        return group;
    }
}

namespace Core;

using global::Core.Basics;
using global::Core.Defines;

/// <summary>Wraps a battle object for a run of attribute rules.</summary>
public sealed class BattleObject(CoreData? data, byte dataType, object? id) : AttrObject
{
    public BattleObject(CoreData data)
        : this(data, data.GetDataType(), data.GetId()) { }

    public CoreData? Data { get; } = data;
    public byte DataType { get; } = dataType;

    /// <summary>A string or an int, depending on the data type.</summary>
    public object? Id { get; } = id;

    int AttrObject.Id => Id as int? ?? 0;
    int AttrObject.DataType => DataType;

    public byte GetDataType() => DataType;

    public object? GetId() => Id;

    public int GetAttr(int index) =>
        Data switch
        {
            FightingObject fighter => fighter.AbilityProp.AttrAbility.Get(index),
            Account side => side.AbilityProp.AttrAbility.Get(index),
            _ => 0,
        };

    public int GetAttr(string key) => 0;

    /// <summary>Returns the amount that the object's own rules let through.</summary>
    public int ApplyHealthChange(int value, bool isDamage) =>
        (Data as FightingObject)?.ApplyHealthChange(value, isDamage) ?? 0;
}

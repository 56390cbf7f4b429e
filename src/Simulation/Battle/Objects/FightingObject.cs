namespace Core.Basics;

using global::Core.Defines;

/// <summary>
/// A thing with troops that can be lost: a building or a troop group.
/// <para>Health stands in two places: the battle record holds it, and for the length of a fight the attribute rules
/// work on a copy among the attributes. <see cref="BattleBefore"/> makes the copy, <see cref="ApplyHealthChange"/>
/// settles an amount on it, <see cref="ChangeHealth"/> changes the record.</para>
/// </summary>
public abstract class FightingObject(IAttrProvider? provider) : OwnedObject(provider)
{
    public BattleProp BattleProp { get; set; } = new();
    public Size Size { get; set; }

    /// <summary>The side that it belongs to.</summary>
    public Account? Account { get; set; }

    public override IReadOnlyList<DefineData> Inherits() => Account is { } owner ? [owner] : [];

    public override object? GetField(string key) =>
        key switch
        {
            DefineType.Health => BattleProp.Health,
            // Full strength: the record's own maximum is another thing.
            DefineType.MaxHealth or DefineType.AllHealth => BattleProp.AllHealth,
            DefineType.ShieldHealth => BattleProp.ShieldHealth,
            DefineType.AllShieldHealth => BattleProp.AllShieldHealth,
            DefineType.Healths => BattleProp.Healths,
            DefineType.Attrs => BattleProp.Attrs,
            _ => base.GetField(key),
        };

    public virtual void UpdateEffect(UpdateResult? r)
    {
        if (ChangesAbilities(r))
            AbilityProp.ApplyEffect(AbilityProp.GenerateEffect(this), this, false);
    }

    /// <summary>Before attribute rules run, they are shown the present health.</summary>
    public virtual void BattleBefore()
    {
        SetAttr(GAME_OBJECT_ATTR.RUNTIME_HEALTH, BattleProp.Health);
        SetAttr(GAME_OBJECT_ATTR.HEALTH, BattleProp.AllHealth);
    }

    /// <summary>Settles how much of a damage or a healing arrives, on the copy among the attributes.</summary>
    public virtual int ApplyHealthChange(int value, bool isDamage)
    {
        if (!HasAttr(GAME_OBJECT_ATTR.RUNTIME_HEALTH))
            return 0;
        var health = AbilityProp.AttrAbility[GAME_OBJECT_ATTR.RUNTIME_HEALTH];
        var full = HasAttr(GAME_OBJECT_ATTR.HEALTH) ? AbilityProp.AttrAbility[GAME_OBJECT_ATTR.HEALTH] : health;
        var applied = Math.Max(0, Math.Min(value, isDamage ? health : full - health));
        SetAttr(GAME_OBJECT_ATTR.RUNTIME_HEALTH, isDamage ? health - applied : health + applied);
        return applied;
    }

    public virtual void ChangeHealth(int value, bool isDamage) =>
        BattleProp.Health = unchecked(isDamage ? BattleProp.Health - value : BattleProp.Health + value);

    /// <summary>After every change of health but those of a meeting: the place to be damaged or to die.</summary>
    public virtual void AfterHealthChange(CoreData? attacker, CoreMapHandle handler) { }

    public virtual bool IsDead() => BattleProp.Health < 1;

    protected bool HasAttr(string key) => AbilityProp.attrProvider?.AttrIndex(key) >= 0;

    protected void SetAttr(string key, int value) => AbilityProp.AttrAbility.Set(key, value);
}

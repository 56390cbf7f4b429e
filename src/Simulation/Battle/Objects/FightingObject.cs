namespace Core.Basics;

using global::Core.Defines;

/// <summary>
/// A battle object with health: a building or a troop group. Health is stored in <see cref="BattleProp"/>, but during a
/// fight the attribute rules work on a copy in the attribute store. <see cref="BattleBefore"/> makes the copy,
/// <see cref="ApplyHealthChange"/> changes the copy, and <see cref="ChangeHealth"/> changes the record.
/// </summary>
public abstract class FightingObject(IAttrProvider? provider) : OwnedObject(provider)
{
    public BattleProp BattleProp { get; set; } = new();
    public Size Size { get; set; }

    /// <summary>The owning side.</summary>
    public Account? Account { get; set; }

    public override IReadOnlyList<DefineData> Inherits() => Account is { } owner ? [owner] : [];

    public override object? GetField(string key) =>
        key switch
        {
            DefineType.Health => BattleProp.Health,
            // "maxHealth" reads AllHealth, not BattleProp.MaxHealth.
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

    /// <summary>Copies the health into the attribute store before the attribute rules run.</summary>
    public virtual void BattleBefore()
    {
        SetAttr(GAME_OBJECT_ATTR.RUNTIME_HEALTH, BattleProp.Health);
        SetAttr(GAME_OBJECT_ATTR.HEALTH, BattleProp.AllHealth);
    }

    /// <summary>Clamps damage or healing, applies it to the attribute store and returns the amount applied.</summary>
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

    /// <summary>
    /// Called after every health change except those of troops that meet. Subclasses handle damage and death here.
    /// </summary>
    public virtual void AfterHealthChange(CoreData? attacker, CoreMapHandle handler) { }

    public virtual bool IsDead() => BattleProp.Health < 1;

    protected bool HasAttr(string key) => AbilityProp.attrProvider?.AttrIndex(key) >= 0;

    protected void SetAttr(string key, int value) => AbilityProp.AttrAbility.Set(key, value);
}

/*
 * Gives named access to the numbers in an ObjectAttr. Each property passes its key to Read, which
 * asks the current store, so nothing is cached and a change in the store shows on the next read.
 * Update swaps the store, and the same view then reports the other object's values. Without a
 * store, numbers read as 0 and flags as false.
 */
namespace Core.Defines;

/// <summary>
/// A typed, read-only view of an attribute store. The "Result" properties include their percent change. A flag is true
/// only when its attribute is exactly 1.
/// </summary>
public sealed class ShowAttr(ObjectAttr? attr = null)
{
    /// <summary>
    /// Held by reference and not copied, so whoever else holds the store can change what this view
    /// returns.
    /// </summary>
    private ObjectAttr? _attr = attr;

    /// <summary>Points the view at another store.</summary>
    public void Update(ObjectAttr? attr) => _attr = attr;

    /// <summary>
    /// The runtime value under "health"; AllHealth reads the separate key "allHealth", whose
    /// constant is named HEALTH.
    /// </summary>
    public int Health => Read(GAME_OBJECT_ATTR.RUNTIME_HEALTH);
    public int AllHealth => Read(GAME_OBJECT_ATTR.HEALTH);
    public int Attack => Read(GAME_OBJECT_ATTR.Attack);
    public int Defense => Read(GAME_OBJECT_ATTR.Defense);
    public int AttackSpeed => Read(GAME_OBJECT_ATTR.AttackSpeed);
    public int AttackSpeedChange => Read(GAME_OBJECT_ATTR.AttackSpeedChange);
    /// <summary>
    /// Computed from two attributes on each read, so a change to either the base or the percentage
    /// counts at once; the stored base stays as it is.
    /// </summary>
    public int AttackSpeedResult => FixedMath.AddPercent(AttackSpeed, AttackSpeedChange);
    public int AttackDistance => Read(GAME_OBJECT_ATTR.AttackDistance);
    public int AttackRange => Read(GAME_OBJECT_ATTR.AttackRange);
    public int Speed => Read(GAME_OBJECT_ATTR.Speed);
    public int SpeedChange => Read(GAME_OBJECT_ATTR.SpeedChange);
    public int SpeedResult => FixedMath.AddPercent(Speed, SpeedChange);
    public int View => Read(GAME_OBJECT_ATTR.View);
    public int DefendDistance => Read(GAME_OBJECT_ATTR.DefendDistance);
    public int RecoveryValue => Read(GAME_OBJECT_ATTR.RecoveryValue);
    public int RecoverySpeed => Read(GAME_OBJECT_ATTR.RecoverySpeed);
    public int RecoverySpeedChange => Read(GAME_OBJECT_ATTR.RecoverySpeedChange);
    public int RecoverySpeedResult => FixedMath.AddPercent(RecoverySpeed, RecoverySpeedChange);
    public int DispatchValue => Read(GAME_OBJECT_ATTR.DispatchValue);
    public int DispatchSpeed => Read(GAME_OBJECT_ATTR.DispatchSpeed);
    public int Need => Read(GAME_OBJECT_ATTR.Need);
    /// <summary>
    /// Returned as the raw number, unlike the flags further down that compare with 1.
    /// </summary>
    public int IsArrived => Read(GAME_OBJECT_ATTR.IsArrived);
    public int ShieldHealth => Read(GAME_OBJECT_ATTR.ShieldHealth);
    public int AllShieldHealth => Read(GAME_OBJECT_ATTR.AllShieldHealth);
    public int ShieldDefense => Read(GAME_OBJECT_ATTR.ShieldDefense);
    public int CoinValue => Read(GAME_OBJECT_ATTR.CoinValue);
    public int CoinSpeed => Read(GAME_OBJECT_ATTR.CoinSpeed);
    public int BreakAttack => Read(GAME_OBJECT_ATTR.BreakAttack);
    public int AddValue => Read(GAME_OBJECT_ATTR.AddValue);
    public int MachineId => Read(GAME_OBJECT_ATTR.MachineId);
    public int MachineType => Read(GAME_OBJECT_ATTR.MachineType);

    /// <summary>The factor of the troop threshold at which a computer player raises this building's power.</summary>
    public int PowerUpdate => Read(GAME_OBJECT_ATTR.PowerUpdate);
    public int Number => Read(GAME_OBJECT_ATTR.Number);
    /// <summary>
    /// Compares the stored sum with 1: 0 or a missing attribute gives false, and so does 2, for
    /// instance after merging two effects that set 1 each.
    /// </summary>
    public bool NotUpgradable => Read(GAME_OBJECT_ATTR.NotUpgradable) == 1;
    public bool NotControl => Read(GAME_OBJECT_ATTR.NotControl) == 1;
    public bool NotRecovery => Read(GAME_OBJECT_ATTR.NotRecovery) == 1;
    public bool FixedLevel => Read(GAME_OBJECT_ATTR.FixedLevel) == 1;
    public bool Voluntary => Read(GAME_OBJECT_ATTR.Voluntary) == 1;
    public bool Boss => Read(GAME_OBJECT_ATTR.Boss) == 1;
    public bool AloneOne => Read(GAME_OBJECT_ATTR.AloneOne) == 1;
    public bool BindGroup => Read(GAME_OBJECT_ATTR.BindGroup) == 1;
    public bool NotOccupy => Read(GAME_OBJECT_ATTR.NotOccupy) == 1;
    public bool GroupOccupy => Read(GAME_OBJECT_ATTR.GroupOccupy) == 1;
    public bool NotDestroy => Read(GAME_OBJECT_ATTR.NotDestroy) == 1;

    /// <summary>
    /// Yields 0 without a store, and ObjectAttr.Get also yields 0 without a provider or for an
    /// index outside the store. A result of 0 therefore doesn't tell a missing attribute from a
    /// stored zero.
    /// </summary>
    private int Read(string key) => _attr?.Get(key) ?? 0;
}

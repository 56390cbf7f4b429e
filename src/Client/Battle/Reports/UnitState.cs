/*
 * Copies a unit's values once, as the object is built, so they stay those of the report while the
 * unit behind Unit goes on changing.
 */
namespace Kiv;

using Game.Basics;
using global::Core.Basics;

/// <summary>A troop group, a machine or a hero at the moment of a report.</summary>
public sealed class UnitState(GameUnit unit) : ObjectState(unit)
{
    public const int Troops = 0,
        Machine = 1,
        Hero = 2;

    /// <summary>
    /// The cast holds because the constructor takes only a GameUnit.
    /// </summary>
    public GameUnit Unit => (GameUnit)Source;
    public string Name { get; } = unit.IdProp.Name;
    public int Category { get; } = unit.UnitCategory;
    public int Level { get; } = unit.AbilityProp.Level;
    public int View { get; } = unit.AbilityProp.View;
    public int Health { get; } = unit.BattleProp.Health;
    public int AllHealth { get; } = unit.BattleProp.AllHealth;
    public int StrengthenId { get; } = unit.strengthenId;
    public GameUnitStatus Status { get; } = unit.status;
    public bool IsBoss { get; } = unit.AbilityProp.Attr.Boss;
    /// <summary>
    /// Also stamps the current game time, so the state must be built during the report.
    /// </summary>
    public MoveState Move { get; } = new(unit.MoveProp);
    public BuffInfo[] Buffs { get; } = CopyBuffs(unit.AbilityProp);
}

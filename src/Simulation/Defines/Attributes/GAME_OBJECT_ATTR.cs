/*
 * Names the attribute keys as constants, so that code can ask for an attribute without knowing its
 * index. ShowAttr passes them to ObjectAttr.Get, which has the store's provider turn the key into
 * an index. The strings therefore have to match the keys that the provider knows.
 */
namespace Core.Defines;

/// <summary>The keys of the attributes that the game reads by name.</summary>
public static class GAME_OBJECT_ATTR
{
    /// <summary>
    /// Some names differ from their strings: HEALTH is "allHealth", while "health" is
    /// RUNTIME_HEALTH, and Account is "user". Change a string only together with the catalogue key.
    /// As constants they are compiled into the code that uses them, so dependent assemblies need a
    /// rebuild after a change.
    /// </summary>
    public const string HEALTH = "allHealth", RUNTIME_HEALTH = "health", RUNTIME_HEALTH_PREFIX = "health_",
        Visible = "visible", Direction = "direction", Distance = "distance", Attack = "attack", Defense = "defense",
        Readying = "readying", Crossed = "crossed", BeCross = "beCross", AttackDistance = "attackDistance",
        AttackSpeed = "attackSpeed", Speed = "speed", SpeedChange = "speedChange", View = "view", TargetType = "targetType",
        OffsetDistance = "offsetDistance", UnitNumber = "unitNumber", UnitAliveNumber = "unitAliveNumber",
        Identity = "identity", Group = "group", GroupHealth = "groupHealth", Account = "user", RecoveryValue = "recoveryValue",
        RecoverySpeed = "recoverySpeed", RecoverySpeedChange = "recoverySpeedChange", DispatchValue = "dispatchValue",
        DispatchSpeed = "dispatchSpeed", PowerUpdate = "powerUpdate", Need = "need", IsArrived = "isArrived",
        NotUpgradable = "notUpgradable", NotControl = "notControl", NotRecovery = "notRecovery", BreakAttack = "breakAttack",
        Voluntary = "voluntary", AttackSpeedChange = "attackSpeedChange", AttackRange = "attackRange", Boss = "boss",
        AloneOne = "aloneOne", BindGroup = "bindGroup", NotOccupy = "notOccupy", GroupOccupy = "groupOccupy",
        AddValue = "addValue", MachineId = "machineId", MachineType = "machineType", FixedLevel = "fixedLevel",
        NotDestroy = "notDestroy", Number = "number", DefendDistance = "defendDistance", ShieldHealth = "shieldHealth",
        AllShieldHealth = "allShieldHealth", ShieldDefense = "shieldDefense", CoinValue = "coinValue", CoinSpeed = "coinSpeed";
}

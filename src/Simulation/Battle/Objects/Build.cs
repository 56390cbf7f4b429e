/*
 * Models a building on the map, which takes its health, ownership and ability handling from
 * FightingObject. Healing is the one health change treated specially: its numbers are logged
 * before the base class clamps and applies it.
 */
namespace Core.Basics;

using global::Core.Defines;
using Hexmarch;

public class Build(IAttrProvider? provider = null) : FightingObject(provider)
{
    public Build(Vector2Int position)
        : this()
    {
        // The id is made from the position only here, so a later change of Position leaves it as
        // it was.
        MapProp.Position = position;
        IdProp.Id = position.ToString();
    }

    /// <summary>The effect that the map gives this one building in addition to its definition's.</summary>
    public StrategyEffect? Effect { get; set; }

    /// <summary>The radius of the cells that also belong to the building.</summary>
    public int Range { get; set; }

    /// <summary>The building's family (<c>BuildFamily</c>).</summary>
    public string ParentKey { get; set; } = "";
    public int ParentLevel { get; set; }

    public override byte GetDataType() => DefineType.BuildByte;

    public string GetName() => IdProp.Name;

    /// <summary>
    /// Compares sides, not buildings: two buildings of account 7 each count as self to the other.
    /// </summary>
    public override bool IsSelf(IdentityData? d) => d is not null && GetAccountId() == d.GetAccountId();

    public override int ApplyHealthChange(int value, bool isDamage)
    {
        // Logged before the base call, so the line shows the health before healing. The attribute
        // check also guarantees LogHeal a catalogue and a valid health index.
        if (!isDamage && HasAttr(GAME_OBJECT_ATTR.RUNTIME_HEALTH))
            LogHeal(value);
        return base.ApplyHealthChange(value, isDamage);
    }

    private void LogHeal(int value)
    {
        var catalogue = AbilityProp.attrProvider!;
        int fullIndex = catalogue.AttrIndex(GAME_OBJECT_ATTR.HEALTH);
        int healthIndex = catalogue.AttrIndex(GAME_OBJECT_ATTR.RUNTIME_HEALTH);
        var health = AbilityProp.AttrAbility[healthIndex];
        // Falls back to the current health as the base method does. With health 80 of 100 and 50
        // coming in, maxAdd is 20, the amount the base then applies.
        var full = fullIndex >= 0 ? AbilityProp.AttrAbility[fullIndex] : health;
        PlatformLog.Error(
            $"[Heal][Build] allHealthIndex={fullIndex} healthIndex={healthIndex} health={health} allHealth={full} maxAdd={full - health} in={value}"
        );
    }
}

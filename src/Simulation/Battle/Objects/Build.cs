namespace Core.Basics;

using global::Core.Defines;
using Hexmarch;

/// <summary>A building.</summary>
public class Build(IAttrProvider? provider = null) : FightingObject(provider)
{
    public Build(Vector2Int position)
        : this()
    {
        MapProp.Position = position;
        IdProp.Id = position.ToString();
    }

    /// <summary>What the map gives this very building on top of its kind.</summary>
    public StrategyEffect? Effect { get; set; }

    /// <summary>At this distance the cells around it belong to it, too.</summary>
    public int Range { get; set; }

    /// <summary>The family of buildings that it is of, and its level in it.</summary>
    public string ParentKey { get; set; } = "";
    public int ParentLevel { get; set; }

    public override byte GetDataType() => DefineType.BuildByte;

    public string GetName() => IdProp.Name;

    public override bool IsSelf(IdentityData? d) => d is not null && GetAccountId() == d.GetAccountId();

    public override int ApplyHealthChange(int value, bool isDamage)
    {
        if (!isDamage && HasAttr(GAME_OBJECT_ATTR.RUNTIME_HEALTH))
            LogHeal(value);
        return base.ApplyHealthChange(value, isDamage);
    }

    private void LogHeal(int value)
    {
        var catalogue = AbilityProp.attrProvider!;
        int fullAt = catalogue.AttrIndex(GAME_OBJECT_ATTR.HEALTH);
        int healthAt = catalogue.AttrIndex(GAME_OBJECT_ATTR.RUNTIME_HEALTH);
        var health = AbilityProp.AttrAbility[healthAt];
        var full = fullAt >= 0 ? AbilityProp.AttrAbility[fullAt] : health;
        PlatformLog.Error(
            $"[Heal][Build] allHealthIndex={fullAt} healthIndex={healthAt} health={health} allHealth={full} maxAdd={full - health} in={value}"
        );
    }
}

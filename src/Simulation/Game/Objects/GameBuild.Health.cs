namespace Game.Basics;

using Core.Basics;
using Core.Defines;

/// <summary>
/// Damage to a building hits its shield first, then its partners' troops, then its garrison. A building is never dead,
/// only damaged.
/// </summary>
public partial class GameBuild
{
    public override bool IsDead() => false;

    public override void BattleBefore()
    {
        base.BattleBefore();
        SetAttr(GAME_OBJECT_ATTR.ShieldHealth, Math.Max(0, BattleProp.ShieldHealth));
        SetAttr(GAME_OBJECT_ATTR.GroupHealth, BattleProp.GroupHealth.Total());
    }

    public override int ApplyHealthChange(int value, bool isDamage)
    {
        if (!HasAttr(GAME_OBJECT_ATTR.RUNTIME_HEALTH))
            return 0;
        var attrs = AbilityProp.AttrAbility;
        var health = attrs[GAME_OBJECT_ATTR.RUNTIME_HEALTH];
        int applied;
        if (isDamage)
        {
            var shield = Math.Max(0, attrs[GAME_OBJECT_ATTR.ShieldHealth]);
            var partners = Math.Max(0, attrs[GAME_OBJECT_ATTR.GroupHealth]);
            applied = Math.Max(0, Math.Min(value, health + shield + partners));
            var byShield = Math.Min(applied, shield);
            var byPartners = Math.Min(applied - byShield, partners);
            SetAttr(GAME_OBJECT_ATTR.ShieldHealth, shield - byShield);
            SetAttr(GAME_OBJECT_ATTR.GroupHealth, partners - byPartners);
            health -= applied - byShield - byPartners;
        }
        else
        {
            var full = HasAttr(GAME_OBJECT_ATTR.HEALTH) ? attrs[GAME_OBJECT_ATTR.HEALTH] : health;
            applied = Math.Max(0, Math.Min(value, full - health));
            health += applied;
        }
        SetAttr(GAME_OBJECT_ATTR.RUNTIME_HEALTH, health);
        return applied;
    }

    public override void ChangeHealth(int value, bool isDamage)
    {
        if (!isDamage)
        {
            base.ChangeHealth(value, false);
            return;
        }
        if (value < 1)
            return;

        var byShield = Math.Min(value, Math.Max(0, BattleProp.ShieldHealth));
        BattleProp.ShieldHealth -= byShield;
        var rest = DamagePartners(value - byShield);
        if (rest >= 1)
            BattleProp.Health -= rest;
    }

    /// <summary>
    /// Takes damage from the partners' shares in list order and removes exceeded shares. Returns the remaining damage.
    /// </summary>
    private int DamagePartners(int rest)
    {
        var shares = BattleProp.GroupHealth;
        while (rest >= 1 && shares.First is { } share)
        {
            var troops = (int)share.Value!;
            if (troops >= rest)
            {
                share.Value = troops - rest;
                return 0;
            }
            shares.Delete(share.No);
            rest -= troops;
        }
        return rest;
    }

    public override void AfterHealthChange(CoreData? attacker, CoreMapHandle handler)
    {
        if (attacker is not null && BattleProp.Health < 1)
            OnDamaged(attacker, handler);
    }

    public virtual void OnDamaged(CoreData attacker, CoreMapHandle handler)
    {
        status = GameBuildStatus.Damage;
        handler.MessageBuild(this, new() { Event = MessageEvent.Damage });
        if (attacker is GameUnit machine)
            OnDamagedByMachine(machine, handler);
    }

    public void OnDamagedByMachine(GameUnit u, CoreMapHandle handler)
    {
        var text = u.MapProp.Key switch
        {
            "catapult" => "目标已摧毁，即刻前往占领！",
            "warship" => "目标已摧毁，即刻开始登陆！",
            "airship" => "目标已摧毁，请立即派兵前往占领！",
            _ => null,
        };
        if (text is not null)
            handler.MessageUnit(u, new() { Event = MessageEvent.Text, Params = [text] });
        handler.MessageBuild(this, new() { Event = MessageEvent.Text, Params = ["建筑被摧毁，请立即派兵支援！"] });
    }
}

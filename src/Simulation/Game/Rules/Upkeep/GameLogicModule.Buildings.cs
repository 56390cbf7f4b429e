namespace Game;

using Core.Defines;
using Game.Basics;
using Kiv;

/// <summary>
/// The upkeep of buildings: shield recovery, troop growth, coins, rebel levels and machine readiness.
/// </summary>
public partial class GameLogicModule
{
    public void CheckBuild(GameBuild b, List<CoreData> attackList)
    {
        RecoverShield(b);
        if (!IsStanding(b))
            return;
        if (b.status == GameBuildStatus.Open)
        {
            CheckBuildValue(b);
            CheckBuildAttack(b, attackList);
        }
        CheckBuildAuto(b);
    }

    private void RecoverShield(GameBuild b)
    {
        if (b.Account is null || b.LastRecoveryTime == 0)
            return;
        var recoverTime = TimingRow(b)?.RecoverTime ?? 0;
        if (recoverTime <= 0 || GameTime - b.LastRecoveryTime < recoverTime)
            return;
        var report = Changed(DefineType.ShieldHealth, b.BattleProp.ShieldHealth);
        b.BattleProp.ShieldHealth = b.AbilityProp.Attr.AllShieldHealth;
        UpdateBuild(b, report);
        b.LastRecoveryTime = 0;
    }

    public void CheckBuildValue(GameBuild b)
    {
        if (b.Account is not GameAccount owner)
            return;
        var attr = b.AbilityProp.Attr;
        var row = _gameDefineModule.GetBuild(b.MapProp.Key);
        var buildTime = TimingRow(b)?.BuildTime ?? 0;

        if (row?.ParentKey == BuildFamily.Rebel && !attr.FixedLevel && GameTime - b.LastBuildTime >= buildTime)
            UpdateLevel(b);
        if (attr.RecoverySpeed > 0 && !attr.NotRecovery && GameTime - b.LastRecoveryTime >= attr.RecoverySpeedResult)
            Grow(b, owner);
        if (attr.CoinValue > 0 && GameTime - b.LastCoinTime >= b.CoinInterval)
        {
            b.LastCoinTime = DateTools.FixLastTime(b.LastCoinTime, GameTime, b.CoinInterval, FrameTime);
            AddGold(b.GetAccountId(), attr.CoinValue, b.GetPosition());
        }
        if (row?.ParentKey == BuildFamily.Machine && buildTime > 0 && GameTime - b.LastBuildTime >= buildTime)
            b.build = true;
    }

    private void Grow(GameBuild b, GameAccount owner)
    {
        var attr = b.AbilityProp.Attr;
        var troops = b.BattleProp.Health;
        var capacity = GetAllHealth(b);
        if (troops >= capacity)
        {
            b.LastRecoveryTime = GameTime + attr.RecoverySpeedResult;
            return;
        }
        b.LastRecoveryTime = DateTools.FixLastTime(b.LastRecoveryTime, GameTime, attr.RecoverySpeedResult, FrameTime);
        var treeBonus = b.MapProp.Key == "hyTree" ? b.customOriginRecoveryValue : 0;
        troops += GetProductionAccelBonus() + treeBonus + attr.RecoveryValue + owner.Difficulty;
        if (troops >= capacity)
            MessageBuild(b, NewMessage(MessageEvent.Text, "兵力已达上限 立即出击"));
        SetHealth(b, Math.Clamp(troops, 0, capacity));
    }
}

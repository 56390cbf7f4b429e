namespace Game;

using Core.Defines;
using Game.Basics;
using Kiv;

/// <summary>What buildings do by themselves: they mend their shield, grow troops and earn coins; rebels rise.</summary>
public partial class GameLogicModule
{
    public void CheckBuild(GameBuild b, List<CoreData> attackList)
    {
        if (
            b.Account is not null
            && b.LastRecoveryTime != 0
            && SecondLevel(b) is { RecoverTime: > 0 and var repair }
            && GameTime - b.LastRecoveryTime >= repair
        )
        {
            var report = Changed(DefineType.ShieldHealth, b.BattleProp.ShieldHealth);
            b.BattleProp.ShieldHealth = b.AbilityProp.Attr.AllShieldHealth;
            UpdateBuild(b, report);
            b.LastRecoveryTime = 0;
        }
        if (!IsStanding(b))
            return;
        if (b.status == GameBuildStatus.Open)
        {
            CheckBuildValue(b);
            CheckBuildAttack(b, attackList);
        }
        CheckBuildAuto(b);
    }

    public void CheckBuildValue(GameBuild b)
    {
        if (b.Account is not GameAccount owner)
            return;
        var attr = b.AbilityProp.Attr;
        var row = _gameDefineModule.GetBuild(b.MapProp.Key);
        var buildTime = SecondLevel(b)?.BuildTime ?? 0;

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
        var room = GetAllHealth(b);
        if (troops >= room)
        {
            b.LastRecoveryTime = GameTime + attr.RecoverySpeedResult;
            return;
        }
        b.LastRecoveryTime = DateTools.FixLastTime(b.LastRecoveryTime, GameTime, attr.RecoverySpeedResult, FrameTime);
        troops +=
            GetProductionAccelBonus()
            + (b.MapProp.Key == "hyTree" ? b.customOriginRecoveryValue : 0)
            + attr.RecoveryValue
            + owner.Difficulty;
        if (troops >= room)
            MessageBuild(b, Say(MessageEvent.Text, "兵力已达上限 立即出击"));
        SetHealth(b, Math.Clamp(troops, 0, room));
    }
}

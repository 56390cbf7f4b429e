namespace Game;

using Core.Defines;
using Game.Basics;
using Kiv;

/// <summary>Towers shoot at enemies in sight, and keep a target until it dies or leaves their range.</summary>
public partial class GameLogicModule
{
    public void CheckBuildAttack(GameBuild b, List<CoreData> attackList)
    {
        var attr = b.AbilityProp.Attr;
        if (attr.AttackSpeed < 1 || GameTime - b.LastAttackTime < attr.AttackSpeedResult)
            return;

        if (b.AbilityProp.LastAttackTarget is GameUnit last)
        {
            if (IsInSight(b, last))
                attackList.Add(last);
            else
                b.AbilityProp.LastAttackTarget = null;
        }
        if (
            attackList.Count == 0
            && GetHandleDirect(HandleTime.Attack, b) is [var direct, ..]
            && FindTarget(b, direct) is { } found
        )
        {
            attackList.Add(found);
        }

        foreach (var target in attackList)
        {
            ExecuteDirect(HandleTime.Attack, b, target);
            b.LastAttackTime = DateTools.FixLastTime(b.LastAttackTime, GameTime, attr.AttackSpeedResult, FrameTime);
            b.AbilityProp.LastAttackTarget = target;
        }
    }

    private static bool IsInSight(GameBuild b, GameUnit unit) =>
        unit is { live: true, status: GameUnitStatus.Moving, BattleProp.Health: not 0 }
        && b.IsEnemy(unit)
        && HexCube.Distance(b.GetPosition(), unit.GetPosition()) <= b.AbilityProp.View;

    /// <summary>Only the first unit of each cell is considered.</summary>
    private GameUnit? FindTarget(GameBuild b, DirectDefine direct)
    {
        foreach (var p in HexCube.Within(b.GetPosition(), b.AbilityProp.View))
        {
            if (Get(p) is { units: [{ live: true, BattleProp.Health: not 0 } first, ..] } && direct.Valid(b, first))
                return first;
        }

        return null;
    }
}

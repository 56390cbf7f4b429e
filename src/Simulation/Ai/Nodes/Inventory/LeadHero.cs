namespace Flowgrid.Nodes;

using Game;
using Game.AiScript;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Hexmarch.Flow;

/// <summary>
/// Calls the side's hero, and back to life when he has fallen; sends him against the nearest enemy when he is rested.
/// </summary>
public sealed class LeadHero : BelongingsNode
{
    protected override bool Act()
    {
        if (Player.baseBuild is null)
            return false;
        if (Player.heroUnit is not [var hero, ..])
        {
            return Player.account.heroMap.Values.FirstOrDefault(info => !info.Recruit) is { Id: > 0 and var id }
                && Do(GameAction.UnitRecruit, id);
        }

        if (hero.status == GameUnitStatus.Die)
            return Do(GameAction.UnitRevive, hero.IdProp.Id);
        var isReady = hero.status == GameUnitStatus.Free && 4 * hero.BattleProp.Health >= 3 * hero.BattleProp.AllHealth;
        return isReady
            && Situation().FindNearestEnemyBuild() is { } enemy
            && Do(GameAction.UnitMove, hero.IdProp.Id, enemy.GetId());
    }
}

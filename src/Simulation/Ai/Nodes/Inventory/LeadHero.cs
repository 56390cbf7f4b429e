namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>
/// Recruits the side's hero, revives it when dead, and sends it against the nearest enemy when it is idle and healthy.
/// </summary>
public sealed class LeadHero : InventoryNode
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

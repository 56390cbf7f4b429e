namespace Hexmarch.Matches;

using Game;
using Game.Basics;
using Kiv;

/// <summary>
/// A newcomer who has a hero, and sends him alone against the nearest enemy capital whenever he is well. He wears its
/// garrison down, and the troops come when it is weak.
/// </summary>
public sealed class Raider(ComputerMatch match, int side) : Newcomer(match, side)
{
    protected override void Think()
    {
        LeadHero();
        base.Think();
    }

    private void LeadHero()
    {
        if (Player.heroUnit is not [var hero, ..])
            Order(GameAction.UnitRecruit, Player.account.heroMap.Keys.First());
        else if (hero.status == GameUnitStatus.Die)
            Order(GameAction.UnitRevive, hero.IdProp.Id);
        else if (hero.status == GameUnitStatus.Free && 4 * hero.BattleProp.Health >= 3 * hero.BattleProp.AllHealth)
            Order(GameAction.UnitMove, hero.IdProp.Id, NearestCapital(hero)?.GetId());
    }

    private GameBuild? NearestCapital(GameUnit hero) =>
        Capitals().MinBy(capital => HexCube.Distance(capital.GetPosition(), hero.GetPosition()));
}

namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Heroes recover in buildings, and the fallen come back to life at home when their side has called them.
/// </summary>
public partial class GameLogicModule
{
    private const int HeroRest = 2000;

    /// <summary>Sends a hero on the march back to his home, where a road leads there.</summary>
    public void OutBuild(GameUnit u)
    {
        if (u is not { UnitCategory: Hero, bindBuild: { } home })
            return;
        var way = _roadModule.FindPath(u.GetPosition(), home.GetPosition());
        if (!CanMarch(way, u))
            return;
        SetStatus(u, GameUnitStatus.Retreating);
        MoveUnit(u, way, u.GetPosition());
    }

    /// <summary>The fallen are in no list but their side's own.</summary>
    private void CheckHeroes(GamePlayer player)
    {
        if (!player.live)
            return;
        for (var i = 0; i < player.heroUnit.Count; i++)
        {
            var hero = player.heroUnit[i];
            if (hero.status == GameUnitStatus.Free)
                Recover(hero);
            else if (hero.status == GameUnitStatus.Reviving)
                Revive(hero);
        }
    }

    private void Recover(GameUnit hero)
    {
        var gain = hero.AbilityProp.Attr.RecoveryValue;
        if (
            !hero.live
            || gain < 1
            || GameTime - hero.LastRecoveryTime <= HeroRest
            || hero.BattleProp.Health >= hero.AbilityProp.Attr.AllHealth
        )
        {
            return;
        }

        SetHealth(hero, Math.Min(hero.BattleProp.Health + gain, hero.BattleProp.AllHealth));
        hero.LastRecoveryTime = GameTime;
    }

    private void Revive(GameUnit hero)
    {
        if (hero.LastReviveTime == 0 || hero.bindBuild is not { } home || hero.Account is null)
            return;
        if (_gameDefineModule.GetUnit(hero.MapProp.Key)?.Levels is not [_, { ReviveTime: > 0 and var time }, ..])
            return;
        if (GameTime - hero.LastReviveTime < time)
            return;

        var report = Changed(DefineType.Health, hero.BattleProp.Health);
        report.AddField(DefineType.Status, hero.status);
        hero.BattleProp.Health = hero.BattleProp.AllHealth;
        hero.status = GameUnitStatus.Free;
        hero.inBuild = home;
        hero.live = true;
        hero.LastReviveTime = 0;
        hero.killerAccountId = -1;
        hero.MapProp.Position = home.GetPosition();
        // He has left the world: he enters it as if new.
        CreateUnit(hero);
        UpdateUnit(hero, report);
        MessageUnit(hero, Say(MessageEvent.Revive));
        Shelter(hero, home);
    }
}

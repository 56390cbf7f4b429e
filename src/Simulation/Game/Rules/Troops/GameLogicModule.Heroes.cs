namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// Heroes regenerate inside buildings and leave those that their side loses. Dead heroes revive at their home after the
/// revive command.
/// </summary>
public partial class GameLogicModule
{
    private const int HeroRecoveryInterval = 2000;

    /// <summary>Sends a hero home. Nobody attacks him on the way.</summary>
    /// <returns>false if no road leads there</returns>
    public bool OutBuild(GameUnit u)
    {
        if (u.UnitCategory != Hero || WayHome(u) is not { } way)
            return false;
        SetStatus(u, GameUnitStatus.Retreating);
        MoveUnit(u, way);
        return true;
    }

    /// <summary>Null if no road leads there.</summary>
    private Vector2Int[]? WayHome(GameUnit hero) =>
        hero.bindBuild is { } home ? FindWay(hero, hero.GetPosition(), home) : null;

    /// <summary>Walks the side's own list, because dead heroes are not in the world's unit list.</summary>
    private void CheckHeroes(GamePlayer player)
    {
        if (!player.live)
            return;
        for (var i = 0; i < player.heroUnit.Count; i++)
        {
            var hero = player.heroUnit[i];
            if (hero.status == GameUnitStatus.Free && hero.inBuild?.IsEnemy(hero) == true)
                LeaveLostBuild(hero, hero.inBuild);
            else if (hero.status == GameUnitStatus.Free)
                Recover(hero);
            else if (hero.status == GameUnitStatus.Reviving)
                Revive(hero);
        }
    }

    /// <summary>Whatever gave the building to another side, its former guest retreats, or falls if he cannot.</summary>
    private void LeaveLostBuild(GameUnit hero, GameBuild lost)
    {
        RemoveHeroFromBuild(hero, lost);
        if (OutBuild(hero))
            return;
        hero.BattleProp.Health = 0;
        hero.killerAccountId = lost.GetAccountId();
        DestroyUnit(hero);
    }

    private void Recover(GameUnit hero)
    {
        var gain = hero.AbilityProp.Attr.RecoveryValue;
        var isDue = GameTime - hero.LastRecoveryTime > HeroRecoveryInterval;
        var isWounded = hero.BattleProp.Health < hero.AbilityProp.Attr.AllHealth;
        if (!hero.live || gain < 1 || !isDue || !isWounded)
            return;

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
        // A remembered building is attacked at any distance, so it must not outlast the march.
        hero.AbilityProp.LastAttackTarget = null;
        hero.MapProp.Position = home.GetPosition();
        // Its death removed it from the world, so it is created again.
        CreateUnit(hero);
        UpdateUnit(hero, report);
        MessageUnit(hero, NewMessage(MessageEvent.Revive));
        AddHeroToBuild(hero, home);
    }
}

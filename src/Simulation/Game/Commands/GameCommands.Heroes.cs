namespace Game;

using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>Commands that recruit, move, recall and revive heroes.</summary>
public sealed partial class GameCommands
{
    private const string NoRoadForHero = "没有英雄可走的道路";

    /// <summary>The sentence that refuses the march; if that is empty, the way. The HUD shows both during the drag.</summary>
    public (string Refusal, Vector2Int[] Way) PlanHeroMarch(GameUnit hero, GameBuild to)
    {
        if (RefuseToSetOut(hero.status) is { Length: > 0 } refusal)
            return (refusal, []);
        if (hero.inBuild == to)
            return ("已经抵达", []);
        return rules.FindWay(hero, hero.GetPosition(), to) is { } way ? ("", way) : (NoRoadForHero, []);
    }

    /// <summary>Why a hero in this state goes nowhere; empty if he can set out.</summary>
    public static string RefuseToSetOut(GameUnitStatus status) =>
        status switch
        {
            GameUnitStatus.Free => "",
            GameUnitStatus.Retreating => InvalidStatus,
            GameUnitStatus.Die or GameUnitStatus.Reviving => "英雄已倒下，要先复活",
            _ => "英雄还在路上",
        };

    private string UnitMoveAction(GamePlayer player, string id, GameBuild to)
    {
        var hero = player.GetHero(id)!;
        // The HUD has told the player more before it sent the command.
        if (hero.status != GameUnitStatus.Free)
            return InvalidStatus;
        var (refusal, way) = PlanHeroMarch(hero, to);
        if (refusal.Length > 0)
            return refusal;

        rules.RemoveHeroFromBuild(hero, hero.inBuild!);
        rules.SetStatus(hero, GameUnitStatus.Moving);
        rules.MoveUnit(hero, way);
        return "";
    }

    private string UnitReviveAction(GamePlayer player, string id)
    {
        if (player.GetHero(id) is not { } hero)
            return InvalidData;
        if (hero.status != GameUnitStatus.Die)
            return InvalidStatus;
        hero.LastReviveTime = rules.GameTime;
        rules.SetStatus(hero, GameUnitStatus.Reviving);
        return "";
    }

    /// <summary>Sends a hero back to the start of its current leg.</summary>
    private string UnitRetreatAction(GamePlayer player, string id)
    {
        if (player.GetHero(id) is not { } hero)
            return InvalidData;
        if (hero.status != GameUnitStatus.Moving)
            return InvalidStatus;
        if (hero.MoveProp.Positions is not [var to, .., var from] || !rules.CanMarch([from, to], hero))
            return NoRoadForHero;

        hero.AbilityProp.LastAttackTarget = null;
        if (hero.MoveProp.stopTime > 0)
            rules.ContinueUnitMove(hero);
        rules.SetStatus(hero, GameUnitStatus.Retreating);
        rules.MoveUnit(hero, [from, to], hero.GetPosition());
        return "";
    }

    private string UnitRecruitAction(GamePlayer player, int id)
    {
        var row = rules.Tables.GetUnit(rules.Tables.GetHero(id)!.UnitId)!;
        if (player.heroUnit.Count >= player.heroNumber)
            return "超过最大上限";
        if (!player.account.heroMap.TryGetValue(id, out var info))
            return "英雄数据不存在";
        if (info.Recruit)
            return "已经招募";

        var home = player.baseBuild!;
        var hero = rules.MakeUnit(player.account, home.GetPosition(), row, info.Skin);
        hero.AbilityProp.Level = info.Level;
        hero.trickIds = info.TrickIds;
        hero.RoadProp.Set("road", row.Key, 1, info.Skin);
        // A trick can give him more than his level does.
        hero.UpdateEffect(null);
        var health = hero.AbilityProp.Attr.AllHealth;
        hero.BattleProp.AllHealth = health;
        hero.BattleProp.MaxHealth = health;
        hero.BattleProp.Health = health;
        hero.bindBuild = home;
        hero.inBuild = home;
        rules.CreateUnit(hero);
        rules.AddHeroToBuild(hero, home);
        player.heroUnit.Add(hero);
        return "";
    }
}

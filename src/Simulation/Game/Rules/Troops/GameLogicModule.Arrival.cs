namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>
/// The end of a leg. At the end of the whole way troops move into the building; what finds no room goes on by standing
/// order or turns back. Heroes stay, machines go home or are taken in.
/// </summary>
public partial class GameLogicModule
{
    private const int Troops = 0;
    private const int Machine = 1;
    private const int Hero = 2;

    public int GetAllHealth(GameBuild b) => b.BattleProp.AllHealth;

    /// <summary>The most that one partner may keep in a building.</summary>
    public int GetAllGroupHealth(GameBuild b) => FixedMath.Divide(b.BattleProp.AllHealth, 2);

    public void Reach(GameUnit unit, GameBuild? build)
    {
        var move = unit.MoveProp;
        if (build is not null)
        {
            ExecuteDirect(HandleTime.Arrive, unit, build);
            if (!unit.live)
                return;
            if (unit.UnitCategory == Troops && move.PlanIndex + 2 == move.Plan.Length)
                MoveIn(unit, build);
        }
        if (unit.BattleProp.Health > 0 && move.PlanIndex + 2 < move.Plan.Length)
        {
            MoveUnit(unit);
            return;
        }

        switch (unit.UnitCategory)
        {
            case Troops when GoOnByOrder(unit, build) || TurnBack(unit, build):
            case Machine when FlyHome(unit, build):
            case Hero when build is not null && !unit.AbilityProp.Attr.Boss && Rest(unit, build):
                return;
            // Its crew joins the garrison.
            case Machine when build is not null && build.IsSelf(unit) && unit.BattleProp.Health > 0:
                JoinGarrison(build, unit.AbilityProp.Attr.Number);
                break;
        }
        SayArrival(unit, build);
        DestroyUnit(unit);
    }

    private void SayArrival(GameUnit unit, GameBuild? build)
    {
        MessageUnit(unit, Say(MessageEvent.Arrive));
        if (build is not null)
            MessageBuild(build, Say(MessageEvent.Arrive));
    }

    /// <summary>The troops move in as far as there is room.</summary>
    private void MoveIn(GameUnit unit, GameBuild build)
    {
        var coming = unit.BattleProp.Health;
        var left = 0;
        if (build.GetAccountId() == unit.GetAccountId())
            left = JoinGarrison(build, coming);
        else if (build.IsPartner(unit))
            left = JoinAsPartner(build, unit.GetAccountId(), coming);
        if (left >= 1)
            SetHealth(unit, left);
        else
            unit.BattleProp.Health = 0;
    }

    private int JoinGarrison(GameBuild build, int coming)
    {
        var held = build.BattleProp.Health;
        var room = GetAllHealth(build);
        if (held >= room)
            return coming;
        SetHealth(build, Math.Min(room, held + coming));
        return held + coming - room;
    }

    private int JoinAsPartner(GameBuild build, int player, int coming)
    {
        var held = ShareOf(build, player);
        var room = GetAllGroupHealth(build);
        if (held >= room)
            return coming;
        var share = Math.Min(room, held + coming);
        if (share != held)
        {
            // Whoever comes last is hurt last.
            build.BattleProp.GroupHealth.Delete(player);
            build.BattleProp.GroupHealth.Append(new(player, share));
            var report = new UpdateResult();
            report.AddExtend(DefineType.GroupHealth);
            UpdateBuild(build, report);
        }
        return held + coming - room;
    }

    /// <summary>A player's standing order for this building also holds for those who find no room in it.</summary>
    private bool GoOnByOrder(GameUnit unit, GameBuild? build)
    {
        if (
            build is null
            || unit.BattleProp.Health < 1
            || !build.autoMaps.TryGetValue(unit.GetAccountId(), out var order)
        )
        {
            return false;
        }

        if (order is { autoPath: null, autoTarget: null })
            return false;
        var way = order.autoPath ?? FindWay(unit, build, order.autoTarget!);
        if (!CanMarch(way, unit))
            way = WayBack(unit);
        if (!CanMarch(way, unit))
            return false;
        MoveUnit(unit, way);
        MessageBuild(build, Say(MessageEvent.Text, "超出兵力上限 自动派遣"));
        return true;
    }

    private bool TurnBack(GameUnit unit, GameBuild? build)
    {
        if (
            unit.BattleProp.Health < 1
            || (Identity)unit.GetIdentity() is Identity.None or Identity.Call or Identity.Rebel
        )
        {
            return false;
        }

        var way = WayBack(unit);
        if (!CanMarch(way, unit))
            return false;
        MoveUnit(unit, way);
        if (build is not null)
            MessageBuild(build, Say(MessageEvent.Text, "超出兵力上限 原路返回"));
        return true;
    }

    private static Vector2Int[] WayBack(GameUnit unit) => [.. Enumerable.Reverse(unit.MoveProp.Plan)];

    private bool FlyHome(GameUnit unit, GameBuild? build)
    {
        if (build == unit.bindBuild || unit.MapProp.Key != "airship")
            return false;
        MessageUnit(unit, Say(MessageEvent.Text, "任务完成，立即返航！"));
        MoveUnit(unit, WayBack(unit));
        SetStatus(unit, GameUnitStatus.Retreating);
        return true;
    }

    /// <summary>A hero rests among friends. From an enemy's building he turns home.</summary>
    private bool Rest(GameUnit unit, GameBuild build)
    {
        if (build.IsEnemy(unit))
        {
            if (unit.bindBuild is not { } home || FindWay(unit, build, home) is not { } way)
                return false;
            MoveUnit(unit, way);
            return true;
        }
        unit.MoveProp.Moving = false;
        unit.inBuild = build;
        SetStatus(
            unit,
            unit.status is GameUnitStatus.Moving or GameUnitStatus.Retreating ? GameUnitStatus.Free : unit.status
        );
        Shelter(unit, build);
        SayArrival(unit, build);
        return true;
    }

    private void SetStatus(GameUnit unit, GameUnitStatus status)
    {
        var report = Changed(DefineType.Status, unit.status);
        unit.status = status;
        UpdateUnit(unit, report);
    }

    private void Shelter(GameUnit hero, GameBuild build)
    {
        if (!build.Units.Contains(hero))
            build.Units.Add(hero);
        UpdateBuild(build, Changed(DefineType.UnitList, 0));
    }
}

namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>
/// The end of a leg. At the end of their plan, troops enter the building; the surplus follows a standing order or turns
/// back. Heroes stay in the building. Machines fly home or join the garrison.
/// </summary>
public partial class GameLogicModule
{
    private const int Troops = 0;
    private const int Machine = 1;
    private const int Hero = 2;

    public int GetAllHealth(GameBuild b) => b.BattleProp.AllHealth;

    /// <summary>The maximum troops that one partner may keep in a building.</summary>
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
            case Troops when ForwardByOrder(unit, build) || TurnBack(unit, build):
            case Machine when FlyHome(unit, build):
            case Hero when build is not null && !unit.AbilityProp.Attr.Boss && ArriveAsHero(unit, build):
                return;
            // Its crew joins the garrison.
            case Machine when build is not null && build.IsSelf(unit) && unit.BattleProp.Health > 0:
                JoinGarrison(build, unit.AbilityProp.Attr.Number);
                break;
        }
        SendArriveMessages(unit, build);
        DestroyUnit(unit);
    }

    private void SendArriveMessages(GameUnit unit, GameBuild? build)
    {
        MessageUnit(unit, NewMessage(MessageEvent.Arrive));
        if (build is not null)
            MessageBuild(build, NewMessage(MessageEvent.Arrive));
    }

    /// <summary>Moves troops into the building up to its capacity. The surplus stays in the unit.</summary>
    private void MoveIn(GameUnit unit, GameBuild build)
    {
        var arriving = unit.BattleProp.Health;
        var surplus = 0;
        if (build.GetAccountId() == unit.GetAccountId())
            surplus = JoinGarrison(build, arriving);
        else if (build.IsPartner(unit))
            surplus = JoinAsPartner(build, unit.GetAccountId(), arriving);
        if (surplus >= 1)
            SetHealth(unit, surplus);
        else
            unit.BattleProp.Health = 0;
    }

    private int JoinGarrison(GameBuild build, int arriving)
    {
        var held = build.BattleProp.Health;
        var capacity = GetAllHealth(build);
        if (held >= capacity)
            return arriving;
        SetHealth(build, Math.Min(capacity, held + arriving));
        return held + arriving - capacity;
    }

    private int JoinAsPartner(GameBuild build, int player, int arriving)
    {
        var held = ShareOf(build, player);
        var capacity = GetAllGroupHealth(build);
        if (held >= capacity)
            return arriving;
        var share = Math.Min(capacity, held + arriving);
        if (share != held)
        {
            // Damage hits the shares in list order, so the latest arrival moves to the end.
            build.BattleProp.GroupHealth.Delete(player);
            build.BattleProp.GroupHealth.Append(new(player, share));
            var report = new UpdateResult();
            report.AddExtend(DefineType.GroupHealth);
            UpdateBuild(build, report);
        }
        return held + arriving - capacity;
    }

    /// <summary>Sends the surplus along the side's standing order for this building, if it has one.</summary>
    private bool ForwardByOrder(GameUnit unit, GameBuild? build)
    {
        if (build is null || unit.BattleProp.Health < 1)
            return false;
        if (!build.autoMaps.TryGetValue(unit.GetAccountId(), out var order))
            return false;

        if (order is { autoPath: null, autoTarget: null })
            return false;
        var path = order.autoPath ?? FindWay(unit, build, order.autoTarget!);
        if (!CanMarch(path, unit))
            path = ReversedPlan(unit);
        if (!CanMarch(path, unit))
            return false;
        MoveUnit(unit, path);
        MessageBuild(build, NewMessage(MessageEvent.Text, "超出兵力上限 自动派遣"));
        return true;
    }

    private bool TurnBack(GameUnit unit, GameBuild? build)
    {
        var neverReturns = (Identity)unit.GetIdentity() is Identity.None or Identity.Call or Identity.Rebel;
        if (unit.BattleProp.Health < 1 || neverReturns)
            return false;

        var path = ReversedPlan(unit);
        if (!CanMarch(path, unit))
            return false;
        MoveUnit(unit, path);
        if (build is not null)
            MessageBuild(build, NewMessage(MessageEvent.Text, "超出兵力上限 原路返回"));
        return true;
    }

    private static Vector2Int[] ReversedPlan(GameUnit unit) => [.. Enumerable.Reverse(unit.MoveProp.Plan)];

    private bool FlyHome(GameUnit unit, GameBuild? build)
    {
        if (build == unit.bindBuild || unit.MapProp.Key != "airship")
            return false;
        MessageUnit(unit, NewMessage(MessageEvent.Text, "任务完成，立即返航！"));
        MoveUnit(unit, ReversedPlan(unit));
        SetStatus(unit, GameUnitStatus.Retreating);
        return true;
    }

    /// <summary>
    /// A hero enters a friendly building, and returns home from an enemy's. Returns false if there is no path home.
    /// </summary>
    private bool ArriveAsHero(GameUnit unit, GameBuild build)
    {
        if (build.IsEnemy(unit))
        {
            if (unit.bindBuild is not { } home || FindWay(unit, build, home) is not { } path)
                return false;
            MoveUnit(unit, path);
            return true;
        }
        unit.MoveProp.Moving = false;
        unit.inBuild = build;
        var wasMarching = unit.status is GameUnitStatus.Moving or GameUnitStatus.Retreating;
        SetStatus(unit, wasMarching ? GameUnitStatus.Free : unit.status);
        AddHeroToBuild(unit, build);
        SendArriveMessages(unit, build);
        return true;
    }

    private void SetStatus(GameUnit unit, GameUnitStatus status)
    {
        var report = Changed(DefineType.Status, unit.status);
        unit.status = status;
        UpdateUnit(unit, report);
    }

    private void AddHeroToBuild(GameUnit hero, GameBuild build)
    {
        if (!build.Units.Contains(hero))
            build.Units.Add(hero);
        UpdateBuild(build, Changed(DefineType.UnitList, 0));
    }

    private void RemoveHeroFromBuild(GameUnit hero, GameBuild build)
    {
        build.Units.Remove(hero);
        UpdateBuild(build, Changed(DefineType.UnitList, 0));
    }
}

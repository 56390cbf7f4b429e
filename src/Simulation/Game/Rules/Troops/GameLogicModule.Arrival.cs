namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>
/// The end of a leg. At the end of their plan, troops enter the building; the surplus follows a standing order or turns back.
/// Heroes stay in the building. Machines fly home or join the garrison.
/// </summary>
public partial class GameLogicModule
{
    private const int Troops = 0;
    private const int Machine = 1;
    internal const int Hero = 2;

    public int GetAllHealth(GameBuild b) => b.BattleProp.AllHealth;

    /// <summary>The maximum troops that one partner may keep in a building.</summary>
    public int GetAllGroupHealth(GameBuild b) => FixedMath.Divide(b.BattleProp.AllHealth, 2);

    private int CapacityFor(IdentityData side, GameBuild b) => b.IsSelf(side) ? GetAllHealth(b) : GetAllGroupHealth(b);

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
            case Troops when unit.BattleProp.Health > 0 && MoveSurplus(unit, build):
            case Machine when FlyHome(unit, build):
            case Hero when build is not null && !unit.AbilityProp.Attr.Boss && ArriveAsHero(unit, build):
                return;
            // Its crew joins the garrison.
            case Machine when build is not null && build.IsSelf(unit) && unit.BattleProp.Health > 0:
                JoinGarrison(build, unit.AbilityProp.Attr.Number, GetAllHealth(build));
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
        // Whoever was turned away stays at home in any case, or he would march to and fro between two full buildings for ever.
        var capacity = build == unit.bindBuild ? int.MaxValue : CapacityFor(unit, build);
        var surplus = 0;
        if (build.IsSelf(unit))
            surplus = JoinGarrison(build, arriving, capacity);
        else if (build.IsPartner(unit))
            surplus = JoinAsPartner(build, unit.GetAccountId(), arriving, capacity);
        if (surplus >= 1)
            SetHealth(unit, surplus);
        else
            unit.BattleProp.Health = 0;
    }

    private int JoinGarrison(GameBuild build, int arriving, int capacity)
    {
        var held = build.BattleProp.Health;
        if (held >= capacity)
            return arriving;
        SetHealth(build, Math.Min(capacity, held + arriving));
        return held + arriving - capacity;
    }

    private int JoinAsPartner(GameBuild build, int player, int arriving, int capacity)
    {
        var held = ShareOf(build, player);
        if (held >= capacity)
            return arriving;
        // Damage hits the shares in list order, so the latest arrival moves to the end.
        build.BattleProp.GroupHealth.Delete(player);
        build.BattleProp.GroupHealth.Append(new(player, Math.Min(capacity, held + arriving)));
        var report = new UpdateResult();
        report.AddExtend(DefineType.GroupHealth);
        UpdateBuild(build, report);
        return held + arriving - capacity;
    }

    /// <summary>Troops that a building has no room for follow its standing order, or return the way they came.</summary>
    /// <returns>true while they march on</returns>
    private bool MoveSurplus(GameUnit unit, GameBuild? build)
    {
        var order = build?.autoMaps.GetValueOrDefault(unit.GetAccountId());
        if (order is null && (Identity)unit.GetIdentity() is Identity.None or Identity.Call or Identity.Rebel)
            return false;
        var path = order?.autoPath;
        if (path is null && order?.autoTarget is { } next)
            path = FindWay(unit, build!.GetPosition(), next);
        unit.bindBuild = FindBuild(unit.MoveProp.Plan[0]);
        MoveUnit(unit, CanMarch(path, unit) ? path : ReversedPlan(unit));
        if (build is not null)
        {
            var text = order is null ? "超出兵力上限 原路返回" : "超出兵力上限 自动派遣";
            MessageBuild(build, NewMessage(MessageEvent.Text, text));
        }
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

    /// <summary>A hero enters a friendly building, and turns back from an enemy's. Returns false if he cannot.</summary>
    private bool ArriveAsHero(GameUnit unit, GameBuild build)
    {
        if (build.IsEnemy(unit))
        {
            if (WayHome(unit) is not { } way)
                return false;
            MoveUnit(unit, way);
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

    internal void SetStatus(GameUnit unit, GameUnitStatus status)
    {
        var report = Changed(DefineType.Status, unit.status);
        unit.status = status;
        UpdateUnit(unit, report);
    }

    internal void AddHeroToBuild(GameUnit hero, GameBuild build)
    {
        if (!build.Units.Contains(hero))
            build.Units.Add(hero);
        UpdateBuild(build, Changed(DefineType.UnitList, 0));
    }

    internal void RemoveHeroFromBuild(GameUnit hero, GameBuild build)
    {
        build.Units.Remove(hero);
        UpdateBuild(build, Changed(DefineType.UnitList, 0));
    }
}

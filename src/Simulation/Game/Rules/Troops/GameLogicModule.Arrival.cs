namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>
/// The end of a leg. At the end of their plan, troops enter the building; the surplus follows a standing order or goes where
/// there is room. Heroes stay in the building. Machines fly home or join the garrison.
/// </summary>
public partial class GameLogicModule
{
    private const int Troops = 0;
    private const int Machine = 1;
    internal const int Hero = 2;

    /// <summary>
    /// How many groups that find a building full look for a way on in a step. Hundreds of single men, sent so that they arrive
    /// together, would stop the match for a moment.
    /// </summary>
    private const int MostSearches = 20;
    private int _searches;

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
            case Troops when unit.BattleProp.Health > 0 && MoveSurplus(unit, build):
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
            SetShare(build, player, share);
        return held + arriving - capacity;
    }

    private void SetShare(GameBuild build, int player, int troops)
    {
        // Damage hits the shares in list order, so the latest arrival moves to the end.
        build.BattleProp.GroupHealth.Delete(player);
        build.BattleProp.GroupHealth.Append(new(player, troops));
        var report = new UpdateResult();
        report.AddExtend(DefineType.GroupHealth);
        UpdateBuild(build, report);
    }

    /// <summary>
    /// Troops that a building has no room for follow its standing order, or go to the nearest own building with room. If
    /// there is none, if that is full by then, while enemies are coming, or if many others look for a way in the same step, they
    /// stay, above the capacity. Attackers always stay in what they came for, whoever of their side was first.
    /// </summary>
    /// <returns>true while they march on</returns>
    private bool MoveSurplus(GameUnit unit, GameBuild? build)
    {
        if (build is not null && ForwardByOrder(unit, build))
            return true;
        if ((Identity)unit.GetIdentity() is Identity.None or Identity.Call or Identity.Rebel)
            return false;
        if (build is null)
            return March(unit, build, ReversedPlan(unit));
        var stays = unit.isSurplus || unit.isAttack && build.IsSelf(unit) || !MaySearch() || AttackersOf(build).Any();
        if (!stays && March(unit, build, unit.isAttack ? FindNextTarget(unit, build) : FindRoom(unit, build)))
        {
            unit.isSurplus = true;
            return true;
        }
        Crowd(unit, build);
        return false;
    }

    /// <summary>Sends the surplus along the side's standing order for this building, unless it ends where all is full.</summary>
    private bool ForwardByOrder(GameUnit unit, GameBuild build)
    {
        if (!build.autoMaps.TryGetValue(unit.GetAccountId(), out var order))
            return false;
        if (order.autoTarget is { } target && unit.Account is GameAccount account && HasNoRoom(null, target, account))
            return false;
        var path = order.autoPath;
        if (path is null && order.autoTarget is { } next && MaySearch())
            path = FindWay(unit, build.GetPosition(), next);
        return March(unit, build, path);
    }

    private bool MaySearch() => ++_searches <= MostSearches;

    private bool March(GameUnit unit, GameBuild? build, Vector2Int[]? path)
    {
        if (!CanMarch(path, unit))
            return false;
        MoveUnit(unit, path);
        if (build is not null)
            MessageBuild(build, NewMessage(MessageEvent.Text, "超出兵力上限 自动派遣"));
        return true;
    }

    /// <summary>The way to the nearest own building with room, also for those who are on their way there.</summary>
    private Vector2Int[] FindRoom(GameUnit unit, GameBuild from)
    {
        var incoming = TroopQueries.IncomingTroops(this, unit.IsSelf);
        return FindNearest(
            unit,
            from,
            build =>
                build.IsSelf(unit) && build.BattleProp.Health + incoming.GetValueOrDefault(build) < GetAllHealth(build)
        );
    }

    /// <summary>Attackers whom a partner has forestalled go on to the nearest hostile building that they can take.</summary>
    private Vector2Int[] FindNextTarget(GameUnit unit, GameBuild from) =>
        FindNearest(
            unit,
            from,
            build => build.IsEnemy(unit) && TroopQueries.LossesAgainst(build) < unit.BattleProp.Health
        );

    /// <summary>The way passes only through buildings of the own team. Empty if there is none.</summary>
    private Vector2Int[] FindNearest(GameUnit unit, GameBuild from, Func<GameBuild, bool> isWanted) =>
        _roadModule.FindPath(
            from.GetPosition(),
            RoadsOf(unit),
            cell => FindBuild(cell) is { } build && isWanted(build),
            cell => FindBuild(cell)?.IsEnemy(unit) != true
        );

    /// <summary>The last resort: the troops join their side's in the building, whatever its capacity.</summary>
    private void Crowd(GameUnit unit, GameBuild build)
    {
        if (build.IsSelf(unit))
            SetHealth(build, build.BattleProp.Health + unit.BattleProp.Health);
        else
            SetShare(build, unit.GetAccountId(), ShareOf(build, unit.GetAccountId()) + unit.BattleProp.Health);
        unit.BattleProp.Health = 0;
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

    /// <summary>A hero enters a friendly building, and retreats from an enemy's. Returns false if he cannot.</summary>
    private bool ArriveAsHero(GameUnit unit, GameBuild build)
    {
        if (build.IsEnemy(unit))
            return OutBuild(unit);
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

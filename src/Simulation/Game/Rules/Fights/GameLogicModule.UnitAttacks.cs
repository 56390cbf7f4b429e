namespace Game;

using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// The automatic attacks of machines and heroes. They stop for targets in range and resume when none is left. They
/// never target troop groups, which they fight only when they meet on a cell.
/// </summary>
public partial class GameLogicModule
{
    public void CheckUnit(GameUnit u, List<CoreData> attackList)
    {
        if (!u.live || u.UnitCategory is not (Machine or Hero))
            return;
        var attr = u.AbilityProp.Attr;
        if (attr.AttackSpeed >= 1 && GameTime - u.LastAttackTime > attr.AttackSpeedResult)
        {
            var directs = GetHandleDirect(HandleTime.Attack, u);
            ChooseTargets(u, directs, attackList);
            if (attackList.Count == 0 || u.attackFinish)
            {
                ResumeMove(u);
            }
            else
            {
                if (u.MoveProp.Moving)
                    StopUnitMove(u);
                Attack(u, directs, attackList);
            }
        }
        foreach (var direct in GetHandleDirect(HandleTime.Auto, u))
            HandleDirectUnit(u, direct);
    }

    private void ChooseTargets(GameUnit u, List<DirectDefine> directs, List<CoreData> found)
    {
        var move = u.MoveProp;
        var here = move.index < move.Positions.Length ? move.Positions[move.index] : u.GetPosition();
        // A building found here is attacked twice: once from this search, and once as the remembered target.
        if (u.AbilityProp.LastAttackTarget is null && move.progress == 1)
            FindAttackBuild(here, u, directs, found);
        if (u.AbilityProp.LastAttackTarget is { } target && IsStillTarget(u, target))
            found.Add(target);
        if (found.Count > 0)
            return;
        if (move is { progress: 2, index: > 0 })
            FindAttackByCross(move.Positions[move.index - 1], here, u, directs, found);
        else if (move.progress == 1)
            FindAttackByCenter(here, u, directs, found);
    }

    private static bool IsStillTarget(GameUnit u, CoreData target) =>
        target switch
        {
            GameBuild build => build.IsEnemy(u) && CanBeBesieged(build),
            GameUnit unit => unit.live
                && unit.status == GameUnitStatus.Moving
                && u.IsEnemy(unit)
                && HexCube.Distance(u.GetPosition(), unit.GetPosition()) <= u.AbilityProp.Attr.AttackRange,
            _ => false,
        };

    private static bool CanBeBesieged(GameBuild build) => IsStanding(build) && !IsClosedForGood(build);

    private static bool IsStanding(GameBuild build) => build.status is GameBuildStatus.Open or GameBuildStatus.Close;

    private void Attack(GameUnit u, List<DirectDefine> directs, List<CoreData> targets)
    {
        foreach (var target in targets)
        {
            ExecuteDirectList(directs, u, target, null);
            if (u.attackOnce)
                u.attackFinish = true;
            u.LastAttackTime = GameTime;
            u.AbilityProp.LastAttackTarget = target;
        }
    }

    private void ResumeMove(GameUnit u)
    {
        u.AbilityProp.LastAttackTarget = null;
        // A hero inside a building is not moving either, but has no paused march to resume.
        if (u.MoveProp is { Moving: false, stopTime: > 0 })
            ContinueUnitMove(u);
    }

    /// <summary>Only chooses the building; the attack comes later in this step.</summary>
    private void ChooseSiege(GameUnit unit)
    {
        if (unit.UnitCategory != Troops)
            FindAttackBuild(unit.GetPosition(), unit, GetHandleDirect(HandleTime.Attack, unit), []);
    }

    /// <summary>Targets the first building in range that one of the directs can hit.</summary>
    public void FindAttackBuild(Vector2Int p, GameUnit unit, List<DirectDefine> directs, List<CoreData> targetList)
    {
        if (!IsMovingSpecialUnit(unit))
            return;
        foreach (var near in HexCube.Within(p, Math.Max(0, unit.AbilityProp.Attr.AttackRange)))
        {
            if (
                FindBuild(near) is not { } build
                || !CanBeBesieged(build)
                || !TryAddTarget(unit, build, directs, targetList)
            )
            {
                continue;
            }

            unit.AbilityProp.LastAttackTarget = build;
            return;
        }
    }

    private static bool IsMovingSpecialUnit(GameUnit unit) =>
        unit is { live: true, UnitCategory: not Troops, status: GameUnitStatus.Moving };

    /// <summary>Searches for units around a cell's centre. At maximum range, only approaching units count.</summary>
    private void FindAttackByCenter(Vector2Int p, GameUnit unit, List<DirectDefine> directs, List<CoreData> targetList)
    {
        if (!IsMovingSpecialUnit(unit))
            return;
        foreach (var near in HexCube.Within(p, unit.AbilityProp.Attr.AttackRange))
            FindAttackUnit(near, unit, directs, targetList, from: p);
    }

    /// <summary>Searches for units in range of both cells, while the attacker is between them.</summary>
    private void FindAttackByCross(
        Vector2Int p1,
        Vector2Int p2,
        GameUnit unit,
        List<DirectDefine> directs,
        List<CoreData> targetList
    )
    {
        if (!IsMovingSpecialUnit(unit))
            return;
        var range = unit.AbilityProp.Attr.AttackRange;
        foreach (var near in HexCube.Within(p2, range))
        {
            if (HexCube.Distance(p1, near) <= range)
                FindAttackUnit(near, unit, directs, targetList);
        }
    }

    /// <summary>One target for each cell. A target fights back if the attacker is within its own range.</summary>
    /// <param name="from">The attacker's cell, if units at maximum range count only when they approach.</param>
    private void FindAttackUnit(
        Vector2Int p,
        GameUnit unit,
        List<DirectDefine> directs,
        List<CoreData> targetList,
        Vector2Int? from = null
    )
    {
        if (Get(p) is not { } cell)
            return;
        foreach (var other in cell.units)
        {
            if (!IsMovingSpecialUnit(other) || !IsInReach(other) || !TryAddTarget(unit, other, directs, targetList))
                continue;
            if (
                other.AbilityProp.LastAttackTarget is null
                && other.AbilityProp.Attr.AttackRange >= unit.AbilityProp.Attr.AttackRange
            )
            {
                other.AbilityProp.LastAttackTarget = unit;
            }

            return;
        }

        bool IsInReach(GameUnit other) =>
            from is not { } centre || HexCube.InRange(centre, p, unit.AbilityProp.Attr.AttackRange, other.MoveProp.Dir);
    }

    private static bool TryAddTarget(
        GameUnit unit,
        CoreData target,
        List<DirectDefine> directs,
        List<CoreData> targetList
    )
    {
        if (!directs.Exists(direct => direct.Valid(unit, target)))
            return false;
        targetList.Add(target);
        return true;
    }
}

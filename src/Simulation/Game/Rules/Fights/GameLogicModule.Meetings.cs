namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>Fights between units that meet on a cell. A unit fights its enemies one by one until it dies.</summary>
public partial class GameLogicModule
{
    /// <summary>The direct rows that define an assault on a building and a fight between two units.</summary>
    private const int AssaultDirectId = 1;
    private const int ClashDirectId = 2;

    /// <summary>
    /// Starts the unit's fights on a cell. The phase is 0 at the cell's centre, 1 on entering and 2 on leaving.
    /// </summary>
    public void CheckBattle(Vector2Int p, GameUnit unit, int progress)
    {
        if (!unit.live || Get(p) is not { } cell)
            return;
        if (cell.isContested)
        {
            // A copy: every fight may change the list.
            foreach (var other in cell.units.ToArray())
            {
                if (!Meets(unit, other, progress, cell))
                    continue;
                Battle(unit, other);
                if (!unit.live)
                    return;
            }
        }

        foreach (var area in cell.areas.ToArray())
        {
            if (!unit.live)
                return;
            if (area.CanMove && area.MoveProp.progress == progress)
                _centerModule.BattleArea(area, unit);
        }
    }

    private static bool Meets(GameUnit unit, GameUnit other, int progress, MapNode cell) =>
        other.live
        && other.status == GameUnitStatus.Moving
        && (other.MoveProp.progress == progress || other.MoveProp.Dir == unit.MoveProp.Dir)
        && unit.IsEnemy(other)
        // Machines and heroes fight each other at range instead.
        && (unit.UnitCategory == Troops || other.UnitCategory == Troops)
        && other.MoveProp.RoadType != Sky
        && unit.MoveProp.RoadType == other.MoveProp.RoadType
        && (cell.build is null || ShareRoad(unit.MoveProp, other.MoveProp));

    /// <summary>On a building's cell, a leaving unit meets only units that arrive on the same road.</summary>
    private static bool ShareRoad(MoveProp a, MoveProp b) =>
        a.index == 0 ? IsOncoming(a, b) : b.index == 0 && IsOncoming(b, a);

    private static bool IsOncoming(MoveProp leaving, MoveProp coming) =>
        leaving.Positions is [_, var next, ..] && coming.Positions is [.., var last, _] && next == last;

    /// <summary>A moving area hits the units on a cell.</summary>
    public void CheckBattle(Vector2Int p, GameArea area, int progress)
    {
        if (Get(p) is not { } cell)
            return;
        foreach (var unit in cell.units.ToArray())
        {
            if (unit.live && unit.MoveProp.progress == progress)
                _centerModule.BattleArea(area, unit);
        }
    }

    /// <summary>The battle centre calculates the losses; a side without troops left has lost.</summary>
    public void Battle(GameUnit a, GameUnit b)
    {
        if (a.BattleProp.Health > 0 && b.BattleProp.Health > 0)
            _centerModule.TouchTask(ClashDirectId, a, b);

        // Chosen before any direct runs, because directs can change health too.
        var directsOfA = DirectsAfterFight(a);
        var directsOfB = DirectsAfterFight(b);
        var targetOfA = HasWon(a) ? a : b;
        var targetOfB = HasWon(b) ? b : a;
        ExecuteDirectList(directsOfA, a, targetOfA, null);
        ExecuteDirectList(directsOfB, b, targetOfB, null);
        ApplyFightResult(a, b);
        ApplyFightResult(b, a);
        if (HasWon(b))
            ExecuteDirect(HandleTime.Touch, a, b);
    }

    private static bool HasWon(GameUnit unit) => unit.BattleProp.Health >= 1;

    private List<DirectDefine> DirectsAfterFight(GameUnit unit) =>
        GetHandleDirect(HasWon(unit) ? HandleTime.Win : HandleTime.Lose, unit);

    private void ApplyFightResult(GameUnit unit, GameUnit other)
    {
        if (HasWon(unit))
        {
            MessageUnit(unit, NewMessage(MessageEvent.Win));
            return;
        }
        unit.killerAccountId = other.GetAccountId();
        MessageUnit(unit, NewMessage(MessageEvent.Lose));
        DestroyUnit(unit);
        if (GetPlayer(other.GetAccountId()) is { } winner)
            winner.totalBattleWins++;
    }
}

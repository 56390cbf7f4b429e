namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>Enemies meet on a cell and fight, one after the other, until somebody is gone.</summary>
public partial class GameLogicModule
{
    /// <summary>The two fights that the tables describe in the rows of these directs.</summary>
    private const int Storm = 1,
        Clash = 2;

    /// <summary>
    /// The moment of a cell that this is: 0 its middle is reached, 1 it is entered, 2 it is being left.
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
        // Machines and heroes look for each other from afar.
        && (unit.UnitCategory == Troops || other.UnitCategory == Troops)
        && other.MoveProp.RoadType != Sky
        && unit.MoveProp.RoadType == other.MoveProp.RoadType
        && (cell.build is null || ShareRoad(unit.MoveProp, other.MoveProp));

    /// <summary>At a building many roads meet: whoever leaves meets only those who come in on the same one.</summary>
    private static bool ShareRoad(MoveProp a, MoveProp b) => a.index == 0 ? Leaves(a, b) : b.index == 0 && Leaves(b, a);

    private static bool Leaves(MoveProp leaving, MoveProp coming) =>
        leaving.Positions is [_, var next, ..] && coming.Positions is [.., var last, _] && next == last;

    /// <summary>A wandering area meets the units on a cell.</summary>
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
            _centerModule.TouchTask(Clash, a, b);

        // Settled before anybody uses his directs: they may wound, too.
        var byA = DirectsAfterFight(a);
        var byB = DirectsAfterFight(b);
        var forA = HasWon(a) ? a : b;
        var forB = HasWon(b) ? b : a;
        ExecuteDirectList(byA, a, forA, null);
        ExecuteDirectList(byB, b, forB, null);
        Settle(a, b);
        Settle(b, a);
        if (HasWon(b))
            ExecuteDirect(HandleTime.Touch, a, b);
    }

    private static bool HasWon(GameUnit unit) => unit.BattleProp.Health >= 1;

    private List<DirectDefine> DirectsAfterFight(GameUnit unit) =>
        GetHandleDirect(HasWon(unit) ? HandleTime.Win : HandleTime.Lose, unit);

    private void Settle(GameUnit unit, GameUnit other)
    {
        if (HasWon(unit))
        {
            MessageUnit(unit, Say(MessageEvent.Win));
            return;
        }
        unit.killerAccountId = other.GetAccountId();
        MessageUnit(unit, Say(MessageEvent.Lose));
        DestroyUnit(unit);
        if (GetPlayer(other.GetAccountId()) is { } winner)
            winner.totalBattleWins++;
    }
}

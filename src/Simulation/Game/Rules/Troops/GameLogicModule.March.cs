namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// Troops on the march. A cell is walked in two halves: from the middle to the edge (progress 1), and from the edge of
/// the next one to its middle (progress 2). At each of these turns enemies on the same cell meet.
/// </summary>
public partial class GameLogicModule
{
    /// <summary>The report of a step when nobody listens: thousands of steps a second need no new one each.</summary>
    private readonly UpdateResult _unheard = new();

    public void CheckUnitMove(GameUnit unit)
    {
        var move = unit.MoveProp;
        if (!unit.live || !move.Moving)
            return;
        if (move.type == MoveProp.Type.Line)
        {
            Fly(unit);
            return;
        }
        var end = move.moveEndTime;
        if (GameTime < end)
            return;

        // Counted from the end of the last half and not from now, so a late unit catches up.
        move.moveStartTime = end;
        move.moveTime = move.Speed / 2;
        move.waitTime = 0;
        switch (move.progress)
        {
            case 0:
                move.progress = 1;
                CheckBattle(unit.GetPosition(), unit, 2);
                FaceNextCell(unit);
                break;
            case 1:
                move.progress = 2;
                EnterNextCell(unit);
                break;
            case 2:
                move.progress = 1;
                CheckBattle(unit.GetPosition(), unit, 0);
                ReachUnit(unit.GetPosition(), unit);
                CheckBattle(unit.GetPosition(), unit, 2);
                // It only chooses the target; the attack comes later in this step.
                if (unit.UnitCategory != Troops)
                    FindAttackBuild(unit.GetPosition(), unit, GetHandleDirect(HandleTime.Attack, unit), []);
                FaceNextCell(unit);
                break;
        }
    }

    private void EnterNextCell(GameUnit unit)
    {
        var move = unit.MoveProp;
        var from = unit.GetPosition();
        LeaveUnit(from, unit);
        move.index++;
        var to = unit.MapProp.Position = move.Positions[move.index];
        UpdateUnit(unit, Stepped(from));
        JoinUnit(to, unit);
        CheckBattle(to, unit, 1);
        if (unit is { live: true, status: GameUnitStatus.Moving })
            move.Dir = HexCube.GetInDirection(from, to);
    }

    private static void FaceNextCell(GameUnit unit)
    {
        var move = unit.MoveProp;
        if (unit is { live: true, status: GameUnitStatus.Moving } && move.index + 1 < move.Positions.Length)
            move.Dir = HexCube.GetOutDirection(move.Positions[move.index], move.Positions[move.index + 1]);
    }

    private UpdateResult Stepped(Vector2Int from)
    {
        if (transfer is not null)
            return Changed(DefineType.Position, from);
        _unheard.Clear();
        _unheard.NeedRecalcAttr = false;
        _unheard.AddField(DefineType.Position, null);
        return _unheard;
    }

    /// <summary>In the middle of a cell. A unit that dies of what is there goes no further.</summary>
    public void ReachUnit(Vector2Int p, GameUnit unit)
    {
        var cell = Get(p);
        if (cell is not null)
        {
            foreach (var area in cell.areas.ToArray())
            {
                if (unit.live && !area.CanMove)
                    _centerModule.TouchArea(area, unit);
            }

            if (unit.live && cell.item is { } item)
                TouchItem(item, unit);
            if (unit.live && cell.build is { } build)
                ReachBuild(unit, build);
        }
        if (unit.live && unit.MoveProp.Positions is [.., var last] && last == p)
            Reach(unit, cell?.build);
    }
}

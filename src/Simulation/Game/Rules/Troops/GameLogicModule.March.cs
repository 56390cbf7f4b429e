namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// Movement along roads. A unit crosses a cell in two half steps: from the centre to the edge (progress 1), and from
/// the edge of the next cell to its centre (progress 2). Fights are checked after each half step.
/// </summary>
public partial class GameLogicModule
{
    /// <summary>
    /// Reused for position reports when there is no view, to avoid thousands of allocations a second.
    /// </summary>
    private readonly UpdateResult _headlessReport = new();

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

        // Counted from the end of the last half step, not from now, so a late unit catches up.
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
                ChooseSiege(unit);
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
        var to = move.Positions[move.index];
        unit.MapProp.Position = to;
        UpdateUnit(unit, PositionReport(from));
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

    private UpdateResult PositionReport(Vector2Int from)
    {
        if (transfer is not null)
            return Changed(DefineType.Position, from);
        _headlessReport.Clear();
        _headlessReport.NeedRecalcAttr = false;
        _headlessReport.AddField(DefineType.Position, null);
        return _headlessReport;
    }

    /// <summary>
    /// The unit has reached a cell's centre. It touches areas, the item and the building there, as long as it lives.
    /// </summary>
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

namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>Areas that patrol along roads, and areas that spawn troops.</summary>
public partial class GameLogicModule
{
    private const int CallsTroops = 2;
    private const int TroopsPerScorePoint = 50;

    /// <summary>
    /// Limits for the troops that a map itself sends, or a stranger's map could make the game crawl. The game's own maps
    /// have about a hundred units at once, and send a few in a second.
    /// </summary>
    private const int MostUnitsWithWaves = 1000,
        MostWavesInASecond = 100;

    /// <summary>The second of the match in which the map sent troops last, and how many groups it has sent in it.</summary>
    private int _waveSecond,
        _waves;

    public void CheckAreaMove(GameArea area)
    {
        var move = area.MoveProp;
        if (!area.CanMove || !move.Moving || GameTime < move.moveEndTime)
            return;
        // Counted from now: unlike a unit, a late area does not catch up.
        move.moveStartTime = GameTime;
        move.moveTime = move.Speed / 2;
        move.waitTime = 0;
        switch (move.progress)
        {
            // An area that has no next leg stops at the end of its road.
            case 1 when move.index + 1 >= move.Positions.Length:
                move.Moving = false;
                break;
            case 0:
                move.progress = 1;
                MoveArea(area.GetPosition(), area);
                CheckBattle(area.GetPosition(), area, 2);
                break;
            case 1:
                move.progress = 2;
                EnterNextCell(area);
                break;
            case 2:
                move.progress = 1;
                ReachArea(area.GetPosition(), area);
                CheckBattle(area.GetPosition(), area, 2);
                break;
        }
    }

    private void EnterNextCell(GameArea area)
    {
        var from = area.GetPosition();
        LeaveArea(from, area);
        area.MoveProp.index++;
        var to = area.MoveProp.Positions[area.MoveProp.index];
        area.MapProp.Position = to;
        UpdateArea(area, Changed(DefineType.Position, from));
        JoinArea(to, area);
        CheckBattle(to, area, 1);
    }

    public void MoveArea(Vector2Int p, GameArea area)
    {
        if (area.ActionType == MapAction.Patrol)
            MessageArea(area, NewMessage(MessageEvent.Move, area.MoveProp.index, area.MoveProp.progress));
    }

    /// <summary>At the end of a leg a patrol starts the next one, and after the last leg the first.</summary>
    public void ReachArea(Vector2Int p, GameArea area)
    {
        var move = area.MoveProp;
        if (area.ActionType != MapAction.Patrol || !area.CanMove || move.index + 1 != move.Positions.Length)
            return;
        move.PlanIndex++;
        if (move.PlanIndex >= move.Plan.Length - 1)
            move.PlanIndex = 0;
        if (_roadModule.GetRoad(move.Plan[move.PlanIndex], move.Plan[move.PlanIndex + 1]) is not { } road)
            return;
        move.Positions = road;
        move.index = 0;
        MoveArea(p, area);
    }

    public void CheckArea(GameArea a)
    {
        if (GameTime < a.StartTime + a.DelayTime)
            return;
        var hasWavesLeft = a.MaxNumber == 0 || a.OpenNumber <= a.MaxNumber;
        var isDue = GameTime - a.LastCallTime >= a.IntervalTime;
        if (a is { Open: true, CallMode: CallsTroops } && hasWavesLeft && isDue)
        {
            GoTo(a, a.DefaultValue + a.AddValue * (a.OpenNumber - 1));
            a.LastCallTime = DateTools.FixLastTime(a.LastCallTime, GameTime, a.IntervalTime, FrameTime);
        }
        _centerModule.RefreshArea(a);
    }

    /// <summary>Counts a troop group that the map wants to send. False when it has sent too many.</summary>
    private bool TakeWave()
    {
        var second = GameTime / 1000;
        if (second != _waveSecond)
        {
            _waveSecond = second;
            _waves = 0;
        }
        if (_waves >= MostWavesInASecond || uList.Count >= MostUnitsWithWaves)
            return false;
        _waves++;
        return true;
    }

    /// <summary>Spawns a troop group in the area and sends it along the area's plan.</summary>
    public void GoTo(GameArea a, int number)
    {
        if (number < 1 || !CanMarch(a.MoveProp.Plan, TroopRoads) || !TakeWave())
            return;
        if (
            _gameDefineModule.GetUnitTemplate(a.UnitTemplateId) is not { } template
            || _gameDefineModule.GetUnit(template.UnitId) is not { } row
        )
        {
            return;
        }

        var unit = MakeUnit(a.Account, a.GetPosition(), row, 0);
        unit.score = number / TroopsPerScorePoint;
        unit.Template = template;
        InitTroopGroup(unit, row.Key, template.Level, number);
        StartMarch(unit, a, a.MoveProp.Plan);
    }
}

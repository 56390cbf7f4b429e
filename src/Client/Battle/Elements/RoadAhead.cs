namespace Game.Elements;

using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>The road that still lies before one of the player's units, as the map shows it.</summary>
internal sealed class RoadAhead
{
    private (Vector2Int[] Plan, int Index)? _shown;
    private Vector2Int[]? _finished;

    /// <summary>The unit has a new way, or the same one once more.</summary>
    public void Begin() => _finished = null;

    /// <summary>The unit has arrived, though its state still names the plan.</summary>
    public void Finish(UnitState unit)
    {
        _finished = unit.Move.Plan;
        Refresh(unit, isAlive: true);
    }

    public void Refresh(UnitState unit, bool isAlive)
    {
        var move = unit.Move;
        var isWanted = isAlive && unit is { IsSelf: true, Status: GameUnitStatus.Moving } && move.Plan != _finished;
        Show(isWanted ? (move.Plan, move.PlanIndex) : null, unit);
    }

    public void Clear(UnitState unit)
    {
        Show(null, unit);
        _finished = null;
    }

    private void Show((Vector2Int[] Plan, int Index)? road, UnitState unit)
    {
        if (road == _shown)
            return;
        // The kinds of road that a unit can use are fixed when it is made.
        var types = unit.Unit.RoadProp.GetAllType();
        if (road is { } next)
            RoadService.single.ShowRoads(next.Plan, next.Index, types);
        if (_shown is { } last)
            RoadService.single.HideRoads(last.Plan, last.Index, types);
        _shown = road;
    }
}

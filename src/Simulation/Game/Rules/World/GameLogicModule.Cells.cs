namespace Game;

using Game.Basics;
using Hexmarch;

/// <summary>Who is on which cell, and what the ground does to those who walk on it.</summary>
public partial class GameLogicModule
{
    public void JoinUnit(Vector2Int p, GameUnit unit)
    {
        if (Get(p) is not { } cell)
            return;
        cell.isContested =
            cell.units is [var first, ..]
            && (cell.isContested || first.GetIdentity() != unit.GetIdentity() || first.GetGroup() != unit.GetGroup());
        cell.units.Add(unit);
        StepUnit(cell, unit);
    }

    public void LeaveUnit(Vector2Int p, GameUnit unit) => Get(p)?.units.Remove(unit);

    public void JoinArea(Vector2Int p, GameArea area) => Get(p)?.areas.Add(area);

    public void LeaveArea(Vector2Int p, GameArea area) => Get(p)?.areas.Remove(area);

    public void RefreshStepBuffCache(GameUnit unit) => unit.StepBuffCache = [];

    /// <summary>
    /// Buffs of marked ground: those of marks that the troop leaves go, those of marks that it enters come.
    /// </summary>
    public void StepUnit(MapNode node, GameUnit unit)
    {
        var marks = node.node.NodeProp.Keys ?? [];
        var before = unit.LastStepKeys;
        unit.LastStepKeys = marks;
        if (unit.StepBuffCache.Count == 0)
            return;
        foreach (var buff in BuffsOf(before, marks))
            _centerModule.RemoveBuff(buff, unit);
        foreach (var buff in BuffsOf(marks, before))
            _centerModule.AddBuff(buff, unit, [unit]);

        IEnumerable<int> BuffsOf(string[] here, string[] there) =>
            here.Where(mark => !there.Contains(mark))
                .SelectMany(mark => unit.StepBuffCache.GetValueOrDefault(mark) ?? []);
    }
}

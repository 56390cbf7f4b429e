namespace Game;

using Game.Basics;
using Hexmarch;

/// <summary>Tracks which units and areas are on each cell, and applies the buffs of node keys.</summary>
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
    /// Removes the buffs of the node keys that the unit leaves, and adds those of the keys that it enters.
    /// </summary>
    public void StepUnit(MapNode node, GameUnit unit)
    {
        var keys = node.node.NodeProp.Keys ?? [];
        var before = unit.LastStepKeys;
        unit.LastStepKeys = keys;
        if (unit.StepBuffCache.Count == 0)
            return;
        foreach (var buff in BuffsOf(before, keys))
            _centerModule.RemoveBuff(buff, unit);
        foreach (var buff in BuffsOf(keys, before))
            _centerModule.AddBuff(buff, unit, [unit]);

        IEnumerable<int> BuffsOf(string[] here, string[] there) =>
            here.Where(key => !there.Contains(key)).SelectMany(key => unit.StepBuffCache.GetValueOrDefault(key) ?? []);
    }
}

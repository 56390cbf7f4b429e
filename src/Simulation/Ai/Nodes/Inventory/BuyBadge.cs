namespace Flowgrid.Nodes;

using Core.Defines;
using Game;
using Game.AiScript;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Hexmarch.Flow;

/// <summary>
/// Builds a badge into a building that has none, at the front first; once all have one, it makes them better.
/// </summary>
public sealed class BuyBadge : BuyingNode
{
    protected override bool Act()
    {
        // A changed building may have one again when the change ends.
        var without = Agent
            .list.OfType<GameBuild>()
            .Where(build =>
                build is { toolId: 0, ParentKey: not BuildFamily.Custom, status: not GameBuildStatus.Destroy }
            )
            .ToList();
        if ((without.Find(build => build.HasEnemy) ?? without.FirstOrDefault()) is not { } build)
            return Raise();
        var isTower = build.ParentKey == BuildFamily.Tower;
        return Any(Affordable(Map?.InstallList).FindAll(badge => isTower || !IsForTowers(badge))) is { } badge
            && Do(GameAction.BuyItemToBuild, badge.Id, build.GetId());
    }

    private bool Raise()
    {
        var better = Agent
            .list.OfType<GameBuild>()
            .Where(build => Tables.GetTool(build.toolId) is { LevelUp: > 0 and var price } && CanPay(price))
            .ToList();
        return Any(better) is { } build && Do(GameAction.LevelUpItemByBuild, build.GetId());
    }

    private static bool IsForTowers(Tool badge) =>
        badge.Category is "infect" or "destroy" or "frozenTower" or "artilleryTower";
}

namespace Flowgrid.Nodes;

using Core.Defines;
using Game;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Buys a badge for a building without one, front buildings first. Once all have one, it upgrades them.
/// </summary>
public sealed class BuyBadge : BuyingNode
{
    protected override bool Act()
    {
        // A temporarily transformed building is skipped: it may get its badge back.
        var withoutBadge = Agent
            .list.OfType<GameBuild>()
            .Where(build =>
                build is { toolId: 0, ParentKey: not BuildFamily.Custom, status: not GameBuildStatus.Destroy }
            )
            .ToList();
        if ((withoutBadge.Find(build => build.HasEnemy) ?? withoutBadge.FirstOrDefault()) is not { } build)
            return UpgradeBadge();
        var isTower = build.ParentKey == BuildFamily.Tower;
        return Any(Affordable(Map?.InstallList).FindAll(badge => isTower || !IsForTowers(badge))) is { } badge
            && Do(GameAction.BuyItemToBuild, badge.Id, build.GetId());
    }

    private bool UpgradeBadge()
    {
        var upgradable = Agent
            .list.OfType<GameBuild>()
            .Where(build => Tables.GetTool(build.toolId) is { LevelUp: > 0 and var price } && CanPay(price))
            .ToList();
        return Any(upgradable) is { } build && Do(GameAction.LevelUpItemByBuild, build.GetId());
    }

    private static bool IsForTowers(Tool badge) =>
        badge.Category is "infect" or "destroy" or "frozenTower" or "artilleryTower";
}

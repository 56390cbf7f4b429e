namespace Flowgrid.Nodes;

using Game;
using Game.AiScript;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Uses the first item whose condition holds, on its preferred target. A player with plenty of gold ignores the
/// conditions.
/// </summary>
public sealed class UseItem : InventoryNode
{
    /// <summary>Gold for this many more of an item counts as plenty.</summary>
    private const int Plenty = 5;

    /// <summary>For the newest items, for which <see cref="AiItemStrategyManager"/> has no rules.</summary>
    private static readonly ItemUseStrategy[] MoreRules =
    [
        new(39, ItemCondition.Always, ItemTarget.EnemyArea, 0, 5),
        new(40, ItemCondition.Attacking, ItemTarget.EnemyArea, 0, 8),
        new(41, ItemCondition.Attacking, ItemTarget.NearestEnemy, 0, 6),
    ];

    protected override bool Act()
    {
        // A side may attack and defend at the same time, so both kinds of item qualify.
        var situation = Situation();
        var threatened = Situation(AiBehavior.Defense);
        var isThreatened = Player.baseBuild is { } capital && capital.IsThreatened;
        foreach (var (slot, id) in Player.account.itemList.Index())
        {
            if (
                id == 0
                || Tables.GetTool(id) is not { Type: "use" } item
                || Tables.GetDirect(item.DirectId) is not { } direct
            )
            {
                continue;
            }

            var use =
                AiItemStrategyManager.Instance.Get(id)
                ?? Array.Find(MoreRules, rule => rule.ItemId == id)
                ?? new(id, ItemCondition.EnemyNearBase, ItemTarget.FriendlyHouse, 0, 0);
            if (
                item.Buy * Plenty > Player.gold
                && !situation.CheckItemCondition(use)
                && !(isThreatened && threatened.CheckItemCondition(use))
            )
            {
                continue;
            }

            var preferred = situation.FindItemTarget(use);
            foreach (var target in situation.NearestEnemies.Prepend(preferred).OfType<GameBuild>())
            {
                if (DirectAim.At(Core, Player, direct, target) is var (dataType, place))
                    return Do(GameAction.UseItem, slot, dataType, place);
            }
        }
        return false;
    }
}

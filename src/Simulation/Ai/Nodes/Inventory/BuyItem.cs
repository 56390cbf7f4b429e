namespace Flowgrid.Nodes;

using Game;

/// <summary>Buys an item that the player does not hold yet, if a slot is free.</summary>
public sealed class BuyItem : BuyingNode
{
    protected override bool Act() =>
        Player.account.itemList.Contains(0)
        && Any(Affordable(Map?.UseList.Except(Player.account.itemList))) is { } item
        && Do(GameAction.BuyItem, item.Id);
}

namespace Flowgrid.Nodes;

using Game;

/// <summary>Buys an item that the player does not hold yet, if a slot is free.</summary>
public sealed class BuyItem : BuyingNode
{
    /// <summary>The category of an item that the player leaves in the shop.</summary>
    public string _without = "";

    protected override bool Act() =>
        Player.account.itemList.Contains(0)
        && Any(Affordable(Map?.UseList.Except(Player.account.itemList)).FindAll(item => item.Category != _without))
            is { } item
        && Do(GameAction.BuyItem, item.Id);
}

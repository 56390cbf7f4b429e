namespace Flowgrid.Nodes;

using Game;
using Game.AiScript;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Hexmarch.Flow;

/// <summary>Puts an item into a free slot, one of each kind.</summary>
public sealed class BuyItem : BuyingNode
{
    protected override bool Act() =>
        Player.account.itemList.Contains(0)
        && Any(Affordable(Map?.UseList.Except(Player.account.itemList))) is { } item
        && Do(GameAction.BuyItem, item.Id);
}

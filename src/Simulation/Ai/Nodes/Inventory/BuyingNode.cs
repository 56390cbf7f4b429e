namespace Flowgrid.Nodes;

using Game.Defines;

/// <summary>The base of nodes that spend gold.</summary>
public abstract class BuyingNode : InventoryNode
{
    /// <summary>The gold to keep in reserve.</summary>
    public int _reserve = 5;

    protected BaseMap? Map => Logic.Map;

    protected bool CanPay(int price) => price + _reserve <= Player.gold;

    protected List<Tool> Affordable(IEnumerable<int>? goods) =>
        [.. (goods ?? []).Select(id => Tables.GetTool(id)).OfType<Tool>().Where(tool => CanPay(tool.Buy))];
}

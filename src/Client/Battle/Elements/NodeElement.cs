namespace Ashdrake.Elements;

using Game.Elements;
using global::Core.Basics;
using global::Core.Defines;
using Kiv;

/// <summary>Shows a node of the map. It is visible also where the player has no vision; its panel is not.</summary>
public class NodeElement : CoreElement
{
    private NodeSkin? _nodeSkin;

    public Node? Data { get; private set; }
    public NodeSkin? NodeSkin => _nodeSkin ??= skin?.Get<NodeSkin>();

    public virtual void InitData(Node node)
    {
        Data = node;
        BigGameService.single.CheckStatus(node.GetPosition(), this);
    }

    public virtual void UpdateData(Node node, UpdateResult? result) => Data = node;

    public override bool GetVisible(bool view, bool area, int level) => area;

    public override bool GetPanelVisible(bool visible, bool view, bool area, int level) =>
        visible && view && panelShowLevel >= level;

    public override void Show()
    {
        skin?.Active = true;
        base.Show();
    }

    public override void Hide()
    {
        skin?.Active = false;
        base.Hide();
    }
}

namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>What appears while the pointer rests on a node or holds it: a preview or a tip.</summary>
public class TouchItemHelper : NodeHelper
{
    /// <summary>What is shown; the node's own object when it is not set.</summary>
    public SceneObject? item;

    /// <summary>Shown while the item is hidden.</summary>
    public SceneObject? hide;

    /// <summary>Told whether the item is shown.</summary>
    public List<NodeHelper> touchItemList = [];
    public Vector3 offset;

    /// <summary>Stands at an offset from the node that was touched.</summary>
    public bool isFixed;

    /// <summary>Follows the pointer.</summary>
    public bool isDrag;

    public Vector3 position { get; private set; }

    public void SetPosition(Vector3 point) => position = point;

    public void Show()
    {
        Switch(shown: true);
        if (isFixed)
            SceneObject.Position = position + offset * SystemInput.scale;
        else
            Drag();
    }

    public void Hide() => Switch(shown: false);

    public void Drag()
    {
        if (isDrag)
            SceneObject.Position = new(SystemInput.cp, 0);
    }

    /// <summary>Appears for a node and shows that node's object.</summary>
    public void ShowFor(NodeHelper node)
    {
        SetPosition(node.SceneObject.Position);
        Show();
        SetData(node.data);
    }

    private void Switch(bool shown)
    {
        (item ?? SceneObject).Active = shown;
        hide?.Active = !shown;
        PassFlag(touchItemList, shown);
    }
}

namespace Hexmarch.Engine.Canvases;

using System.Numerics;

/// <summary>A group's padding.</summary>
[Saved]
public struct Padding
{
    public float left,
        top,
        right,
        bottom;
}

/// <summary>
/// The base of layout groups: places the shown children when they or their sizes change, or at once when code asks.
/// </summary>
public abstract class ChildGroup : CanvasPart
{
    private readonly List<(RectNode Child, Vector2 Size)> _children = [];

    public Padding padding;

    protected override void WhenShown() => Rect.Group = this;

    protected override void WhenHidden() => Rect.Group = null;

    /// <summary>A child has grown or shrunk since it was placed.</summary>
    internal bool HasResized
    {
        get
        {
            foreach (var (child, size) in _children)
            {
                if (child.Size != size)
                    return true;
            }

            return false;
        }
    }

    /// <summary>Places the children now.</summary>
    public void Arrange()
    {
        _children.Clear();
        foreach (var child in SceneObject.Children)
        {
            if (child.Active && child.Get<RectNode>() is { } node)
                _children.Add((node, node.Size));
        }

        for (var i = 0; i < _children.Count; i++)
        {
            Place(_children[i].Child, i);
            _children[i] = (_children[i].Child, _children[i].Child.Size);
        }
    }

    protected abstract void Place(RectNode child, int index);

    /// <summary>Puts a child's upper left corner at a distance from the group's own.</summary>
    protected void PutAt(RectNode child, float fromLeft, float fromTop)
    {
        var (size, pivot) = (Rect.Size, Rect.Pivot);
        var corner = new Vector2(fromLeft - pivot.X * size.X, (1 - pivot.Y) * size.Y - fromTop);
        var position = corner + new Vector2(child.Pivot.X * child.Width, (child.Pivot.Y - 1) * child.Height);
        child.SceneObject.LocalPosition = new(position, child.SceneObject.LocalPosition.Z);
    }
}

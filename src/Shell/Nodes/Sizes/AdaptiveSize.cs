namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Fits a rectangle to its children. Text, list and show helpers refresh it when they have changed.</summary>
public class AdaptiveSize : Component
{
    public enum Type
    {
        Sum,
        Max,
    }

    public bool debug;

    /// <summary>The object's own when it is not set.</summary>
    public RectNode? Rect;

    /// <summary>Added to the size.</summary>
    public Vector2 offset;
    public Vector2 min;

    /// <summary>0 for no limit.</summary>
    public Vector2 max;
    public bool vertical = true;
    public bool horizontal = true;
    public Type verticalType;
    public Type horizontalType;
    public List<AdaptiveSize> child = [];
    public AdaptiveSize? parent;
    public LocationExtend? location;

    /// <summary>Collects its children by itself.</summary>
    public bool auto;

    /// <summary>The parent takes this size, whatever its other children are.</summary>
    public bool only;

    /// <summary>Reports its children's size and keeps its own.</summary>
    public bool data;

    private RectNode Target => Rect ?? SceneObject.GetOrAdd<RectNode>();

    public Vector2 GetSize()
    {
        if (!SceneObject.Active)
            return Vector2.Zero;
        var size = Target.Size;
        if (data && horizontal)
            size.X = GetChildSize().X;
        if (data && vertical)
            size.Y = GetChildSize().Y;
        return size + offset;
    }

    public Vector2 GetChildSize()
    {
        var total = Vector2.Zero;
        foreach (var below in child)
        {
            var size = below.GetSize();
            total.X = horizontalType == Type.Sum ? total.X + size.X : Math.Max(total.X, size.X);
            total.Y = verticalType == Type.Sum ? total.Y + size.Y : Math.Max(total.Y, size.Y);
        }
        return total;
    }

    public void SetSize(Vector2 size)
    {
        if (horizontal)
            Target.Width = Limit(size.X + offset.X, min.X, max.X);
        if (vertical)
            Target.Height = Limit(size.Y + offset.Y, min.Y, max.Y);
    }

    public void Refresh()
    {
        if (debug)
            LogTools.Log("Refresh: {0} {1}", [SceneObject.Name, GetSize()]);
        if (auto)
            child = SceneObject.GetFromChildren<AdaptiveSize>().FindAll(below => below.SceneObject.Active);
        if (child.Count > 0 && !data)
            SetSize(GetChildSize());
        if (only)
            parent?.SetSize(GetSize());
        else
            parent?.Refresh();
        location?.Magnet();
    }

    public void ShowSize() => LogTools.Log("{0} {1}", [GetSize(), GetChildSize()]);

    private static float Limit(float length, float least, float most) =>
        Math.Max(least, most != 0 ? Math.Min(length, most) : length);
}

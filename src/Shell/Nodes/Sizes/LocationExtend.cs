/*
 * Lines an object up with a neighbour's edge and measures groups of rectangles;
 * AdaptiveSize.Refresh calls Magnet last, once the sizes it depends on are set.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Sticks its object to an edge of another rectangle.</summary>
public class LocationExtend : Component
{
    public RectNode? Rect;
    public bool left;
    public bool top;
    public bool right;
    public bool bottom;
    public Vector3 offset;

    public void Magnet()
    {
        if (Rect is null)
            return;
        var place = SceneObject.Position;
        var corner = Rect.WorldPoint(new(left ? 0 : 1, top ? 1 : 0));
        // Left beats right, and either beats top and bottom: with left and top set, only the left
        // edge counts.
        if (left || right)
            SceneObject.Position = new Vector3(corner.X, place.Y, 0) + offset;
        else if (top || bottom)
            SceneObject.Position = new Vector3(place.X, corner.Y, 0) + offset;
    }
}

/// <summary>The largest width and height among some rectangles.</summary>
public class RectExtend : Component
{
    public List<RectNode> list = [];

    /// <summary>
    /// Max throws on an empty sequence of floats, hence the 0.
    /// </summary>
    public float GetWidth() => list.Count == 0 ? 0 : list.Max(rect => rect.Width);

    public float GetHeight() => list.Count == 0 ? 0 : list.Max(rect => rect.Height);
}
